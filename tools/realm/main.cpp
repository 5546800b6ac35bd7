#include <fmt/format.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <map>

#include "realm/realm.h"

// realm FOLDER [FAULT [AMOUNT [AFTER [WHERE]]]]
//
// Serves until it is killed. The folder receives the deployment file for clients, whose path is
// printed once everything stands; started there again, it serves the same clients. The faults are
// described in "realm/line.h".
int main(int argc, char** argv) {
    using kv::realm::Fault;
    const std::map<std::string, Fault::Kind> faults{
        {"none", Fault::NONE},           {"silence", Fault::SILENCE},     {"drop", Fault::DROP},
        {"truncated", Fault::TRUNCATED}, {"length", Fault::WRONG_LENGTH}, {"pieces", Fault::PIECES},
        {"together", Fault::TOGETHER},   {"delay", Fault::DELAY},         {"slow", Fault::SLOW}};
    const auto argument = [&](int index) { return index < argc ? argv[index] : ""; };
    const auto fault = faults.find(argc > 2 ? argv[2] : "none");
    if (argc < 2 || fault == faults.end()) {
        fmt::print(stderr, "realm FOLDER [FAULT [AMOUNT [AFTER [WHERE]]]]\n");
        return 1;
    }

    const kv::Clock clock;
    kv::realm::Realm realm(clock, kv::realm::village(), argv[1]);
    realm.disturb({fault->second, std::atoi(argument(3)), std::atoi(argument(4)), argument(5)});
    fmt::print("The realm is ready: --deployment={}\n", realm.write_deployment(argv[1]).string());
    std::fflush(stdout);
    pause();
}
