/*
 * Builds the settings page for movement, camera, targets and feedback. ready() adds the four
 * groups in the order the player sees them, then listens for changed settings. Most rows are bound
 * to a stored setting by its key, with a note below where the title isn't enough. The way of
 * moving is the exception: it folds two stored switches into one choice and splits the answer
 * again.
 */
#include "core/platform.h"
#include "core/support.h"
#include "engine/base/tree.h"
#include "engine/ui/message_box.h"
#include "kit/settings_page.h"
#include "kit/settings_ui.h"
#include "kit/widgets.h"

namespace kv {
namespace {

class ControlsPage : public SettingsPage {
public:
    void ready() override {
        moving();
        camera();
        targets();
        feedback();
        // The signal brings the key of whatever was changed, so the key is compared before the
        // page is declared out of date. Other changes pass without that, which spares the page
        // needless refreshing while the player is using it.
        service<SettingsUi>().value_changed.connect(*this, [this](const std::string& key) {
            if (key == "lefty") outdated.emit();  // each hand has sizes of its own
        });
    }

private:
    void moving() {
        auto& settings = service<SettingsUi>();
        // The joystick switch is looked at first. With it off the answer is "tap" whatever
        // tap_move holds; with it on, tap_move decides between "stick" and "both".
        const char* now = !settings.value("joystick").as_bool()   ? "tap"
                          : !settings.value("tap_move").as_bool() ? "stick"
                                                                  : "both";
        choice("Передвижение", {{"Оба", "both"}, {"Джойстик", "stick"}, {"Касание", "tap"}}, now,
               [&settings](const Value& way) {
                   // Both switches are written for any answer, so no old half remains: "both"
                   // gives true and true, "stick" true and false, "tap" false and true. This row
                   // can't write false for both, which would leave neither way of moving.
                   settings.set_value("joystick", way.text() != "tap");
                   settings.set_value("tap_move", way.text() != "stick");
               });
        explain(
            "Оба - джойстик и бег касанием земли. Джойстик - касание земли только выбирает цель. "
            "Касание - джойстик скрыт, бег касанием земли.");
        setting("Тип джойстика", "joy_type");
        explain(
            "На месте - круг слева над чатом. Под пальцем - касание в нижней левой части экрана "
            "ставит джойстик под палец. Следует - ещё и тянется за пальцем. Короткое касание этой "
            "зоны - как касание мира.");
        setting("Мёртвая зона", "joy_dead");
        hud_size("joystick", "Размер джойстика");
        hud_opacity("joystick", "Видимость джойстика");
        setting("Рука", "lefty");
        explain(
            "Левша - джойстик, чат и кнопки боя зеркально: умения слева, джойстик справа. У "
            "каждой руки своя раскладка HUD.");
    }

    void camera() {
        section("Камера");
        setting("Чувствительность камеры", "cam_sens");
        setting("Инверсия по горизонтали", "cam_inv_x");
        setting("Инверсия по вертикали", "cam_inv_y");
        setting("Авто-камера за спиной", "cam_auto");
        explain(
            "Авто-камера при беге сама заходит за спину персонажа, если 1 секунду не поворачивать "
            "её пальцем.");
        setting("Наибольшее отдаление", "cam_max");
        explain("Камера: один палец - поворот, два пальца - приближение (щипок).");
    }

    void targets() {
        section("Цель");
        setting("Атака без цели", "auto_target");
        setting("Авто-цель выбирает", "tgt_filter");
        explain(
            "«Всех» и «Игроков» - без своей группы и своих питомцев. «Сопартийцев» - только выбор, "
            "без атаки (хил, бафы).");
        explain(
            "«Атака» без цели выбирает ближайшую цель в 20 м и сразу атакует. Касание цели - "
            "выбор, повторное касание - атака или разговор, как в клиенте.");
        setting("Убитый моб", "keep_dead_target");
        explain(
            "Снять цель - в толпе сразу берётся следующий моб. Оставить на трупе - как в клиенте "
            "ПК: для умений по трупам (некромант: взрыв и подъём трупа). Под присвоением цель с "
            "трупа не снимается всегда.");
    }

    void feedback() {
        section("Отклик");
        setting("Вибрация кнопок", "vibrate");
        // The setting itself is shown on any device; the note is added where it would have no
        // effect to feel.
        if (!service<Platform>().is_mobile()) explain("Вибрация работает на телефоне.");

        section("Тех. поддержка");
        line("").make<PushButton>(
            "Скопировать лог и написать в поддержку",
            [this] {
                // The log has to be copied before the box appears, since the box tells the player
                // that it is ready to be pasted.
                service<Support>().copy_report_and_open("", "отчёт из игры");  // untranslated
                make<MessageBox>(
                    "Тех. поддержка",
                    "Лог ошибки скопирован. Вставьте его в чат поддержки и отправьте.");
            },
            Vec2(560, 58));
    }
};

}  // namespace

std::unique_ptr<SettingsPage> controls_page() { return std::make_unique<ControlsPage>(); }

}  // namespace kv
