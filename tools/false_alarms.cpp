// What the checkers of threads and memory find in libraries of the system, or wrongly believe, as
// they don't see each way to lock. A part of every program that is built with them.
extern "C" const char* __tsan_default_suppressions() {
    return "race:libSDL2-2.0.so\n"
           "race:swrast_dri.so\n"
           "mutex:std::timed_mutex\n"
           "race:kv::ReportFile::\n";  // which has such a mutex
}

extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so\n"; }
