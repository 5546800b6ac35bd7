#include "core/exit_reasons.h"

#include <array>

namespace kv {
namespace {

struct Reason {
    const char *name, *word;  // the system's, and the report's
    ExitKind kind = ExitKind::unclear;
    const char* text = nullptr;
};
enum { SIGNALED = 2, LOW_MEMORY = 3, CRASH_NATIVE = 5, EXCESSIVE_RESOURCE_USAGE = 9 };

constexpr std::array REASONS{
    Reason{"UNKNOWN", "unknown"},
    Reason{"EXIT_SELF", "exit_self", ExitKind::clean, "закрыта самой игрой"},
    Reason{"SIGNALED", "signal", ExitKind::unclear, "закрыта системой (сигнал)"},
    Reason{"LOW_MEMORY", "low_memory", ExitKind::crash, "закрыта системой: мало памяти"},
    Reason{"CRASH", "java_crash", ExitKind::crash, "сбой (Java)"},
    Reason{"CRASH_NATIVE", "native_crash", ExitKind::crash, "сбой (нативный)"},
    Reason{"ANR", "ANR", ExitKind::crash, "зависла (ANR)"},
    Reason{"INITIALIZATION_FAILURE", "initialization_failure"},
    Reason{"PERMISSION_CHANGE", "permission_change", ExitKind::clean},
    Reason{"EXCESSIVE_RESOURCE_USAGE", "excessive_resource_usage", ExitKind::crash,
           "закрыта системой: перерасход ресурсов"},
    Reason{"USER_REQUESTED", "user_requested", ExitKind::clean, "закрыта игроком"},
    Reason{"USER_STOPPED", "user_stopped", ExitKind::clean, "остановлена игроком"},
    Reason{"DEPENDENCY_DIED", "dependency_died"},
    Reason{"OTHER", "other"},
    Reason{"FREEZER", "freezer"},
    Reason{"PACKAGE_STATE_CHANGE", "package_state_change", ExitKind::clean, "изменение пакета"},
    Reason{"PACKAGE_UPDATED", "package_updated", ExitKind::clean, "обновление приложения"},
    Reason{"17", "memory_limiter", ExitKind::unclear, "закрыта системой: предел памяти"},
};

constexpr int ABORTED = 6, KILLED = 9;  // signals

bool is_known(int reason) { return reason >= 0 && reason < static_cast<int>(REASONS.size()); }
bool was_killed(const ExitRecord& exit) { return exit.reason == SIGNALED && exit.status == KILLED; }

}  // namespace

std::string exit_name(const ExitRecord& exit) {
    return is_known(exit.reason) ? REASONS[exit.reason].name : std::to_string(exit.reason);
}

const char* exit_word(const ExitRecord& exit) {
    return REASONS[is_known(exit.reason) ? exit.reason : 0].word;
}

const char* exit_text(const ExitRecord& exit) {
    return is_known(exit.reason) ? REASONS[exit.reason].text : nullptr;
}

ExitKind kind_of(const ExitRecord& exit) {
    if (was_killed(exit)) return ExitKind::crash;
    return is_known(exit.reason) ? REASONS[exit.reason].kind : ExitKind::unclear;
}

bool ran_out_of_memory(const ExitRecord& exit, std::int64_t ram_mb) {
    // A process of this size aborts when it gets no more memory.
    constexpr int LARGE_MB = 1200;
    constexpr double LARGE_SHARE = 0.25;
    if (exit.reason == CRASH_NATIVE && exit.status == ABORTED) {
        const auto size = exit.proportional_kb / 1024;
        return size >= LARGE_MB || (ram_mb > 0 && size >= LARGE_SHARE * ram_mb);
    }
    return exit.reason == LOW_MEMORY || exit.reason == EXCESSIVE_RESOURCE_USAGE || was_killed(exit);
}

}  // namespace kv
