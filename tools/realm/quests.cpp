#include "net/quest_messages.h"

#include "realm/features.h"
#include "realm/world.h"

namespace kv::realm {

void add_quests(Scene& scene) {
    const auto list = [](World&, Actor& player) {
        player.say(QuestList{{{1, 2}, {2, 1}, {4, 2}}, {0x28}});
    };
    scene.on_entry(list);
    scene.on<QuestListRequest>(
        [list](World& world, Actor& player, const QuestListRequest&) { list(world, player); });
}

}  // namespace kv::realm
