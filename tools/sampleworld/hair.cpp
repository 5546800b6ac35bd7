/*
 * Builds the mesh of a haircut, and of a beard if the skull has one, from tubes, lumps and rods
 * gathered in one `Sculpture`. The constructor of `Hairdresser` first closes a cap around the head
 * from rows of measures, then adds what the cut has besides: locks, tails, plaits or ropes. A hat
 * swaps in flatter rows and drops what would stick out through it. `hair` then adds the beard,
 * finishes the mesh and lays picture coordinates over it. Measures are in hundredths of HEAD_SIZE,
 * with x ahead, y up and z to the side.
 */
#include <algorithm>
#include <cmath>
#include <span>

#include "sampleworld/heads.h"
#include "sampleworld/human.h"

namespace kv::sample {
namespace {

// A height of the hair: how far ahead its middle is, half its depth and width.
struct Row {
    // The front of a row lies at `ahead` + `depth`, its back at `ahead` - `depth`. Rows are listed
    // upwards, and `add_cap` joins slices of several tables, so adding or removing one shifts what
    // the slices hold.
    float height, ahead, depth, width;
};
// From the nape to the crown. Above the brow it reaches further than the head.
constexpr Row SHORT[]{
    {44.5f, -2.2f, 0.9f, 1.9f}, {45.3f, -1.9f, 1.8f, 2.7f},  {46.4f, -1.6f, 2.3f, 3.3f},
    {48, -1.2f, 2.7f, 3.5f},    {49.4f, -0.4f, 3.6f, 3.45f}, {50.2f, 0, 3.95f, 3.35f},
    {51.3f, 0, 3.3f, 2.95f},    {52.2f, -0.1f, 2.2f, 2.15f}, {52.7f, -0.15f, 1.05f, 1.1f}};
// For under a hat: it reaches 3.5 in depth where SHORT has 3.95, and ends at 51.8 instead of 52.7.
constexpr Row PRESSED[]{{44.5f, -2.2f, 0.9f, 1.9f},  {45.3f, -1.9f, 1.8f, 2.7f},
                        {46.4f, -1.4f, 2.3f, 3.2f},  {47.2f, -0.8f, 2.9f, 3.4f},
                        {48.2f, -0.4f, 3.3f, 3.45f}, {49.4f, -0.3f, 3.5f, 3.35f},
                        {50.6f, -0.3f, 2.9f, 2.7f},  {51.8f, -0.3f, 1, 1}};
// Combed back: the forehead and the ears are free.
constexpr Row SLEEK[]{
    {44.5f, -2.2f, 0.9f, 1.9f},  {45.3f, -2.0f, 1.8f, 2.6f}, {46.6f, -1.9f, 2.2f, 3.0f},
    {48.2f, -1.7f, 2.4f, 3.2f},  {49.6f, -1.0f, 3.0f, 3.3f}, {50.7f, -0.3f, 3.5f, 3.05f},
    {51.6f, -0.2f, 2.8f, 2.55f}, {52.3f, -0.2f, 1.8f, 1.8f}, {52.7f, -0.2f, 0.8f, 0.9f}};
// What hangs below, down to where a cap begins.
constexpr Row DOWN_THE_BACK[]{{34.5f, -2.9f, 0.8f, 2.4f},  {37, -2.7f, 1.5f, 3.5f},
                              {41, -2.1f, 2.1f, 3.8f},     {44.4f, -1.3f, 2.4f, 3.45f},
                              {46.4f, -0.85f, 2.9f, 3.6f}, {48, -0.45f, 3.3f, 3.55f}};
// Keeps clear of the face: at 44.4 its front lies at -2.3 + 1.7 = -0.6, while TO_THE_CHIN comes
// forward to 1.9 at 45.
constexpr Row BEHIND_EARS[]{{33, -3.3f, 0.5f, 1.4f},
                            {36, -3.2f, 1.1f, 2.6f},
                            {40.5f, -2.8f, 1.5f, 3.1f},
                            {44.4f, -2.3f, 1.7f, 2.9f}};
constexpr Row TO_THE_CHIN[]{{42.3f, -1.1f, 2.3f, 3.3f},
                            {43.2f, -1.0f, 2.7f, 3.8f},
                            {45, -0.9f, 2.8f, 3.85f},
                            {46.8f, -0.7f, 3.0f, 3.75f},
                            {48.4f, -0.4f, 3.35f, 3.6f}};

// A place on the head, half as thick as that.
struct Knot {
    // `half` holds half the thickness in two directions, in the same measure as `at`.
    Vec3 at;
    Vec2 half;
};

// Use it in this order: construct, `add_beard` if wanted, then `finish`. The pieces share
// `shape_`, whose `bend` is set around single tubes and has to be cleared after them, or the next
// pieces would be rippled too.
class Hairdresser {
public:
    Hairdresser(Haircut cut, bool under_hat) : cut_(cut), under_hat_(under_hat) {
        // For lumps and rods, which are given no bone; rings name theirs themselves.
        shape_.bone = HEAD;
        add_cap();
        add_more();
    }

