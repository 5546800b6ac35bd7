/*
 * Lets one look through sample pages of the interface, one at a time, behind a row of tabs. A
 * table pairs the name of each page with the function that builds it, and the place in that table
 * is the number used by the constructor, the tabs and show(). ready() lays out the tabs and an
 * empty room, then show() clears the room and has the chosen function fill it. Page functions keep
 * no state of their own: what they make belongs to the control they are given, and later changes
 * come through callbacks held there.
 */
#include "gallery/gallery.h"

#include <array>
#include <numbers>

#include "engine/base/fill.h"
#include "engine/files/image_codec.h"
#include "engine/render/gradients.h"
#include "engine/render/material.h"
#include "engine/render/shapes.h"
#include "engine/render/texture.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/ui/check_box.h"
#include "engine/ui/image_button.h"
#include "engine/ui/picture.h"
#include "engine/ui/progress_bar.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/slider.h"
#include "engine/ui/tween.h"
#include "engine/ui/world_picture.h"
#include "gallery/pages.h"
#include "gallery/parts.h"
#include "gallery/windows.h"
#include "kit/settings_window.h"
#include "kit/ui_root.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

constexpr float PI = std::numbers::pi_v<float>;

// A control drawn by one function.
struct Drawing : Control {
    // The function is owned by the control, so what it captures by value lives as long as the
    // control can be drawn.
    explicit Drawing(std::function<void(Canvas&, const Rect&)> fn, Vec2 size = {0, 0})
        : draw_in(std::move(fn)) {
        set_min_size(size);
    }
    void draw(Canvas& canvas) override { draw_in(canvas, area()); }
    std::function<void(Canvas&, const Rect&)> draw_in;
};

// A sample with its name below.
template <class T, class... A>
T& sample(Control& grid, const char* name, A&&... args) {
    // The cell takes an equal share of the grid, and inside it the sample takes the height that
    // the name leaves over. The sample is returned rather than the cell, so a caller can go on to
    // change it, as the tinted pictures do.
    auto& cell = expand(grid.make<Column>(8), 1, 1);
    auto& made = expand(cell.make<T>(std::forward<A>(args)...), 0, 1);
    cell.make<Label>(name, 14, DIM).set_align(Align::centre);
    return made;
}

// --- windows ---

void show_windows(Control& page) { page.make<UiRoot>(modules_of<CompanionsWindow, SaleWindow>()); }

void show_settings(Control& page) {
    page.set_theme(page.service<UiStyle>().theme());
    page.make<SettingsWindow>().open();
}

// --- controls ---

void show_ring(Control& column) {
    // A world picture starts as an empty world here: it gets its own ambient light, one lamp, a
    // camera and the ring. The camera has to be made current for the world to be seen through it.
    auto& world =
        expand(column.make<WorldPicture>(WorldPicture::Kind{.transparent = true, .samples = 4}), 0,
               1)
            .world;
    world.surroundings().ambient = {0.3f, 0.3f, 0.35f, 1};
    world.surroundings().lights = {{{-1, 2, 2}, {1, 1, 0.9f, 1}}};
    auto& camera = world.make<Camera>();
    camera.set_position({0, 0.9f, 1.5f});
    camera.look_at({0, 0, 0});
    camera.make_current();
    world.make<MeshNode>(shapes::torus(0.6f, 1))
        .set_material(std::make_shared<Material>(StandardLook{.albedo = GOLD, .roughness = 0.5f}));
}

void show_buttons(Control& page) {
    auto& column = section(page, "Buttons");
    auto& line = column.make<Row>();
    line.make<Button>("Plain");
    line.make<Button>("Disabled").set_disabled(true);
    auto& toggle = line.make<Button>("Toggle");
    toggle.set_toggle(true);
    toggle.set_on(true);

    auto& with_icon = column.make<Button>("With an icon");
    with_icon.set_icon(badge(1), 28);
    with_icon.set_tooltip(
        "Rest the mouse on a control and it tells what it is for, even when there is "
        "so much to say that it takes more than one line.");
    auto& icons = column.make<Wrap>();
    // There are four badges, so these eight buttons show each of them twice.
    for (int i = 0; i < 8; ++i)
        icons.make<ImageButton>(ImageButton::Pictures{badge(i)}).set_min_size(Vec2(56));

    // The callback does nothing: the tabs share a button group, which alone keeps track of the one
    // that is on.
    add_tabs(column, {"One", "of", "three"}, [](int) {});
    column.make<CheckBox>("Show names", true);
    column.make<CheckBox>("Show titles");
    column.make<CheckBox>("Cannot be changed", true).set_disabled(true);
    show_ring(column);
}

