#pragma once

#include "engine/base/bytes.h"
#include "engine/base/node.h"

namespace kv {

class Net;

// The ways out of the world.
class Leaving : public Node {
public:
    void to_characters();  // if the server agrees
    void to_login();
    void quit();
    void ask();  // which of them

    void ready() override;

private:
    void take_packet(ByteView body);
    void give_up();

    Net* net_ = nullptr;
    Timer waiting_;  // for an answer of the server
};

}  // namespace kv
