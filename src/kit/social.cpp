#include "kit/social.h"

#include <utility>

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/picture.h"
#include "faces/character.h"
#include "faces/chat.h"
#include "faces/target.h"
#include "kit/forms.h"
#include "kit/module.h"
#include "net/actor_info.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {

void make_dot(Node& parent, bool online) {
    parent.make<Label>("●", 20, online ? ONLINE : OFFLINE).set_min_size({22, 0});
}

Picture& make_crest(Node& parent, TexturePtr crest, float height) {
    const Vec2 size = crest ? crest->size() : Vec2(1);
    auto& picture = parent.make<Picture>(std::move(crest), size * (height / size.y));
    picture.set_sizing({.y = Fill::centre});
    return picture;
}

std::string target_player(const Node& from) {
    const auto* world = from.ancestor<TargetFace>();
    const auto target = world ? world->target() : std::nullopt;
    return target && !target->npc ? target->name : "";
}

void whisper_to(Node& from, const std::string& name) {
    ask_text(from, {.title = {"Сообщение для %s", name}, .placeholder = "Текст", .max_length = 200},
             [&from, name](const std::string& text) { send_whisper(from, name, text); });
}

void send_whisper(const Node& from, const std::string& name, const std::string& text) {
    if (auto* chat = module<ChatFace>(from))
        chat->send_text("\"" + name + " " + text);
    else
        from.service<Net>().send(Say2{text, Say2::WHISPER, name});
}

void hint(const Node& from, const std::string& text) {
    if (auto* chat = module<ChatFace>(from)) chat->add_line(text, Colour::hex(0xa0a0a0));
    log::print("[social] {}", text);
}

bool is_gm(const Node& from) {
    const auto* character = module<CharacterFace>(from);
    return character && character->info().gm != 0;
}

std::string plain_punct(std::string_view text) {
    constexpr std::pair<std::string_view, std::string_view> SIGNS[]{
        {"‘", "'"},  {"’", "'"}, {"“", "\""}, {"”", "\""},  {"«", "\""},
        {"»", "\""}, {"–", "-"}, {"—", "-"},  {"…", "..."}, {"\u00a0", " "}};
    std::string plain(text);
    for (const auto& [sign, by] : SIGNS) plain = text::replace(plain, sign, by);
    return plain;
}

}  // namespace kv
