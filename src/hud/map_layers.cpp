/*
 * Draws what lies on top of a map: squares with the levels of monsters, NPCs, raids, quests and
 * marks. For each draw() a Painter turns places of the world into places on the canvas, skips what
 * is out of sight and paints the shapes at once. Most names are only gathered on the way and
 * written at the end, when the important ones can be given room first. The merged squares are kept
 * between draws, and the choice of layers is shared by the whole program.
 */
#include "hud/map_layers.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "core/assets.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/palette.h"

namespace kv {
namespace {

// Interface units for one of the server, from which on things are told.
constexpr float NPCS_FROM = 0.012f, NPC_NAMES_FROM = 0.04f;

struct Calling {
    const char* name;
    Colour colour;
    int rank;  // who is named first where there is no room for all
};
// Found by the number of the calling, so the order here has to follow that enumeration. The rank
// is separate from it.
constexpr Calling CALLINGS[]{{"Магазин", GOLD, 1},
                             {"Телепорт", Colour::hex(0x5ab4ff), 0},
                             {"Склад", Colour::hex(0xc08a4a), 2},
                             {"Кузнец", Colour::hex(0xb8c0c8), 3},
                             {"Мастер", Colour::hex(0xc58cff), 5},
                             {"Службы", Colour::hex(0xf2f2f2), 4}};
const Calling& calling(const MapPoints::Npc& npc) {
    return CALLINGS[static_cast<std::size_t>(npc.calling)];
}

// Lives for one draw(): it holds the canvas and the place by reference and gathers the texts of
// that one picture.
class Painter {
public:
    Painter(const Node& from, Canvas& canvas, Vec2 size, const MapPlace& place)
        : data_(from.service<GameData>()),
          i18n_(from.service<I18n>()),
          canvas_(canvas),
          size_(size),
          place_(place) {}

    void levels(const MapPoints& points, const std::vector<MapPoints::Levels>& cells, int times,
                int player_level) {
        constexpr Colour OWN = Colour::hex(0x8cff99), OTHER = Colour::hex(0xebebd9);
        // The edge is in units of the server, the side in those of the interface.
        const float edge = points.cell * static_cast<float>(times), side = edge * place_.scale();
        for (const auto& [column, row, lowest, highest] : cells) {
            const Vec2 corner = place_.at(points.corner + Vec2(column, row) * edge);
            const Rect square{corner, Vec2(side)};
            if (!seen_.overlaps(square)) continue;
            // A square of levels 20–25 is marked for players from 17 to 29. With a player level of
            // 0 no square is.
            const bool own =
                player_level > 0 && player_level >= lowest - 3 && player_level <= highest + 4;
            canvas_.rect(square.shrunk(1),
                         own ? Colour{0.3f, 0.95f, 0.4f, 0.16f} : BLACK.with_alpha(0.1f));
            std::string text = std::to_string(lowest);
            if (lowest != highest) text += "–" + std::to_string(highest);
            // Starts at the left edge and is centred over the whole side. It is written at once
            // and not gathered, so names written later do not make way for it.
            write(square.centre() + Vec2(-side / 2, 6), text, 16, own ? OWN : OTHER, side);
        }
    }

    void npcs(const std::vector<MapPoints::Npc>& npcs, bool whole_world) {
        const float scale = place_.scale();
        // At 0.012 a thousand units of the server take 12 on the screen. Below that NPCs would lie
        // on top of each other, so they and the legend are left out, and the map of the whole
        // world says how to see them.
        if (scale < NPCS_FROM) {
            if (whole_world)
                write({12, size_.y - 10}, i18n_.t("NPC: приблизьте карту (кнопка «+»)"), 15, DIM);
            return;
        }
        for (const auto& npc : npcs) {
            const Vec2 at = place_.at(npc.pos);
            if (!seen_.contains(at)) continue;
            const auto& [name, colour, rank] = calling(npc);
            dot(at, {{7, BLACK.with_alpha(0.75f)}, {5, colour}});
            if (scale < NPC_NAMES_FROM) continue;
            const NpcData who = data_.npc(npc.id);
            const std::string text = who.title.empty() ? who.name : who.name + " · " + who.title;
            // The rank of the calling is added to NPCS: teleports come right after raids, masters
            // last.
            texts_.push_back({NPCS + rank, at, {9, 5}, text, 15, colour});
        }
        legend();
    }