    void add_beard();
    MeshData finish() { return shape_.finish(true); }

private:
    static Ring ring(const Row& row) {
        // The braces make a Knot, so this goes on to the function below, which does the scaling.
        return ring({{row.ahead, row.height, 0}, {row.depth, row.width}});
    }
    static Ring ring(const Knot& knot) {
        return {head_point(knot.at), knot.half * HEAD_SIZE * 0.01f, WHITE, HEAD, HEAD};
    }
    void tube(std::initializer_list<Knot> knots, int sides) {
        std::vector<Ring> rings;
        for (const Knot& knot : knots) rings.push_back(ring(knot));
        shape_.tube(rings, sides);
    }
    void lump(Vec3 middle, Vec3 half, float rugged = 0.04f) {
        shape_.lump(head_point(middle), half * HEAD_SIZE * 0.01f, rugged, cut_, 10);
    }

    void add_cap() {
        std::vector<Ring> rings;
        const auto add = [&](std::span<const Row> rows) {
            for (const Row& row : rows) rings.push_back(ring(row));
        };
        // As spans they can be cut into slices and keep their lengths.
        const std::span<const Row> pressed = PRESSED, brushed = SHORT, sleek = SLEEK;
        // Slices are chosen so that heights go on rising where two tables meet: DOWN_THE_BACK ends
        // at 48 and the last five rows of SHORT begin at 49.4. An overlap would fold the tube into
        // itself.
        switch (cut_) {
            case LONG:
                add(DOWN_THE_BACK);
                add(under_hat_ ? pressed.last(3) : brushed.last(5));
                break;
            case BOB:
                add(TO_THE_CHIN);
                add(under_hat_ ? pressed.last(3) : brushed.last(5));
                break;
            case SWEPT:
            case ELVEN:
                add(BEHIND_EARS);
                add(under_hat_ ? pressed.subspan(2) : sleek.subspan(1));
                break;
            case CREST:
                // Without a hat the sides are bare, so there is no cap at all. Under one, a small
                // patch at the nape is left to be seen.
                if (!under_hat_) return;
                add(pressed.first(2));
                rings.push_back(ring(Row{46, -2.4f, 0.8f, 1.6f}));
                break;
            case CROWN_TAIL:
            case ROPES:
                add(under_hat_ ? pressed : sleek);
                break;
            case FRINGE:
                add(pressed.first(5));
                // Closes the cap low, at 48.6, so that the crown stays free.
                rings.push_back(ring(Row{48.6f, -0.6f, 2.6f, 2.8f}));
                break;
            default:
                add(under_hat_ ? pressed : brushed);
        }
        shape_.bend = [](Vec3 at) {  // strands, smooth at the crown and around the face
            // A whole number, so that the ripple is 0 on both sides of the line at the back where
            // the angle jumps from half a turn to minus half a turn.
            constexpr float STRANDS = 8, DEEP = 0.0022f, CROWN = 52;
            const Vec3 middle = head_point({-0.3f, CROWN, 0});
            // The angle is 0 straight ahead. `low` fades the ripple out over the last 0.02 below
            // the crown, counted in the mesh's own measure. `behind` is 0 up to 60 degrees from
            // the front and full from 90 on, so the hair around the face stays smooth.
            const float turn = std::atan2(at.z - middle.z, at.x - middle.x),
                        low = glm::clamp((middle.y - at.y) * 50, 0.0f, 1.0f),
                        behind = glm::clamp(1 - 2 * std::cos(turn), 0.0f, 1.0f);
            return at + Vec3(std::cos(turn), 0, std::sin(turn)) *
                            (DEEP * low * behind * std::sin(turn * STRANDS));
        };
        shape_.tube(rings, 16);
        shape_.bend = nullptr;
    }

