#pragma once

#include <set>
#include <string>

#include "engine/base/flow.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

namespace kv {

class Files;

// The first screen: puts the installed content where everybody looks for it, then opens the login.
class Boot : public Control {
public:
    // What the login needs from the content is read meanwhile, on a worker.
    explicit Boot(std::function<void()> read_ahead = [] {}) : read_ahead_(std::move(read_ahead)) {}

    void ready() override;

private:
    Flow install();

    const std::function<void()> read_ahead_;
    std::set<std::string> mounted_;  // packs, so that another try goes on with the rest
    Label* status_ = nullptr;
    Button* retry_ = nullptr;
};

// Mounts what lies in the folder of packs, except for what is mounted already. Answers what is
// wrong; nothing when the game can start. Any thread.
Phrase mount_packs(Files& files, const std::string& folder, std::set<std::string>& mounted);

}  // namespace kv
