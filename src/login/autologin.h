#pragma once

#include "engine/ui/containers.h"

namespace kv {

class Label;
class ProgressBar;

// Counts down to a login that nobody has to start. Hidden while it does not.
class Autologin : public Row {
public:
    Autologin();

    static constexpr double DELAY = 3;  // seconds

    void start(const std::string& login);
    void cancel() { set_visible(false); }  // whoever starts something else calls it

    Signal<> called_off;  // by its own button
    Signal<> ended;       // log in now

    void update(double dt) override;

private:
    std::string login_;
    double left_ = 0;  // seconds
    Label* text_;
    ProgressBar* bar_;
};

}  // namespace kv
