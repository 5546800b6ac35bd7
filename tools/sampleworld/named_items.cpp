/*
 * Holds the hand-written wording of items in Russian and English: an entry of NAMED belongs to a
 * single id, an entry of ROWS to a whole range of ids whose names differ by a number. Texts that
 * suit several items are constants at the top, and both lists refer to them, so changing one
 * constant changes the description of each item that uses it. Every text is a pair, Russian first
 * and English second, and the two have to be kept in step by hand.
 */
#include "sampleworld/item_kinds.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

// Shared by twelve items, and not only by those that heal: the mana and spirit potions use it as
// well. A word about health would be wrong for 726, 728, 5591 and 5592, so keep to the taste.
constexpr Words HEALS{"Горчит, зато честно.", "Bitter, but honest."};  // after its effect
// For the six strike charges, from the plain one to grade S. The doubling is only told here, in
// words, so a change of the factor means changing both sentences.
constexpr Words SHOOTS{"Удар оружием выходит вдвое сильнее. Один заряд - один довод.",
                       "A blow of your weapon lands twice as hard. One charge, one argument."};
// Serves two series of six, 2509 to 2514 and the bright ones 3947 to 3952, so it must not mention
// what sets them apart.
constexpr Words CASTS{"Заклинание выходит вдвое сильнее. Щекочет пальцы.",
                      "A spell works twice as hard. It tickles the fingers."};
// Used by the fishing_charge row of ROWS alone, so its six items read alike except for the number
// in the name.
constexpr Words PULLS{"Следующий рывок удочкой выходит вдвое сильнее.",
                      "The next pull at the rod is twice as strong."};
// Covers a strike charge, 6645, and two spell charges, 6646 and 6647, so it should name neither a
// weapon nor a spell.
constexpr Words HELPS_PET{"Питомец бьёт вдвое сильнее. Пахнет мясом.",
                          "Your pet hits twice as hard. It smells of meat."};
// Five scrolls, one for each grade from D to S, share this text, which is why it says "its grade"
// and leaves the letter to the name. Neighbouring literals are joined without a space, so the
// space before a closing quote must stay or two words run together.
constexpr Words SHARPENS{
    "Делает оружие своего грейда лучше на +1. До +3 удаётся всегда, о чём бы ни предупреждали, "
    "дальше оно может сломаться.",
    "Makes a weapon of its grade better by +1. Never fails up to +3, whatever the warning says; "
    "beyond that, it may break."};
// The twin of SHARPENS, with the same promise up to +3, so a change to one probably concerns the
// other. In NAMED a scroll with this text has the id right after its weapon scroll: 955 and 956
// for D, 729 and 730 for A. The grades themselves do not follow the order of the ids.
constexpr Words HARDENS{
    "Делает броню или украшение своего грейда лучше на +1. До +3 удаётся всегда, о чём бы ни "
    "предупреждали, дальше вещь может сломаться.",
    "Makes armour or a jewel of its grade better by +1. Never fails up to +3, whatever the warning "
    "says; beyond that, it may break."};
// The same for all five gemstones, 2130 to 2134; the grade shows only in the name.
constexpr Words GEM{"Плата за свойства оружия. Капля застывшего света.",
                    "The price of a weapon's properties. A drop of light that stood still."};
// Shared by three kinds of seeds, 5016 to 5018, and by their harvest, 5073 to 5075, so it has to
// fit a seed as well as a sheaf.
constexpr Words GROWS{"Любит дождь и терпение.", "It likes rain and patience."};
// For the four fish. The Russian verb is feminine, as the word for fish is, even where the name of
// the fish is masculine.
constexpr Words SWAM{"Плыла по своим делам.", "It was minding its own business."};
// Used by the lure row alone, for the nine ids from 6519 to 6527.
constexpr Words BAIT{"Надевается к удочке. Рыба тоже думала, что это обед.",
                     "Worn with a fishing rod. The fish thought it was lunch, too."};

}  // namespace

