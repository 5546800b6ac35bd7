/*
 * Builds the sample world's figures and scenery in memory and tests them as data, without drawing
 * anything. A human figure is written as a glb, imported again and compared, and its clips are
 * posed to see where the feet go. The triangles of scenery become faces; nearly parallel ones are
 * clipped against each other, and an overlap in one plane passes if a ray from it shows that it is
 * hidden inside something. The last test measures models against the stated heights.
 */
#include <gtest/gtest.h>

#include <glm/geometric.hpp>
#include <numeric>
#include <set>

#include "engine/scene/animation_player.h"
#include "engine/scene/gltf.h"
#include "engine/scene/mesh_node.h"
#include "sampleworld/clips.h"
#include "sampleworld/creatures.h"
#include "sampleworld/peoples.h"
#include "sampleworld/scenery.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

TEST(SampleModels, a_written_figure_reads_back_with_its_bones_colours_and_clips) {
    const Cloth cloth{Colour::hex(0x3366CC), Colour::hex(0x3366CC), 0.2f};
    Model model{.bones = bones(HUMAN), .parts = {{"hands", Body{}.hands(cloth)}}};
    model.clips = villager_clips();
    const auto read = import_gltf(write_glb(model));
    ASSERT_TRUE(read) << read.error();

    const auto* skeleton = (*read)->find_below<Skeleton>();
    ASSERT_TRUE(skeleton);
    EXPECT_EQ(skeleton->bones().size(), HUMAN.size());
    EXPECT_GE(skeleton->find("Bip01_R_Hand"), 0);
    const auto* hands = skeleton->find_below<MeshNode>();
    ASSERT_TRUE(hands && hands->mesh()->data());
    EXPECT_EQ(hands->name(), "hands");
    EXPECT_EQ(hands->mesh()->data()->positions, model.parts[0].mesh.positions);
    EXPECT_EQ(hands->mesh()->data()->colours, model.parts[0].mesh.colours);

    const Clip* walk = (*read)->find_below<AnimationPlayer>()->clips()->find("Walk");
    ASSERT_TRUE(walk);
    EXPECT_FLOAT_EQ(walk->length, 0.7f);
}

TEST(SampleModels, feet_stay_on_the_ground_in_every_clip) {
    auto figure =
        std::make_unique<Skeleton>(std::make_shared<const std::vector<Bone>>(bones(HUMAN)));
    for (const Clip& clip : villager_clips()) {
        for (const Track& track : clip.tracks) {
            // The track gets the joint's present pose and changes it, so tracks for the same joint
            // build on one another. The clip is looked at in its middle, for Walk at 0.35 of its
            // 0.7 seconds.
            JointPlace place = figure->pose(track.target);
            track.apply(clip.length / 2, place);
            figure->set_pose(track.target, place);
        }
        for (const int foot : {L_FOOT, R_FOOT})
            EXPECT_GT(figure->bone_place(foot).origin.y, FLOOR) << clip.name;
    }
}

TEST(SampleModels, every_choice_of_a_new_character_looks_different) {
    constexpr std::size_t STYLES[]{5, 7}, COLOURS = 4;  // that the game offers men and women
    for (int race = 0; race < RACES; ++race)
        for (const bool female : {false, true}) {
            const People& who = people(race, female);
            // The set drops repeated haircuts, so five entries with two alike count as four and
            // fail for men. STYLES is indexed by the bool.
            EXPECT_GE(std::set(who.haircuts.begin(), who.haircuts.end()).size(), STYLES[female]);
            EXPECT_GE(who.hair.size(), COLOURS);
        }
}

// --- what stands in the world ---

struct Face {
    std::array<Vec3, 3> corners;
    Vec3 normal;
    Pixel colour;

    float above(Vec3 p) const { return glm::dot(p - corners[0], normal); }
    // Lies in the plane and points from the edge towards the third corner. For corners (0,0,0),
    // (1,0,0), (0,1,0) the normal is (0,0,1) and edge 0 gives (0,1,0). It is as long as the edge,
    // so callers use just its sign or a ratio.
    Vec3 inwards(std::size_t edge) const {
        return glm::cross(normal, corners[(edge + 1) % 3] - corners[edge]);
    }
    bool covers(Vec3 p) const {
        for (std::size_t i = 0; i < 3; ++i)
            if (glm::dot(p - corners[i], inwards(i)) < 0) return false;
        return true;
    }
};

std::vector<Face> faces(const MeshData& mesh) {
    std::vector<Face> all;
    for (const auto& surface : mesh.surfaces)
        for (std::size_t i = 0; i + 2 < surface.indices.size(); i += 3) {
            const std::uint32_t* at = &surface.indices[i];
            const std::array corners{mesh.positions[at[0]], mesh.positions[at[1]],
                                     mesh.positions[at[2]]};
            const Vec3 across = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
            // A triangle with next to no area has no usable normal: normalizing would divide by a
            // length near zero.
            if (glm::length(across) > 1e-6f)
                all.push_back({corners, glm::normalize(across), mesh.colours[at[0]]});
        }
    return all;
}

