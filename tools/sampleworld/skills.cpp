/*
 * Turns a short list of arts into the tables of skills that the sample world needs. When ALL is
 * built, arts are crossed with origins and the pairs are handed out to ids, while the single
 * skills in KNACKS keep ids of their own. For one level of a skill, ability works out strength and
 * mana, and record puts them into words. The public functions at the end walk through ALL, some
 * also through KNACKS, and return maps keyed by id or by id and level. Nothing changes after ALL
 * is built, so they may be called in any order.
 */
#include <fmt/format.h>

#include <algorithm>

#include "engine/base/fill.h"
#include "kit/skill_level.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

struct Art {
    // Also the key by which skill_anims, debuffs and the spell sounds in sounds.cpp recognise an
    // art. A new name here needs the same change there.
    std::string_view icon;
    Words name;
    Words story;  // with its strength
    std::string_view operate = "active";
    // At -1 the record gets no range at all. From 400 up, the art may also go to items that get
    // theirs by chance.
    int range = -1;
    int strength = 10;  // at the first level; a tenth of that more with each
};

// The order decides which id gets which art. Ids from 1 on take these rows one after the other, so
// mastery, at index 18, belongs to id 19. talents counts on that and on the four rows after it,
// and a row put in earlier shifts them all.
constexpr Art KNOWN[ARTS]{
    {"strike",
     {"Удар", "Strike"},
     {"Наносит %d урона. Без предисловий.", "Deals %d damage. No preamble."},
     "active",
     40,
     90},
    {"volley",
     {"Залп", "Volley"},
     {"Посылает стрелы на %d урона и одну мимо.", "Arrows worth %d damage, and one for luck."},
     "active",
     900,
     70},
    {"flame",
     {"Пламя", "Flame"},
     {"Обжигает на %d. Греет остальных.", "Burns for %d. Warms everyone else."},
     "active",
     600,
     120},
    {"frost",
     {"Стужа", "Chill"},
     {"Замораживает на %d и портит настроение.", "Freezes for %d and ruins the mood."},
     "active",
     600,
     80},
    {"storm",
     {"Буря", "Tempest"},
     {"Бьёт на %d и пугает остальных. Вас не спросит.",
      "Hits for %d and scares the others. Does not ask."},
     "active",
     600,
     150},
    {"mend",
     {"Исцеление", "Mending"},
     {"Возвращает %d здоровья и немного веры в людей.",
      "Restores %d health and some faith in people."},
     "active",
     600,
     250},
    {"song",
     {"Песнь", "Song"},
     {"Отряд бьёт на %d сильнее, пока помнит припев.",
      "The party hits %d harder while it remembers the chorus."},
     "active",
     -1,
     5},
    {"dance",
     {"Танец", "Dance"},
     {"Отряд движется на %d быстрее и почти в такт.", "The party moves %d faster, almost in step."},
     "active",
     -1,
     4},
    {"ward",
     {"Оберег", "Ward"},
     {"Защита растёт на %d. Комары не считаются.", "Defence rises by %d. Gnats do not count."},
     "active",
     400,
     12},
    {"blessing",
     {"Напутствие", "Blessing"},
     {"Прибавляет %d маны и бодрости.", "Adds %d mana and good cheer."},
     "active",
     400,
     20},
    {"curse",
     {"Сглаз", "Evil Eye"},
     {"Враг слабеет на %d и начинает чихать.", "The enemy weakens by %d and starts to sneeze."},
     "active",
     600,
     6},
    {"sleep",
     {"Дрёма", "Slumber"},
     {"Усыпляет на %d с. Храп включён.", "Puts to sleep for %d s. Snoring included."},
     "active",
     600,
     5},
    {"root",
     {"Путы", "Tangle"},
     {"Держит на месте %d с.", "Holds in place for %d s."},
     "active",
     600,
     4},
    {"dash",
     {"Рывок", "Dash"},
     {"Скорость растёт на %d. Тормозите сами.", "Speed rises by %d. Braking is up to you."},
     "active",
     -1,
     8},
    {"roar",
     {"Клич", "War Cry"},
     {"Враги в округе злятся на вас на %d сильнее.", "Enemies nearby resent you %d more."},
     "active",
     200,
     100},
    {"summon",
     {"Призыв", "Summons"},
     {"Приходит помощник с %d здоровья. Кормить не надо.",
      "A helper with %d health arrives. No feeding required."},
     "active",
     -1,
     300},
    {"stance",
     {"Стойка", "Stance"},
     {"Пока держите, защита выше на %d.", "While you hold it, defence is %d higher."},
     "toggle",
     -1,
     15},
    {"focus",
     {"Сосредоточение", "Focus"},
     {"Пока держите, точность выше на %d.", "While you hold it, accuracy is %d higher."},
     "toggle",
     -1,
     3},
    {"mastery",
     {"Мастерство", "Mastery"},
     {"Оружие в руке становится на %d опаснее.", "The weapon in your hand is %d more dangerous."},
     "passive",
     -1,
     5},
    {"hide",
     {"Дублёная шкура", "Tanned Hide"},
     {"Броня держит на %d лучше.", "Armour holds %d better."},
     "passive",
     -1,
     5},
    {"vigour",
     {"Крепость тела", "Vigour"},
     {"Здоровья больше на %d.", "Health is %d higher."},
     "passive",
     -1,
     40},
    {"clarity",
     {"Ясность", "Clarity"},
     {"Маны больше на %d.", "Mana is %d higher."},
     "passive",
     -1,
     30},
    {"luck",
     {"Чутьё", "Hunch"},
     {"Уклонение выше на %d. Объяснить не могут.", "Evasion is %d higher. Nobody can explain it."},
     "passive",
     -1,
     2},
    {"craft",
     {"Ремесло", "Craft"},
     {"Мастерская слушается вас на %d лучше.", "The workshop obeys you %d better."},
     "passive",
     -1,
     1},
    {"memory",
     {"Память", "Memory"},
     {"Помните на %d дорог больше.", "You remember %d more roads."},
     "passive",
     -1,
     1},
};

