/*
 * Keeps the recorded quads of canvas items in one table and their placements in another, then
 * draws the placed ones in order through an index buffer. Recording fills an item's run of slots,
 * placing updates its four cells, and end rebuilds indices and batches only when the order, a run
 * or the pages have changed. A recording stays open until the next record, place or end, which
 * close it before they do anything else. Moving, tinting or clipping an item touches only its own
 * cells and leaves its quads alone.
 */
#include "engine/render/canvas_renderer.h"

#include <algorithm>
#include <bit>
#include <glm/packing.hpp>
#include <utility>

namespace kv {
namespace {

using namespace canvas_shader;

// Bit 0 of a corner is its column, bit 1 its row, so the triangles share the diagonal from 1 to 2.
// Slot 5 gives 20, 21, 22, 22, 21, 23, and the shader divides by 4 to get the slot back.
constexpr int CORNERS[]{0, 1, 2, 2, 1, 3};  // two triangles

// An item that only moved lies on whole pixels, or its texts blur.
Placement on_pixels(Placement placement, float density) {
    Transform2& t = placement.transform;
    // With 1.5 pixels to a unit, an origin of 10.5 is 15.75 pixels, goes to 16 and comes back as
    // about 10.67 units. Scaled or turned items keep their exact origin.
    if (t.x == Vec2(1, 0) && t.y == Vec2(0, 1)) t.origin = glm::round(t.origin * density) / density;
    return placement;
}

template <class T>
ByteView bytes_of(const T* values, std::size_t count) {
    return {reinterpret_cast<const std::uint8_t*>(values), sizeof(T) * count};
}

}  // namespace

CanvasItem::~CanvasItem() {
    if (renderer_) renderer_->release(*this);
}

bool CanvasItem::outdated() const {
    // An awaited texture has arrived once its size is no longer zero. An item that was never
    // recorded has no renderer and is not outdated.
    return renderer_ && (density_ != renderer_->density_ ||
                         std::ranges::any_of(record_.awaited, [](const TexturePtr& texture) {
                             return texture->size() != Vec2(0);
                         }));
}

CanvasRenderer::CanvasRenderer(Gpu& gpu, Textures& textures, Programs& programs, Glyphs& glyphs)
    : gpu_(gpu),
      programs_(programs),
      glyphs_(glyphs),
      recorder_(textures, glyphs),
      quads_(gpu),
      items_(gpu) {}

void CanvasRenderer::release(CanvasItem& item) {
    // Otherwise the next finish_record would write to an item that is gone.
    if (recording_ == &item) recording_ = nullptr;
    if (item.run_.count > 0) slots_.give_back(item.run_.first, item.run_.count);
    // The batches may still point to this item's textures, so end has to rebuild them.
    pages_changed_ |= !item.record_.pages.empty();
    free_places_.push_back(item.place_);
}

// --- recording ---

Canvas& CanvasRenderer::record(CanvasItem& item) {
    // The recorder is shared, so the previous item's cells must reach the table before it starts
    // on another.
    finish_record();
    if (!item.renderer_) {
        item.renderer_ = this;
        item.place_ = take_place();
    }
    recording_ = &item;
    item.density_ = density_;
    recorder_.start(item.place_, 1 / density_);
    return recorder_;
}

int CanvasRenderer::take_place() {
    if (free_places_.empty()) {
        items_.reserve(++places_ * ITEM);
        return places_ - 1;
    }
    const int place = free_places_.back();
    free_places_.pop_back();
    return place;
}

int CanvasRenderer::take_slots(int count) {
    int first = slots_.take(count);
    if (first >= 0) return first;
    constexpr int FIRST_ROOM = 4096;
    // Growing by at least the present length keeps enlargements rare as records add up; a larger
    // request sets the amount itself.
    slots_.grow(std::max({count, slots_.length(), FIRST_ROOM}));
    quads_.reserve(slots_.length() * SLOT);
    return slots_.take(count);
}

// An item keeps its run of slots while the record fits, so that nothing else has to change. One
// that grew once gets some to spare.
void CanvasRenderer::finish_record() {
    if (!recording_) return;
    CanvasItem& item = *std::exchange(recording_, nullptr);
    const auto& cells = recorder_.cells();
    const int count = static_cast<int>(cells.size()) / SLOT;
    Run& run = item.run_;
    // A run of 40 slots stays for 10 to 40 slots; 9 exchange it for 9 + 2 = 11, and 41 for 41 + 10
    // = 51. A run of 3 stays even for an empty record, as 3 / 4 is 0.
    if (count > run.count || count < run.count / 4) {
        const int room = run.count > 0 ? count + count / 4 : count;
        // Goes back first so that the new run can use these slots too. Nothing needs saving, as
        // the whole run is written below.
        if (run.count > 0) slots_.give_back(run.first, run.count);
        run = {room > 0 ? take_slots(room) : 0, room};
    }
    if (run.count > 0) {
        auto* end = std::ranges::copy(cells, quads_.edit(run.first * SLOT, run.count * SLOT)).out;
        // The indices cover the whole run, so slots left over need a head of 0, or quads of an
        // earlier record would show.
        std::fill_n(end, (run.count - count) * SLOT, GpuTable::Cell(NOTHING));
    }
    // Must come before finish, which takes the recorder's record. Other pages need other batches
    // even if the run stays the same.
    pages_changed_ |= item.record_.pages != recorder_.record().pages;
    recorder_.finish(item.record_);
}

// --- a frame ---

void CanvasRenderer::begin(Vec2 size, Vec2 pixels) {
    // Only the width decides: 1920 pixels for 1280 units give 1.5. Items recorded at another
    // density become outdated.
    const float density = pixels.x / size.x;
    if (density != density_) glyphs_.set_pixel_scale(density);
    density_ = density;
    const Vec4 screen{size, density, pixels.y};
    if (!screen_buffer_) screen_buffer_ = gpu_.make_buffer(sizeof screen);
    if (std::exchange(screen_, screen) != screen)
        gpu_.write(screen_buffer_, 0, bytes_of(&screen, 1));
    placed_.clear();
    moved_ = false;
}

void CanvasRenderer::place(const CanvasItem& item, const Placement& wanted) {
    // The item may be the one still being recorded, and its run and bounds are settled only by
    // this.
    finish_record();
    if (item.run_.count == 0) return;
    if (!wanted.transform.bounds(item.record_.bounds).overlaps(wanted.clip)) return;

    const Placement placement = on_pixels(wanted, density_);
    // Compared after rounding, so a shift within the same pixel writes nothing. A new tint or clip
    // is written but does not count as movement.
    if (placement != item.placement_) {
        moved_ |= placement.transform != item.placement_.transform;
        const auto& [t, tint, clip] = item.placement_ = placement;
        const std::array<Vec4, ITEM> rows{Vec4(t.x, t.y), Vec4(t.origin, clip.at),
                                          Vec4(clip.end(), 0, 0),
                                          Vec4(tint.r, tint.g, tint.b, tint.a)};
        std::ranges::transform(rows, items_.edit(item.place_ * ITEM, ITEM),
                               std::bit_cast<GpuTable::Cell, Vec4>);
    }
    placed_.push_back({&item, item.run_});
}

bool CanvasRenderer::end() {
    finish_record();
    // Runs are compared along with items, so an item that got other slots renews the indices. New
    // quads in the same run with the same pages need only the upload below.
    if (placed_ != last_placed_ || pages_changed_) {
        moved_ = true;
        update_order();
    }
    quads_.upload();
    items_.upload();
    if (!program_) program_ = programs_.build(text());
    const BufferPart screen{&screen_buffer_, 0, sizeof screen_};
    for (std::size_t i = 0; i < batches_.size(); ++i) {
        const Batch& batch = batches_[i];
        const int end = i + 1 < batches_.size() ? batches_[i + 1].first : index_count_;
        std::array<const GpuTexture*, 2 + LANES> textures{&quads_.texture(), &items_.texture()};
        std::ranges::copy(batch.lanes, textures.begin() + 2);
        gpu_.draw({.program = &program_,
                   .indices = &index_buffer_,
                   .first = batch.first,
                   .count = end - batch.first,
                   .textures = textures,
                   .blocks = {&screen, 1},
                   .state = {.blend = Blend::premul}});
    }
    return moved_;
}

void CanvasRenderer::update_order() {
    indices_.clear();
    batches_.assign(placed_.empty() ? 0 : 1, {});
    for (const Placed& placed : placed_) add_to_batches(placed);
    upload_indices();
    last_placed_ = placed_;
    pages_changed_ = false;
}

// A new batch starts where a lane is already taken by another page.
void CanvasRenderer::add_to_batches(const Placed& placed) {
    const auto add_slots = [&](int from, int to) {
        for (int slot = placed.run.first + from; slot < placed.run.first + to; ++slot)
            for (const int corner : CORNERS) indices_.push_back(slot * 4 + corner);
    };
    const std::span<const CanvasRecord::Page> pages = placed.item->record_.pages;
    int slot = 0;
    for (std::size_t i = 0; i < pages.size(); ++i) {
        const GpuTexture* there = batches_.back().lanes[pages[i].lane];
        if (there && there != pages[i].texture) {
            // With a clashing page from slot 6 in a run of 10, slots 0 to 5 close the old batch
            // and 6 to 9 go to the new one.
            add_slots(slot, pages[i].slot);
            slot = pages[i].slot;
            batches_.push_back({static_cast<int>(indices_.size())});
            // Later slots may still use the item's earlier pages, so the new batch takes them over
            // before the clashing lane is replaced.
            for (const auto& page : pages.first(i)) batches_.back().lanes[page.lane] = page.texture;
        }
        batches_.back().lanes[pages[i].lane] = pages[i].texture;
    }
    add_slots(slot, placed.run.count);
}

void CanvasRenderer::upload_indices() {
    const std::size_t size = indices_.size() * sizeof indices_[0];
    if (size > index_buffer_.size) {
        // The new buffer has none of the old indices, so the comparison below must find nothing in
        // common and write them all. 1000 bytes get a buffer of 1024, which leaves room to grow.
        index_buffer_ = gpu_.make_buffer(std::bit_ceil(size));
        last_indices_.clear();
    }
    const auto changed = std::ranges::mismatch(indices_, last_indices_).in1;
    // When the list only lost its tail there is nothing to write, as index_count_ already leaves
    // the tail out.
    if (changed != indices_.end())
        gpu_.write(index_buffer_, (changed - indices_.begin()) * sizeof indices_[0],
                   bytes_of(&*changed, indices_.end() - changed));
    index_count_ = static_cast<int>(indices_.size());
    std::swap(indices_, last_indices_);
}

// --- for tests ---

std::vector<CanvasRenderer::Shown> CanvasRenderer::shown() const {
    std::vector<Shown> all;
    for (const auto& [item, run] : last_placed_)
        for (int slot = run.first; slot < run.first + run.count; ++slot) {
            const GpuTable::Cell* cells = quads_.at(slot * SLOT);
            const auto kind = cells->x & 7;
            // Passes over the spare slots of a run and the second slots of the kinds with more.
            if (kind == NOTHING) continue;
            const auto a = std::bit_cast<Vec4>(cells[1]), b = std::bit_cast<Vec4>(cells[2]);
            Rect area{{a.x, a.y}, {a.z, a.w}};
            // Shapes store four corners instead of a position and a size, so their area is the
            // rectangle around them.
            if (kind == SHAPE || kind == SHAPE_MORE) {
                const Vec2 least =
                    glm::min(glm::min(Vec2(a), Vec2(a.z, a.w)), glm::min(Vec2(b), Vec2(b.z, b.w)));
                const Vec2 most =
                    glm::max(glm::max(Vec2(a), Vec2(a.z, a.w)), glm::max(Vec2(b), Vec2(b.z, b.w)));
                area = {least, most - least};
            }
            const Vec2 rg = glm::unpackHalf2x16(cells->z), ba = glm::unpackHalf2x16(cells->w);
            const Placement& at = item->placement_;
            all.push_back({item, at.transform.bounds(area).common(at.clip),
                           Colour{rg.x, rg.y, ba.x, ba.y} * at.tint, kind == PICTURE});
        }
    return all;
}

}  // namespace kv
