#pragma once

#include "faces/item.h"
#include "skills/bar_model.h"
#include "support/test_world.h"
#include "support/world_files.h"

namespace kv {

struct BarContent : Module {
    void ready() override {
        WorldFiles content(service<Files>());
        content.write("data/skills.json", R"({
            "56_1": {"name": "Молния"}, "57_1": {"name": "Лечение"},
            "57_3": {"name": "Лечение раны"}})");
        content.write("data/items.json", R"({"1060": {"name": "Зелье"}})");
        content.write("data/actions.json", R"({
            "112": {"cmd": "socialhello"}, "99": {"cmd": "SocialHello"}, "58": {"cmd": "duel"}})");
    }
};

struct BarBag : Module, InventoryFace {
    const Items& items() const override { return owned; }
    void use(std::int32_t obj) override { used.push_back(obj); }
    std::optional<float> worn_end() const override { return {}; }
    Items owned;
    std::vector<int> used;
};

// The shortcut bar without its controls, beside other modules that a test asks for.
class BarWorld : public testing::Test, protected TestWorld {
protected:
    static constexpr int BOLT = 56, HEAL = 57, POTION = 500, POTION_KIND = 1060, WOLF = 7;

    explicit BarWorld(Modules others = {}) : TestWorld(with_bag(std::move(others))) {}

    std::string hint() {
        return bar.hint().say([](const std::string& text) { return text; });
    }

    BarBag& bag = *module<BarBag>(world, "40_inventory");
    BarModel& bar = world.make<BarModel>(world);

private:
    static Modules with_bag(Modules modules) {
        modules["01_content"] = make_module<BarContent>;
        modules["40_inventory"] = make_module<BarBag>;
        return modules;
    }
};

}  // namespace kv
