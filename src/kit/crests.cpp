/*
 * Keeps crests and clan names in memory and fetches what is lacking. `tex` looks in `textures_`,
 * then on disk, then asks the server and returns null. The answer comes through `body_received` to
 * `store`, which keeps the texture, has a worker save the picture and emits `arrived`, upon which
 * callers ask again. Names take a like path without the disk, and `may_ask` holds back repeated
 * requests for both.
 */
#include "kit/crests.h"

#include "engine/engine.h"
#include "net/crest_messages.h"
#include "net/net.h"

namespace kv {
namespace {

Crests::News news_of(CrestOf whose) {
    return whose == CrestOf::clan ? Crests::News::clan_crest : Crests::News::ally_crest;
}

// The letter keeps clan crest 5, `p5`, apart from alliance crest 5, `a5`. Crest files are named by
// this key too, so other letters would leave the saved ones unfound.
std::string key_of(Crests::News what, std::int32_t id) {
    return static_cast<char>(what) + std::to_string(id);
}

// Crests have few pixels, and each is to be seen.
TexturePtr sharp_texture(const Image& image) {
    constexpr int TIMES = 4;
    return Texture::make(
        image.resized(image.width() * TIMES, image.height() * TIMES, Filter::nearest));
}

std::string path_of(const std::string& key) { return std::string(Crests::DIR) + key + ".png"; }

}  // namespace

Crests::Crests(Engine& engine) : engine_(engine) { engine.tree.provide(*this); }

// --- crests ---

TexturePtr Crests::tex(std::int32_t crest_id, CrestOf whose) {
    if (crest_id == 0) return nullptr;
    const std::string key = key_of(news_of(whose), crest_id);
    // A null found here is an answer too: there is no picture, and the server is not asked again.
    if (const auto known = textures_.find(key); known != textures_.end()) return known->second;
    // Stands before the file, so that a crest missing on disk is not searched for there at every
    // call.
    if (!may_ask(key)) return nullptr;

    constexpr std::size_t LARGEST_FILE = 65'536;
    if (const auto file = engine_.files.read(path_of(key), LARGEST_FILE))
        if (const auto image = decode_image(*file)) return textures_[key] = sharp_texture(*image);

    const Net& net = engine_.tree.service<Net>();
    net.send(whose == CrestOf::clan ? write(ClanCrestRequest{crest_id})
                                    : write(AllyCrestRequest{{crest_id}}));
    return nullptr;
}

TexturePtr Crests::store(std::int32_t crest_id, ByteView picture, CrestOf whose) {
    const std::string key = key_of(news_of(whose), crest_id);
    TexturePtr texture;
    if (Image image = decode_crest(picture, crest_size(whose)); !image.empty()) {
        texture = sharp_texture(image);
        // Finished jobs leave before a new one is added, so the list does not grow with every
        // crest.
        std::erase_if(saves_, [](const Job& job) { return job.done(); });
        saves_.push_back(engine_.workers.run(
            "crest", Priority::normal,
            [&files = engine_.files, path = path_of(key), image = std::move(image)](StopFlag) {
                files.make_folders(DIR);
                save_png(files, path, image);
            }));
    }
    // Set before `arrived` is emitted, since a listener may call `tex` at once. A picture that
    // could not be read is kept as null.
    textures_[key] = texture;
    arrived.emit(news_of(whose), crest_id);
    return texture;
}

void Crests::wait_crest_saves() {
    for (Job& job : saves_) job.join();
    saves_.clear();
}

// --- names ---

std::string Crests::clan_name(std::int32_t clan_id) {
    if (clan_id == 0) return "";
    const auto known = clans_.find(clan_id);
    const bool fresh =
        known != clans_.end() && engine_.clock.ms() - known->second.stored_at <= CLAN_NAME_TTL_MS;
    if (!fresh && may_ask(key_of(News::clan_name, clan_id)))
        engine_.tree.service<Net>().send(ClanNameRequest{clan_id});
    // An outdated name is still returned while a new one is on its way.
    return known == clans_.end() ? "" : known->second.name;
}

std::string Crests::ally_name(std::int32_t clan_id) const {
    const auto known = clans_.find(clan_id);
    return known == clans_.end() ? "" : known->second.ally;
}

void Crests::set_clan_name(std::int32_t clan_id, std::string name, std::string ally) {
    clans_[clan_id] = {std::move(name), std::move(ally), engine_.clock.ms()};
}

// --- both ---

bool Crests::may_ask(const std::string& key) {
    std::int64_t& last = asked_at_[key];
    const std::int64_t now = engine_.clock.ms();
    // A refusal leaves the time as it was, so asking in every frame does not put off the next
    // request.
    if (now - last <= REQUEST_RETRY_MS) return false;
    last = now;
    return true;
}

bool Crests::body_received(ByteView body) {
    if (is<ClanCrest>(body) || is<AllyCrest>(body)) {
        constexpr std::size_t SHORTEST = 9;  // with the opcode, an id and a size
        // Too short to be read, but still true: the message was for the crests, and nobody else is
        // to handle it.
        if (body.size() < SHORTEST) return true;
        const auto [crest_id, picture] = read<ClanCrest>(body);
        store(crest_id, picture, is<ClanCrest>(body) ? CrestOf::clan : CrestOf::alliance);
        return true;
    }
    if (!is<ClanName>(body)) return false;
    auto [clan_id, name, ally] = read<ClanName>(body);
    set_clan_name(clan_id, std::move(name), ally.value_or(""));
    arrived.emit(News::clan_name, clan_id);
    return true;
}

void Crests::reset() {
    // `saves_` is left alone: those jobs go on, and `wait_crest_saves` joins them.
    textures_.clear();
    asked_at_.clear();
    clans_.clear();
}

}  // namespace kv