struct Route {
    int first_level;
    // Joined straight onto the story, so it brings its own space in front.
    Words mark;  // as the client reads it
};
// The first levels have to agree with enchant_way and enchant_step, by which ability turns a level
// back into a route and a step.
constexpr Route ROUTES[]{{101, {" Улучшено: сила.", " Enchant Power."}},
                         {141, {" Улучшено: цена.", " Enchant Cost."}}};
// Gives levels 101 to 110 and 141 to 150. With more than 40 the first route would run into the
// second.
constexpr int ENCHANTED_LEVELS = 10;

// Refers to rows of KNOWN and ORIGINS instead of holding copies, so both tables have to outlive
// it. The order of the members matters: ALL fills them by position and skill_anims unpacks them
// the same way.
struct Skill {
    int id, levels;
    bool can_be_enchanted;
    const Art& art;
    const Words& origin;

    std::string name(Tongue tongue) const { return whole_name(art.name, origin, tongue); }
    std::string icon() const { return fmt::format("skill_{}.png", art.icon); }
};

// What there is in a single way: crafts, and what makes one better at fighting.
struct Knack {
    int id;
    // Complete but for its ending, while Skill::icon puts skill_ in front of the icon of an art.
    // So fishing can become fishing.png here.
    std::string_view icon;
    Words name, story;
    const char* operate = "active";
    int levels = 1;