// The order follows themes, not numbers: 3470 comes before 17, so a binary search by id would fail
// here. Each id stands in the list once, and none lies in the lure, fishing charge or life stone
// ranges of ROWS; a new entry should keep to that, or one item gets two texts. The vector is
// filled during start-up, in no set order against globals of other files, so their initialisers
// must not read it.
const std::vector<NamedItem> NAMED{
    {57, {"Кеста", "Silver"}, {"Звенит и уходит.", "It jingles and it goes."}},
    {3470,
     {"Золотой слиток", "Gold Bar"},
     {"Для сумм, о которых не говорят вслух.", "For sums that are not said aloud."}},
    {5575,
     {"Древний янтарь", "Ancient Amber"},
     {"Помнит море, которого нет.", "It remembers a sea that is gone."}},
    {4037,
     {"Монета смотрителя", "Keeper's Coin"},
     {"На решке маяк, на орле никого.", "A lighthouse on one side, nobody on the other."}},
    {6673,
     {"Праздничный жетон", "Festival Token"},
     {"Обменивается на смех и мелочи.", "Good for laughter and small things."}},
    {17,
     {"Деревянная стрела", "Wooden Arrow"},
     {"Для лука. Летит туда, куда смотрят.", "For a bow. It flies where you look."}},

    {65, {"Красный настой", "Red Tincture"}, HEALS},
    {1073, {"Зелье новичка", "Beginner's Potion"}, HEALS},
    {1060, {"Малое лечебное зелье", "Lesser Healing Potion"}, HEALS},
    {725, {"Травяной отвар", "Herbal Brew"}, HEALS},
    {727, {"Лечебное зелье", "Healing Potion"}, HEALS},
    {1061, {"Крепкое лечебное зелье", "Strong Healing Potion"}, HEALS},
    {1540, {"Быстрое лечебное зелье", "Quick Healing Potion"}, HEALS},
    {1539, {"Большое лечебное зелье", "Greater Healing Potion"}, HEALS},
    {726, {"Зелье маны", "Mana Potion"}, HEALS},
    {728, {"Большое зелье маны", "Greater Mana Potion"}, HEALS},
    {5591, {"Зелье боевого духа", "Spirit Potion"}, HEALS},
    {5592, {"Большое зелье боевого духа", "Greater Spirit Potion"}, HEALS},

    {1835, {"Заряд удара", "Strike Charge"}, SHOOTS},
    {1463, {"Заряд удара: D", "Strike Charge: D"}, SHOOTS},
    {1464, {"Заряд удара: C", "Strike Charge: C"}, SHOOTS},
    {1465, {"Заряд удара: B", "Strike Charge: B"}, SHOOTS},
    {1466, {"Заряд удара: A", "Strike Charge: A"}, SHOOTS},
    {1467, {"Заряд удара: S", "Strike Charge: S"}, SHOOTS},
    {2509, {"Заряд чар", "Spell Charge"}, CASTS},
    {2510, {"Заряд чар: D", "Spell Charge: D"}, CASTS},
    {2511, {"Заряд чар: C", "Spell Charge: C"}, CASTS},
    {2512, {"Заряд чар: B", "Spell Charge: B"}, CASTS},
    {2513, {"Заряд чар: A", "Spell Charge: A"}, CASTS},
    {2514, {"Заряд чар: S", "Spell Charge: S"}, CASTS},
    {3947, {"Светлый заряд чар", "Bright Spell Charge"}, CASTS},
    {3948, {"Светлый заряд чар: D", "Bright Spell Charge: D"}, CASTS},
    {3949, {"Светлый заряд чар: C", "Bright Spell Charge: C"}, CASTS},
    {3950, {"Светлый заряд чар: B", "Bright Spell Charge: B"}, CASTS},
    {3951, {"Светлый заряд чар: A", "Bright Spell Charge: A"}, CASTS},
    {3952, {"Светлый заряд чар: S", "Bright Spell Charge: S"}, CASTS},
    {6645, {"Звериный заряд удара", "Beast Strike Charge"}, HELPS_PET},
    {6646, {"Звериный заряд чар", "Beast Spell Charge"}, HELPS_PET},
    {6647, {"Светлый звериный заряд чар", "Bright Beast Spell Charge"}, HELPS_PET},

    {955, {"Свиток заточки оружия: D", "Scroll of the Sharp Edge: D"}, SHARPENS},
    {956, {"Свиток заточки брони: D", "Scroll of the Firm Seam: D"}, HARDENS},
    {951, {"Свиток заточки оружия: C", "Scroll of the Sharp Edge: C"}, SHARPENS},
    {952, {"Свиток заточки брони: C", "Scroll of the Firm Seam: C"}, HARDENS},
    {947, {"Свиток заточки оружия: B", "Scroll of the Sharp Edge: B"}, SHARPENS},
    {948, {"Свиток заточки брони: B", "Scroll of the Firm Seam: B"}, HARDENS},
    {729, {"Свиток заточки оружия: A", "Scroll of the Sharp Edge: A"}, SHARPENS},
    {730, {"Свиток заточки брони: A", "Scroll of the Firm Seam: A"}, HARDENS},
    {959, {"Свиток заточки оружия: S", "Scroll of the Sharp Edge: S"}, SHARPENS},
    {960, {"Свиток заточки брони: S", "Scroll of the Firm Seam: S"}, HARDENS},
    {736,
     {"Свиток возвращения", "Scroll of the Way Home"},
     {"Переносит в город. Дом там, где гаснет буквица.",
      "Takes you to town. Home is where the last letter fades."}},

    {2130, {"Самоцвет: D", "Gemstone: D"}, GEM},
    {2131, {"Самоцвет: C", "Gemstone: C"}, GEM},
    {2132, {"Самоцвет: B", "Gemstone: B"}, GEM},
    {2133, {"Самоцвет: A", "Gemstone: A"}, GEM},
    {2134, {"Самоцвет: S", "Gemstone: S"}, GEM},
    {1864,
     {"Стебель", "Stem"},
     {"Из таких вяжут всё, что держится.", "Everything that holds is tied with these."}},

    // what quests ask for
    {7101,
     {"Фляга масла", "Flask of Oil"},
     {"Светит, если поджечь. Иначе просто пахнет.",
      "It shines when lit. Otherwise it just smells."}},
    {7102, {"Показания краба", "Crab's Testimony"}, {"Подписано клешнёй.", "Signed with a claw."}},
    {7103,
     {"Горсть темноты", "Handful of Dark"},
     {"Просачивается между пальцами.", "It seeps through your fingers."}},
    {7125,
     {"Сожаление болотника", "Bogling's Regret"},
     {"Сырое, но искреннее.", "Damp, but sincere."}},
    {7126,
     {"Осколок руны", "Splinter of a Rune"},
     {"Буква, которую кто-то жевал.", "A letter that somebody has chewed."}},
    {7127,
     {"Древний янтарь: с мухой", "Ancient Amber: with a Fly"},
     {"Обещан заливу. Муха не возражает.", "Promised to the bay. The fly does not mind."}},

    {2375,
     {"Волчий ошейник", "Wolf Collar"},
     {"Зовёт волка. Он приходит не на свист, а на имя.",
      "Calls a wolf. He does not come to a whistle. He comes to his name."}},
    {6411, {"Серебрянка", "Silverling"}, SWAM},
    {6412, {"Пёстрый окунь", "Speckled Perch"}, SWAM},
    {6413, {"Фонарный карп", "Lantern Carp"}, SWAM},
    {6492, {"Старый ворчун", "Old Grumbler"}, SWAM},
    {2515,
     {"Вяленая рыба", "Dried Fish"},
     {"Корм для волка. Он зовёт это ужином, остальные - запахом.",
      "Food for your wolf. He calls it supper, everyone else calls it a smell."}},
    {5016, {"Семена ржи", "Rye Seeds"}, GROWS},
    {5017, {"Семена льна", "Flax Seeds"}, GROWS},
    {5018, {"Семена свёклы", "Beet Seeds"}, GROWS},
    {5073, {"Сноп ржи", "Sheaf of Rye"}, GROWS},
    {5074, {"Вязанка льна", "Bundle of Flax"}, GROWS},
    {5075, {"Мешок свёклы", "Sack of Beets"}, GROWS},
    {5707,
     {"Путевой дневник", "Traveller's Journal"},
     {"Пустых страниц больше, чем дней.", "It has more blank pages than you have days."}},
    {6841,
     {"Осадная грамота", "Siege Charter"},
     {"Печать крепче стен.", "The seal is stronger than the walls."}},
    {20074,
     {"Знак арены", "Arena Mark"},
     {"Чеканят из сорванных голосов.", "Struck from voices cheered hoarse."}},
};

