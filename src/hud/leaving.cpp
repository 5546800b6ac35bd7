/*
 * Leads the player out of the world: to the characters, to the login screen or out of the program.
 * Only the way to the characters needs the server: the request goes out, a timer starts, and
 * either a packet stops it or give_up() closes the connection. ready() must have run first, as the
 * ways out use net_.
 */
#include "hud/leaving.h"

#include "core/device.h"
#include "core/platform.h"
#include "engine/base/log.h"
#include "engine/base/scenes.h"
#include "engine/engine.h"
#include "faces/scene_names.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/widgets.h"
#include "net/game_client.h"
#include "net/net.h"

namespace kv {

void Leaving::ready() {
    net_ = &service<Net>();
    net_->packet.connect(*this, &Leaving::take_packet);
    net_->connection_lost.connect(*this, [this](const std::string&) { waiting_.stop(); });
}

void Leaving::ask() {
    auto& window = module_of(*this)->make<ModalWindow>("Выход", 460.0f);
    const auto offer = [&](const char* text, void (Leaving::*way)(), float height = 60,
                           float font_size = 21) {
        // The button outlives this call, so the way is captured by value. A null one, as for the
        // last button, only closes the window.
        window.box.make<PushButton>(
            text,
            [this, &window, way] {
                window.close();
                if (way) (this->*way)();
            },
            Vec2(420, height), font_size);
    };
    offer("К выбору персонажа", &Leaving::to_characters);
    offer("На экран входа", &Leaving::to_login);
    if (service<Platform>().can_quit()) offer("Закрыть игру", &Leaving::quit);
    offer("Отмена", nullptr, 56, 18);
}

// --- to the characters ---

void Leaving::to_characters() {
    constexpr double ANSWER_WITHIN = 6;  // seconds
    auto& device = service<Device>();
    // With no game connection nobody could answer, so the login screen comes at once.
    if (!net_->game()) {
        device.note("выход: «К выбору персонажа», но игрового соединения нет - экран входа");
        return service<Scenes>().change(scene::LOGIN);
    }
    device.note("выход: «К выбору персонажа» (RequestRestart)");
    net_->send(RequestRestart{});
    waiting_.stop();
    waiting_ = after_real(ANSWER_WITHIN, [this] { give_up(); });
}

// Hears packets of every kind, and the first one ends the wait. The scene changes only on a
// RestartResponse whose ok is 1; after a refusal the player stays in the world.
void Leaving::take_packet(ByteView body) {
    waiting_.stop();  // the connection lives; the server may still refuse
    if (!is<RestartResponse>(body) || read<RestartResponse>(body).ok != 1) return;
    log::print("menu: RestartResponse - к выбору персонажа");
    net_->leave_world();
    service<Scenes>().change(scene::CHARACTERS);
}

// Reached when 6 seconds have passed without a single packet.
void Leaving::give_up() {
    service<Device>().note("выход: нет ответа на RequestRestart - связь не отвечает");
    if (GameClient* game = net_->game()) game->connection().close("сервер не отвечает");
}

// --- out of the game ---

void Leaving::to_login() {
    service<Device>().note("выход: «На экран входа» (меню)");
    net_->close();
    net_->me = {};
    service<Scenes>().change(scene::LOGIN);
}

void Leaving::quit() {
    net_->close();
    service<Engine>().quit();
}

}  // namespace kv
