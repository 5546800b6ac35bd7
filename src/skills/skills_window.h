#pragma once

#include <set>

#include "faces/shortcuts.h"
#include "faces/skills.h"
#include "kit/window_module.h"

namespace kv {

class BarModel;
class Grid;
class ScrollArea;
struct SkillList;

// What the player's character can do. Its actions are the most usual ones, and
// those of his pet.
class SkillsWindow : public WindowModule, public SkillsFace {
public:
    SkillsWindow();
    const std::vector<SkillEntry>& skills() const override { return skills_; }
    void open() override;
    void ready() override;

private:
    enum Tab : int { ACTIVE, PASSIVE, ACTIONS };
    struct Choice {
        Shortcut shortcut;
        Phrase name;
        bool usable = true;
        std::int32_t pet_skill = 0;  // that an action stands for
    };

    void take_list(const SkillList& list);
    void prepare_icons();

    std::vector<Choice> actions() const;
    std::vector<Choice> skills_of_tab() const;
    TexturePtr icon_of(const Choice& choice) const;
    void fill();
    void choose(std::size_t index);

    void show_details(const Choice& choice);
    void describe_action(const Choice& action);
    void describe_skill(const Choice& skill);
    void tell(const char* what, Phrase value);
    void tell_story(const std::string& story);

    BarModel* bar_ = nullptr;  // of the shortcut bar
    ScrollArea* list_;
    Grid* rows_;
    Column *head_, *facts_;
    Row* buttons_;

    std::vector<SkillEntry> skills_;
    bool told_ = false;  // them, by the server
    int tab_ = ACTIVE;
    std::vector<Choice> choices_;  // of the tab, in the order of the rows
    Choice chosen_;

    using Known = std::pair<std::int32_t, std::int32_t>;  // id and level
    std::set<Known> prepared_;
    std::vector<Known> unprepared_;
};

}  // namespace kv
