#pragma once

#include <optional>
#include <string>

#include "engine/ui/tween.h"
#include "faces/loading.h"
#include "hud/world_readiness.h"
#include "kit/module.h"

namespace kv {

class LoadingCover;
class Paragraph;
class RescueTowns;
class ShaderWarm;
struct TeleportNotice;

// Covers the screen until the world around the player's character can be seen
// and played in: at the entry, after a teleport, and wherever the map has not kept up with him. It
// never waits for ever.
class Loading : public Module, public LoadingFace {
public:
    void show(std::string reason) override;
    const std::string& reason() const { return reason_; }  // of the last time

    void ready() override;
    void update(double dt) override;

private:
    enum class State : std::uint8_t { hidden, shown, fading };

    void take_teleport(const TeleportNotice& notice);
    void poll();
    void watch();  // while it is hidden
    void wait();   // while it is shown
    void warm_up();
    bool is_warming();
    void offer_towns();
    void finish(const WorldReadiness::State& world);
    void hide();
    double seconds() const;  // since it was shown

    std::optional<WorldReadiness> world_;
    LoadingCover* cover_ = nullptr;
    Ref<Control> writes_in_;  // since before it came
    RescueTowns* towns_ = nullptr;
    Paragraph* tip_ = nullptr;

    State state_ = State::hidden;
    std::string reason_;
    std::int64_t shown_ms_ = 0;
    std::int64_t muted_until_ms_ = 0;  // for squares that do not get ready
    std::optional<double> world_at_;   // seconds until the world stood
    double next_note_ = 0;             // seconds
    double deadline_ = 0;              // likewise: then it goes, ready or not
    bool warm_needed_ = false;
    Ref<ShaderWarm> warm_;            // while it runs
    std::optional<Vec3> last_place_;  // of the character, while it is hidden
    Tween fading_;
};

}  // namespace kv
