/*
 * Builds the settings page for graphics: quality, visibility of characters and effects, frame
 * rate, renderer, light, picture and presets. Most rows are bound to a setting by its key, while
 * quality goes to Config and the renderer to Device. The presets write several settings at once
 * through put() and put_usual(), which then declare the page out of date so that its rows show the
 * new values. On Android a row for clearing the graphics cache is added, whose size is measured by
 * a worker and shown once it is known.
 */
#include "core/config.h"
#include "core/device.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "core/power.h"
#include "engine/engine.h"
#include "engine/render/software_driver.h"
#include "engine/ui/label.h"
#include "engine/ui/slider.h"
#include "kit/forms.h"
#include "kit/settings_page.h"
#include "kit/settings_ui.h"
#include "kit/widgets.h"

namespace kv {
namespace {

constexpr Vec2 WIDE_BUTTON{300, 58};

class GraphicsPage : public SettingsPage {
public:
    void ready() override {
        quality();
        actors();
        frames();
        renderer();
        light();
        picture();
        presets();
        // This group comes last because its note is added after ready() has ended, when the size
        // is known. With groups behind it, the note would land away from its button.
        if (service<Platform>().is_android()) driver_cache();
    }

private:
    void quality() {
        auto& config = service<Config>();
        Options names;
        // The value of an option is its position: size() is taken before the entry is added, so
        // the first name gets 0 and the second 1. That number goes straight to set_gfx_quality(),
        // so the order of the names carries meaning, and the preset below relies on it with 0 and
        // 1.
        for (const char* name : Config::GFX_NAMES)
            names.push_back({name, static_cast<int>(names.size())});
        choice("Качество графики", names, config.gfx_quality(), [&config](const Value& value) {
            config.set_gfx_quality(static_cast<int>(value.as_int()));
        });
        explain("Низкое - без теней и с короткой дальностью: для слабых телефонов.");
    }

    void actors() {
        setting("Видимость персонажей", "char_view");
        explain(
            "Как далеко видны другие игроки. «Далеко» - все вокруг: в массовом бою на слабом "
            "телефоне возможны фризы. Цель и группа видны всегда.");
        setting("Торговцы", "store_chest");
        explain(
            "Игрок с открытой лавкой или мастерской - сундуком: на рынке меньше нагрузка на "
            "телефон. Касание сундука открывает лавку.");
        setting("Эффекты умений", "fx_skills");
        explain(
            "Вспышки каста, снаряды и попадания умений. «Свои» - только ваши, питомца, цели и "
            "группы. «Выкл» - без эффектов умений: для слабых телефонов и массовых боёв.");
        setting("Постоянные эффекты", "fx_states");
        explain(
            "Ауры, частицы заточки и значки состояний над персонажами. Без них меньше нагрузка в "
            "толпе.");
    }

    void frames() {
        const bool phone = service<Platform>().is_mobile();
        if (phone) {
            const auto& i18n = service<I18n>();
            const auto& device = service<Device>();
            // The tier name is translated by itself before it is put into the translated sentence.
            // Memory is turned from MB into GB, so 6144 is shown as 6.0.
            explain(i18n.t(
                "Телефон: %s, ОЗУ %.1f ГБ, класс: %s.", service<Engine>().process->machine().model,
                static_cast<double>(device.ram_mb()) / 1024, i18n.t(device.tier_name())));
        }
        setting("Дальность прорисовки", "range");
        setting("Ограничение FPS", "fps");
        // The row is left out where the 3D picture can't be scaled. The presets write "res3d"
        // without asking this.
        if (service<Power>().may_scale_3d()) setting("Разрешение 3D", "res3d");
        explain(
            "Меньше FPS и разрешение 3D - дольше работает батарея и меньше греется телефон. Без "
            "касаний 5 минут кадров не больше 30, в фоне - 10 (касание возвращает сразу).");
    }

    void renderer() {
        const Renderers renderers = service<Device>().renderers();
        // With nothing to switch between, neither the choice nor its note is shown.
        if (!renderers.switchable) return;
        // The row marks the renderer of the next start, while the note names the one running now.
        // After a switch from Vulkan the two differ until the restart: the row says OpenGL ES and
        // the note still says Vulkan.
        choice("Отрисовка", {{"Vulkan", Renderers::VULKAN}, {"OpenGL ES", Renderers::GL}},
               renderers.next, [this](const Value& value) {
                   service<Device>().set_next_renderer(value.text());
                   outdated.emit();
               });
        explain(service<I18n>().t(
            "OpenGL ES может работать стабильнее на слабых и старых телефонах. Смена действует "
            "после перезапуска игры, сейчас: %s.",
            renderers.now == Renderers::GL ? "OpenGL ES" : "Vulkan"));
    }

    void light() {
        setting("Тени", "shadows");
        setting("Свечение", "glow");
        setting("Погода", "weather");
        explain(
            "Свечение - ореол ярких мест, как в клиенте. Погода - дождь и снег в своих местах "
            "мира. На «Низком» выключены.");
    }

