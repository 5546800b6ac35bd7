/*
 * Builds a modal form over its own copy of a room request and hands the edited copy to a callback.
 * The loot button changes that copy at once, while the title and the numbers stay in their
 * controls until finish() reads them. Cancelling just closes the window, and the callback is not
 * called.
 */
#include "social/room_editor.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "social/loot.h"

namespace kv {
namespace {

constexpr std::int32_t LEAST_MEMBERS = 2, MOST_MEMBERS = 9, HIGHEST_LEVEL = 85;

}  // namespace

// An id of 0 means a new room and decides both the heading and the text of the last button. The
// controls are made in the initialiser list, so the order of the members is also their order in
// the box. The loot button starts without text, and ready() fills it in.
RoomEditor::RoomEditor(RoomRequest room, std::function<void(const RoomRequest&)> on_done)
    : ModalWindow(room.terms.id ? "Настройки комнаты" : "Новая комната"),
      room_(std::move(room)),
      on_done_(std::move(on_done)),
      title_(box.make<TextField>("Название комнаты")),
      most_(add_number("Людей", room_.terms.most, LEAST_MEMBERS, MOST_MEMBERS)),
      min_level_(add_number("Мин. ур.", room_.terms.min_level, 1, HIGHEST_LEVEL)),
      max_level_(add_number("Макс. ур.", room_.terms.max_level, 1, HIGHEST_LEVEL)),
      loot_(box.make<PushButton>("", [this] {
          // Steps through the ways in a ring: after LOOT_WAYS - 1 comes 0 again.
          room_.terms.loot = (room_.terms.loot + 1) % LOOT_WAYS;
          show_loot();
      })) {
    constexpr std::size_t LONGEST_TITLE = 60;
    title_.set_min_size({0, 56});
    title_.set_limit(LONGEST_TITLE);
    title_.set_text(room_.title);
    auto& buttons = box.make<Row>(10, Align::end);
    buttons.make<PushButton>(
        "Отмена", [this] { close(); }, Vec2(150, 56));
    buttons.make<PushButton>(
        room_.terms.id ? "Сохранить" : "Создать", [this] { finish(); }, Vec2(170, 56));
}

AmountPicker& RoomEditor::add_number(const char* title, std::int32_t value, std::int32_t least,
                                     std::int32_t most) {
    auto& row = box.make<Row>();
    expand(row.make<Label>(title, 18, TEXT));
    auto& picker = row.make<AmountPicker>(value);
    picker.least = least;
    picker.limit = [most] { return most; };
    return picker;
}

void RoomEditor::show_loot() {
    loot_.set_text({"Добыча: %s", service<I18n>().t(loot_text(room_.terms.loot))});
}

void RoomEditor::finish() {
    // Clamps once more whatever the picker holds, in 64 bits, so that the cast cannot cut off a
    // large value.
    const auto number = [](const AmountPicker& picker, std::int32_t least, std::int32_t most) {
        return static_cast<std::int32_t>(std::clamp<std::int64_t>(picker.value(), least, most));
    };
    RoomTerms& terms = room_.terms;
    terms.most = number(most_, LEAST_MEMBERS, MOST_MEMBERS);
    terms.min_level = number(min_level_, 1, HIGHEST_LEVEL);
    // The lowest level must be settled first, as it is the lower bound here: with 40 and 30
    // entered, the room gets 40 to 40.
    terms.max_level = number(max_level_, terms.min_level, HIGHEST_LEVEL);
    room_.title = text::trim(title_.text());
    if (room_.title.empty()) room_.title = service<I18n>().t("Ищу группу");
    // Copied before close(), so that the callback needs nothing of the window afterwards.
    const RoomRequest room = room_;
    const Done on_done = on_done_;
    close();
    on_done(room);
}

}  // namespace kv