void show_values(Control& page) {
    auto& column = section(page, "Values");
    auto& value = column.make<Label>("40 %");
    auto& slider = column.make<Slider>(0, 100, 5);
    auto& bar = column.make<ProgressBar>();
    bar.set_min_size({0, 14});
    // Holds the label and the bar by reference. That works because both stand in the same column
    // as the slider that calls it, and are freed with the page. At 40 the label reads "40 %" and
    // the bar gets a share of 0.4.
    const auto follow = [&value, &bar](double percent) {
        value.set_text(fill("%d %%", percent));
        bar.set_share(static_cast<float>(percent / 100));
    };
    slider.changed.connect(slider, follow);
    slider.set_value(40);
    // Called by hand as well, so that label and bar agree with the slider from the start, whether
    // or not setting the value announces a change.
    follow(40);
    auto& thin = column.make<ProgressBar>();
    thin.set_min_size({0, 8});
    thin.set_share(0.7f);

    column.make<Label>("Drag, fling or turn the wheel", 16, DIM);
    auto& both = expand(column.make<ScrollArea>(ScrollArea::Axes::both), 0, 1);
    auto& grid = both.make<Grid>(8);
    // Adding i / 8 moves the badges on by one in each row. Without it eight columns and four
    // badges would give every column a single badge: the second row starts at 8 + 1 = 9, which is
    // badge 1, not 0.
    for (int i = 0; i < 64; ++i) grid.make<Picture>(badge(i + i / 8), Vec2(64));
}

void show_pictures(Control& page) {
    auto& column = section(page, "Pictures");
    auto& grid = expand(column.make<Grid>(2, Vec2(12)), 1, 1);
    const TexturePtr shield = badge(3);
    using Fit = Picture::Fit;
    sample<Picture>(grid, "in proportion", shield);
    sample<Picture>(grid, "stretched", shield, Vec2(0), Fit::stretch);
    // A badge is 48 units drawn at scale 2, so 96 pixels wide. This takes the middle 48 pixels and
    // leaves out 24 on each side, so that the tile is cut from inside the shield.
    sample<Picture>(grid, "tiled", Texture::part(shield, {{24, 24}, {48, 48}}), Vec2(0), Fit::tile);
    sample<Picture>(grid, "greyed", shield).self_tint = {0.55f, 0.55f, 0.55f, 0.8f};
    // Factors above 1 brighten the colours, where those of the sample before it darken them and
    // let the ground through.
    sample<Picture>(grid, "brightened", shield).self_tint = {1.6f, 1.6f, 1.6f, 1};
    sample<ColourRect>(grid, "one colour", Colour::hex(0x2f5a7a));
}

void show_controls(Control& page) {
    auto& row = page.make<Row>(20);
    show_buttons(row);
    show_values(row);
    show_pictures(row);
}

// --- text ---

void show_text(Control& page) {
    auto& row = page.make<Row>(20);
    auto& sizes = section(row, "Sizes, faces and edges");
    for (const float size : {12, 16, 20, 26})
        sizes.make<Label>(fill("%d: Съешь ещё этих мягких булок", size), size, TEXT);
    sizes.make<Label>("Bold, for what counts", 20, TEXT).set_style(Type::face, Face::bold);
    add_title(sizes, "Title face: Северный предел");
    auto& outlined = sizes.make<Label>("Outlined, above any ground", 20, PALE_GOLD);
    outlined.set_style(Measure::outline, 4);
    sizes.make<Label>("With a shadow", 20, TEXT).set_style(Tone::shadow, Colour::hex(0xa83c2c));
    sizes.make<Paragraph>(
        "✕ × ✓ − – — · • … « » “ ” „ ‹ › ÷ ● ○ ◐ ◎ ◆ ◇ ◈ ▣ ▦ ▲ ▼ ◀ ▶ ▸ ▾ ← ↑ → ↓ ⇅ ↦ ↯ ☰ ⋯ ⚔ ✦ ✸ ★ "
        "☆ "
        "☠ ♪ ✉",
        20, GOLD);

    auto& blocks = section(row, "Blocks");
    const char* story =
        "The lighthouse keeper counts the ships that leave and the ships that return. Some "
        "evenings the numbers agree, and then he sleeps. On others he lights a second lamp, sets "
        "the kettle on the stove and reads old letters aloud until the fog has gone.";
    blocks.make<Paragraph>(story);
    blocks.make<Label>("No more than two lines:", 16, DIM);
    auto& two_lines = blocks.make<Label>(story);
    // Wrapped, but to two lines at most, so the ellipsis ends the second. The label further down
    // sets no wrapping and is cut on its only line.
    two_lines.set_wrap(true, 2);
    two_lines.set_ellipsis(true);
    blocks.make<Label>("Cut with an ellipsis:", 16, DIM);
    blocks.make<Label>(story).set_ellipsis(true);
    // The first entry names std::pair so that the type of the list can be deduced; the bare braces
    // after it are converted to that.
    for (const auto& [name, align] :
         {std::pair{"start", Align::start}, {"centre", Align::centre}, {"end", Align::end}})
        blocks.make<Label>(name).set_align(align);
}

