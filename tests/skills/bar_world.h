/*
 * Gives tests of the shortcut bar a small world: a module writes a few skills, items and actions
 * as JSON, and a fixture adds that module to those a test asks for. The fixture makes the model in
 * this world, feeds it by messages and collects the uses of items it sends.
 */
#pragma once

#include "kit/bag_messages.h"
#include "skills/bar_model.h"
#include "support/test_world.h"
#include "support/world_files.h"

namespace kv {

struct BarContent : Module {
    static constexpr std::string_view MODULE = "01_content";

    void ready() override {
        WorldFiles content(service<Files>());
        content.write("data/skills.json", R"({
            "56_1": {"name": "Молния"}, "57_1": {"name": "Лечение"},
            "57_3": {"name": "Лечение раны"}, "109_1": {"name": "Оберег", "range": 400}})");
        content.write("data/items.json", R"({"1060": {"name": "Зелье"}})");
        content.write("data/actions.json", R"({
            "112": {"cmd": "socialhello"}, "99": {"cmd": "SocialHello"}, "58": {"cmd": "duel"}})");
    }
};

// The shortcut bar without its controls, beside other modules that a test asks for.
class BarWorld : public testing::Test, protected TestWorld {
protected:
    // BOLT and HEAL match the first half of the skill keys above and POTION_KIND the item key, so
    // they have to change together.
    static constexpr int BOLT = 56, HEAL = 57, POTION = 500, POTION_KIND = 1060, WOLF = 7;

    explicit BarWorld(Modules others = {}) : TestWorld(with_content(std::move(others))) {}

    std::string hint() {
        return bar.hint().say([](const std::string& text) { return text; });
    }

    void own(std::vector<ItemRecord> items) { say(ItemList{std::move(items)}); }
    std::vector<int> used() {  // since the last call
        std::vector<int> objs;
        for (const UseItem& use : heard<UseItem>()) objs.push_back(use.obj);
        return objs;
    }

    BarModel& bar = world.make<BarModel>(world);

private:
    // Static because it runs for an argument of the base's constructor, before there is an object
    // to call it on.
    static Modules with_content(Modules modules) {
        modules.merge(modules_of<BarContent>());
        return modules;
    }
};

}  // namespace kv
