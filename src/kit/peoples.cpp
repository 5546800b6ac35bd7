/*
 * Answers the numbers that the server has for classes, races and refusals with titles, names,
 * pictures and texts. Apart from the start classes, which are searched by id, a table is read by
 * position, so an entry that is moved or inserted gives other numbers to those behind it. The
 * tables hang together by class id: a race names the classes that one begins with, and the same
 * ids lead to their stats and titles. The tables are constant and live as long as the program, so
 * pointers and references into them stay valid. What has to be translated or loaded goes through
 * services, which are reached from a node.
 */
#include "kit/peoples.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/ui_style.h"

namespace kv::peoples {
namespace {

// Both texts are literals, so they can be handed out without a copy.
struct Calling {
    const char* title;
    const char* tag;  // where there is no room; each has its own, and none is a word to offend with
};

// From 0 on: what everybody begins as, and what becomes of them twice.
constexpr std::array<Calling, 58> CALLINGS{
    {{"Wayfarer", "WAY"},     {"Shieldhand", "SHLD"},  {"Gatewarden", "GATE"},
     {"Bannerhand", "BNR"},   {"Roadblade", "ROAD"},   {"Twinedge", "TWIN"},
     {"Stormlance", "STRM"},  {"Latchlifter", "LTCH"}, {"Roofrunner", "ROOF"},
     {"Fenbow", "FEN"},       {"Lamplighter", "LAMP"}, {"Flamekeeper", "FLM"},
     {"Beacon Mage", "BCN"},  {"Ashcaller", "ASH"},    {"Hearthbinder", "HRTH"},
     {"Almsgiver", "ALMS"},   {"Mercybearer", "MRCY"}, {"Hymnwright", "HYMN"},
     {"Greenwatch", "GRN"},   {"Alder Guard", "ALDG"}, {"Alder Marshal", "ALDM"},
     {"Reed Dancer", "REED"}, {"Trailkeeper", "TRL"},  {"Dewstrider", "DEW"},
     {"Moonstring", "MOON"},  {"Leafreader", "LEAF"},  {"Rainspeaker", "RAIN"},
     {"Tidespeaker", "TIDE"}, {"Springherd", "SPRG"},  {"Seedkeeper", "SEED"},
     {"Grovetender", "GROV"}, {"Nightborn", "NBRN"},   {"Owl Guard", "OWLG"},
     {"Owl Regent", "OWLR"},  {"Dusk Reaper", "DUSK"}, {"Hushfoot", "HUSH"},
     {"Stillknife", "KNF"},   {"Blackfletch", "BFLT"}, {"Inkreader", "INK"},
     {"Moth Mage", "MOTH"},   {"Hollow Star", "HOLW"}, {"Shade Herder", "SHDE"},
     {"Veilkeeper", "VEIL"},  {"Mourner", "MRN"},      {"Steppeborn", "STEP"},
     {"Ironhide", "IRON"},    {"Wallbreaker", "WALL"}, {"Barefist", "BRFT"},
     {"Stonefist", "STNE"},   {"Drumkeeper", "DRUM"},  {"Smokereader", "SMK"},
     {"Kinspeaker", "KIN"},   {"Thunderdrum", "THND"}, {"Deepborn", "DEEP"},
     {"Ropehand", "ROPE"},    {"Vaultseeker", "VLT"},  {"Anvilhand", "ANVL"},
     {"Bellfounder", "BELL"}}};

// From 88 on: what few become after that, in the same order.
constexpr int FIRST_MASTERY = 88;
// The last entry is for 88 + 30 = 118. The ids 58 to 87 belong to neither table and count as
// unknown.
constexpr std::array<Calling, 31> MASTERIES{
    {{"Everwarden", "EVER"},      {"Crownbanner", "CRWN"},    {"Hundred Edges", "EDGE"},
     {"Skylance", "SKYL"},        {"Chimney Prince", "CHMY"}, {"Farshot", "FAR"},
     {"Pharos Sage", "PHRS"},     {"Cinder Crown", "CNDR"},   {"Hearthlord", "HLRD"},
     {"Saint of Ferries", "SNT"}, {"Choirwright", "CHWR"},    {"Alderheart", "ALDH"},
     {"Storm Reed", "STRD"},      {"Dawnstrider", "DAWN"},    {"Cometstring", "CMT"},
     {"Ninth Wave", "WAVE"},      {"Riverherd", "RVR"},       {"Heartgrove", "HGRV"},
     {"Owl Crown", "OWLC"},       {"Eclipse Reaper", "ECLP"}, {"The Unheard", "UNHD"},
     {"Ravenfletch", "RAVN"},     {"Starless", "STAR"},       {"Shade Monarch", "SHDM"},
     {"Last Mourner", "LAST"},    {"Mountainbreaker", "MNT"}, {"Avalanche", "AVLN"},
     {"Fire of Kin", "FIRE"},     {"Skydrum", "SKYD"},        {"Golden Spade", "GOLD"},
     {"Great Founder", "GFND"}}};

// Tries the two ranges one after the other, and gives null for an id outside of both. For 90 the
// first table has no place 90, and the second gives place 90 - 88 = 2, "Hundred Edges". For 60 the
// places are 60 and -28, so there is none.
const Calling* calling(int class_id) {
    const auto entry = [class_id](const auto& callings, int first) {
        // Subtracted in 64 bits, since a very low id less 88 would overflow an int.
        const std::int64_t place = std::int64_t{class_id} - first;
        return place >= 0 && place < std::ssize(callings) ? &callings[place] : nullptr;
    };
    const Calling* known = entry(CALLINGS, 0);
    return known ? known : entry(MASTERIES, FIRST_MASTERY);
}

// By the code itself, from 0 on. The name rule in the last text is the one that is_character_name
// checks, and its place has to stay equal to BAD_NAME.
constexpr std::array CREATE_FAILURES{
    "Не удалось создать персонажа.", "На аккаунте уже максимум персонажей.",
    "Это имя уже занято или запрещено.", "Имя: от 2 до 16 латинских букв и цифр, без пробелов."};
// These begin with code 1, so delete_failure takes one off before it looks: code 3 is the leader
// of a clan.
constexpr std::array DELETE_FAILURES{"Не удалось удалить персонажа (он сейчас в игре?).",
                                     "Нельзя удалить члена клана - сначала выйдите из клана.",
                                     "Нельзя удалить лидера клана."};

// The lower bound matters as much as the upper one: delete_failure(0) arrives here as -1 and has
// to give null.
const char* text_of(const auto& texts, int number) {
    return number >= 0 && number < std::ssize(texts) ? texts[number] : nullptr;
}

}  // namespace

// The place is the race's number, which race_name also adds to the id of a system string. The two
// class ids have to be found in START_CLASSES, or be NO_CLASS as for the dwarf, who has no mystic.
const std::array<Race, 5> RACES{{
    {"human", "Человек", 0, 10,
     "Люди не помнят первого берега, зато помнят каждую дорогу. Они учатся всему понемногу и "
     "быстрее прочих, поэтому из них выходят и стражи ворот, и хранители огня. Сильной стороны у "
     "них нет - нет и слабой."},
    {"elf", "Эльф", 18, 25,
     "Эльфы считают годы по кольцам деревьев, с которыми знакомы лично. Они легки на ногу, точны в "
     "выстреле и успевают с чарами раньше, чем враг договорит свои. Долгой рубки они не любят: лес "
     "учит уходить от удара."},
    {"darkelf", "Тёмный эльф", 31, 38,
     "Тёмные эльфы ушли под холмы в год, когда погасли фонари, и научились видеть без них. Никто "
     "не бьёт больнее - ни сталью, ни словом. Сами они хрупки и ответного удара стараются не "
     "дожидаться."},
    {"orc", "Орк", 44, 49,
     "Орки Полынной степи хоронят не мёртвых, а обиды, поэтому живут дружно и подолгу. У них самая "
     "крепкая кость и самое ровное дыхание: там, где другие падают, орк только сердится. Чары их "
     "медлительны, зато достаются сразу всему роду."},
    {"dwarf", "Гном", 53, NO_CLASS,
     "Гномы слышат, где в камне пусто, а в кошельке звенит. Они выносливы, бережливы и умеют "
     "превратить добычу в вещь, за которую дерутся остальные. Чарам у них не учат: гномы идут "
     "только путём воина."},
}};

// The stats stand in the order of STAT_NAMES, INT STR CON MEN DEX WIT, so class 0 has STR 40 and
// WIT 11. The descriptions spell out titles from CALLINGS, and a title that is changed there has
// to be changed here too.
const std::array<StartClass, 9> START_CLASSES{{
    {0,
     {21, 40, 43, 25, 30, 11},
     "Wayfarer: держится впереди и одинаково ладит с мечом, копьём и луком. Дальше - Shieldhand, "
     "Roadblade или Latchlifter."},
    {10,
     {41, 22, 27, 39, 21, 20},
     "Lamplighter: врага жжёт издалека, своих греет вблизи. Дальше - Flamekeeper или Almsgiver."},
    {18,
     {23, 36, 36, 26, 35, 14},
     "Greenwatch: бьёт часто, ступает легко и не стоит там, куда целятся. Дальше - Alder Guard "
     "или Trailkeeper."},
    {25,
     {37, 21, 25, 40, 24, 23},
     "Leafreader: дочитывает заклинание раньше, чем упадёт лист, и бережёт силы на второе. Дальше "
     "- Rainspeaker или Seedkeeper."},
    {31,
     {25, 41, 32, 26, 34, 12},
     "Nightborn: вкладывает всё в один удар и редко нуждается в следующем. Дальше - Owl Guard или "
     "Hushfoot."},
    {38,
     {44, 23, 24, 37, 23, 19},
     "Inkreader: знает самые злые чары под холмами и держит их тонкой рукой. Дальше - Moth Mage "
     "или Veilkeeper."},
    {44,
     {18, 40, 47, 27, 26, 12},
     "Steppeborn: идёт на врага прямо и выдерживает всё, что летит навстречу. Дальше - Ironhide "
     "или Barefist."},
    {49,
     {31, 27, 31, 42, 24, 15},
     "Drumkeeper: ритмом поднимает своих и сбивает шаг чужим. Дальше - Smokereader."},
    {53,
     {20, 39, 45, 27, 29, 10},
     "Deepborn: терпит, копит и чинит, а молот держит крепко и в бою. Дальше - Ropehand или "
     "Anvilhand."},
}};

// NO_CLASS is answered with the first class as well, so a caller who asks for the mystic of a race
// has to test for NO_CLASS beforehand.
const StartClass& start_class(int id) {
    const auto found = std::ranges::find(START_CLASSES, id, &StartClass::id);
    return found == START_CLASSES.end() ? START_CLASSES.front() : *found;
}

// A known title goes out as it stands; the translation is asked just for the numbered text, so
// that 60 becomes "класс 60" in the player's language.
std::string class_title(const Node& from, int class_id) {
    const Calling* known = calling(class_id);
    return known ? known->title : from.service<I18n>().t("класс %d", class_id);
}

// The view points into the tables, so it may be kept.
std::string_view class_tag(int class_id) {
    const Calling* known = calling(class_id);
    return known ? known->tag : "";
}

// The id is not compared with the tables: one from the gap, such as 60, is still looked for by its
// picture name. Negative ids, NO_CLASS among them, end before a name is made.
TexturePtr class_icon(const Node& from, int class_id) {
    if (class_id < 0) return nullptr;
    return from.service<UiStyle>().tex(fill("ZrMetaClassIcon.classmark_%d", class_id));
}

// Races 0 to 4 have the system strings 170 to 174. The range is checked first because the fallback
// reads RACES at that place.
std::string race_name(const Node& from, int race) {
    constexpr int FIRST_NAME = 170;  // among the system strings
    if (race < 0 || race >= std::ssize(RACES)) return "?";
    return sysstring_or(from, FIRST_NAME + race, RACES[race].name);
}

// An empty string counts as missing. The fallback is a key for the translation, so it has to be
// the Russian text and not one that is translated already.
std::string sysstring_or(const Node& from, int id, std::string_view otherwise) {
    std::string known = from.service<GameData>().sysstring(id);
    return known.empty() ? from.service<I18n>().t(otherwise) : known;
}

// Codes count from 0 here and from 1 below.
const char* create_failure(int code) { return text_of(CREATE_FAILURES, code); }
const char* delete_failure(int code) { return text_of(DELETE_FAILURES, code - 1); }

// Compares letters by hand, because std::isalnum depends on the locale and must not be given a
// negative char. The size is in bytes, which equals the number of letters as long as all are
// ASCII; a Cyrillic name fails by its bytes. "Al" and "7up" pass, "A" and "a_b" do not.
bool is_character_name(std::string_view name) {
    constexpr auto fits = [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    };
    return name.size() >= 2 && name.size() <= LONGEST_NAME && std::ranges::all_of(name, fits);
}

}  // namespace kv::peoples
