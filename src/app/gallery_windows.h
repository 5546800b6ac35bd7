#pragma once

#include <vector>

#include "engine/ui/containers.h"

namespace kv {

class Label;
class Slider;
class TextField;

// A list with tabs, whose rows have buttons.
class CompanionsWindow : public Panel {
public:
    CompanionsWindow();

private:
    void show(bool online);
    void summon(const std::string& name);

    Column* list_;
    Label* status_;
};

// A sheet with wrapped text, a slider and a number.
class SaleWindow : public Panel {
public:
    SaleWindow();

private:
    void set_count(std::int64_t count);

    Slider* slider_;
    TextField* field_;
    Label* total_;
};

}  // namespace kv