    void raids(const std::vector<MapPoints::Raid>& raids) {
        constexpr Colour RED = Colour::hex(0xff5c4d), PALE = Colour::hex(0xff9e8c);
        const auto diamond = [this](Vec2 at, Vec2 half, Colour colour) {
            const Vec2 corners[]{at - Vec2(0, half.y), at + Vec2(half.x, 0), at + Vec2(0, half.y),
                                 at - Vec2(half.x, 0)};
            canvas_.polygon(corners, colour);
        };
        for (const auto& raid : raids) {
            const Vec2 at = place_.at(raid.pos);
            if (!seen_.contains(at)) continue;
            // The larger dark one below leaves a rim of 2 around the red one.
            diamond(at, {8, 9}, BLACK.with_alpha(0.8f));
            diamond(at, {6, 7}, RED);
            std::string text = std::to_string(raid.level);
            // The level is told at any scale, the name only from the scale at which NPCs appear.
            if (place_.scale() >= NPCS_FROM) text += " " + data_.npc_name(raid.id);
            texts_.push_back({RAIDS, at, {10, 5}, text, 15, PALE});
        }
    }

    void quests(const std::vector<QuestMark>& quests) {
        constexpr Colour YELLOW = Colour::hex(0xffd24a), BROWN = Colour::hex(0x5a2a00);
        for (const QuestMark& quest : quests) {
            const Vec2 at = place_.at(quest.pos);
            if (!seen_.contains(at)) continue;
            dot(at, {{12, BLACK.with_alpha(0.7f)}, {9, YELLOW}});
            // A width of 18 that begins 9 to the left puts the sign in the middle of the disc.
            canvas_.text(at + Vec2(-9, 6), "!", {.size = 17, .colour = BROWN}, 18, Align::centre);
            texts_.push_back({QUESTS, at, {15, 6}, quest.text, 17, YELLOW});
        }
    }

    void marks(const std::vector<MapMark>& marks) {
        for (const auto& [pos, text] : marks) {
            const Vec2 at = place_.at(pos);
            if (!seen_.contains(at)) continue;
            dot(at, {{13, BLACK.with_alpha(0.6f)}, {10, GOLD}, {4, Colour::hex(0x7a2a10)}});
            texts_.push_back({MARKS, at, {16, 6}, text, 18, GOLD});
        }
    }

    // None covers another. All but those of NPCs look for room around what they name.
    void write_texts() {
        std::vector<Rect> written;
        // Stable, so that of two texts with the same rank the one gathered first also finds room
        // first.
        std::ranges::stable_sort(texts_, {}, &Text::rank);
        for (const auto& [rank, mark, beside, text, size, colour] : texts_) {
            const float width = canvas_.fonts().width(text, size);
            // Right, left, above and below. For an offset of (15, 6), a size of 17 and a width of
            // 80 the text starts at x 15, -95, -40 and -40, with its baseline at y 6, 6, -15 and
            // 32.
            const Vec2 places[]{beside,
                                {-beside.x - width, beside.y},
                                {-width / 2, -beside.x},
                                {-width / 2, beside.x + size}};
            for (const Vec2 at : std::span(places).first(rank < NPCS ? 4 : 1)) {
                // The place of a text is its baseline, so the box reaches up by the size and 2
                // below.
                const Rect box{mark + at - Vec2(0, size), {width, size + 2}};
                const auto covers = [&box](const Rect& other) { return box.overlaps(other); };
                // A text that finds no free place is left out; its mark is already painted and
                // stays.
                if (std::ranges::any_of(written, covers)) continue;
                written.push_back(box);
                write(mark + at, text, size, colour);
                break;
            }
        }
    }

private:
    // NPCS has to stay the last, because the ranks of the callings are counted on from it.
    enum Rank : std::uint8_t { MARKS, QUESTS, RAIDS, NPCS };  // these by their callings
    struct Text {
        int rank;  // the lowest finds room first
        // The point on the canvas that is named, and the offset from it to the start of the text.
        Vec2 mark, beside;
        std::string text;
        float size;
        Colour colour;
    };

