#pragma once

#include "kit/window_module.h"

namespace kv {

class List;
class NumberField;
class Slider;
struct Companion;

// A list with tabs, whose rows have buttons.
class CompanionsWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "10_companions";

    CompanionsWindow();
    void ready() override;

private:
    void show(bool online);
    void add_row(const Companion& companion);
    void dismiss(const std::string& name);

    List* list_;
    Label* status_;
};

// A sheet with wrapped text, a slider and a number.
class SaleWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "20_sale";

    SaleWindow();
    void ready() override;

private:
    void set_count(std::int64_t count);
    void sell();

    Slider* slider_;
    NumberField* field_;
    Label* total_;
};

}  // namespace kv