// Both ends of a range belong to it: FIRST_DYE + DYES - 1 is the last of DYES ids, 8723 to 8762
// makes 40 life stones, 6535 to 6540 makes six charges. Each name has one %d in both languages,
// the place of the number that tells the items apart, while the description is the same for the
// whole range. The dyes follow their constants, so a larger DYES stretches the range and must not
// reach ids that are already taken.
const std::vector<Row> ROWS{
    {FIRST_DYE,
     FIRST_DYE + DYES - 1,
     "dye",
     1,
     0,
     {"Краска №%d", "Dye No. %d"},
     {"Для символа на коже. Смывается вместе с воспоминаниями.",
      "For a symbol on your skin. It washes off together with the memories."}},
    {6519, 6527, "lure", 3, 16, {"Наживка №%d", "Lure No. %d"}, BAIT},
    {6535, 6540, "fishing_charge", 1, 0, {"Рыболовный заряд №%d", "Fishing Charge No. %d"}, PULLS},
    {8723,
     8762,
     "life_stone",
     10,
     0,
     {"Камень жизни LS: %d", "Life Stone LS: %d"},
     {"Наделяет оружие случайным свойством. Тёплый, иногда вздрагивает.",
      "Gives a weapon a property, by chance. Warm. It twitches now and then."}},
};

}  // namespace kv::sample