    struct Disc {
        float radius;
        Colour colour;
    };
    // Painted in the order given, so the widest disc has to come first or it would hide the
    // others.
    void dot(Vec2 at, std::initializer_list<Disc> discs) {
        for (const auto& [radius, colour] : discs) canvas_.disc(at, radius, colour);
    }
    // In the middle of a width, when there is one.
    void write(Vec2 at, const std::string& text, float size, Colour colour, float width = 0) {
        canvas_.text(at, text, {.size = size, .colour = colour, .outline = 4}, width,
                     width > 0 ? Align::centre : Align::start);
    }

    void legend() {
        float x = 12;
        for (const Calling& kind : CALLINGS) {
            const std::string name = i18n_.t(kind.name);
            canvas_.disc({x + 6, size_.y - 16}, 6, kind.colour);
            write({x + 16, size_.y - 10}, name, 15, kind.colour);
            // The text begins 16 after x, so 30 and its width leave a gap of 14 before the next
            // disc.
            x += 30 + canvas_.fonts().width(name, 15);
        }
    }

    GameData& data_;
    const I18n& i18n_;
    Canvas& canvas_;
    const Vec2 size_;
    const MapPlace& place_;
    // A margin of 40 keeps marks just outside the edge, whose disc or name still reaches into the
    // picture. It is made from size_, which therefore has to be declared before it.
    const Rect seen_ = Rect{{0, 0}, size_}.grown(40);
    std::vector<Text> texts_;
};

}  // namespace

// Kept at the root of the tree, so every map shows the same layers, and a map opened again finds
// them as they were. The first call puts the defaults there.
MapLayersShown& map_layers_shown(const Node& from) {
    Node& program = from.tree().root();
    if (auto* shown = program.extra<MapLayersShown>()) return *shown;
    return program.set_extra(MapLayersShown());
}

MapLayers::MapLayers(const Node& from)
    : points(read_map_points(from.service<Assets>())), from_(from) {}

void MapLayers::draw(Canvas& canvas, Vec2 size, const MapPlace& place, const What& what) {
    constexpr float LEAST_SQUARE = 64;
    constexpr int MOST_MERGED = 16;
    if (place.scale() <= 0) return;
    Painter painter(from_, canvas, size, place);
    if (what.shown[MapLayer::monsters] && what.whole_world) {
        // Squares are merged by doubling until one is at least 64 wide: at 10 a cell the steps are
        // 10, 20, 40, 80, so 8 cells go together. At 16 it stops, even if the squares are still
        // smaller.
        int times = 1;
        while (times < MOST_MERGED &&
               points.cell * static_cast<float>(times) * place.scale() < LEAST_SQUARE)
            times *= 2;
        painter.levels(points, levels(times), times, what.player_level);
    }
    if (what.shown[MapLayer::npcs]) painter.npcs(points.npcs, what.whole_world);
    if (what.shown[MapLayer::raids]) painter.raids(points.raids);
    if (what.shown[MapLayer::quests]) painter.quests(what.quests);
    // Marks belong to no layer that can be switched off.
    painter.marks(what.marks);
    // Has to be last: only now are the texts of all layers known, and no shape is painted over
    // them.
    painter.write_texts();
}

const std::vector<MapPoints::Levels>& MapLayers::levels(int times) {
    // Merged once for each number of cells and then kept. draw() asks for powers of two up to 16,
    // so it fills five entries at most.
    const auto [known, is_new] = levels_.try_emplace(times);
    if (is_new) known->second = points.merged_levels(times);
    return known->second;
}

}  // namespace kv
