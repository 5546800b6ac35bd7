#pragma once

#include <string>

#include "engine/base/flow.h"

namespace kv {

class Net;
class ServerClient;

// Writes into the device report how the session with the servers goes, what the network is like
// when it has failed, and once a minute how well the game runs.
class SessionReport : public Node {
public:
    explicit SessionReport(Net& net) : net_(net) {}

    void ready() override;

private:
    void note(const std::string& text) const;
    void note_endpoint() const;
    void take_failure(const std::string& reason);
    Flow probe(std::string login_host);

    void beat();
    std::string scene_text() const;
    void note_minute();
    void note_world();

    Net& net_;
    std::optional<Flow> probe_;
    std::int64_t probed_at_ = 0;  // ms
    std::string scene_;           // as noted last
    int seconds_ = 0;             // in any scene
};

// The own pings of late; "" outside the world.
std::string ping_summary(const Net& net);

}  // namespace kv
