#pragma once

#include <deque>
#include <optional>

#include "engine/base/flow.h"
#include "engine/base/space.h"
#include "world/actor.h"
#include "world/terrain.h"

namespace kv {

class World;
struct ActionRefused;
struct FlyToLocation;
struct MoveToLocation;
struct StopMove;
struct TeleportNotice;
struct UserInfo;
struct ValidateLocation;

// Walks the player's character. It sets out at once when the player wishes, and follows the
// server's path as soon as that is known; what lies between the two is glided over, not jumped.
// Points are where the feet are.
class Walker : public Node {
public:
    explicit Walker(World& world);

    // --- what the player wants ---

    void move_to(Vec3 ground, bool by_click = true);
    // Without asking the server: it has said so.
    void approach(Vec3 ground, Actor* whom = nullptr, float distance = 0);
    void halt();
    // An action begins that he stands still for; he waits for the server before he walks again.
    void stand_still(bool until_told = false);
    void stand_up() { refused_ = false; }

    // --- how it goes ---

    bool is_free_height() const;  // flies or swims
    bool is_immobile() const;
    bool flying = false;
    float reply_time() const;  // seconds from a wish to the server's path, at most 0.6
    // What has come of wishes so far.
    struct Replies {
        int paths = 0, refusals = 0;
        float length = 0;  // of the last path
    };
    const Replies& replies() const { return replies_; }

    void place(Vec3 feet);                        // at once, on the ground there
    void correct(Vec3 feet, const char* reason);  // the server sees him there
    void resnap();                                // more ground may have come under idle feet

    // --- his player looks on from elsewhere ---

    // Then nobody orders him about, and his body goes with the camera. He himself is where the
    // server says, and stands there when his player is back.
    void look_on();
    void come_back();
    bool looks_on() const { return left_at_.has_value(); }
    Vec3 stands() const { return left_at_.value_or(me_.at()); }  // as the server may be told

    // --- the stick on the screen; directions are level and of length 1 ---

    struct Plan {
        Vec3 to;
        bool wall = false;  // one is in reach
        bool hold = false;  // there is no useful way
    };
    // Slides along walls, and past what is narrow.
    Plan stick_plan(Vec3 feet, Vec3 way, float lead) const;
    void stick_steer(Vec3 way, float lead);  // turns the way he is on, in every frame
    void steer_release() { steer_.reset(); }
    float stick_lead(float base) const;  // with what he covers until the server answers
    void mark_stick_move();              // for a while he may stop early
    void no_predict();                   // for a moment the server decides alone
    // Where to move in water or air, a step up (1), down (-1) or level (0).
    float free_move_height(Vec3 to, int step) const;

    void ready() override;
    void update(double dt) override;

private:
    // --- the walk ---
    Vec3 base() const;   // where he really stands
    float pace() const;  // scene units a second, as the server moves him
    Vec3 ground(Vec3 point, Terrain::By by);
    void start(Vec3 target);
    Vec3 walk(Vec3 base, double dt, float glided);
    Vec3 settle(Vec3 base, Vec3 there, float moved);
    std::optional<float> path_height(Vec3 at) const;
    Vec3 tread(Vec3 at);
    Vec3 keep_on_path(Vec3 there, Vec3 at) const;
    bool passed_end(Vec3 at) const;
    bool follows_on(Vec3 base);
    void resume_follow(Vec3 base);
    void absorb_outside_move();
    void report_position();

    // --- with the server ---
    void take_info(const UserInfo& info);
    void take_move(const MoveToLocation& move);
    void take_place(const ValidateLocation& place);
    void take_stop(const StopMove& stop);
    void take_flight(const FlyToLocation& flight);
    void take_refusal(const ActionRefused& refusal);
    void take_teleport(const TeleportNotice& notice);
    void predict(Vec3 target);
    void cancel_prediction(const char* reason);
    void adapt_speed(Vec3 server_pos, bool was_moving);
    float speed_factor();
    float bleed_factor(double dt) const;
    void print_statistics(double dt);
    Flow finish_teleport(Vec3 server_pos, float distance);

    // --- steering ---
    std::optional<Vec3> way_past(Vec3 feet, Vec3 way, float free) const;
    void apply_steer();
    void restore_server_path();

    World& world_;
    Actor& me_;
    Actor::Way& way_;

    std::optional<Vec3> path_start_;     // of a straight way to the target whose heights are known
    float above_ = 0;                    // shown that much higher than he stands
    std::optional<Vec3> last_;           // where the last frame left him
    std::optional<Vec3> left_at_;        // while his player looks on
    double report_in_ = 0;               // seconds
    std::int64_t stick_stop_until_ = 0;  // ms, as all times below

    // A move that the server has not answered yet.
    struct Prediction {
        Vec3 from;
        std::int64_t since;
    };
    std::optional<Prediction> prediction_;
    const bool predicts_, logs_;
    std::int64_t no_predict_until_ = 0;
    bool refused_ = false;       // until the server moves him again
    std::int64_t asked_at_ = 0;  // the oldest wish that may still be answered; 0: none
    float reply_time_ = 0.1f;    // seconds, smoothed
    Replies replies_;

    // How fast the server really moves him, from reply to reply.
    struct Sample {
        float distance, seconds;
    };
    std::deque<Sample> samples_;
    float factor_ = 1, last_factor_ = 1;
    Vec3 last_reply_{0};
    std::int64_t last_reply_at_ = 0;

    struct Steer {
        Vec3 way;
        float lead;
    };
    std::optional<Steer> steer_;
    struct ServerPath {
        Vec3 target, start;
        std::int64_t since;
    };
    std::optional<ServerPath> replaced_;  // by steering

    std::uint32_t teleports_ = 0;
    struct Statistics {
        int small = 0, big = 0, snaps = 0, shoves = 0, steps = 0;
        float sum = 0, most = 0;  // scene units
        double seconds = 0;
    } statistics_;
};

}  // namespace kv