// --- style boxes ---

TexturePtr frame_picture() {
    // Drawn at scale 1, so units are pixels. The diamonds at the corners end 14 pixels in, within
    // the margin of 20 that show_boxes() gives for this picture; between the corners there are
    // only straight lines, which can be stretched. Null if the drawing fails.
    const auto drawn =
        draw_svg(R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48">
  <rect x="3.5" y="3.5" width="41" height="41" fill="#1d2029" stroke="#c49a52"/>
  <rect x="7.5" y="7.5" width="33" height="33" fill="#171a21" stroke="#6e5427"/>
  <g fill="#e8c77a"><path d="M7.5 1 L14 7.5 L7.5 14 L1 7.5 Z"/><path d="M40.5 1 L47 7.5 L40.5 14 L34 7.5 Z"/>
  <path d="M7.5 34 L14 40.5 L7.5 47 L1 40.5 Z"/><path d="M40.5 34 L47 40.5 L40.5 47 L34 40.5 Z"/></g>
</svg>)svg",
                 1);
    return drawn ? Texture::make(*drawn) : nullptr;
}

void show_boxes(Control& page) {
    auto& grid = section(page, "Style boxes").make<Grid>(5, Vec2(28, 20));
    expand(grid, 1, 1);
    const Colour face = Colour::hex(0x2a3040);
    const std::array<float, 4> round{10, 10, 10, 10};
    // Fields left out keep the defaults of BoxShape, so each entry states only what its name is
    // about, on the common fill.
    const std::pair<const char*, BoxShape> SHAPES[]{
        {"fill", {.fill = face}},
        {"border", {.fill = face, .border = GOLD, .border_width = 2}},
        {"one side", {.fill = face, .border = GOLD, .border_width = {0, 0, 0, 3}}},
        {"round corners", {.fill = face, .border = GOLD, .border_width = 1, .radius = round}},
        {"each its own",
         {.fill = face, .border = GOLD, .border_width = 1, .radius = {0, 12, 24, 48}}},
        {"soft edge", {.fill = face, .radius = round, .soft_edge = 12}},
        {"shadow",
         {.fill = face,
          .radius = round,
          .shadow = BLACK,
          .shadow_size = 16,
          .shadow_offset = {0, 6}}},
        {"glow",
         {.fill = face,
          .border = GOLD,
          .border_width = 1,
          .radius = round,
          .shadow = GOLD.with_alpha(0.5f),
          .shadow_size = 14}},
        {"slanted", {.fill = face, .border = GOLD, .border_width = 1, .skew = 0.1f}},
    };
    // The box is captured by value: the shared pointer keeps it alive for drawing long after this
    // function has returned.
    const auto show = [&](const char* name, const StyleBoxPtr& box) {
        sample<Drawing>(grid, name, [box](Canvas& c, const Rect& area) { box->draw(c, area); });
    };
    for (const auto& [name, shape] : SHAPES) show(name, flat_box(shape));
    show("picture", picture_box(frame_picture(), 20));
}

// --- drawing calls ---

constexpr Vec2 spot(const Rect& area, float x, float y) { return area.at + area.size * Vec2(x, y); }

// Ten points, a tenth of a turn apart, alternate between the full radius and 0.45 of it, which
// gives five tips. Taking off PI / 2 puts the first tip at the top; the next point lies at 36 - 90
// = -54 degrees, on the inner radius. The smaller side of the area sets the radius, so the star
// fits into any shape of cell.
void draw_star(Canvas& canvas, const Rect& area) {
    std::vector<Vec2> points;
    const float radius = std::min(area.size.x, area.size.y) / 2;
    for (int i = 0; i < 10; ++i) {
        const float angle = PI * static_cast<float>(i) / 5 - PI / 2;
        points.push_back(area.centre() + Vec2(std::cos(angle), std::sin(angle)) * radius *
                                             (i % 2 == 0 ? 1.0f : 0.45f));
    }
    canvas.polygon(points, GOLD);
    canvas.line(points, PALE_GOLD, 2, true);
}

