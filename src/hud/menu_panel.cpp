/*
 * Shows the main menu as a sheet at the right edge over a shade that covers the parent. ready()
 * builds the header and one button for each tile of menu_groups(), and the buttons are kept and
 * reused from then on. Each open() brings them up to date: icons by the player's setting, then
 * visibility and captions, then the header, and last the slide. Pressing a tile only emits chosen
 * with the tile's id; what happens next is up to whoever listens.
 */
#include "hud/menu_panel.h"

#include "core/game_data.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/ui.h"
#include "faces/news.h"
#include "hud/menu_tiles.h"
#include "kit/fitting_text.h"
#include "kit/game_window.h"
#include "kit/items.h"
#include "kit/menu_icons.h"
#include "kit/peoples.h"
#include "kit/settings_ui.h"
#include "kit/ui_features.h"
#include "kit/ui_root.h"
#include "world/own_character.h"

namespace kv {
namespace {

constexpr float TILE = 118, ICON = 60;

}  // namespace

// One tile of the menu, with its icon above its caption. Members are initialised in the order of
// their declaration, and caption_ finds its column through icon_.parent(), so icon_ must stay
// declared before caption_. The tile is held by reference and has to outlive the button, as the
// static tables behind menu_groups() do.
class MenuTileButton : public ListRow {
public:
    MenuTileButton(const MenuTile& tile, std::function<void()> when_pressed)
        : ListRow(std::move(when_pressed), TILE),
          id(tile.id),
          tile_(tile),
          icon_(content.make<Column>(4, Align::centre).make<Picture>(nullptr, Vec2(ICON))),
          caption_(icon_.parent()->make<Label>("", LARGEST, GOLD)) {
        set_min_size(Vec2(TILE));
        expand(static_cast<Column&>(*icon_.parent()));
        icon_.set_sizing({.x = Fill::centre});
        caption_.set_align(Align::centre);
        caption_.set_ellipsis(true);
    }

    const std::string id;

    void set_icons(bool classic) {
        // A classic icon that cannot be found gives null, and the tile then falls back to its
        // usual icon instead of staying blank.
        TexturePtr icon = classic ? menu_icon(*this, tile_.classic_icon) : nullptr;
        icon_.set_texture(icon ? std::move(icon) : menu_icon(*this, tile_.icon));
    }

    // Two separate conditions: a window that is switched off disappears from the grid, while one
    // that is merely not offered stays in place, dimmed and disabled.
    void refresh(bool offered) {
        set_visible(service<UiFeatures>().window_on(id));
        set_disabled(!offered);
        tint.a = offered ? 1 : 0.4f;
        // The cast gives null both for a window that does not exist and for one without news to
        // report, so neither gets the dot.
        const auto* news = dynamic_cast<NewsFace*>(service<UiRoot>().window(id));
        name(service<I18n>().t(tile_.caption) + (news && news->has_news() ? " •" : ""));
    }

private:
    static constexpr float LARGEST = 16, SMALLEST = 11;

    void name(const std::string& text) {
        // The text has 118 - 14 = 104 units. A caption that is too wide gets a smaller font, down
        // to 11, and beyond that the ellipsis set in the constructor cuts it.
        constexpr float ROOM = TILE - 14;
        caption_.set_style(Measure::font_size,
                           fitting_size(ui().fonts(), text, ROOM, LARGEST, SMALLEST));
        caption_.set_text(text);
    }

