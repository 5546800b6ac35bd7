#include "engine/base/tree.h"
#include "faces/sound.h"
#include "kit/settings_page.h"

namespace kv {
namespace {

class SoundPage : public SettingsPage {
public:
    void ready() override {
        auto* volumes = tree().find_service<Volumes>();
        if (!volumes) return explain("Звук недоступен (нет звуковых данных).");
        volume("Музыка", volumes->music_volume(), &Volumes::set_music_volume);
        volume("Эффекты", volumes->sfx_volume(), &Volumes::set_sfx_volume);
    }

private:
    void volume(std::string title, float now, void (Volumes::*set)(float)) {
        slider(std::move(title), {0, 100, 5}, now * 100, [this, set](int percent) {
            if (auto* volumes = tree().find_service<Volumes>())
                (volumes->*set)(static_cast<float>(percent) / 100);
        });
    }
};

}  // namespace

std::unique_ptr<SettingsPage> sound_page() { return std::make_unique<SoundPage>(); }

}  // namespace kv