// 41 points make 40 pieces, with both ends on the edges of the area. The sine runs through 4 PI,
// two whole waves, and stays between 0.1 and 0.9 of the height.
void draw_wave(Canvas& canvas, const Rect& area) {
    std::vector<Vec2> points;
    for (int i = 0; i <= 40; ++i) {
        const float x = static_cast<float>(i) / 40;
        points.push_back(spot(area, x, 0.5f + 0.4f * std::sin(x * 4 * PI)));
    }
    canvas.line(points, GOLD, 3);
}

// Corners and texture coordinates are matched by index and go round in the same direction. The
// picture's top left corner lands at the top of the diamond, which turns it by an eighth; another
// order in one list alone would twist or mirror it.
void draw_turned_picture(Canvas& canvas, const Rect& area) {
    const Vec2 corners[]{spot(area, 0.5f, 0), spot(area, 0.8f, 0.5f), spot(area, 0.5f, 1),
                         spot(area, 0.2f, 0.5f)};
    const Vec2 coordinates[]{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    canvas.textured_polygon(badge(2), corners, coordinates);
}

void show_drawing(Control& page) {
    using Draw = std::function<void(Canvas&, const Rect&)>;
    const std::pair<const char*, Draw> CALLS[]{
        {"rect, frame",
         [](Canvas& c, const Rect& area) {
             c.rect(area, Colour::hex(0x2a3040));
             c.frame(area, GOLD, 2);
         }},
        {"dashed frame", [](Canvas& c, const Rect& area) { c.dashed_frame(area, GOLD, 2, 8); }},
        {"line",
         [](Canvas& c, const Rect& area) {
             // Both ends move in opposite directions, so the eight lines cross in the centre of
             // the area. The width grows from 0.5 to 3.5 with x.
             for (int i = 0; i < 8; ++i) {
                 const float x = static_cast<float>(i) / 7;
                 c.line(spot(area, x, 1), spot(area, 1 - x, 0), GOLD, 0.5f + x * 3);
             }
         }},
        {"polyline", draw_wave},
        {"disc, ring, arc",
         [](Canvas& c, const Rect& area) {
             c.disc(area.centre(), 14, GOLD);
             c.ring(area.centre(), 26, DIM, 2);
             c.arc(area.centre(), 38, -PI / 2, PI, PALE_GOLD, 4);
         }},
        {"concave polygon", draw_star},
        {"textured polygon", draw_turned_picture},
        {"part of a picture",
         [](Canvas& c, const Rect& area) {
             // The upper half of a badge of 96 by 96 pixels. The target has the same proportion of
             // 2 to 1, so nothing is distorted.
             c.texture_part(badge(1), {{0, 0}, {96, 48}}, aspect_fit({2, 1}, area));
         }},
        {"light",
         [](Canvas& c, const Rect& area) {
             constexpr ColourStop GLOW[]{{0, {1, 0.8f, 0.4f, 1}}, {1, CLEAR}};
             const TexturePtr glow = radial_gradient(Vec2(0.5f), 0.5f, GLOW);
             c.texture(badge(0), aspect_fit({1, 1}, area));
             // Comes after the badge and fills the same square, so the light falls on the picture
             // already drawn.
             c.light(glow, aspect_fit({1, 1}, area));
         }},
        {"gradient",
         [](Canvas& c, const Rect& area) {
             constexpr ColourStop DUSK[]{{0, Colour::hex(0x1a2748)},
                                         {0.6f, Colour::hex(0x7a3f5a)},
                                         {1, Colour::hex(0xe8a05a)}};
             c.texture(linear_gradient({0, 0}, {0, 1}, DUSK), area);
         }},
        {"text at a baseline",
         [](Canvas& c, const Rect& area) {
             // Line and text share this height, which shows that the text is placed by its
             // baseline: letters stand on the line and only their tails reach below it.
             const float y = area.centre().y;
             c.line({0, y}, {area.size.x, y}, DIM.with_alpha(0.5f));
             c.text({0, y}, "Привет, Йод!", {.size = 24, .colour = GOLD, .outline = 3}, area.size.x,
                    Align::centre);
         }},
        {"text block",
         [](Canvas& c, const Rect& area) {
             c.text_block(area, "As many words as three lines can hold, and not a single one more.",
                          {.size = 16, .colour = TEXT}, 3, Align::centre);
         }},
    };
    auto& grid = section(page, "Drawing by code").make<Grid>(6, Vec2(28, 20));
    expand(grid, 1, 1);
    // Each function is copied into its control, so the local table may go when the page is built.
    for (const auto& [name, draw] : CALLS) sample<Drawing>(grid, name, draw);
}

// --- motion ---

void run_across(Control& disc, Curve curve) {
    // Puts the disc back at the start for a new lap. The way is measured anew each time, so a
    // track that has changed its width counts from the next lap on.
    disc.shift = {0, 0};
    const float way = disc.parent_control()->size().x - disc.size().x;
    Tween(disc)
        .to(disc.shift.x, way, {1.2, curve})
        .to(disc.tint.a, 0, {0.3, Curve::linear, 1.4})
        .then([&disc, curve] {
            // The fade has left the disc invisible, so it must be made visible before the next
            // lap. Each lap starts the following one from here, and the motion has no end of its
            // own; the callback refers to the disc, which has to be alive when it runs.
            disc.tint.a = 1;
            run_across(disc, curve);
        });
}

void show_motion(Control& page) {
    auto& column = section(page, "Motion");
    const std::pair<const char*, Curve> CURVES[]{{"linear", Curve::linear},
                                                 {"quadratic, starting slowly", Curve::quad_in},
                                                 {"quadratic, ending slowly", Curve::quad_out},
                                                 {"cubic, ending slowly", Curve::cubic_out},
                                                 {"sine", Curve::sine}};
    for (const auto& [name, curve] : CURVES) {
        column.make<Label>(name, 16, DIM);
        auto& track = column.make<Drawing>(
            [](Canvas& c, const Rect& area) {
                c.line(spot(area, 0, 0.5f), spot(area, 1, 0.5f), DIM.with_alpha(0.3f), 2);
            },
            Vec2(0, 32));
        auto& disc = track.make<Drawing>(
            [](Canvas& c, const Rect& area) { c.disc(area.centre(), area.size.x / 2, GOLD); });
        // As wide as the track is high, so the disc has a radius of 16 and just touches both
        // edges.
        disc.set_size(Vec2(32));
        // Waits a frame because run_across() needs the width of the track, which is not laid out
        // while the page is still being built. The curve is copied, as the table is gone by then.
        disc.next_frame([&disc, c = curve] { run_across(disc, c); });
    }
}

struct Page {
    const char* name;
    void (*show)(Control&);
};
// The order is that of the tabs and also the numbering for the constructor, from 0. A page put in
// between shifts the numbers of those after it.
constexpr Page PAGES[]{
    {"Windows", show_windows},   {"Controls", show_controls}, {"Text", show_text},
    {"Writing", show_writing},   {"Boxes", show_boxes},       {"Drawing", show_drawing},
    {"Motion", show_motion},     {"Game", show_skin},         {"Lobby", show_lobby},
    {"Settings", show_settings}, {"People", show_people},     {"World", show_world},
    {"Peoples", show_peoples},   {"Figures", show_figures},   {"Talk", show_talk},
    {"Board", show_board}};

}  // namespace