    const MenuTile& tile_;
    Picture& icon_;
    Label& caption_;
};

MenuPanel::MenuPanel(std::function<bool(const std::string& id)> offers)
    : ColourRect(BLACK.with_alpha(0.45f)), offers_(std::move(offers)), area_(make<Control>()) {
    fill_parent();
    catches = Catch::stop;
    set_visible(false);
    // Only a release that was not cancelled closes the menu, so a touch that turns into another
    // gesture leaves it open.
    input.connect(*this, [this](const PointerEvent& event) {
        if (event.kind == PointerEvent::Kind::up && !event.cancelled) close();
    });
}

void MenuPanel::ready() {
    // The shade itself fills the whole parent; only the contents keep within the safe area.
    service<Platform>().fit_safe(area_);
    auto& sheet = area_.make<Sheet>();
    sheet_ = &sheet;
    sheet.set_anchors({1, 0, 1, 1});
    sheet.set_grow(Grow::begin, Grow::end);
    auto& rows = sheet.make<Column>(10);

    auto& header = rows.make<Row>(12);
    auto& who = expand(header.make<Column>(2));
    name_ = &who.make<Label>("", 24, GOLD);
    rank_ = &who.make<Label>("", 17, TEXT);
    coin_ = &header.make<Picture>(nullptr, Vec2(36));
    coin_->set_sizing({.y = Fill::centre});
    money_ = &header.make<Label>("", 20, GOLD);
    auto& cross = header.make<CloseButton>();
    cross.set_min_size({64, 56});
    cross.pressed.connect(*this, [this] { close(); });

    make_divider(rows);
    scroll_ = &expand(rows.make<ScrollArea>(), 1, 1);
    fill(scroll_->make<Row>(22));
    service<UiFeatures>().changed.connect(*this, &MenuPanel::refresh_tiles);
    // They are drawn by the time the menu opens.
    for (const auto& icon : MenuIcons::all()) service<MenuIcons>().tex(icon.id);
}

void MenuPanel::choose_icons() {
    // Anything but "new", an empty value included, means the classic icons, provided there are
    // some. As this is read at each opening, a changed setting shows the next time the menu opens.
    const bool classic = service<SettingsUi>().value("menu_icon_style").as_text() != "new" &&
                         service<MenuIcons>().has_classic_ones();
    for (MenuTileButton* tile : tiles_) tile->set_icons(classic);
}

void MenuPanel::fill(Row& row) {
    // Columns are created when a group first needs them. The groups ask for columns 0, 1, 2 and 2,
    // so the fourth finds three columns already there and goes below the third group.
    std::vector<Column*> columns;
    for (const MenuGroup& group : menu_groups()) {
        while (std::ssize(columns) <= group.column) columns.push_back(&row.make<Column>(14));
        auto& shown = columns[static_cast<std::size_t>(group.column)]->make<Column>(8);
        shown.make<Label>(group.title, 15, GOLD.with_alpha(0.85f));
        auto& grid = shown.make<Grid>(2);
        for (const MenuTile& tile : group.tiles)
            tiles_.push_back(&grid.make<MenuTileButton>(
                tile, [this, id = std::string(tile.id)] { chosen.emit(id); }));
    }
}

void MenuPanel::fill_header() {
    const auto& i18n = service<I18n>();
    const UserInfo& who = service<OwnCharacter>().info;
    name_->set_text(as_is(who.name));
    rank_->set_text(i18n.t("Ур. %d", who.level) + " · " +
                    peoples::class_title(*this, who.class_id));
    coin_->set_texture(service<GameData>().item_icon(MONEY));
    money_->set_text(group_digits(count_owned(inventory(*this), MONEY)));
}

void MenuPanel::refresh_tiles() {
    for (MenuTileButton* tile : tiles_) tile->refresh(offers_(tile->id));
}

void MenuPanel::open() {
    constexpr double SECONDS = 0.14;
    choose_icons();
    refresh_tiles();
    fill_header();
    scroll_->scroll_to({0, 0});
    set_visible(true);
    // A slide still running from an earlier opening would otherwise pull at the same shift as the
    // new one.
    slide_.stop();
    // The sheet is measured after the tiles and the header are filled, since these decide its
    // width. A sheet 600 wide starts 150 to the right of its place and slides to 0.
    sheet_->shift.x = sheet_->measure().x / 4;
    slide_ = Tween(*sheet_).to(sheet_->shift.x, 0, {SECONDS, Curve::cubic_out});
}

}  // namespace kv
