// What the checkers of threads and memory find in libraries of the system, or believe to find
// because they don't know their locks. A part of each program that is built with them.
extern "C" const char* __tsan_default_suppressions() {
    return "race:libSDL2-2.0.so\n"
           "race:swrast_dri.so\n";
}

extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so\n"; }
