/*
 * Keeps name plates and speech bubbles readable where people crowd together. Every update gathers
 * the plates within range, projects their rectangles into the picture and sorts them by distance.
 * It then fades those that would stand in the way, lets lifts() find free places, and eases the
 * plates towards these. A bubble takes its tint and its lift from the plate it belongs to.
 */
#include "world/name_room.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/scene/camera.h"
#include "kit/name_plate.h"
#include "kit/speech_bubble.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {

std::vector<float> lifts(std::span<const Rect> names, float most) {
    std::vector<Rect> taken;
    std::vector<float> lifts;
    for (const Rect& name : names) {
        Rect place = name;
        const auto covered = [&] {
            return std::ranges::find_if(taken,
                                        [&](const Rect& one) { return one.overlaps(place); });
        };
        // Puts the bottom on the top of the one in the way and looks again, as it may now cover
        // another. Places move only upwards.
        for (auto other = covered(); other != taken.end(); other = covered())
            place.at.y = other->end().y;
        // Of four names of height 1 at the same spot, the first three go up by 0, 1 and 2; the
        // fourth would need 3, more than 2.5, and stays at 0. It still takes its place for those
        // that follow.
        if (place.at.y - name.at.y > name.size.y * most) place = name;
        taken.push_back(place);
        lifts.push_back(place.at.y - name.at.y);
    }
    return lifts;
}

namespace {

void fade(NamePlate& plate, SpeechBubble* bubble, float opacity) {
    plate.set_tint(WHITE.with_alpha(opacity));
    if (bubble) bubble->set_tint(plate.tint());
}
void lift(NamePlate& plate, SpeechBubble* bubble, float by) {
    plate.set_offset({0, by});
    if (bubble) bubble->rise(by);
}

}  // namespace

NameRoom::NameRoom(Entities& entities) : entities_(entities) { set_updating(true); }

void NameRoom::update(double dt) {
    constexpr float RANGE = 11;  // farther away nobody can read them
    struct Shown {
        NamePlate* plate;
        SpeechBubble* bubble;
        float away, feet_away;
        bool stays;  // as a store's sign does that hangs above it
        Rect room;   // in the picture, one unit before the eye
    };
    const Transform3 eye = entities_.world.camera().world_place();
    // The third axis of the camera points backwards, so what lies ahead has a positive depth.
    const auto depth = [&](Vec3 place) { return glm::dot(eye.origin - place, eye.basis[2]); };
    std::vector<Shown> shown;
    const auto add = [&](const Actor& actor) {
        NamePlate* plate = actor.plate.get();
        if (!plate || !actor.body || !actor.body->visible()) return;
        constexpr float SEATED = 0.45f, PACE = 4;  // of his height, and of the way in a second
        plate->sink(actor.sitting ? SEATED * actor.height : 0,
                    std::min(static_cast<float>(dt) * PACE, 1.0f));
        auto* bubble = actor.body->child<SpeechBubble>();
        if (!plate->visible() && !bubble) return;
        const Vec3 way = plate->world_position() - eye.origin;
        const float away = -glm::dot(way, eye.basis[2]);
        // These take no part in the sorting and hold no room: too near they vanish, too far they
        // are whole, and both lose their lift at once.
        if (away < NamePlate::SIGHT.begin || away > RANGE) {
            fade(*plate, bubble, away > RANGE ? 1.0f : 0.0f);
            return lift(*plate, bubble, 0);
        }
        // A bubble can show without a plate; together they need the room of both.
        Rect room = plate->visible() ? plate->room() : bubble->room();
        if (bubble) room = room.united(bubble->room());
        const Vec2 at(glm::dot(way, eye.basis[0]), glm::dot(way, eye.basis[1]));
        // Divided by the distance, near and far names can be compared in one plane; this needs
        // away to be above zero.
        shown.push_back({plate,
                         bubble,
                         away,
                         depth(actor.at()),
                         actor.store != 0,
                         {(at + room.at) / away, room.size / away}});
    };
    add(entities_.own);
    for (const auto& [obj, actor] : entities_.objects()) add(*actor);
    // lifts() gives the first the choice, so the nearest must come first. From here on the order
    // stays, since rooms and up share the index.
    std::ranges::sort(shown, {}, &Shown::away);

    // Who stands between the camera and the player would fill the picture. So would the player's
    // own name right before the eye.
    const float to_player = entities_.own.body ? depth(entities_.own.at()) : 0;
    for (const Shown& one : shown) {
        constexpr float GONE = 0.6f, WHOLE = 0.9f;  // of the way to the player's character
        constexpr float NEAR_GONE = 0.8f, NEAR_WHOLE = 1.2f;
        // The smaller of two ramps counts. With the player 5 ahead, somebody whose feet are 3.75
        // ahead has a share of 0.75 and is half seen. A name 1.0 before the eye is half seen at
        // most, the player's own too. Without a player ahead the share is 1 and nearness alone
        // decides.
        const float share = to_player > 0 ? one.feet_away / to_player : 1,
                    seen = std::min((share - GONE) / (WHOLE - GONE),
                                    (one.away - NEAR_GONE) / (NEAR_WHOLE - NEAR_GONE));
        fade(*one.plate, one.bubble, std::clamp(seen, 0.0f, 1.0f));
    }

    std::vector<Rect> rooms;
    for (const Shown& one : shown) rooms.push_back(one.room);
    const std::vector<float> up = lifts(rooms);
    for (std::size_t i = 0; i < shown.size(); ++i) {
        constexpr float SPEED = 7, STEP = 0.002f;  // smaller ones are not seen
        NamePlate& plate = *shown[i].plate;
        // Multiplying by the distance turns the lift in the picture back into scene units: 0.1 at
        // a distance of 5 becomes 0.5.
        const float wanted = shown[i].stays ? 0 : up[i] * shown[i].away, now = plate.offset().y,
                    next = std::lerp(now, wanted, std::min(static_cast<float>(dt) * SPEED, 1.0f));
        lift(plate, shown[i].bubble, std::abs(wanted - now) <= STEP ? now : next);
    }
}

}  // namespace kv