    // Cuts that are not named here consist of the cap alone. Pieces that hang below a hat stay
    // when one is worn.
    void add_more() {
        switch (cut_) {
            case WAVES:
            case PARTED:
                if (!under_hat_) add_waves(cut_ == PARTED ? 1.2f : 0);
                break;
            case TAIL:
                if (!under_hat_) lump({-4.4f, 48.8f, 0}, {1.2f, 1.1f, 1.1f});
                // Hangs from 48.8 down to 40.4. Under a hat it comes closer to the head, as the
                // knot that held it away is left out.
                lump({under_hat_ ? -4.4f : -5.2f, 44.6f, 0}, {1.1f, 4.2f, 1.2f}, 0.06f);
                break;
            case LONG:
                if (!under_hat_) add_curtain(41.4f);
                break;
            case BOB:
                if (!under_hat_) add_curtain(43.6f);
                break;
            case KNOT:
                if (!under_hat_) add_parting();
                if (!under_hat_) lump({-2, 53, 0}, {1.6f, 1.4f, 1.6f});
                break;
            case PLAITS:
                // Ends at 46.4, about where the plaits begin.
                if (!under_hat_) add_curtain(46.4f);
                for (const float side : {-1.0f, 1.0f}) add_plait(side, 0.85f, 33.5f);
                break;
            case SWEPT:
                if (!under_hat_) add_parting();
                break;
            case ELVEN:
                if (!under_hat_) add_parting();
                for (const float side : {-1.0f, 1.0f}) add_plait(side, 0.42f, 38);
                break;
            case CREST:
                if (!under_hat_) add_crest();
                break;
            case ROPES:
                add_ropes();
                break;
            case CROWN_TAIL:
                if (under_hat_) break;
                add_parting();
                shape_.colour = WHITE;
                // The radii of a rod are not scaled like those of knots, so they are given in the
                // mesh's own measure. The tail's first knot lies just below the upper end of the
                // rod, which hides the joint.
                shape_.rod(head_point({-1.6f, 52, 0}), head_point({-2.4f, 54.2f, 0}), 0.011f,
                           0.009f);
                tube({{{-1.8f, 54.1f, 0}, Vec2(0.5f)},
                      {{-3.6f, 54.2f, 0}, Vec2(1.05f)},
                      {{-5.4f, 52.9f, 0}, Vec2(1.35f)},
                      {{-6.4f, 50, 0}, Vec2(1.45f)},
                      {{-6.6f, 46, 0}, Vec2(1.25f)},
                      {{-6.2f, 42.6f, 0}, Vec2(0.75f)},
                      {{-5.7f, 40, 0}, Vec2(0.12f)}},
                     8);
                break;
            default:;
        }
    }

    // Parted in the middle, down to that height before the ears.
    void add_curtain(float end) {
        for (const float side : {-1.0f, 1.0f}) {
            // Both this and the maxima below keep the knots going downwards for any end in use.
            // With 41.4 the last three lie at 47, 43.2 and 41.4, with 46.4 at 47.4, 46.8 and 46.4;
            // without the maxima the latter would drop to 44.4 and turn back up.
            const float low = std::min(44.4f, end + 1.8f);
            tube({{{0.5f, 52.1f, side * 0.2f}, {0.3f, 0.5f}},
                  {{2.6f, 51.4f, side * 1.1f}, {1.1f, 0.8f}},
                  {{2.8f, 49.8f, side * 2.2f}, {1.05f, 0.8f}},
                  {{1.75f, std::max(47.0f, end + 1), side * 3.0f}, {0.95f, 0.6f}},
                  {{1.1f, std::max(low, end + 0.4f), side * 3.3f}, {0.85f, 0.5f}},
                  {{0.2f, end, side * 3.5f}, {0.5f, 0.3f}}},
                 8);
        }
    }

    // From the middle of the brow back above the ears.
    void add_parting() {
        // Both halves begin 0.1 from the middle but are 0.25 thick to each side, so they overlap
        // there and leave no gap.
        for (const float side : {-1.0f, 1.0f})
            tube({{{2.9f, 51.3f, side * 0.1f}, Vec2(0.25f)},
                  {{3.0f, 50.7f, side * 1.1f}, {0.55f, 0.6f}},
                  {{2.35f, 50.3f, side * 2.1f}, {0.65f, 0.6f}},
                  {{1, 50.3f, side * 2.9f}, {0.8f, 0.55f}},
                  {{-1, 50.2f, side * 3.1f}, {0.75f, 0.45f}},
                  {{-2.8f, 49.6f, side * 2.7f}, Vec2(0.2f)}},
                 7);
    }