    // Does not ask for a level, since the words are the same at each one. There is no mana and no
    // range in it either.
    Value::Map record(Tongue tongue) const {
        return {{"name", name.in(tongue)},
                {"desc", story.in(tongue)},
                {"icon", fmt::format("{}.png", icon)},
                {"operate", operate}};
    }
};
// ALL leaves these ids out, so an id added here takes the place of the skill that would have had
// it.
constexpr Knack KNACKS[]{
    {113,
     "skill_volley",
     {"Длинная рука", "Long Arm"},
     {"Достаёт тех, кто думал, что ушёл.", "Reaches those who thought they had got away."},
     "passive"},
    {248,
     "crystallization",
     {"Кристаллизация", "Crystallization"},
     {"Разбивает вещи на самоцветы. С каждым уровнем - всё более ценные.",
      "Breaks things into gemstones. Finer things with every level."},
     "passive",
     5},
    {1036,
     "skill_ward",
     {"Гусиное перо", "Goose Feather"},
     {"Чары стекают, как вода.", "Spells run off like water."}},
    {1040,
     "skill_stance",
     {"Толстая кожа", "Thick Skin"},
     {"Удары слышны, но не впечатляют.", "Blows are heard, but leave no impression."}},
    {1059,
     "skill_flame",
     {"Горячая голова", "Hot Head"},
     {"Чары выходят жарче. Думайте о печке.", "Spells come out hotter. Think of a stove."}},
    {1068,
     "skill_mastery",
     {"Тяжёлая рука", "Heavy Hand"},
     {"Бьёт сильнее. Кружки ставьте осторожно.", "Hits harder. Put mugs down gently."}},
    {1085,
     "skill_storm",
     {"Скороговорка", "Tongue Twister"},
     {"Заклинания короче, смысл тот же.", "Spells get shorter and mean the same."}},
    {1086,
     "skill_strike",
     {"Лёгкая рука", "Quick Hand"},
     {"Второй удар раньше, чем поняли первый.",
      "The second blow comes before the first is noticed."}},
    {1087,
     "skill_luck",
     {"Сквозняк", "Draught"},
     {"Там, куда бьют, вас уже нет.", "You are no longer where they strike."}},
    {1204,
     "skill_dash",
     {"Попутный ветер", "Tail Wind"},
     {"Ноги спешат. Постарайтесь успеть.", "Your feet hurry. Try to keep up."}},
    {1240,
     "skill_focus",
     {"Верный глаз", "True Eye"},
     {"Попадает туда, куда смотрели.", "Hits what you were looking at."}},
    {1242,
     "action_duel",
     {"Больное место", "Sore Spot"},
     {"Знает, где болит.", "Knows where it hurts."}},
    {1312,
     "fishing",
     {"Рыбалка", "Fishing"},
     {"Забросить - и ждать. Ещё раз - смотать.", "Cast, and wait. Once more to reel it all in."}},
    {1313,
     "pumping",
     {"Pumping", "Pumping"},
     {"Тянет удилище вверх, пока рыба отдыхает.", "Lifts the rod while the fish rests."}},
    {1314,
     "reeling",
     {"Reeling", "Reeling"},
     {"Сматывает леску, пока рыба бьётся.", "Winds in the line while the fish fights."}},
};

// Each art of each origin in turn: first what people learn, then what augmented items can do.
const std::vector<Skill> ALL = [] {
    // Both ends belong to the range: the 43 ids from 3080 to 3122 get arts of long range, the 137
    // after them whatever comes next.
    constexpr int FIRST_OF_ITEMS = 3080, LAST_BY_CHANCE = 3122, LAST_OF_ITEMS = 3259;
    std::vector<Skill> skills;
    // Counts through the pairs: place % ARTS is the art and place / ARTS the origin. It is never
    // set back, so the items go on where the learned skills end, and ORIGINS needs a row for the
    // highest place reached.
    std::size_t place = 0;
    const auto add = [&](int id, int levels, bool can_be_enchanted) {
        if (std::ranges::count(KNACKS, id, &Knack::id) == 0)
            skills.push_back(
                {id, levels, can_be_enchanted, KNOWN[place % ARTS], ORIGINS[place / ARTS]});
        // Counts on even if the id belongs to a knack, or all later ids would slip to another art.
        // Id 113 is left out, yet 114 still gets place 113.
        ++place;
    };
    // Here place equals id - 1, which lets talents work out the id of an art without a search.
    for (int id = 1; id <= SKILLS; ++id) add(id, 40, true);
    // The inner loop passes over places until an art reaches 400 or more, so strike with 40 and
    // roar with 200 drop out along with all that have -1. Only places are skipped, not ids. It
    // comes to an end because KNOWN has such arts.
    for (int id = FIRST_OF_ITEMS; id <= LAST_OF_ITEMS; ++id) {
        // Only spells come by chance.
        while (id <= LAST_BY_CHANCE && KNOWN[place % ARTS].range < 400) ++place;
        add(id, 10, false);
    }
    // Three single ids, which take the next three places in the same count.
    for (const int id : {9045, 9051, 9053}) add(id, 10, false);
    return skills;
}();