    void picture() {
        section("Картинка");
        setting("Яркость", "pic_bright");
        setting("Гамма", "pic_gamma");
        setting("Контраст", "pic_contrast");
        setting("Насыщенность", "pic_sat");
        line("").make<PushButton>(
            "Как по умолчанию",
            [this] {
                // These are the four settings of the rows above; a new picture setting must be
                // added here too, or the button will leave it as it was.
                put_usual({"pic_bright", "pic_gamma", "pic_contrast", "pic_sat"});
            },
            WIDE_BUTTON);
        explain(
            "Темно - прибавьте гамму (светлеют тени, яркие места почти не меняются) или яркость. "
            "Меняется сразу, видно в мире за окном настроек.");
    }

    void presets() {
        Row& buttons = line("Пресет");
        buttons.make<PushButton>(
            "Экономия батареи",
            [this] {
                // Settings not listed keep their values, and the quality of graphics is left alone
                // on purpose, as the note below promises. That note repeats the numbers 30 and 85
                // in words, so both must be changed together.
                put({{"fps", 30},
                     {"res3d", 85},
                     {"shadows", false},
                     {"glow", false},
                     {"weather", false},
                     {"range", 1}});
            },
            WIDE_BUTTON);
        buttons.make<PushButton>(
            "Для этого телефона",
            [this] {
                const auto& device = service<Device>();
                // A driver that draws in software makes the device weak whatever its tier says.
                const bool weak = device.tier() == Tier::WEAK || is_software_driver(device.gpu());
                service<Config>().set_gfx_quality(weak ? 0 : 1);
                put_usual({"fps", "res3d", "shadows", "glow", "weather", "range"});
                // This must follow put_usual(), which has just written the usual value of the same
                // key. In the other order the 75 would be overwritten at once.
                if (weak) put({{"res3d", 75}});
            },
            WIDE_BUTTON);
        explain(
            "Экономия батареи: 30 FPS, разрешение 3D 85%, без теней, свечения и погоды, средняя "
            "дальность. Качество графики не меняется - его можно понизить отдельно.");
        explain(
            "Для этого телефона: качество и разрешение 3D по классу телефона (слабый - «Низкое» и "
            "75%), остальное - как после установки.");
    }

    // The signal is sent once, after the loop, so that whoever answers it finds the whole set
    // written and not half of it.
    void put(std::initializer_list<std::pair<const char*, Value>> values) {
        for (const auto& [key, value] : values) service<SettingsUi>().set_value(key, value);
        outdated.emit();
    }

    void put_usual(std::initializer_list<const char*> keys) {
        auto& settings = service<SettingsUi>();
        // The usual value comes from the description of the setting, so the defaults are kept in
        // one place and needn't be repeated here.
        for (const char* key : keys) settings.set_value(key, settings.row(key).usual);
        outdated.emit();
    }

    // --- what the graphics driver has prepared ---

    void driver_cache() {
        line("Кэш графики")
            .make<PushButton>(
                "Очистить кэш", [this] { ask_to_clear(); }, WIDE_BUTTON);
        auto& engine = service<Engine>();
        // The worker must not touch the page, which may be gone by then. So the engine, the device
        // and the page's id are captured beforehand instead of being looked up through the page.
        // The pointer to the page is merely carried along, and first used in the deferred call,
        // which is tied to that id.
        const auto measure = [&engine, &device = service<Device>(), page = id(), this](StopFlag) {
            const auto bytes = device.gfx_cache_bytes();  // the page may have gone meanwhile
            engine.schedule.defer(page, [this, bytes] { show_size(bytes); });
        };
        engine.workers.run("tyv gfx cache size", Priority::normal, measure);
    }

    void show_size(std::uint64_t bytes) {
        // Bytes are divided by 1048576 and rounded to whole megabytes: 52428800 is shown as 50.
        explain(service<I18n>().t(
            "Помогает от фризов на несколько секунд: кэш шейдеров копится от обновления к "
            "обновлению. Игра закроется - запустите её снова. Первые минуты возможны короткие "
            "подтормаживания. Сейчас: %.0f МБ.",
            static_cast<double>(bytes) / (1 << 20)));
    }

    void ask_to_clear() {
        ask_yes_no(*this,
                   {.text = "Очистить кэш графики? Игра закроется, затем запустите её снова. "
                            "Настройки, аккаунты и файлы игры не удаляются.",
                    .yes = "Очистить",
                    .no = "Отмена"},
                   [this](bool yes) {
                       if (!yes) return;
                       // The cache is cleared before the game is told to end, since nothing after
                       // end_now() should be counted on.
                       service<Device>().clear_gfx_cache();
                       service<Engine>().end_now();
                   });
    }
};

}  // namespace

std::unique_ptr<SettingsPage> graphics_page() { return std::make_unique<GraphicsPage>(); }

}  // namespace kv