// Numbers past the end start over: with 16 pages, 18 opens page 2, "Text". The number must not be
// negative, as % would keep its sign and the result would index the table.
Gallery::Gallery(int page) : page_(page % static_cast<int>(std::size(PAGES))) { fill_parent(); }

void Gallery::ready() {
    // Made first, so that it lies behind all that follows.
    make<ColourRect>(Colour::hex(0x0b0d12)).fill_parent();
    auto& column = make<Column>(16);
    column.fill_parent(20);
    std::vector<std::string> names;
    for (const Page& page : PAGES) names.emplace_back(page.name);
    // Marks the tab of the first page but does not open it; that is left to the last line, once
    // room_ is set.
    auto& tabs = add_tabs(
        column, names, [this](int page) { show(page); }, page_);
    // Set on the row of tabs alone, so the buttons on the pages keep their usual size.
    const auto small = std::make_shared<Theme>();
    small->set(Widget::button, Measure::font_size, 13);
    tabs.set_theme(small);
    room_ = &expand(column.make<Padding>(), 1, 1);
    show(page_);
}

void Gallery::show(int page) {
    // The old page goes before the new one is built. The tabs stand outside the room, so the
    // button whose click led here is not freed during its own call. page_ is left alone and stays
    // the page opened at the start.
    room_->free_children();
    PAGES[page].show(*room_);
}

}  // namespace kv