// Multiplies before it divides, so that tenths add up over the levels. Ward starts from 12 and has
// 13 at level 1, 18 at level 5 and 24 at level 10.
int strength(const Art& art, int level) {
    // Without it, craft with its 1 would gain nothing before level 10. With it, level 1 gives 2
    // and level 9 gives 10.
    constexpr int LEAST = 10;  // in tenths: each level counts
    return art.strength + std::max(art.strength, LEAST) * level / 10;
}

// Each step of enchanting is worth another level, or saves the mana of some.
Ability ability(const Skill& skill, int level) {
    // In levels of mana for each step. With 40 levels the cost stays above zero up to step 14.
    constexpr int SAVES = 3;
    const bool plain = level <= LAST_PLAIN_LEVEL, is_cast = skill.art.operate == "active";
    // An enchanted level has a number far above its worth, so the count starts again from the
    // highest plain level of the skill.
    const int step = plain ? 0 : enchant_step(level), whole = plain ? level : skill.levels;
    const bool cheaper = !plain && enchant_way(level) > 0;
    // Flame with 40 levels at step 5 has 120 + 120 * 45 / 10 = 660 for 8 + 2 * 40 = 88 mana on the
    // route of power. On the cheaper one it has 600 for 8 + 2 * (40 - 15) = 58. Toggles and
    // passives cost nothing.
    return {skill.art.icon, strength(skill.art, cheaper ? whole : whole + step),
            is_cast ? 8 + 2 * (cheaper ? whole - SAVES * step : whole) : 0};
}

Value::Map record(const Skill& skill, int level, Tongue tongue, const std::string& mark = "") {
    const Art& art = skill.art;
    // From here on, strength is the number and hides the function of the same name.
    const auto [icon, strength, mana] = ability(skill, level);
    Value::Map record{{"name", skill.name(tongue)},
                      {"desc", fill(art.story.in(tongue), strength) + mark},
                      {"icon", skill.icon()},
                      {"operate", art.operate},
                      {"mp", mana}};
    // Left out for arts without a range, so a reader has to expect that the key is missing.
    if (art.range > 0) record.set("range", art.range);
    return record;
}

}  // namespace

// Searches ALL alone, so the id of a knack gives the same default Ability as an unknown one. The
// level is not compared with those that the skill has.
Ability ability(int skill, int level) {
    const auto known = std::ranges::find(ALL, skill, &Skill::id);
    return known == ALL.end() ? Ability() : ability(*known, level);
}

// The keys join id and level, such as 3_101 for flame at the first level of the route of power.
Value::Map skills(Tongue tongue) {
    Value::Map table;
    for (const Skill& skill : ALL) {
        const auto add = [&](int level, Value::Map record) {
            table.set(fmt::format("{}_{}", skill.id, level), std::move(record));
        };
        for (int level = 1; level <= skill.levels; ++level)
            add(level, record(skill, level, tongue));
        // A learned skill gets 40 + 2 * 10 = 60 entries, one of an item only its 10 plain ones.
        if (!skill.can_be_enchanted) continue;
        for (const Route& route : ROUTES)
            for (int step = 0; step < ENCHANTED_LEVELS; ++step)
                add(route.first_level + step,
                    record(skill, route.first_level + step, tongue, route.mark.in(tongue)));
    }
    for (const Knack& knack : KNACKS)
        for (int level = 1; level <= knack.levels; ++level)
            table.set(fmt::format("{}_{}", knack.id, level), knack.record(tongue));
    return table;
}