// What of one face lies above or below another: its corners.
std::vector<Vec3> common(const Face& face, const Face& other) {
    // Starts as the whole face and is cut by one edge of the other after another. The cuts run
    // along the other's normal, so the two need not touch. If nothing is left, the remaining loops
    // pass over an empty list.
    std::vector<Vec3> part(face.corners.begin(), face.corners.end());
    for (std::size_t edge = 0; edge < 3; ++edge) {
        std::vector<Vec3> left;
        const auto inside = [&](Vec3 p) {
            return glm::dot(p - other.corners[edge], other.inwards(edge));
        };
        for (std::size_t i = 0; i < part.size(); ++i) {
            const Vec3 from = part[i], to = part[(i + 1) % part.size()];
            const float a = inside(from), b = inside(to);
            if (a >= 0) left.push_back(from);
            // One of a and b is negative and the other is not, so a - b cannot be zero. With a = 1
            // and b = -3 the new corner lies 1/4 of the way.
            if ((a < 0) != (b < 0)) left.push_back(glm::mix(from, to, a / (a - b)));
        }
        part = std::move(left);
    }
    return part;
}

// Adds up a fan of triangles around the first corner, which suits the convex outlines from
// common(). Fewer than three corners give 0.
float area(const std::vector<Vec3>& corners) {
    float sum = 0;
    for (std::size_t i = 2; i < corners.size(); ++i)
        sum += glm::length(glm::cross(corners[i - 1] - corners[0], corners[i] - corners[0])) / 2;
    return sum;
}

// From just outside one looks at the inside of something.
bool is_hidden(const std::vector<Face>& all, Vec3 at, Vec3 outwards) {
    // Slightly askew, so that the ray does not run exactly along walls or edges that follow the
    // axes.
    const Vec3 way = glm::normalize(outwards + Vec3(0.013f, 0.017f, 0.011f));
    at += outwards * 0.003f;
    float nearest = std::numeric_limits<float>::max();
    bool inside = false;
    for (const Face& face : all) {
        const float towards = glm::dot(face.normal, way), distance = -face.above(at) / towards;
        // For a ray parallel to the face the division has given infinity or NaN, and towards == 0
        // drops it first. What lies behind the start or beyond the nearest hit so far is dropped
        // too.
        if (towards == 0 || distance < 0 || distance > nearest || !face.covers(at + way * distance))
            continue;
        nearest = distance;
        // Meeting a face from behind, with its normal along the ray, means that the start is
        // inside the body it encloses.
        inside = towards > 0;
    }
    return inside;
}

// They would flicker.
TEST(SampleModels, no_two_surfaces_lie_in_one_plane) {
    constexpr float LEAST_GAP = 0.005f, LEAST_AREA = 0.001f;
    for (const auto& [name, model] : scenery()) {
        const std::vector<Face> all = faces(model.parts.front().mesh);
        for (const Face& face : all)
            for (const Face& other : all) {
                if (&other == &face || glm::dot(other.normal, face.normal) < 0.999f) continue;
                const std::vector<Vec3> part = common(face, other);
                // Also drops an empty overlap, whose area is 0, before the division by
                // part.size().
                if (area(part) < LEAST_AREA) continue;
                const Vec3 middle = std::accumulate(part.begin(), part.end(), Vec3(0)) /
                                    static_cast<float>(part.size());
                const bool below = face.normal.y < -0.9f && middle.y < 0.05f;
                if (below || std::abs(other.above(middle)) > LEAST_GAP) continue;
                EXPECT_TRUE(is_hidden(all, middle, face.normal))
                    << name << " at " << middle.x << " " << middle.y << " " << middle.z;
            }
    }
}

// Names are written there.
TEST(SampleModels, the_heights_of_beasts_and_people_are_those_of_their_models) {
    std::map<std::string, float> tops;
    for (const auto make : {animals, people_and_monsters})
        for (const auto& [name, model] : make()) {
            Box3 box;
            for (const auto& part : model.parts)
                for (const Vec3 corner : part.mesh.positions) box.add(corner);
            tops["npc_" + name] = (box.most.y - FLOOR) * 100;
        }
    const Value::Map index = npc_index();
    for (int id = FIRST_BEAST; id <= FIRST_PERSON + CALLINGS; ++id)
        if (const Value* npc = index.find(std::to_string(id));
            npc && (id <= LAST_BEAST || id >= FIRST_PERSON)) {
            // A model name that neither list has made lets at() throw, so a wrong name fails the
            // test too.
            const double height = tops.at((*npc)["model"].text()) * (*npc)["scale"].as_real(1);
            EXPECT_NEAR(height_of(id), height, 0.07 * height) << id;
        }
}

}  // namespace
}  // namespace kv::sample
