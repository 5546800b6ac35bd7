#pragma once

#include "engine/ui/containers.h"

namespace kv {

class RichText;
struct ChatLine;

// The latest lines of the system, for whoever has no time to open the chat. They fade.
class SystemStrip : public Panel {
public:
    SystemStrip();

    void show(const ChatLine& line);
    void forget();
    void cover(bool on);  // the chat shows them already

    void update(double dt) override;

private:
    RichText& text_;
    double left_ = 0;  // seconds
    bool covered_ = false;
};

}  // namespace kv