// Has one entry for each id instead of each level. sounds.cpp reads icon and operate from it, so
// these keys have to stay. The highest level counts plain ones only.
Value::Map skills_index(Tongue tongue) {
    Value::Map table;
    for (const Skill& skill : ALL)
        table.set(std::to_string(skill.id), Value::Map{{"name", skill.name(tongue)},
                                                       {"icon", skill.icon()},
                                                       {"operate", skill.art.operate},
                                                       {"max_level", skill.levels}});
    for (const Knack& knack : KNACKS) {
        Value::Map record = knack.record(tongue);
        record.set("max_level", knack.levels);
        table.set(std::to_string(knack.id), std::move(record));
    }
    return table;
}

// Three blocks of nine: two in each row that takes many points, then one by one.
Value::Map talents(Tongue tongue) {
    struct Place {
        int slot, max;
    };
    // A block takes 6 * 5 + 3 + 1 + 1 = 35 points in all.
    constexpr Place PLACES[]{{2, 5},  {3, 5},  {6, 5},  {7, 5}, {10, 5},
                             {11, 5}, {14, 3}, {18, 1}, {23, 1}};
    constexpr Words BLOCKS[]{{"Прилив", "Tide"}, {"Скала", "Rock"}, {"Маяк", "Lighthouse"}};
    // What works by itself, each of one place after the other.
    constexpr int FIRST = 19, KINDS = 5;
    // Follows a story told for level 1, where mastery has 5 + 10 / 10 = 6.
    constexpr Words FOR_EACH{" За каждый уровень.", " For each level."};
    Value::Map blocks, talents;
    // The place is not set back between blocks, so that no skill is offered twice.
    for (int block = 0, place = 0; block < std::ssize(BLOCKS); ++block) {
        blocks.set(std::to_string(block + 1), BLOCKS[block].in(tongue));
        for (const auto& [slot, max] : PLACES) {
            // Five neighbouring ids, from mastery to luck, then a whole round of arts further to
            // the next origin. With 25 arts, places 0 to 4 give ids 19 to 23, place 5 gives 44 and
            // the last, 26, gives 145.
            const int skill = FIRST + place % KINDS + ARTS * (place / KINDS);
            // The result is used without a check, so each of these ids has to be in ALL: no higher
            // than SKILLS and not taken by a knack.
            const Skill& taught = *std::ranges::find(ALL, skill, &Skill::id);
            ++place;
            talents.set(
                std::to_string(skill),
                Value::Map{{"block", block + 1},
                           {"slot", slot},
                           {"id", skill},
                           {"max", max},
                           {"icon", taught.icon()},
                           {"name", taught.name(tongue)},
                           {"desc", fill(taught.art.story.in(tongue), strength(taught.art, 1)) +
                                        FOR_EACH.in(tongue)}});
        }
    }
    return {{"blocks", std::move(blocks)}, {"talents", std::move(talents)}};
}

// Presentation style and, for physical skills, the code of their movements.
Value::Map skill_anims() {
    constexpr int MAGIC = 1, PHYSICAL = 3, NONE = 0;
    Value::Map table;
    for (const auto& [id, levels, can_be_enchanted, art, origin] : ALL) {
        const bool physical = art.icon == "strike" || art.icon == "volley" || art.icon == "roar";
        const int style = art.operate != "active" ? NONE : physical ? PHYSICAL : MAGIC;
        // The code changes after each round of arts and repeats after seven, so one digit is
        // enough. With 25 arts, strike has MIX01 as id 1 and MIX02 as id 26. Skills that are not
        // physical get an empty text.
        table.set(std::to_string(id),
                  Value::List{style, 0, physical ? fmt::format("MIX0{}", id / ARTS % 7 + 1) : ""});
    }
    return table;
}

// Goes by the art, so it finds the skills of every origin and those of items too.
Value::Map debuffs() {
    Value::List ids;
    for (const Skill& skill : ALL)
        if (const std::string_view art = skill.art.icon;
            art == "curse" || art == "sleep" || art == "root")
            ids.push_back(skill.id);
    return {{"ids", std::move(ids)}};
}

}  // namespace kv::sample
