#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "faces/go_back.h"
#include "faces/shortcuts.h"
#include "kit/module.h"
#include "skills/bar_plan.h"
#include "skills/shortcut_cell.h"

namespace kv {

class BarKeys;
class Button;
class Label;
class LockButton;
class PageMenu;
class Picture;
class SlotMenu;

// What a fight is led with. Two rows of shortcuts, or one and a belt, the
// attack, and large buttons of the player's own.
class ShortcutBar : public Module, public ShortcutsFace, public GoBack, public CellHolder {
public:
    BarModel& model() { return *model_; }

    void hint(const Phrase& text, double seconds) override { model_->hint(text, seconds); }
    void assign(const Shortcut& shortcut, const std::string& name) override {
        model_->assign(shortcut, name);
    }
    bool is_assigning() const override { return model_->picking(); }
    void cancel_assignment() override { model_->cancel_pick(); }
    bool press_at(Vec2 screen) override;
    bool near_button(Vec2 screen, float margin) const override;
    Rect panel() const override;
    std::vector<Rect> occupied() const override;
    int big_button_count() const override { return model_->big_buttons.count(); }
    bool add_big() override { return model_->big_buttons.add(); }
    void remove_big_button(int index) override { model_->remove_big_button(index); }

    // Until the player chooses anew.
    void set_layout(std::string_view id);
    void set_rows(int count);  // of the classic form

    bool on_go_back() override;

    void ready() override;
    void update(double dt) override;

private:
    // --- what it is made of ---

    void build_rows();
    void build_buttons();
    void build_belt();
    void add(Control& control, const char* element, std::string part, std::function<Rect()> place);
    Task turning(int row, int by);  // of its page
    Label& make_page_sign(int row, float font);
    void follow_setting(const std::string& key);
    void toggle_lock();

    // --- places ---

    struct Others {  // that it makes room for
        Rect stick;
        std::optional<float> menu_end;
        float party_end = 0;  // of the list above the stick
        bool chat_open = false;
        bool editing = false;  // the player arranges them: then the bar keeps its size
        friend bool operator==(const Others&, const Others&) = default;
    };
    Others others() const;
    bool is_lefty() const;
    Rect planned(const Rect& screen) const;
    bool is_on_belt(int cell) const;
    Rect on_belt(Rect place) const;
    void choose_first_form();
    void lay_out();
    void dress(ShortcutCell& cell) const;
    std::string stage() const;  // form and screen, as the settings name them
    // Worth to be remembered: it is no passing size.
    bool keeps_stage() const { return others_.menu_end && !resizing_.running(); }
    float scale() const;

    // --- large buttons ---

    void fit_big_cells();
    void place_big_cells();

    // --- what cells ask for ---

    void open_menu(int cell) override;
    void choose_skill_for(int big);
    void close_menus();
    void close_outdated_menu();
    void begin_carrying(int cell) override;
    void carry_to(Vec2 screen) override;
    void end_carrying(std::optional<Vec2> screen) override;
    ShortcutCell* cell_at(Vec2 screen) const;  // null: none

    void refresh();

    BarModel* model_ = nullptr;
    BarKeys* keys_ = nullptr;

    std::vector<ShortcutCell*> cells_, big_cells_;
    struct Part {
        Control* control;
        std::function<Rect()> place;
    };
    std::vector<Part> parts_;                         // all but the large cells
    std::array<Label*, BarModel::ROWS> row_pages_{};  // of the classic form
    Label *page_ = nullptr, *hint_ = nullptr;
    Button *attack_ = nullptr, *belt_more_ = nullptr;
    LockButton* lock_ = nullptr;
    PageMenu* page_menu_ = nullptr;
    Ref<SlotMenu> slot_menu_;
    Ref<ShortcutCell> menu_cell_;
    BarModel::Meaning menu_meaning_;  // of that cell, when its menu opened
    Picture* carried_ = nullptr;
    BarModel::Taken taken_;  // what it shows

    Others others_;
    Timer resizing_;  // the player pulls at the window's edge
    BarForm form_ = BarForm::classic;
    int rows_ = 2;
    BarRoom room_;
    BarPlan plan_;
    BeltPlan belt_;
    Rect lock_at_;
    bool whole_belt_ = false;

    Coalesced refresh_{*this, &ShortcutBar::refresh};
};

}  // namespace kv
