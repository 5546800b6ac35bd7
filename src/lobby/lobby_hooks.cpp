#include "core/config.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "kit/modal.h"
#include "kit/peoples.h"
#include "lobby/creation_form.h"
#include "lobby/lobby_screen.h"
#include "net/game_client.h"
#include "net/net.h"

namespace kv {
namespace {

// At most once in a run of the program: who comes back from the world wants to stay here.
struct EntryDone {};

std::vector<CharacterSummary> demo_characters() {
    constexpr int HUMAN = 0, DARK_ELF = 2, ORC = 3, DWARF = 4;
    std::vector<CharacterSummary> people{
        {.name = "Maren",
         .clan_id = 1,
         .sex = 1,
         .race = HUMAN,
         .level = 44,
         .paperdoll = {0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 1094, 63, 64, 113}},
        {.name = "Ilvaris", .race = DARK_ELF, .level = 31},
        {.name = "Grukh", .race = ORC, .level = 18},
        {.name = "Pim",
         .sex = 1,
         .race = DWARF,
         .level = 7,
         .paperdoll = {0, 0, 0, 0, 0, 0, 396, 50, 107, 397, 398, 399, 400}}};
    for (CharacterSummary& who : people) {
        who.base_class = who.class_id = peoples::RACES[who.race].fighter;
        who.hp = 2500;
        who.max_hp = 3200;
        who.mp = 900;
        who.max_mp = 1300;
        who.sp = 120'000;
        who.pvp = 3;
    }
    return people;
}

}  // namespace

// TYV_LOBBY_DEMO fills the screen without a server.
std::vector<CharacterSummary> LobbyScreen::first_list() const {
    const auto& net = service<Net>();
    const bool demo = !net.game() && !service<Config>().hook("TYV_LOBBY_DEMO").empty();
    return demo && net.char_list.empty() ? demo_characters() : net.char_list;
}

// TYV_CREATE names a first character for an empty account, TYV_SLOT tells who enters the world.
Flow LobbyScreen::enter_by_hooks() {
    const auto& config = service<Config>();
    const std::string name = config.hook("TYV_CREATE");
    const auto slot = strict_int(config.hook("TYV_SLOT"));
    auto& net = service<Net>();
    Node& program = tree().root();
    if ((name.empty() && !slot) || !net.game() || program.extra<EntryDone>()) co_return;
    program.set_extra(EntryDone{});
    co_await frames(1);
    if (!name.empty() && net.game() && list_.empty()) {
        net.game()->create_character({.name = name, .stats = peoples::start_class(0).stats});
        while (list_.empty()) co_await emitted(net.characters);
    }
    if (slot && net.game()) net.game()->select_character(saturated<int>(*slot));
}

// TYV_LOBBY_TEST: "create", "preview", "delete" or "restore", a name, and for the first two perhaps
// race, sex, 1 for a mystic, face, hair style and hair colour; all separated by colons.
Flow LobbyScreen::test() {
    const auto fields = text::split(service<Config>().hook("TYV_LOBBY_TEST"), ":");
    if (fields.size() < 2 || !service<Net>().game()) co_return;
    const auto number = [&fields](std::size_t field) {
        return field < fields.size() ? saturated<int>(leading_int(fields[field])) : 0;
    };
    const std::string &action = fields[0], &name = fields[1];
    co_await seconds(4);
    if (action == "create" || action == "preview") {
        show_view(View::create);
        form_->choose({.race = number(2),
                       .mystic = number(4),
                       .sex = number(3),
                       .hair_style = number(6),
                       .hair_color = number(7),
                       .face = number(5)},
                      name);
        co_await seconds(1.5);
        if (action == "create") form_->create();
        co_return;
    }
    for (const CharacterSummary& character : std::vector(list_)) {
        const char* offered = character.delete_timer > 0 ? "restore" : "delete";
        if (character.name != name || action != offered) continue;
        select(static_cast<int>(
            std::ranges::find(list_, character.obj_id, &CharacterSummary::obj_id) - list_.begin()));
        press_delete();
        co_await seconds(1.5);
        auto* question = child<ModalFrame>();
        if (!question) continue;
        question->dismiss();
        delete_character(character.obj_id);
    }
}

}  // namespace kv
