#include "engine/base/tree.h"
#include "engine/ui/slider.h"
#include "faces/sound.h"
#include "kit/settings_page.h"

namespace kv {
namespace {

class SoundPage : public SettingsPage {
public:
    void ready() override {
        auto* volumes = tree().find_service<Volumes>();
        if (!volumes) return explain("Звук недоступен (нет звуковых данных).");
        music_ = &volume("Музыка", volumes->music_volume());
        effects_ = &volume("Эффекты", volumes->sfx_volume());
    }

private:
    Slider& volume(std::string title, float now) {
        return slider(std::move(title), {0, 100, 5}, now * 100, [this](int) { apply(); });
    }

    void apply() {
        const auto share = [](const Slider* slider) {
            return static_cast<float>(slider->value() / 100);
        };
        if (auto* volumes = tree().find_service<Volumes>())
            volumes->set_volumes(share(music_), share(effects_));
    }

    Slider *music_ = nullptr, *effects_ = nullptr;
};

}  // namespace

std::unique_ptr<SettingsPage> sound_page() { return std::make_unique<SoundPage>(); }

}  // namespace kv
