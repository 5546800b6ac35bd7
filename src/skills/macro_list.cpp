/*
 * Mirrors the server's macros and sends it the player's changes. News comes one macro at a time
 * and fills the map, whereas save only sends and leaves the map alone until the server answers.
 */
#include "skills/macro_list.h"

#include <utility>

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "net/net.h"

namespace kv {

void MacroList::ready() { net_.on(*this, &MacroList::take_news); }

const Macro* MacroList::find(std::int32_t id) const {
    const auto found = macros_.find(id);
    return found == macros_.end() ? nullptr : &found->second;
}

void MacroList::take_news(const MacroNews& news) {
    constexpr auto FOR_THE_SERVER = "|I:";  // what follows in a description
    const bool none = !news.macro || news.count == 0;
    // The new revision is stored in any case. Another one empties the map first, so macros no
    // longer in the list vanish.
    if (std::exchange(revision_, news.revision) != news.revision || none) macros_.clear();
    count_ = none ? 0 : news.count;
    if (!none) {
        Macro& macro = macros_[news.macro->id] = *news.macro;
        // Without the sign find gives npos and the whole description stays; "Heal|I:5" becomes
        // "Heal".
        macro.desc = macro.desc.substr(0, macro.desc.find(FOR_THE_SERVER));
    }
    changed.emit();
}

void MacroList::save(Macro macro) {
    constexpr std::size_t LONGEST_NAME = 32, LONGEST_ACRONYM = 4;
    macro.name = text::cut(macro.name, LONGEST_NAME);
    macro.acronym = text::cut(macro.acronym, LONGEST_ACRONYM);
    if (macro.commands.size() > MOST_COMMANDS) macro.commands.resize(MOST_COMMANDS);
    log::print("[macros] RequestMakeMacro id={} «{}» команд {}", macro.id, macro.name,
               macro.commands.size());
    net_.send(MacroSave{std::move(macro)});
}

void MacroList::remove(std::int32_t id) {
    net_.send(MacroRemoval{id});
    macros_.erase(id);
    // The count follows the map, or is_whole would go on waiting for the removed macro.
    count_ = macros_.size();
    removed.emit(id);
    changed.emit();
}

void MacroList::set_progress(std::optional<Progress> progress) {
    progress_ = progress;
    changed.emit();
}

}  // namespace kv
