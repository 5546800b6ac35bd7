#include "sound/audio_module.h"

#include "engine/ui/slider.h"
#include "engine/ui/ui.h"
#include "faces/coordinates.h"
#include "kit/widgets.h"
#include "sound/ambience.h"
#include "sound/audio.h"
#include "sound/fight_sounds.h"
#include "sound/footing.h"
#include "sound/movement_sounds.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {

AudioModule::AudioModule()
    : WindowModule("Звук"),
      music_(add_slider("Музыка", &Volumes::set_music_volume)),
      effects_(add_slider("Эффекты", &Volumes::set_sfx_volume)) {
    window.body.make<PushButton>("Закрыть", [this] { close(); });
}

Slider& AudioModule::add_slider(const char* title, void (Volumes::*set)(float)) {
    auto& line = window.body.make<Row>(16);
    line.make<Label>(title).set_min_size({110, 0});
    auto& slider = expand(line.make<Slider>(0, 100, 5));
    slider.set_min_size({260, 40});
    slider.changed.connect(
        *this, [this, set](double percent) { (audio_->*set)(static_cast<float>(percent / 100)); });
    return slider;
}

void AudioModule::open() {
    music_.set_value(audio_->music.volume() * 100);
    effects_.set_value(audio_->effects.volume * 100);
    WindowModule::open();
}

void AudioModule::ready() {
    audio_ = &make<Audio>(tree());
    register_window("sound");
    if (!audio_->index.loaded()) return;
    const AudioIndex& index = audio_->index;
    audio_->sounds.prefetch(Value::List{index["steps"], index["events"]}, SoundCache::Pin::yes);

    auto& world = service<World>();
    auto& footing = make<Footing>(*audio_, world);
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
        button.up.connect(
            *this, [click](auto...) mutable { click.cut(); }, Once::yes);
    });
}

void AudioModule::follow_music_zones() {
    constexpr double PERIOD = 1;
    every(PERIOD, [this] {
        const Actor& me = service<World>().entities.own;
        if (me.body) audio_->music.update_zone(scene_to_server(me.at()), PERIOD);
    });
}

}  // namespace kv
