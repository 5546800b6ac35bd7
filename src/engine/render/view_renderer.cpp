/*
 * Draws the shown views of worlds in two stages. First each view is prepared in memory: what casts
 * shadows and what is seen is collected, sorted and merged into batches, while instances, bones
 * and blocks gather in buffers common to the whole frame. Then these buffers go up once and the
 * recorded passes run. A pass names its batches by index and its block by its place in the stream,
 * so nothing may be added once the upload has begun. The lists of items are scratch space,
 * refilled for each pass.
 */
#include "engine/render/view_renderer.h"

#include <algorithm>
#include <bit>
#include <glm/ext/matrix_clip_space.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <tuple>
#include <utility>

#include "engine/render/shapes.h"

namespace kv {
namespace {

using namespace surface_shader;
using Type = VertexAttribute::Type;

// A skinned instance is followed by the number of its first bone.
constexpr std::uint8_t PLAIN_STEP = sizeof(Instance), SKINNED_STEP = PLAIN_STEP + sizeof(float);

// STEP is the way from one instance to the next. The offsets follow the five rows of `Instance`,
// 16 bytes each; the number of the bone lies right behind them, at 80.
template <std::uint8_t STEP>
constexpr std::array<VertexAttribute, 6> INSTANCE{{{ROW_X, 4, Type::floats, STEP, 0},
                                                   {ROW_Y, 4, Type::floats, STEP, 16},
                                                   {ROW_Z, 4, Type::floats, STEP, 32},
                                                   {TINT, 4, Type::floats, STEP, 48},
                                                   {CUSTOM, 4, Type::floats, STEP, 64},
                                                   {BONES, 1, Type::floats, STEP, 80}}};

bool is_blended(const Drawable& d) { return d.material->shader()->rules.blend != Blend::off; }

// Without a box of the whole, its instances are looked at one by one.
bool is_unseen(const Drawable& d, std::span<const Plane> planes) {
    return !d.bounds.empty() && is_outside(d.bounds, planes);
}
bool is_inside(const Box3& box, std::span<const Plane> planes) {
    // The planes face outwards. A box is inside when its centre lies at least as deep as the box
    // reaches along the normal: half sizes of (1, 2, 3) and a normal of (0, 1, 0) ask for a
    // distance of -2 or less. Without planes the answer is yes.
    return std::ranges::all_of(planes, [&](const Plane& plane) {
        return plane.distance(box.centre()) <= -glm::dot(glm::abs(plane.normal), box.half());
    });
}
Vec3 centre_of(const Drawable& d) { return d.bounds.empty() ? d.place.origin : d.bounds.centre(); }

// 1 up to the end of the range, then down to 0 over the margin.
float fade_at(const Drawable& d, float distance) {
    // With an end of 100 and a margin of 20, a distance of 110 gives 0.5. A margin of 0 leaves
    // nothing for the division below, since this line has caught whatever is past the end.
    if (distance < d.begin || distance >= d.end + d.margin) return 0;
    return distance <= d.end ? 1 : 1 - (distance - d.end) / d.margin;
}

Instance placed(const Instance& outer, const Instance& i, Colour tint) {
    // A product of two matrices by rows: the last row of the inner one would be (0, 0, 0, 1), so
    // it adds just the outer shift. The custom numbers stay those of the inner instance.
    const auto row = [&](Vec4 o) { return i.x * o.x + i.y * o.y + i.z * o.z + Vec4(0, 0, 0, o.w); };
    return {row(outer.x), row(outer.y), row(outer.z), i.tint * tint, i.custom};
}

// The eye of the sun: a box around what lies before the viewer, seen from above along the light.
struct SunBox {
    glm::mat4 projection;
    std::array<Plane, 5> planes;
    float texel;  // of the map, in metres
};

SunBox sun_box(const Surroundings& surroundings, const Eye& eye) {
    constexpr float REACH = 100;  // metres towards the light: what stands there casts shadows too
    // What people build is upright and level. Along rows of texels such edges would be stairs with
    // steps as long as a comb's teeth; across them the steps are too short to be seen.
    const Mat3 askew(glm::rotate(glm::mat4(1), 0.52f, Vec3(0, 0, 1)));
    const float radius = surroundings.shadows.radius, depth = radius + REACH;
    const Mat3 axes =
        Eye::looking(surroundings.lights.front().to_light, Vec3(0)).place.basis * askew;
    // Half a radius ahead of the eye but at its height, so that more of the map falls on what is
    // in front. Looking steeply down moves the middle less.
    const Vec3 middle = eye.at() + eye.ahead() * Vec3(radius / 2, 0, radius / 2);
    // The box moves by whole texels, or the edges of shadows crawl.
    const float texel = 2 * radius / static_cast<float>(surroundings.shadows.map_size);
    const Mat3 turned = glm::transpose(axes);
    // In the axes of the light. A radius of 32 and a map of 2048 make a texel of 0.03125, so 1.05
    // becomes 1.03125.
    const Vec3 at = glm::floor(turned * middle / texel) * texel;

    const glm::mat4 to_sun(Vec4(turned[0], 0), Vec4(turned[1], 0), Vec4(turned[2], 0),
                           Vec4(-at, 1));
    // With the middle at 10 and a radius of 32, the pair of planes along an axis stands at 42 and
    // at -22. The side towards positive `axes[2]` gets no plane, so nothing is left out for being
    // too far that way.
    const auto side = [&](Vec3 out, float along, float reach) { return Plane{out, along + reach}; };
    return {
        glm::ortho(-radius, radius, -radius, radius, -depth, depth) * to_sun,
        {side(axes[0], at.x, radius), side(-axes[0], -at.x, radius), side(axes[1], at.y, radius),
         side(-axes[1], -at.y, radius), side(-axes[2], -at.z, depth)},
        texel};
}

// What stands behind one of these planes throws no shadow into the picture.
std::vector<Plane> throwing_into_view(const SunBox& sun, const View& view) {
    std::vector<Plane> planes(sun.planes.begin(), sun.planes.end());
    const Vec3 to_light = view.world->surroundings.lights.front().to_light;
    // Shadows travel away from the light. Beyond a plane that faces away from it they only get
    // farther from the picture, so that plane may rule things out. With the sun overhead the upper
    // plane is dropped: what stands above the picture can still darken it.
    for (const Plane& plane : view.eye.planes(view.aspect()))
        if (glm::dot(plane.normal, to_light) <= 0) planes.push_back(plane);
    return planes;
}

float distance_to(const Drawable& d, Vec3 eye) {
    // To the nearest point of the box, hence 0 for an eye within it.
    return d.bounds.empty() ? glm::distance(d.place.origin, eye)
                            : glm::distance(glm::clamp(eye, d.bounds.least, d.bounds.most), eye);
}

// Near things come first, since they cover much of what follows, and last what casts no shadow: the
// ground. Among those about as far, things alike lie side by side, which makes them one draw.
std::uint64_t place_in_order(const Drawable& d, float distance) {
    constexpr float STEP = 10;              // metres
    const auto mark = [](const void* of) {  // 16 bits: two may share one, which costs a draw
        return reinterpret_cast<std::uintptr_t>(of) * 0x9E3779B97F4A7C15 >> 48;
    };
    const std::uint64_t last = d.material->shader()->rules.casts_shadow ? 0 : 1;
    // From the top: 8 bits for what comes last, 8 for steps of distance, then 16 each for shader,
    // material, and mesh with surface. At 37 metres the step is 3, and from 2550 on it stays 255.
    // The mask keeps the added surface from spilling into the bits of the material.
    return last << 56 | static_cast<std::uint64_t>(std::min(distance / STEP, 255.0f)) << 48 |
           mark(d.material->shader().get()) << 32 | mark(d.material) << 16 |
           ((mark(d.mesh) + static_cast<std::uint64_t>(d.surface)) & 0xFFFF);
}

Vec4 numbers(Colour c, float w) { return {c.r, c.g, c.b, w}; }

}  // namespace

// The two textures of a single pixel fill slots that have nothing to show: white for a page a
// material lacks, the other where no map of shadows is read.
ViewRenderer::ViewRenderer(Gpu& gpu, Textures& textures, Programs& programs)
    : gpu_(gpu),
      textures_(textures),
      programs_(programs),
      effects_(gpu, programs),
      stream_(gpu),
      white_(gpu.make_texture({.size = {1, 1}})),
      no_shadows_(gpu.make_texture({{1, 1}, PixelFormat::shadow, Sampling::linear})),
      sky_mesh_(shapes::box()) {
    gpu.write(white_, {0, 0}, {1, 1}, std::array<std::uint8_t, 4>{255, 255, 255, 255}.data());
}

// --- a frame ---

void ViewRenderer::draw(std::span<View* const> views, double seconds) {
    // Poses remember this number, which tells `first_bone` whether their bones are in the list of
    // this drawing.
    ++drawing_;
    objects_ = 0;
    seconds_ = static_cast<float>(seconds);
    stream_.clear();
    bones_.clear();
    batches_.clear();
    passes_.clear();
    for (View* view : views)
        if (view->shown && view->world && view->form.size.x > 0 && view->form.size.y > 0)
            prepare(*view);
    stream_.upload();
    upload_bones();
    for (const Pass& pass : passes_) run(pass);
}

void ViewRenderer::prepare(View& view) {
    resize(view);
    const Surroundings& surroundings = view.world->surroundings;
    surface_shader::ViewBlock block = block_for(view);
    if (surroundings.shadows.on && !surroundings.lights.empty()) {
        const SunBox sun = sun_box(surroundings, view.eye);
        // Copied while `ahead.w` is still 0, so the programs that draw the map are told that there
        // are no shadows to read.
        surface_shader::ViewBlock from_sun = block;
        // The programs take places as seen from the eye; this shift puts the eye's own place back.
        from_sun.projection = glm::translate(sun.projection, view.eye.at());
        const auto around = throwing_into_view(sun, view);
        collect_casters(view, around);
        const std::size_t first = batches_.size();
        // Casters must be batched before `collect` refills the same list with what the viewer
        // sees.
        add_batches(solid_, SHADOW, around);
        passes_.push_back({&view, true, stream_.add_block(from_sun), first, batches_.size()});

        // Brings -1..1 to 0..1 on each axis: -1 becomes 0, and 0 becomes 0.5.
        constexpr glm::mat4 TO_SHARES(0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f,
                                      1);
        block.sun = TO_SHARES * sun.projection;
        block.ahead.w = 1;
        block.light[0].w = sun.texel;
    }
    const auto planes = view.eye.planes(view.aspect());
    collect(view, planes);
    const std::size_t first = batches_.size();
    // Solid things go first, then the sky behind them; blended ones come last, as they mix with
    // what is there already.
    add_batches(solid_, 0, planes);
    add_sky(view);
    add_batches(blended_, 0, planes);
    passes_.push_back({&view, false, stream_.add_block(block), first, batches_.size()});
    // Needed only after the pass, but written now, before the stream goes up.
    view.effects_at_ = stream_.add_block(PictureEffects::block_for(view));
}

surface_shader::ViewBlock ViewRenderer::block_for(const View& view) {
    const Surroundings& e = view.world->surroundings;
    const Vec3 at = view.eye.at();
    surface_shader::ViewBlock block{};
    block.projection = glm::translate(view.eye.projection(view.aspect()), at);
    block.eye = Vec4(at, seconds_);
    block.ahead = Vec4(view.eye.ahead(), 0);
    block.ambient = numbers(e.ambient, e.fog_begin);
    block.fog = numbers(e.fog, e.fog_end);

    // Lights beyond the second are left out; places that stay free are black, since the block
    // starts as zeros.
    const std::size_t lights = std::min<std::size_t>(e.lights.size(), LIGHTS);
    for (std::size_t i = 0; i < lights; ++i) {
        block.to_light[i] = Vec4(glm::normalize(e.lights[i].to_light), 0);
        block.light[i] = numbers(e.lights[i].colour, 0);
    }
    lamps_ = e.lamps;
    const auto away = [&](const Surroundings::Lamp& lamp) { return glm::distance(lamp.at, at); };
    const std::size_t lamps = std::min<std::size_t>(lamps_.size(), LAMPS);
    // One more than are used, because the distance of the fifth decides how dark the others are.
    const auto sorted = static_cast<std::ptrdiff_t>(std::min(lamps_.size(), lamps + 1));
    std::ranges::partial_sort(lamps_, lamps_.begin() + sorted, {}, away);
    // Before another takes its place a lamp has grown dark, but the nearest never does.
    constexpr float CHANGE = 6;  // metres
    const bool more = lamps_.size() > LAMPS;
    const float next = more ? away(lamps_[LAMPS]) : 0;
    const float change = more ? std::min(next - away(lamps_[0]), CHANGE) : 0;
    for (std::size_t i = 0; i < lamps; ++i) {
        // With lamps at 2, 5, 9 and 10 metres and the next at 12, the change is 6: the fourth
        // keeps a third of its light, the third a half, the nearer two all. A fourth as far away
        // as the next is black, so that their exchange isn't seen. The change is no more than the
        // lead of the nearest, which therefore stays at 1.
        const float left = change > 0 ? std::min((next - away(lamps_[i])) / change, 1.0f) : 1;
        block.lamp_at[i] = Vec4(lamps_[i].at, lamps_[i].range);
        block.lamp[i] = numbers(lamps_[i].colour, 0) * left;
    }
    block.to_light[1].w = static_cast<float>(lamps);
    return block;
}

// --- what is seen ---

void ViewRenderer::collect_casters(const View& view, std::span<const Plane> around) {
    solid_.clear();
    for (const Drawable& d : view.world->all())
        if (d.shown && (d.layers & view.layers) && d.shadow != ShadowMode::off && !is_blended(d) &&
            d.material->shader()->rules.casts_shadow && !is_unseen(d, around) &&
            fade_at(d, glm::distance(centre_of(d), view.eye.at())) > 0.5f)
            solid_.push_back({&d});
    sort_solid();
}

void ViewRenderer::collect(const View& view, std::span<const Plane> planes) {
    solid_.clear();
    blended_.clear();
    const Vec3 at = view.eye.at();
    for (const Drawable& d : view.world->all()) {
        // What is there for its shadow alone has been taken by `collect_casters`.
        if (!d.shown || !(d.layers & view.layers) || d.shadow == ShadowMode::only) continue;
        if (is_unseen(d, planes)) continue;
        const Vec3 centre = centre_of(d);
        const float fade = fade_at(d, glm::distance(at, centre));
        if (fade <= 0) continue;
        // A solid thing that is fading or has a clear tint must be sorted with the blended ones;
        // `add_batches` then makes it mix.
        if (is_blended(d) || fade * d.tint.a < 1)
            blended_.push_back(
                {&d, fade, glm::distance(at, d.group_centre ? *d.group_centre : centre)});
        else
            solid_.push_back({&d, 1, distance_to(d, at)});
    }
    sort_solid();
    std::ranges::sort(blended_, {}, [](const Item& item) {
        const Drawable& d = *item.drawable;
        // Farther things come first within a priority. Members of a group share the distance of
        // its centre, so their own order settles which is drawn first, and the group in the key
        // keeps two groups at the same distance apart.
        return std::tuple(d.material->priority, -item.distance, d.group_centre, d.order);
    });
}

void ViewRenderer::sort_solid() {
    sorting_.clear();
    // The key is worked out once for an item instead of at each comparison. Casters come without a
    // distance of their own, so likeness alone orders them.
    for (const Item& item : solid_)
        sorting_.emplace_back(place_in_order(*item.drawable, item.distance), item);
    std::ranges::sort(sorting_, {}, [](const auto& entry) { return entry.first; });
    std::ranges::transform(sorting_, solid_.begin(),
                           [](const auto& entry) { return entry.second; });
}

// A box around the eye.
void ViewRenderer::add_sky(View& view) {
    const MaterialPtr& sky = view.world->surroundings.sky;
    if (!sky) return;
    // Kept in the view because the batch points to it until the pass has run; a local one would be
    // gone by then.
    view.sky_ = {.mesh = sky_mesh_.get(), .material = sky.get()};
    view.sky_.place = {Mat3(view.eye.far), view.eye.at()};
    const Item item{&view.sky_};
    add_batches({&item, 1}, SKY, {});
}

// --- batches ---

void ViewRenderer::add_batches(std::span<const Item> items, int pass,
                               std::span<const Plane> planes) {
    const std::size_t first = batches_.size();
    for (const Item& item : items) {
        const Drawable& d = *item.drawable;
        const auto& surfaces = d.mesh->surfaces();  // which may be empty for a while
        if (d.surface >= std::ssize(surfaces) || surfaces[d.surface].count == 0) continue;
        // A drawable with a list of instances is drawn without its pose.
        const bool skinned = d.pose && !d.instances && d.mesh->has(JOINTS);
        const int variant = pass | (skinned ? SKINNED : 0);
        const SurfaceRules& rules = d.material->shader()->rules;
        const DrawState state{.blend = rules.blend == Blend::off && item.fade * d.tint.a < 1
                                           ? Blend::mix
                                           : rules.blend,
                              .depth_test = rules.depth_test,
                              .depth_write = rules.depth_write,
                              .one_sided = !rules.two_sided,
                              .mirrored = glm::determinant(d.place.basis) < 0};

        // Read before the instances are added: this is where a new batch would begin.
        const std::size_t at = stream_.size();
        const int count = add_instances(item, skinned, planes);
        objects_ += count;
        // Only a batch of this call may grow. An earlier one can belong to a pass whose range is
        // closed, and blocks may lie between its instances and these.
        if (batches_.size() > first) {
            Batch& last = batches_.back();
            const Drawable& l = *last.drawable;
            if (l.mesh == d.mesh && l.surface == d.surface && l.material == d.material &&
                last.variant == variant && last.state == state) {
                // Instances of neighbouring items lie end to end in the stream, so a higher count
                // is enough to draw both at once.
                last.count += count;
                continue;
            }
        }
        if (count > 0) batches_.push_back({&d, variant, state, at, count});
    }
}

int ViewRenderer::add_instances(const Item& item, bool skinned, std::span<const Plane> planes) {
    const Drawable& d = *item.drawable;
    Colour tint = d.tint;
    tint.a *= item.fade;
    const Instance outer = Instance::at(d.place, tint, d.custom);
    if (!d.instances) {
        stream_.add(outer);
        if (skinned) stream_.add(first_bone(*d.pose));
        return 1;
    }
    // A shader that moves corners leads them out of the mesh's box; only that of the whole counts.
    const bool one_by_one =
        d.bounds.empty() || (d.material->shader()->vertex.empty() && !is_inside(d.bounds, planes));
    // Unmoved, untinted and unfaded instances need no sums, and without a look at each one the
    // whole list is copied in one go.
    const bool as_they_are = d.place == Transform3{} && tint == WHITE;
    if (as_they_are && !one_by_one) {
        stream_.add(std::span(*d.instances));
        return static_cast<int>(d.instances->size());
    }
    int count = 0;
    for (const Instance& inner : *d.instances) {
        const Instance instance = as_they_are ? inner : placed(outer, inner, tint);
        if (one_by_one && is_outside(d.mesh->bounds().transformed(instance.place()), planes))
            continue;
        stream_.add(instance);
        ++count;
    }
    return count;
}

// Several surfaces and passes share one copy of a pose.
float ViewRenderer::first_bone(const Pose& pose) {
    // After a pose of 30 bones the next one begins at 30. A pose met again in the same drawing
    // keeps its number and adds nothing.
    if (pose.drawing_ != drawing_) {
        pose.drawing_ = drawing_;
        pose.first_ = static_cast<int>(bones_.size());
        bones_.insert(bones_.end(), pose.bones.begin(), pose.bones.end());
    }
    return static_cast<float>(pose.first_);
}

void ViewRenderer::upload_bones() {
    if (bones_.empty()) return;
    constexpr int ROW = GpuTable::ROW, CELLS = sizeof(Pose::Bone) / sizeof(Vec4);
    const int rows = (static_cast<int>(bones_.size()) * CELLS + ROW - 1) / ROW;
    // Whole rows are written, so the list must fill the last one. If a bone took 3 cells and a row
    // held 1024, 400 bones would need 1200 cells, thus 2 rows, and the list would grow to 683.
    bones_.resize((static_cast<std::size_t>(rows) * ROW + CELLS - 1) / CELLS);
    GpuTexture& table = bone_tables_[gpu_.frame_slot()];
    // Rounded up to a power of two, 5 rows make a table of 8, so it is seldom made anew. Old
    // contents needn't be kept: the rows in use are written again in each frame.
    if (table.form.size.y < rows)
        table = gpu_.make_texture(
            {{ROW, std::bit_ceil(static_cast<unsigned>(rows))}, PixelFormat::numbers});
    gpu_.write(table, {0, 0}, {ROW, rows}, bones_.data());
}

// --- on the card ---

void ViewRenderer::resize(View& view) {
    const Surroundings& surroundings = view.world->surroundings;
    // A size of 0 stands for no shadows and lets go of the map.
    const glm::ivec2 map = glm::ivec2(surroundings.shadows.on ? surroundings.shadows.map_size : 0);
    if (view.sun_map_.form.size != map) {
        view.sun_map_ = {};
        if (map.x > 0) {
            view.sun_map_ = gpu_.make_texture({map, PixelFormat::shadow, Sampling::linear});
            view.shadows_ = gpu_.make_target(nullptr, &view.sun_map_);
        }
    }
    // A view that was not drawn yet has a form of size 0 here, and `draw` lets no such size
    // through, so the first time goes on.
    if (view.drawn_form_ == view.form) return;
    view.drawn_form_ = view.form;
    const auto& [size, samples, transparent, on_screen] = view.form;
    view.depth_ = gpu_.make_texture({size, PixelFormat::depth, Sampling::nearest, samples});
    view.scene_ = gpu_.make_texture({.size = size, .sampling = Sampling::linear});
    // With one sample the world is drawn straight into the scene and needs the depth here. With
    // more it is drawn into `colour_`, and the scene just receives the result.
    view.resolved_ = gpu_.make_target(&view.scene_, samples > 1 ? nullptr : &view.depth_);
    view.colour_ = {};
    view.drawing_ = {};
    if (samples > 1) {
        view.colour_ = gpu_.make_texture({.size = size, .samples = samples});
        view.drawing_ = gpu_.make_target(&view.colour_, &view.depth_);
    }
    if (on_screen) return;
    GpuTexture picture = gpu_.make_texture({.size = size, .sampling = Sampling::linear});
    view.finished_ = gpu_.make_target(&picture, nullptr);
    // A new texture for each new form: whoever holds the earlier picture keeps it, but it is no
    // longer drawn to.
    view.picture_ = Texture::drawn(std::move(picture), transparent);
}

void ViewRenderer::run(const Pass& pass) {
    View& view = *pass.view;
    const bool smooth = view.form.samples > 1;
    const GpuTarget& target = pass.shadows ? view.shadows_
                              : smooth     ? view.drawing_
                                           : view.resolved_;
    gpu_.begin_pass(target, view.form.transparent ? CLEAR : view.world->surroundings.background);
    for (std::size_t i = pass.first; i < pass.end; ++i) run(batches_[i], pass);
    if (pass.shadows) return;
    // The far blur reads the depth after the pass; without it the depth has served its purpose.
    if (!PictureEffects::blurs(view)) gpu_.drop_depth();
    if (smooth) {
        gpu_.copy(view.drawing_, view.resolved_);
        gpu_.begin_pass(view.drawing_, std::nullopt);  // nobody needs the samples any more
    }
    if (!view.form.on_screen) show(view, view.finished_);
}

void ViewRenderer::run(const Batch& batch, const Pass& pass) {
    const View& view = *pass.view;
    const Drawable& d = *batch.drawable;
    const GpuProgram* program = programs_.find(*d.material->shader(), batch.variant);
    // Without a program the batch is left out of this frame, though its instances are in the
    // stream.
    if (!program) return;
    // Both uploads come first, since the streams, pages and blocks taken below are what they bring
    // to the card.
    d.mesh->upload(gpu_);
    d.material->upload(gpu_, textures_);

    const bool skinned = (batch.variant & SKINNED) != 0;
    const auto corners = d.mesh->streams();
    const std::span<const VertexAttribute> attributes =
        skinned ? std::span(INSTANCE<SKINNED_STEP>) : std::span(INSTANCE<PLAIN_STEP>).first(5);
    const std::array streams{
        corners[0], corners[1],
        VertexStream{&stream_.buffer(), stream_.start() + batch.at, true, attributes}};

    std::array<const GpuTexture*, MOST_TEXTURES + 2> textures;
    // The order of the slots is the one `program` promises: the material's pages, the sun's map,
    // the bones. A shadow pass gets the blank map, as it can't read the one it draws into.
    std::size_t count = 0;
    for (const GpuTexture* page : d.material->pages()) textures[count++] = page ? page : &white_;
    textures[count++] = pass.shadows || !view.sun_map_ ? &no_shadows_ : &view.sun_map_;
    textures[count++] = skinned ? &bone_tables_[gpu_.frame_slot()] : nullptr;

    const BufferPart blocks[]{
        {&stream_.buffer(), stream_.start() + pass.block_at, sizeof(surface_shader::ViewBlock)},
        {&d.material->block(), 0, d.material->block().size}};
    const Mesh::Surface& surface = d.mesh->surfaces()[d.surface];
    gpu_.draw({.program = program,
               .streams = streams,
               .indices = &d.mesh->indices(),
               .primitive = surface.primitive,
               .first = d.mesh->first_index(surface),
               .count = surface.count,
               .instances = batch.count,
               .textures = {textures.data(), count},
               .blocks = {blocks, d.material->block() ? 2u : 1u},
               .state = batch.state});
}

void ViewRenderer::show(View& view, const GpuTarget& target) {
    // The place in the stream dates from the last `draw`, which starts the stream afresh, so the
    // view has to have been prepared in that same call.
    const BufferPart block{&stream_.buffer(), stream_.start() + view.effects_at_,
                           sizeof(PictureEffects::Block)};
    effects_.draw(view, view.scene_, PictureEffects::blurs(view) ? &view.depth_ : nullptr, block,
                  target);
}

}  // namespace kv
