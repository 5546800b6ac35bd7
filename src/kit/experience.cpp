/*
 * Turns total experience into the share of the current level gained, by a table of where each
 * level begins. Level n runs from entry n - 1 to entry n, so the table must keep rising, or the
 * division would have no width to divide by. The last entries exceed 32 bits.
 */
#include "kit/experience.h"

#include <algorithm>
#include <iterator>

namespace kv {
namespace {

// Where each level begins, from the first one on.
constexpr std::int64_t STARTS[]{
    // clang-format off
    0, 68, 363, 1'168, 2'884, 6'038, 11'287, 19'423, 31'378, 48'229, 71'201, 101'676, 141'192,
    191'452, 254'327, 331'864, 426'284, 539'995, 675'590, 835'854, 1'023'775, 1'242'536, 1'495'531,
    1'786'365, 2'118'860, 2'497'059, 2'925'229, 3'407'873, 3'949'727, 4'555'766, 5'231'213,
    5'981'539, 6'812'472, 7'729'999, 8'740'372, 9'850'111, 11'066'012, 12'395'149, 13'844'879,
    15'422'851, 17'137'002, 18'995'573, 21'007'103, 23'180'442, 25'524'751, 28'049'509, 30'764'519,
    33'679'907, 36'806'133, 40'153'995, 45'524'865, 51'262'204, 57'383'682, 63'907'585, 70'852'742,
    80'700'339, 91'162'131, 102'265'326, 114'038'008, 126'509'030, 146'307'211, 167'243'291,
    189'363'788, 212'716'741, 237'351'413, 271'973'532, 308'441'375, 346'825'235, 387'197'529,
    429'632'402, 474'205'751, 532'692'055, 606'319'094, 696'376'867, 804'219'972, 931'275'828,
    1'151'275'834, 1'511'275'834, 2'099'275'834, 4'200'000'000, 6'300'000'000,
    // clang-format on
};

}  // namespace

float level_progress(int level, std::int64_t experience) {
    // The last entry begins a level that has no end: with 81 entries, 80 is the last level with a
    // share.
    if (level < 1 || level >= std::ssize(STARTS)) return 0;
    const std::int64_t from = STARTS[level - 1], to = STARTS[level];
    // At level 1, 34 of the 68 points give 0.5.
    const double share = (static_cast<double>(experience) - static_cast<double>(from)) /
                         static_cast<double>(to - from);
    // Experience outside the level's range gives 0 or 1.
    return static_cast<float>(std::clamp(share, 0.0, 1.0));
}

}  // namespace kv
