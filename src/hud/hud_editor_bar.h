#pragma once

#include <array>
#include <functional>
#include <vector>

#include "engine/ui/button.h"

namespace kv {

class HudDraft;
class I18n;
class Label;
struct HudPlace;
struct HudPlaced;

std::string hud_title(const HudPlaced& placed, const I18n& i18n);  // tells that it is hidden

// The tools of the editor of the HUD. The player drags them where they are not in the way.
class HudEditorBar : public Panel {
public:
    explicit HudEditorBar(HudDraft& draft);

    Signal<> done;  // saved or cancelled
    void cancel();

    void refresh(bool faint);  // every frame
    void leave_free(const HudPlaced* placed);

    void ready() override;

private:
    enum Page : std::uint8_t { TOOLS, ELEMENTS, PROFILES };
    void make_head(Column& lines);
    void make_tools(Column& page);
    void make_profiles(Column& page);
    void fill_elements();
    void show(Page page);

    Button& make_button(Node& row, std::string text, float width, std::function<void()> press);
    // Changes the selected element by one step, and by many while it is held.
    void make_step_button(Node& row, const char* text, std::function<void(HudPlace&)> step);
    void select_next(int step);

    HudDraft& draft_;
    std::array<Column*, 3> pages_{};
    Page page_ = TOOLS;
    bool folded_ = false;

    Label *title_ = nullptr, *scale_ = nullptr, *alpha_ = nullptr;
    Button *hide_ = nullptr, *cancel_ = nullptr, *fold_ = nullptr, *parts_ = nullptr,
           *snap_ = nullptr;
    std::int64_t cancel_until_ = 0;  // ms: until then a second press counts
    Column* elements_ = nullptr;
    struct ElementButton {
        Button* button;
        std::string id;
    };
    std::vector<ElementButton> element_buttons_;
    struct Slot {
        Label* title;
        Button* load;
    };
    std::array<Slot, 3> slots_{};
};

}  // namespace kv
