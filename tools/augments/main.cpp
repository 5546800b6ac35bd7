/*
 * Builds a table of numbered options and writes it to the file named on the command line, as a C++
 * source holding one raw string. make_blocks() draws the stat gains, fit() shortens some of them
 * until the text has exactly LENGTH characters, and table() turns them into rows, for fit() to
 * measure and for main() to write. Except for a few fixed ones at the end, ids follow from the
 * order of the rows, so another stat, skill or block shifts those after it.
 */
#include <algorithm>
#include <array>
#include <cstdlib>
#include <fstream>
#include <random>
#include <string>
#include <vector>

// Writes the table of what augmentation can add to items, as a source of the program: `augments
// FILE`. The same program always writes the same bytes.
namespace {

constexpr std::size_t LENGTH = 441'851;  // of the table
constexpr int BLOCKS = 160;

// Values are in thousandths.
struct Range {
    int least, most;
};
struct Stat {
    const char* key;
    Range alone, in_pair;
};
constexpr std::array STATS{Stat{"pDef", {10'300, 38'255}, {5'150, 19'674}},
                           Stat{"mDef", {8'220, 30'800}, {4'086, 15'840}},
                           Stat{"maxHp", {25'500, 155'680}, {12'744, 80'064}},
                           Stat{"maxMp", {12'260, 115'150}, {6'130, 59'220}},
                           Stat{"maxCp", {38'496, 214'994}, {19'240, 110'568}},
                           Stat{"pAtk", {4'400, 24'220}, {2'200, 12'456}},
                           Stat{"mAtk", {5'040, 28'280}, {2'520, 14'544}},
                           Stat{"regHp", {171, 814}, {81, 407}},
                           Stat{"regMp", {102, 400}, {49, 204}},
                           Stat{"regCp", {171, 814}, {81, 407}},
                           Stat{"rEvas", {1'036, 3'023}, {459, 1'587}},
                           Stat{"accCombat", {1'036, 3'023}, {459, 1'587}},
                           Stat{"baseCrit", {11'224, 32'735}, {4'976, 15'549}}};

// What a stat gains alone, and as the first or the second one of a pair.
struct Gain {
    int alone, first, second;
};
using Block = std::array<Gain, STATS.size()>;

std::string decimal(int thousandths) {
    // Adding 1000 keeps leading zeros: 1'036 gives 1036, then .036 and at last 1.036.
    std::string text = std::to_string(1000 + thousandths % 1000);
    text[0] = '.';
    text = std::to_string(thousandths / 1000) + text;
    // The dot is still there to stop the trimming, so 10'000 becomes 10 and not 1.
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text;
}

int within(Range range, int value) { return std::clamp(value, range.least, range.most); }

// Two halves that are equal or nearly so.
Gain halved(const Stat& stat, int alone, bool equal, int tilt) {
    // For 20'000 and a tilt of 5 this is 10'000 + 1 + 100 = 10'101, which leaves 9'899 for the
    // second.
    const int first = alone / 2 + (equal ? 0 : 1 + alone * tilt / 1000);
    return {alone, within(stat.in_pair, first),
            within(stat.in_pair, equal ? first : alone - first)};
}

std::vector<Block> make_blocks() {
    constexpr int WEAKEST = 15, STRONGEST = BLOCKS - 1;
    std::vector<Block> blocks(BLOCKS);
    std::minstd_rand chance;  // the same everywhere
    // Plain remainders, because the standard fixes the engine's numbers but not those of its
    // distributions.
    const auto up_to = [&](int most) { return static_cast<int>(chance() % (most + 1)); };
    for (int k = 0; k < BLOCKS; ++k) {
        const int strength = up_to(950);
        for (std::size_t i = 0; i < STATS.size(); ++i) {
            const auto& [key, alone, in_pair] = STATS[i];
            // strength + up_to(40) is at most 990, so a drawn value stays below the top of its
            // range. pDef at 500 gives 10'300 + 27'955 * 500 / 1000 = 24'277.
            const int value =
                alone.least + (alone.most - alone.least) * (strength + up_to(40)) / 1000;
            blocks[k][i] = halved(STATS[i], value, k % 16 < 7, 1 + up_to(11));
            // The two special blocks replace values already drawn, so the random sequence stays
            // the same for the others.
            if (k == WEAKEST)
                blocks[k][i] = {alone.least,
                                std::max(alone.least - in_pair.least, in_pair.least + 1),
                                in_pair.least};
            if (k == STRONGEST)
                blocks[k][i] = {alone.most, in_pair.most,
                                std::min(alone.most - in_pair.most, in_pair.most - 1)};
        }
    }
    // These never come second, and never first.
    blocks[WEAKEST].front().first = STATS.front().in_pair.least;
    // baseCrit comes last and is never first in a pair, so its upper limit has to stand in second;
    // the loop gave it 15'548 there.
    blocks[STRONGEST].back().second = STATS.back().in_pair.most;
    // Fixed halves, 15.45 = 2 * 7.725, which fit() leaves alone since it starts at block 1.
    blocks[0][0] = {15'450, 7'725, 7'725};
    blocks[0][1] = {12'330, 6'165, 6'165};
    return blocks;
}

class Rows {
public:
    void add(int id, const std::string& option) {
        if (!text.empty()) text += '\n';
        text += std::to_string(id) + ' ' + option;
    }
    std::string text;
};

int add_stats(Rows& rows, const std::vector<Block>& blocks) {
    int id = 1;
    for (const Block& block : blocks) {
        const auto gain = [](std::size_t stat, int value) {
            return std::string(STATS[stat].key) + '=' + decimal(value);
        };
        // One block makes 13 single rows and 13 * 12 / 2 = 78 pairs, so 160 blocks take the ids 1
        // to 14'560.
        for (std::size_t i = 0; i < STATS.size(); ++i) rows.add(id++, gain(i, block[i].alone));
        for (std::size_t i = 0; i < STATS.size(); ++i)
            for (std::size_t j = i + 1; j < STATS.size(); ++j)
                rows.add(id++, gain(i, block[i].first) + ';' + gain(j, block[j].second));
    }
    return id;
}

std::string skill_option(int skill, int band) {
    constexpr int LAST_TRIGGERED = 3122, FIRST_SLOW = 3243, FIRST_SINGLE = 3235;
    const auto option = [&](char kind, int level) {
        return kind + std::to_string(skill) + '.' + std::to_string(level);
    };
    const bool always = skill == 3088 || skill == 3101 || skill == 3116;
    if (skill <= LAST_TRIGGERED && !always)
        return option('T', band) + (skill < 3095   ? ".ATTACK.1"
                                    : skill < 3108 ? ".OFFENSIVE_MAGICAL_SKILL_USE.2"
                                                   : ".CRIT.5");
    // Must be asked before FIRST_SINGLE, which is lower. Two bands share a level: 1 and 2 give 1,
    // 9 and 10 give 5.
    if (skill >= FIRST_SLOW) return option('S', (band + 1) / 2);
    return option('S', skill >= FIRST_SINGLE ? 1 : band);
}

std::string table(const std::vector<Block>& blocks) {
    constexpr int FIRST_SKILL = 3080, LAST_SKILL = 3259, BANDS = 10;
    Rows rows;
    int id = add_stats(rows, blocks);
    // 178 skills in 10 bands take the ids 14'561 to 16'340, and the 40 rows after them end at
    // 16'380.
    for (int band = 1; band <= BANDS; ++band)
        for (int skill = FIRST_SKILL; skill <= LAST_SKILL; ++skill)
            if (skill != 3166 && skill != 3242) rows.add(id++, skill_option(skill, band));
    for (int round = 0; round < 10; ++round)
        for (const char* power : {"STR=1", "CON=1", "INT=1", "MEN=1"}) rows.add(id++, power);
    for (int i = 0; i < 12; ++i)
        rows.add(99'001 + i, "S9045." + std::to_string(std::min(i + 1, BANDS)));
    rows.add(99'020, "S9053.1");
    rows.add(99'021, "S9051.1");
    return rows.text;
}

// How many characters of the table tell of a gain.
std::size_t length(const Gain& gain, std::size_t stat) {
    // Alone once, first in the pairs with a later stat, second in those with an earlier one: 13
    // values in all.
    return decimal(gain.alone).size() + decimal(gain.first).size() * (STATS.size() - 1 - stat) +
           decimal(gain.second).size() * stat;
}

// Leaves out thousandths until the table has its length.
void fit(std::vector<Block>& blocks) {
    // Unsigned: a table that is too short at the start gives a huge surplus, which ends in
    // abort().
    std::size_t surplus = table(blocks).size() - LENGTH;
    const auto rounded = [](int value) { return value - value % 10; };
    for (std::size_t k = 1; k < blocks.size(); ++k)
        for (std::size_t i = 0; i < STATS.size(); ++i) {
            Gain& gain = blocks[k][i];
            const Range range = STATS[i].alone;
            if (gain.alone < 10'000 || gain.alone == range.least || gain.alone == range.most)
                continue;
            const Gain all{rounded(gain.alone), rounded(gain.first), rounded(gain.second)};
            // 24'277 becomes 24'270, one character less. Rounding all three saves the most;
            // rounding just the alone value can use up a small remainder. Once the first is taken,
            // the second, if longer, makes the subtraction wrap round and is skipped.
            for (const Gain& shorter : {all, Gain{all.alone, gain.first, gain.second}}) {
                const std::size_t saved = length(gain, i) - length(shorter, i);
                if (saved > surplus) continue;
                gain = shorter;
                surplus -= saved;
            }
        }
    if (surplus > 0) std::abort();
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) return 1;
    std::vector<Block> blocks = make_blocks();
    fit(blocks);
    std::ofstream file(argv[1]);
    file << "#include \"kit/augment_options.h\"\n\nnamespace kv {\n\n"
         << "const std::string_view AUGMENT_OPTIONS = R\"(" << table(blocks)
         << ")\";\n\n}  // namespace kv\n";
    // A failed opening or write leaves the stream in a failed state, so this one check covers
    // both.
    return file.flush() ? 0 : 1;
}
