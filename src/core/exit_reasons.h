#pragma once

#include <string>

#include "engine/platform/process.h"

// What the system's records tell of how the program ended.
namespace kv {

std::string exit_name(const ExitRecord& exit);  // the system's
const char* exit_word(const ExitRecord& exit);  // in the device report
const char* exit_text(const ExitRecord& exit);  // for players, to be translated; null: none

enum class ExitKind {
    clean,  // by the player, the program itself or an update
    crash,  // or killed by the system
    unclear,
};
ExitKind kind_of(const ExitRecord& exit);

bool ran_out_of_memory(const ExitRecord& exit, std::int64_t ram_mb);

}  // namespace kv
