/*
 * Builds gallery pages that show the look of the kit: a bag beside a sheet of widgets, people with
 * name plates and speech bubbles in a small 3D scene, and a lobby form. The values are fixed
 * samples chosen to bring out different states, and no control here has an action that changes
 * anything. The first page takes its theme from UiStyle and the lobby takes its own from LobbyUi,
 * each set on a container before the contents are added to it.
 */
#include "gallery/pages.h"

#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/ui/check_box.h"
#include "engine/ui/option_list.h"
#include "engine/ui/progress_bar.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "engine/ui/world_picture.h"
#include "gallery/parts.h"
#include "kit/game_window.h"
#include "kit/lobby_ui.h"
#include "kit/menu_icons.h"
#include "kit/name_plate.h"
#include "kit/speech_bubble.h"
#include "kit/stat_bar.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"

namespace kv {
namespace {

// Returns the column inside the sheet, with the title bar already its first child, so whatever a
// caller adds comes after the title.
Column& add_window(Control& parent, const char* title) {
    auto& column = parent.make<Sheet>().make<Column>(10);
    column.make<TitleBar>(title);
    return column;
}

void show_bag(Control& page) {
    auto& style = page.service<UiStyle>();
    auto& column = add_window(page, "Инвентарь");
    column.make<Tabs>(std::vector<std::string>{"Всё", "Снаряжение", "Квесты"}, [](int) {});
    auto& grid = expand(column.make<ScrollArea>(), 0, 1).make<Grid>(7, Vec2(8));
    // 63 slots in 7 columns make 9 full rows. An icon goes to the first three of every five slots
    // below 30, so 18 slots are filled: slot 7 has one (7 % 5 is 2), slot 8 has none (8 % 5 is 3).
    for (int i = 0; i < 63; ++i) {
        auto& slot = grid.make<IconSlot>(i % 5 < 3 && i < 30 ? badge(i) : nullptr, 60.0f);
        // Slot 9 is the third cell of the second row and has no icon, since 9 % 5 is 4; it shows
        // the selected frame around an empty slot.
        if (i == 9) slot.set_style(Box::panel, style.slot_box(BoxState::selected));
    }
    auto& buttons = column.make<Row>(10);
    expand(buttons.make<Label>(group_digits(1'250'000)));
    buttons.make<PushButton>("Сортировать");
    buttons.make<PushButton>("Удалить").set_disabled(true);
}

void show_values(Control& column) {
    auto& values = column.make<Row>(20);
    expand(values.make<Slider>()).set_value(40);
    auto& bar = values.make<ProgressBar>();
    bar.set_min_size({0, 16});
    // The bar widens with the row but keeps its own height of 16, centred, where it could
    // otherwise be stretched to the height of the slider.
    bar.set_sizing({.y = Fill::centre, .expand_x = 1});
    bar.set_share(0.7f);

    auto& gauges = column.make<Grid>(2, Vec2(10, 6));
    // The bars share a maximum of 1500, so they stand at about 54, 97, 44 and 20 per cent. A
    // sample value above 1500 would need a larger maximum below.
    const std::pair<Colour, int> GAUGES[]{
        {UiStyle::CP, 812}, {UiStyle::HP, 1460}, {UiStyle::MP, 655}, {UiStyle::EXP, 300}};
    for (const auto& [colour, value] : GAUGES)
        expand(gauges.make<StatBar>(colour)).set_value(value, 1500);
}

void show_parts(Control& page) {
    auto& column = add_window(page, "Кнопки, поля, знаки");
    struct State {
        const char* name;
        BoxState box;
        Colour text;
    };
    // Each row gives one state's caption, box and text colour, in the order of the fields above,
    // which the structured binding in the loop also follows.
    const State STATES[]{{"Покой", BoxState::normal, GOLD},
                         {"Мышь", BoxState::hover, GOLD.lightened(0.35f)},
                         {"Нажата", BoxState::pressed, WHITE},
                         {"Нельзя", BoxState::disabled, DIM},
                         {"Главная", BoxState::cta, Colour::hex(0x2a1c08)}};
    auto& states = column.make<Row>(10);
    for (const auto& [name, box, text] : STATES) {
        auto& button = expand(states.make<PushButton>(name));
        // The box of each state is set as the button's normal one, so that all five can be seen at
        // once without a mouse over them or a press.
        button.set_style(Box::normal, page.service<UiStyle>().button_box(box));
        button.set_style(Tone::text, text);
        button.set_style(Measure::outline, 0);
    }

    auto& fields = column.make<Row>(10);
    expand(fields.make<TextField>("Имя персонажа"));
    auto& focused = expand(fields.make<TextField>());
    focused.set_text("Ярослава");
    // Gives this field the focus so that the focused look stands beside the unfocused one.
    focused.grab_focus();
    auto& choices = column.make<Row>(10);
    expand(choices.make<OptionList>(std::vector<std::string>{"Следопыт", "Рунный мастер"}));
    expand(choices.make<CheckBox>("Показывать имена", true));
    show_values(column);

    auto& icons = column.make<Grid>(9, Vec2(12));
    for (const auto& icon : MenuIcons::all())
        icons.make<Picture>(page.service<MenuIcons>().tex(icon.id), Vec2(48));
}

}  // namespace

// The theme goes on the row that holds both windows, so neither of them has to set it.
void show_skin(Control& page) {
    auto& row = page.make<Row>(24, Align::centre);
    row.set_theme(page.service<UiStyle>().theme());
    show_bag(row);
    show_parts(row);
}

void show_people(Control& page) {
    struct Person {
        const char *name, *title;
        Repute repute;
        const char* says;
        Colour colour;
    };
    // The entries differ in repute: nothing set, recommendations, karma and a PvP flag, which
    // gives name_colour four different inputs. The last one also has a long sentence, to show how
    // a bubble deals with much text.
    constexpr Person PEOPLE[]{
        {"Ярослава", "Следопыт", {}, "Кто идёт к северной башне?", WHITE},
        {"Тимьян", "", {.recommendations = 120}, "", WHITE},
        {"Лиходей", "Враг короны", {.karma = 400}, "", WHITE},
        {"Эльга",
         "Хранитель",
         {.pvp_flag = 1},
         "Лавка у пристани открыта до заката, а потом я ухожу в горы за янтарём и вернусь, только "
         "когда сойдёт снег и откроют перевал",
         Colour::hex(0x8fd18f)}};
    auto& picture = page.make<WorldPicture>(WorldPicture::Kind{.samples = 4});
    picture.world.surroundings().background = Colour::hex(0x4a5a4c);
    auto& camera = picture.world.make<Camera>();
    camera.set_position({0, 0.1f, 1.2f});
    camera.make_current();
    // Four people 0.7 apart stand at -1.05, -0.35, 0.35 and 1.05, which is even about the camera
    // at x = 0. A fifth would need a start of -1.4 to keep the row centred.
    float x = -1.05f;
    for (const Person& person : PEOPLE) {
        auto& body = picture.world.make<Node3D>();
        body.set_position({x, 0, 0});
        x += 0.7f;
        auto& plate = body.make<NamePlate>(person.name);
        // The plate's colour is worked out from the repute, while the bubble's colour is given in
        // the table.
        plate.set_colour(name_colour(person.repute));
        // Only the title is filled in; the other fields of the plate keep their defaults.
        ClanPlate clan;
        clan.title = person.title;
        plate.set_clan(clan);
        SpeechBubble::say(body, person.says, person.colour);
    }
}

void show_lobby(Control& page) {
    auto& lobby = page.service<LobbyUi>();
    auto& screen = page.make<Control>();
    screen.set_theme(lobby.theme());
    // Added before the column, so the background lies behind the logo and the form.
    lobby.add_background(screen, 0.15f);
    auto& column = screen.make<Column>(24, Align::centre);
    column.fill_parent();
    lobby.logo(column, 150);
    auto& panel = column.make<Panel>();
    panel.set_sizing({.x = Fill::centre});
    auto& form = panel.make<Column>(12);
    // Fixes a least width of 400 and leaves the height to the contents.
    form.set_min_size({400, 0});
    form.make<TextField>("Логин");
    form.make<TextField>("Пароль").set_masked(true);
    form.make<CheckBox>("Запомнить меня", true);
    form.make<Button>("Войти");
    auto& bar = form.make<ProgressBar>();
    bar.set_min_size({0, 14});
    bar.set_share(0.6f);
}

}  // namespace kv
