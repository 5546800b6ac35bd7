#pragma once

#include "faces/news.h"
#include "kit/window_module.h"

namespace kv {

class IconSlot;
class ItemChoice;
struct EnchantChoice;
struct EnchantResult;
struct ItemRecord;

// The player has used a scroll, and chooses what it makes stronger. Closing
// the window changes nothing: the server goes on waiting for his choice.
class EnchantWindow : public WindowModule, public NewsFace {
public:
    static constexpr std::string_view MODULE = "71_enchant";

    EnchantWindow();
    void ready() override;
    void open() override;

    bool has_news() const override { return phase_ == Phase::choosing; }

private:
    enum class Phase : std::uint8_t { idle, scroll_used, choosing, item_sent, no_answer };

    void take_choice(const EnchantChoice& choice);
    void take_result(const EnchantResult& result);
    void forget();  // the connection is lost

    void select(std::int32_t obj);
    void enchant();
    void use_next_scroll();
    void wait(Phase phase);  // for the server's answer

    bool fits(const ItemRecord& item) const;
    bool is_ready() const { return phase_ == Phase::idle || phase_ == Phase::no_answer; }
    void refresh();
    void show_scroll();
    void say(Phrase text, Colour colour);

    IconSlot* scroll_icon_;
    Label* scroll_text_;
    ItemChoice* choice_;
    Label* item_text_;
    Label* result_;
    Button* next_;
    Button* enchant_;

    Phase phase_ = Phase::idle;
    std::int32_t scroll_ = 0;  // kind of the last one; 0: none yet
    std::int32_t item_ = 0;    // object chosen; 0: none
    Timer waiting_;
    Coalesced refresh_{*this, &EnchantWindow::refresh};
};

}  // namespace kv
