#pragma once

#include <map>
#include <string>
#include <tuple>

#include "engine/base/object.h"
#include "engine/render/texture.h"
#include "faces/shortcuts.h"

namespace kv {

class GameData;
class I18n;

struct ShortcutLook {
    std::string name;      // in the player's language, never empty
    TexturePtr icon;       // null: the name stands for it
    bool used_up = false;  // the player has no such thing any more
};

// What shortcuts are called and how they look. Cells ask at each drawing, so answers are kept.
class ShortcutLooks : public Object {
public:
    ShortcutLooks(GameData& data, I18n& i18n);

    // `item` is the kind of an item's object, 0 when nobody knows.
    ShortcutLook of(const Shortcut& shortcut, std::int32_t item);

private:
    ShortcutLook find(const Shortcut& shortcut, std::int32_t item);
    ShortcutLook of_item(std::int32_t item);
    ShortcutLook of_action(std::int32_t action);
    std::int32_t pet_skill(std::int32_t action);  // that the action stands for; 0: none

    using Key = std::tuple<std::int32_t, std::int32_t, std::int32_t, std::int32_t>;

    GameData& data_;
    I18n& i18n_;
    std::map<Key, ShortcutLook> known_;
    std::map<std::int32_t, std::int32_t> pet_skills_;  // by action
};

}  // namespace kv
