/*
 * Builds the chat's panel and turns what is typed into lines for its listeners. Choosing a tab may
 * also choose a channel, and the channel decides which sign `submit` puts before the text. `take`
 * applies a form from outside, while the static `lines_in` and `height` do the matching sums, so
 * that the form can be worked out before it is applied.
 */
#include "social/chat_panel.h"

#include <algorithm>
#include <utility>

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/ui/ui.h"
#include "kit/ui_style.h"
#include "social/chat_channels.h"

namespace kv {
namespace {

constexpr float MARGIN = 6, GAP = 4, LINE = 25, TABS = 46, AIR = 8, FIELD = 56;

std::vector<std::string> tab_titles() {
    std::vector<std::string> titles;
    for (const ChatTab& tab : CHAT_TABS) titles.emplace_back(tab.title);
    return titles;
}

}  // namespace

ChatPanel::ChatPanel()
    : Panel(UiStyle::panel(0.45f, MARGIN, false)),
      tabs_(parts_.make<Tabs>(
          tab_titles(), [this](int tab) { choose_tab(tab); }, AIR)),
      view(parts_.make<ChatView>()),
      entry_(parts_.make<Row>(GAP)) {
    tabs_.set_gap(2);
    for (int i = 0; std::cmp_less(i, CHAT_TABS.size()); ++i) {
        Button& tab = tabs_.tab(i);
        tab.set_min_size({0, TABS});
        tab.set_style(Measure::font_size, 15);
        tab.hit_pad = {0, 10, 0, 0};
    }
    channel_button_ = &entry_.make<PushButton>(
        "", [this] { open_channels(); }, Vec2(108, FIELD), 17.0f);
    channel_button_->set_fits_content(false);
    field_ = &expand(entry_.make<TextField>());
    field_->set_min_size({0, FIELD});
    field_->set_style(Measure::font_size, 18);
    field_->set_limit(105);
    field_->submitted.connect(*this, &ChatPanel::submit);
    entry_
        .make<PushButton>(
            ">", [this] { submit(); }, Vec2(50, FIELD))
        .second_tap = SecondTap::never;
    entry_.make<PushButton>(
        "v", [this] { left.emit(); }, Vec2(50, FIELD));
    // Must come last, since it writes to the button and the field made above.
    set_channel(0);
}

// --- form ---

int ChatPanel::lines_in(float height, bool has_tabs) {
    // With tabs, a height of 300 leaves 300 - 56 - 4 - 12 - 50 = 178, which is 7 lines. At least 2
    // are returned even if they don't fit, so a caller who cares has to compare.
    const float room = height - FIELD - GAP - 2 * MARGIN - (has_tabs ? TABS + GAP : 0);
    return std::clamp(static_cast<int>(room / LINE), 2, 14);
}

// The reverse of `lines_in`: 7 lines with tabs and field take 12 + 175 + 50 + 60 = 297.
float ChatPanel::height(const Form& form) {
    return 2 * MARGIN + LINE * static_cast<float>(form.lines) + (form.has_tabs ? TABS + GAP : 0) +
           (form.has_field ? FIELD + GAP : 0);
}

void ChatPanel::take(const Form& form) {
    tabs_.set_visible(form.has_tabs);
    entry_.set_visible(form.has_field);
    view.set_scrolls(form.has_field);
    view.set_room({form.width - 2 * MARGIN, LINE * static_cast<float>(form.lines)});
    set_min_size({form.width, height(form)});
    catches = form.has_field ? Catch::stop : Catch::ignore;
}

// --- tabs and channels ---

void ChatPanel::choose_tab(int tab) {
    // A tab with -1 leaves the channel as the player last set it.
    if (const int channel = CHAT_TABS[static_cast<std::size_t>(tab)].channel; channel >= 0)
        set_channel(channel);
    tab_chosen.emit();
}

// Also called with the current channel when the language changes, because the placeholder holds a
// title that is translated here.
void ChatPanel::set_channel(int channel) {
    channel_ = channel;
    const char* title = CHANNELS[static_cast<std::size_t>(channel)].title;
    channel_button_->set_text(title);
    if (channel == 0)
        field_->set_placeholder("Написать");
    else if (channel == WHISPERS)
        field_->set_placeholder("Личка: имя сообщение");
    else
        field_->set_placeholder({"Сообщение (%s)", text::lower(service<I18n>().t(title))});
}

void ChatPanel::open_channels() {
    constexpr float EDGE = 4, ABOVE = 6;
    if (channels_) return close_channels();
    // The picker hangs on the panel's parent, since it stands above the channel button and may
    // reach beyond the panel.
    auto& picker = parent()->make<Panel>(UiStyle::panel(0.95f));
    channels_ = picker;
    auto& grid = picker.make<Grid>(2, Vec2(GAP));
    for (int i = 0; const ChatChannel& channel : CHANNELS) {
        const auto choose = [this, i] {
            set_channel(i);
            close_channels();
            write();
        };
        const auto title = service<I18n>().t(channel.title);
        auto& button = grid.make<PushButton>(
            as_is(channel.prefix.empty() ? title : title + "  " + channel.prefix), choose,
            Vec2(140, 50), 17.0f);
        button.set_style(Tone::text, chat_colour(channel.type));
        ++i;
    }
    // Measured before it is placed: its lower edge has to lie 6 above the button, so its height
    // must be known.
    const Vec2 size = picker.measure();
    const Vec2 at = picker.parent_control()->to_local(channel_button_->screen_rect().at);
    const Rect room = picker.parent_control()->area().shrunk(EDGE);
    picker.set_position(Rect{{at.x, at.y - ABOVE - size.y}, size}.clamped_into(room).at);
}

void ChatPanel::close_channels() {
    if (channels_) channels_->free();
    channels_ = {};
}

// --- writing ---

void ChatPanel::write_to(const std::string& name) {
    // The form that `parse_line` reads as a whisper: a quote, the name, a blank. The caret goes
    // behind it, ready for the message.
    field_->set_text("\"" + name + " ");
    field_->caret_to_end();
}

void ChatPanel::submit() {
    const std::string text = text::trim(field_->text());
    if (text.empty()) return field_->set_text("");
    // The partner is taken out here and lasts for one line, unless a listener of `entered` sets it
    // again.
    const std::string line = with_channel(text, channel_, std::exchange(partner, ""));
    const Say2 said = parse_line(line);
    const bool to_nobody = said.type == WHISPER && said.to.empty();  // he may yet add a name
    // Cleared before `entered` is emitted, so that text put in by a listener is not wiped. A
    // whisper without a name stays in the field, though its line is emitted, too.
    if (!to_nobody) field_->set_text("");
    entered.emit(line);
    // The next whisper to the same partner is prepared, whatever channel is chosen.
    if (!partner.empty()) write_to(partner);
}

}  // namespace kv