    // Above the brow.
    void add_waves(float to_side) {
        // Five locks side by side that draw together towards the back, since `narrow` falls from
        // 1.15 to 0.6.
        for (int lock = -2; lock <= 2; ++lock) {
            const auto out = static_cast<float>(lock);
            // Every second lock is raised. The remainder of -1 is -1 and not 1, so the test has to
            // be against 0 to treat both sides alike.
            const float lift = lock % 2 == 0 ? 0 : 0.35f;
            const auto at = [&](float ahead, float height, float narrow, float thick) {
                // Outer locks lie further back and lower, the outermost by 0.6 and 1.2. `to_side`
                // swings them all around a line at -2: with 1.2 they move 1.2 * 5.5 * 0.3 = 1.98
                // sideways at the brow, but just 0.36 the other way at the back end.
                return Knot{{ahead - std::abs(out) * 0.3f + lift * 0.6f,
                             height - std::abs(out) * std::abs(out) * 0.3f + lift * thick,
                             out * narrow + to_side * (ahead + 2) * 0.3f},
                            {thick * 0.85f, thick * 1.5f}};
            };
            tube({at(3.5f, 49.2f, 1.15f, 0.15f), at(3.45f, 50.6f, 1.1f, 0.8f),
                  at(1.9f, 51.9f, 0.95f, 0.95f), at(-0.9f, 52.3f, 0.75f, 0.75f),
                  at(-3, 51, 0.6f, 0.2f)},
                 7);
        }
    }

    // From the temple over the breast. Its end stays there when the head turns.
    void add_plait(float side, float thick, float end) {
        std::vector<Ring> rings;
        constexpr int BULGES = 6;
        const Vec3 top{0.6f, 46.6f, side * 3.3f}, chin{1.6f, 42.4f, side * 3.6f},
            tip{3.9f, end, side * 3.2f};
        for (int i = 0; i <= 2 * BULGES; ++i) {
            const float way = static_cast<float>(i) / (2 * BULGES);
            // A curve that starts at `top`, ends at `tip` and is drawn towards `chin` without
            // touching it. Halfway it takes a quarter of each end and half of `chin`, which puts
            // it 1.925 ahead.
            const Vec3 at = glm::mix(glm::mix(top, chin, way), glm::mix(chin, tip, way), way);
            // Thick and thin rings take turns and make the strands of the plait; the last is
            // halved to a tip. With 0.85 that is 0.935, 0.612 and at the end 0.306.
            const float half = thick * (i % 2 == 1 ? 1.1f : 0.72f) * (i == 2 * BULGES ? 0.5f : 1);
            Ring next = ring({at, Vec2(half)});
            // The hold passes from head to chest on the way down: ring 2 still follows the head
            // alone, ring 3 the chest by 0.1, ring 9 by 0.9 and ring 10 wholly.
            next.next = CHEST;
            next.share = glm::clamp(way * 1.6f - 0.3f, 0.0f, 1.0f);
            rings.push_back(next);
        }
        shape_.tube(rings, 6);
    }

    // A strip that stands upright from the brow to the nape.
    void add_crest() {
        std::vector<Ring> rings{ring({{3.6f, 51.2f, 0}, Vec2(0.2f)})};
        constexpr int SPIKES = 11;
        for (int i = 1; i < SPIKES; ++i) {
            // Runs along an arc over the head, from 0.86 at the first ring to 3.24, a little past
            // straight back. Spikes alternate between tall and short and shrink backwards, from
            // 2.475 to about 1.14. The thin rings before and after the loop close both ends.
            const float turn = 0.6f + 2.9f * static_cast<float>(i) / SPIKES,
                        tall =
                            (i % 2 == 0 ? 1.75f : 2.25f) * (1.15f - 0.05f * static_cast<float>(i));
            rings.push_back(ring(
                {{3.7f * std::cos(turn) - 0.3f, 48.6f + 3.6f * std::sin(turn), 0}, {tall, 0.95f}}));
        }
        rings.push_back(ring({{-3.8f, 46, 0}, Vec2(0.2f)}));
        shape_.tube(rings, 8);
    }

