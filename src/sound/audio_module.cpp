/*
 * Builds the nodes that make the world heard and ties buttons and music zones to them. Without an
 * index only the Audio node is made, and nothing is connected.
 */
#include "sound/audio_module.h"

#include "engine/ui/button.h"
#include "engine/ui/ui.h"
#include "faces/coordinates.h"
#include "sound/ambience.h"
#include "sound/audio.h"
#include "sound/fight_sounds.h"
#include "sound/footing.h"
#include "sound/movement_sounds.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {

void AudioModule::ready() {
    audio_ = &make<Audio>(tree());
    if (!audio_->index.loaded()) return;
    const AudioIndex& index = audio_->index;
    audio_->sounds.prefetch(Value::List{index["steps"], index["events"]}, SoundCache::Pin::yes);

    auto& world = service<World>();
    auto& footing = make<Footing>(*audio_, world);
    // Footing comes before the movements and these before the fights, as each is handed to the
    // next.
    auto& movements = make<MovementSounds>(*audio_, world, footing);
    make<FightSounds>(*audio_, world, movements);
    make<Ambience>(*audio_, world);
    hear_buttons();
    follow_music_zones();
}

// Each click tells that a button has taken it.
void AudioModule::hear_buttons() {
    service<Ui>().button_down.connect(*this, [this](Button& button) {
        Connection click = button.pressed.connect(
            *this, [this] { audio_->click(); }, Once::yes);
        // A button let go without being pressed takes its click back; otherwise it would wait and
        // sound twice at the next press.
        button.up.connect(
            *this, [click](auto...) mutable { click.cut(); }, Once::yes);
    });
}

void AudioModule::follow_music_zones() {
    constexpr double PERIOD = 1;
    every(PERIOD, [this] {
        const Actor& me = service<World>().entities.own;
        // The scene's place is turned into server units, and PERIOD tells the music how much time
        // has passed.
        if (me.body) audio_->music.update_zone(scene_to_server(me.at()), PERIOD);
    });
}

}  // namespace kv
