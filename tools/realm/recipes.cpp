/*
 * Lets players learn recipes from scrolls, look them up, forget them and craft by them. craft_of
 * turns the sample table into one list that everything else asks by number, while each player's
 * Learned set says which numbers he knows. Crafting checks mana and materials first, then spends
 * them, then rolls for success. Requests from clients are handled in add_recipes, which also hands
 * out the first supplies; make takes maker and owner apart, so that one may craft from another's
 * bag.
 */
#include <algorithm>
#include <set>

#include "engine/base/chance.h"
#include "kit/bag_messages.h"
#include "realm/bag.h"
#include "realm/crafts.h"
#include "realm/world.h"
#include "sampleworld/tables.h"
#include "trade/recipe_messages.h"

namespace kv::realm {
namespace {

constexpr std::int32_t REGISTERED = 851, KNOWN_ALREADY = 840;

struct Learned {
    // Numbers as craft_of takes them. Each must exist there, since learned and the removal use its
    // answer without a test for null. 2 is left out, so the scroll handed out on entry has
    // something to teach.
    std::set<std::int32_t> recipes{1, 3, 4, 9};
    bool supplied = false;
};

void show_book(Actor& player, RecipeKind kind) {
    RecipeBook book{kind, player.info.mp, {}};
    for (const std::int32_t recipe : learned(player, kind)) book.recipes.push_back({recipe});
    player.say(book);
}

void answer(Actor& player, std::int32_t recipe, std::int32_t result) {
    player.say(CraftAnswer{recipe, player.info.mp, player.info.max_mp, result});
}

// A scroll is read once, and its recipe known from then on.
void learn(World&, Actor& player, const UseItem& wish) {
    const ItemRecord* scroll = belonging(player, wish.obj);
    if (!scroll) return;
    // Numbers start at 1, and the loop ends at the first one that craft_of doesn't know. An item
    // that is no recipe's scroll falls through without any effect.
    for (std::int32_t recipe = 1; const Craft* craft = craft_of(recipe); ++recipe) {
        if (craft->scroll != scroll->id) continue;
        const bool fresh = player.extra<Learned>().recipes.insert(recipe).second;
        player.say(MessageNumber{fresh ? REGISTERED : KNOWN_ALREADY});
        // Whoever knows the recipe already keeps the scroll.
        if (!fresh) return;
        remove(player, wish.obj, 1);
        return show_book(player, RecipeKind{craft->book});
    }
}

}  // namespace

const Craft* craft_of(std::int32_t recipe) {
    // Built at the first call and never changed, so the pointers handed out stay valid. A recipe's
    // number is its place in the table, counted from 1, and not the table's id.
    static const std::vector<Craft> CRAFTS = [] {
        std::vector<Craft> crafts;
        for (const auto& [id, entry] : sample::recipes()) {
            const auto number = [&entry](std::size_t place) {
                return static_cast<std::int32_t>(entry[place].as_int());
            };
            Craft& craft = crafts.emplace_back(
                Craft{number(0), number(1), number(2), number(3), number(4), number(5), {}});
            // The index is typed because a Value also takes text as a key, and a bare 0 could pass
            // for a null pointer.
            for (const Value& material : entry[7].list())
                craft.materials.emplace_back(material[std::size_t{0}].as_int(),
                                             material[1].as_int());
        }
        return crafts;
    }();
    return 0 < recipe && recipe <= std::ssize(CRAFTS) ? &CRAFTS[recipe - 1] : nullptr;
}

std::vector<std::int32_t> learned(Actor& player, RecipeKind book) {
    std::vector<std::int32_t> recipes;
    for (const std::int32_t recipe : player.extra<Learned>().recipes)
        if (craft_of(recipe)->book == static_cast<int>(book)) recipes.push_back(recipe);
    return recipes;
}

std::optional<bool> make(World& world, Actor& maker, Actor& owner, std::int32_t recipe) {
    constexpr std::int32_t FAILED = 960;
    static Chance chance;
    const Craft* craft = craft_of(recipe);
    // Everything is checked before anything is spent. The mana is the maker's, while materials and
    // product are the owner's. Nothing is answered if it can't be tried, false if it was tried and
    // failed; mana and materials are gone then, too.
    const bool can = craft && maker.info.mp >= craft->mana &&
                     std::ranges::all_of(craft->materials, [&owner](const auto& material) {
                         return owned(owner, material.first) >= material.second;
                     });
    if (!can) return {};
    maker.info.mp -= craft->mana;
    maker.say(StatusUpdate{maker.obj_id, {{StatusUpdate::MP, maker.info.mp}}});
    for (const auto& [item, count] : craft->materials) take(owner, item, count);
    // With a chance of 70, rolls from 1 to 70 succeed; 100 can't fail.
    const bool made = chance.whole(1, 100) <= craft->chance;
    if (made)
        give(world, owner, craft->product, craft->count);
    else
        owner.say(MessageNumber{FAILED});
    return made;
}

void add_recipes(Scene& scene) {
    // What some of them take, and a scroll to begin with. Newcomers can make one thing.
    scene.on_entry([](World& world, Actor& player) {
        constexpr std::int32_t FIRST = 1, SECOND = 3, UNREAD = 2;
        constexpr int TIMES = 12;
        // Marked as supplied before the level is looked at, so a newcomer doesn't get the larger
        // supply when he returns at a higher level.
        if (std::exchange(player.extra<Learned>().supplied, true)) return;
        if (player.info.level <= NEWCOMER) {
            for (const auto& [item, count] : craft_of(FIRST)->materials)
                give(world, player, item, count);
            return;
        }
        for (const std::int32_t recipe : {FIRST, SECOND})
            for (const auto& [item, count] : craft_of(recipe)->materials)
                give(world, player, item, count * TIMES);
        give(world, player, craft_of(UNREAD)->scroll);
    });
    scene.on<UseItem>(learn);
    scene.on<RecipeBookRequest>(
        [](World&, Actor& player, const RecipeBookRequest& wish) { show_book(player, wish.kind); });
    scene.on<RecipeRequest>(
        [](World&, Actor& player, const RecipeRequest& wish) { answer(player, wish.recipe, -1); });
    scene.on<RecipeRemoval>([](World&, Actor& player, const RecipeRemoval& wish) {
        // erase answers 0 for a number he hasn't learned, so craft_of is only asked for one that
        // exists.
        if (player.extra<Learned>().recipes.erase(wish.recipe) > 0)
            show_book(player, RecipeKind{craft_of(wish.recipe)->book});
    });
    scene.on<CraftRequest>([](World& world, Actor& player, const CraftRequest& wish) {
        const bool known = player.extra<Learned>().recipes.contains(wish.recipe);
        const auto made = known ? make(world, player, player, wish.recipe) : std::nullopt;
        // The client gets the same 0 whether the recipe is unknown, something is lacking or the
        // attempt failed; -1 is kept for a mere look at the recipe.
        answer(player, wish.recipe, made.value_or(false));
    });
}

}  // namespace kv::realm