    // Thick and twisted, around the back and the sides.
    void add_ropes() {
        constexpr int ROPE_COUNT = 11;
        for (int i = 0; i < ROPE_COUNT; ++i) {
            // From 75.6 degrees on one side over 180 at the sixth rope to 284.4 on the other, so
            // both sides match and the face stays free. Another ROPE_COUNT needs another step to
            // keep that.
            const float turn = (0.42f + 0.116f * static_cast<float>(i)) * 3.14159265f;
            const Vec3 out(std::cos(turn), 0, std::sin(turn));
            // Lengths repeat as 8.4, 11.4 and 9.9, so that the ends do not form a straight line.
            const float length = 8.4f + 3 * static_cast<float>(i * 5 % 3) / 2;
            const auto at = [&](float away, float height, float thick) {
                return Knot{Vec3(-0.6f, height, 0) + out * away, Vec2(thick)};
            };
            // Under a hat the ropes start at 48 rather than at the crown, but end at the same
            // heights.
            if (under_hat_)
                tube({at(2.6f, 48, 0.5f), at(3.7f, 46, 0.65f), at(3.9f, 43, 0.7f),
                      at(3.7f, 49.5f - length, 0.3f)},
                     5);
            else
                tube({at(1.2f, 52, 0.5f), at(3.1f, 50.6f, 0.7f), at(3.9f, 47.4f, 0.72f),
                      at(4, 44, 0.75f), at(3.7f, 49.5f - length, 0.3f)},
                     5);
        }
    }

    Sculpture shape_;
    const Haircut cut_;
    const bool under_hat_;
};

void Hairdresser::add_beard() {
    shape_.bend = [](Vec3 at) {  // strands
        constexpr float STRANDS = 9;
        const float turn = std::atan2(at.z, at.x - 0.025f);
        return Vec3(at.x, at.y, at.z) +
               Vec3(std::cos(turn), 0, std::sin(turn)) * (0.0016f * std::sin(turn * STRANDS));
    };
    // Upwards from the tip. The last two rows lie just 0.2 apart while the depth falls by a third,
    // which closes the top almost flat below the mouth.
    std::vector<Ring> rings;
    for (const Row& row : {Row{37.2f, 2.5f, 0.2f, 0.3f},
                           {38.4f, 2.7f, 0.8f, 0.9f},
                           {40.2f, 2.8f, 1.2f, 1.6f},
                           {42, 2.6f, 1.45f, 2.2f},
                           {43.2f, 2.2f, 1.6f, 2.5f},
                           {43.9f, 1.9f, 1.5f, 2.5f},
                           {44.1f, 1.8f, 1, 2.2f}})
        rings.push_back(ring(row));
    shape_.tube(rings, 18);
    shape_.bend = nullptr;
    for (const float side : {-1.0f, 1.0f}) {
        // Whiskers that widen downwards and join the beard to the hair before the ears. They come
        // after `bend` is cleared and so stay smooth.
        shape_.rod(head_point({0.7f, 47.8f, side * 2.7f}), head_point({1.5f, 43.4f, side * 2.2f}),
                   0.005f, 0.012f, 8);
        // Half of the moustache. It begins 0.1 from the middle with a thickness of 0.34 to each
        // side, so it runs into the other half.
        tube({{{3.6f, 45.1f, side * 0.1f}, Vec2(0.34f)},
              {{3.65f, 44.95f, side * 0.8f}, Vec2(0.45f)},
              {{3.2f, 44.3f, side * 1.6f}, Vec2(0.34f)},
              {{3.1f, 43.5f, side * 1.8f}, Vec2(0.1f)}},
             7);
    }
}

}  // namespace

MeshData hair(const Skull& skull, Haircut cut, bool under_hat) {
    Hairdresser hairdresser(cut, under_hat);
    // Neither the cut nor a hat changes the beard.
    if (skull.bearded) hairdresser.add_beard();
    MeshData mesh = hairdresser.finish();
    set_head_coordinates(mesh, [](Vec3 corner) {
        // Lays the picture on from the front: z = 2.1 gives 0.5 + 0.2 = 0.7 across, and a height
        // of 43.35 gives 0.5 down. What is above 53 or below about 33.7, such as the top of a tail
        // or the end of a plait, stays at 0.02 or 0.98, just inside the border.
        return Vec2(0.5f + corner.z / 10.5f, glm::clamp((53 - corner.y) / 19.3f, 0.02f, 0.98f));
    });
    return mesh;
}

}  // namespace kv::sample
