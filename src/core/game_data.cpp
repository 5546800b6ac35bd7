/*
 * Looks up records by number in JSON tables and shapes them into the structs, names and messages
 * that the player sees. Items and skills come from packed tables, the others from whole ones, and
 * both kinds stay in caches filled at first use. Table paths depend on lang_: change_language has
 * a worker read the new tables first, and follow_language then drops just the cached ones whose
 * path differs. Missing records give empty structs, which the name methods turn into placeholders.
 * The caches belong to the main thread, so workers hand their results back through schedule.defer.
 */
#include "core/game_data.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "core/drawn_texture.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/regex.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/files/image_codec.h"

namespace kv {
namespace {

// The tables that may have an English twin in data/en/.
constexpr std::array TEXT_TABLES{"items",     "skills",  "skills_index", "npcs",   "sysmsg",
                                 "sysstring", "actions", "quests",       "talents"};
// Maps a number to a list of text and colour, which chat_message reads by position.
constexpr auto PRODUCT_MESSAGES = "app:/bundle/korvane_messages.txt";
constexpr int FIRST_PRODUCT_MESSAGE = 5000;

// Level 2 of skill 1001 is found under "1001_2", while skills_index goes by the bare number.
std::string skill_key(int id, int level) { return fmt::format("{}_{}", id, level); }

// Messages about letters that the table may lack.
const std::map<int, const char*> MAIL_TEXTS{
    {2969, "Предыдущее письмо отправлено меньше минуты назад"},
    {2970, "Отправлять письма с вложениями можно только в мирной зоне"},
    {2971, "Нельзя отправить письмо во время обмена"},
    {2972, "Нельзя отправить письмо, пока открыта лавка или мастерская"},
    {2973, "Нельзя отправить письмо во время заточки"},
    {2974, "Этот предмет нельзя отправить"},
    {2975, "Не хватает vaded на отправку письма"},
    {2976, "Забрать вложения можно только в мирной зоне"},
    {2977, "Нельзя забрать вложения во время обмена"},
    {2978, "Нельзя забрать вложения, пока открыта лавка или мастерская"},
    {2979, "Нельзя забрать вложения во время заточки"},
    {2980, "Не хватает vaded на оплату письма"},
    {2981, "Инвентарь переполнен, вложения не получены"},
    {2982, "Отозвать письмо можно только в мирной зоне"},
    {2983, "Нельзя отозвать письмо во время обмена"},
    {2984, "Нельзя отозвать письмо, пока открыта лавка или мастерская"},
    {2985, "Нельзя отозвать письмо во время заточки"},
    {2988, "Инвентарь переполнен, письмо не отозвано"},
    {3002, "Такого персонажа нет, письмо не отправлено"},
    {3008, "Пришло письмо"},
    {3009, "Письмо отправлено"},
    {3011, "Письмо отозвано"},
    {3012, "Вложения получены"},
    {3019, "Нельзя отправить письмо самому себе"},
    {3072, "$s1 забрал вложения вашего письма"},
    {3073, "Получено: $s1 ($s2)"},
};

// Clamped to the range of int, so an oversized number in a table does not wrap round.
int whole(const Value& number, int otherwise = 0) {
    return saturated<int>(number.as_int(otherwise));
}

// Six digits, or eight with the opacity in front.
Colour colour_of(const Value& hex, Colour otherwise) {
    std::string digits = text::trim(hex.as_text());
    if (digits.starts_with('#')) digits.erase(0, 1);
    // "#80ffcc00" has become "80ffcc00" and now "ffcc00". Whatever does not end up with six
    // characters gives the fallback colour.
    if (digits.size() == 8) digits.erase(0, 2);
    return digits.size() == 6 ? Colour::parse(digits).value_or(otherwise) : otherwise;
}

}  // namespace

GameData::GameData(Engine& engine, Tables& tables, I18n& i18n)
    : engine_(engine), tables_(tables), i18n_(i18n), lang_(i18n.lang()) {
    i18n.changed.connect(*this, &GameData::follow_language);
}

// --- tables ---

std::string GameData::path_in(std::string_view lang, const std::string& name) const {
    const std::string english = "world:/data/en/" + name + ".json";
    // A listed table without an English file falls back to the common one. Its path is then the
    // same in both languages, by which follow_language knows that it can keep the table.
    const bool translated = lang == "en" && std::ranges::count(TEXT_TABLES, name);
    return translated && engine_.files.exists(english) ? english : "world:/data/" + name + ".json";
}

// An unknown code changes nothing. For a known one the choice is remembered at once, but the texts
// change only after the worker has finished.
void GameData::change_language(std::string_view code) {
    const auto* language = std::ranges::find(I18n::LANGUAGES, code, &Language::code);
    if (language == std::end(I18n::LANGUAGES)) return;
    next_language_ = code;
    i18n_.remember(*language);  // the program may end before its tables have been read
    // The worker gets a copy of lang_, which the main thread may change meanwhile. For each table
    // it passes on the path in use and the path to come, and once told to stop it skips the rest.
    engine_.workers.run("language", Priority::high, [this, language, now = lang_](StopFlag stop) {
        for (const char* name : TEXT_TABLES)
            if (!stop.stopped())
                tables_.read_like(path_in(now, name), path_in(language->base, name));
        // If English and then Russian are chosen quickly, the English job finds another
        // next_language_ here and does nothing, so the last choice wins whichever job ends first.
        engine_.schedule.defer(id(), [this, code = language->code] {
            if (next_language_ == code) i18n_.set_language(code);
        });
    });
}

void GameData::follow_language() {
    // A job still under way no longer matches after this, so it cannot set the language again.
    next_language_.clear();
    if (lang_ == i18n_.lang()) return;
    // lang_ must still be the old language in this loop: table_path gives the old path, to be
    // compared with the new one. Setting it earlier would make the two equal and leave the old
    // texts in the caches.
    for (const char* name : TEXT_TABLES) {
        const std::string path = table_path(name);
        if (path == path_in(i18n_.lang(), name)) continue;
        tables_.forget(path);
        known_.erase(name);
        known_packed_.erase(name);
    }
    lang_ = i18n_.lang();
}

const Value& GameData::table(const std::string& name) {
    // The first call makes an empty slot and fills it at once. The shared pointer in the map then
    // keeps the table alive, and with it the returned reference.
    auto& known = known_[name];
    if (!known) known = tables_.whole(table_path(name));
    return *known;
}

// This cache is separate from known_, so whatever drops a table has to clear both.
const PackedTable& GameData::packed(const std::string& name) {
    auto& known = known_packed_[name];
    if (!known) known = tables_.packed(table_path(name));
    return *known;
}

// --- records ---

ItemData GameData::item(int id) {
    // The record stays in a variable because r refers into it until the struct is filled.
    const auto record = packed("items").entry(std::to_string(id));
    const Value& r = *record;
    // The empty struct has the id 0, which item_name takes as the sign that there is no record.
    if (!r.is_map()) return {};
    return {.id = id,
            .name = r["name"].as_text(),
            .add_name = r["add_name"].as_text(),
            .desc = r["desc"].as_text(r["description"].as_text()),
            .icon = r["icon"].as_text(),
            .grade = text::lower(r["grade"].as_text()),
            .type = r["type"].as_text(),
            .weapon_type = whole(r["wtype"]),
            .etc_type = whole(r["etype"]),
            .slot = whole(r["slot"]),
            .weight = whole(r["weight"]),
            .stats = r["st"].map()};
}

// A level without a record of its own has at least the name and the picture of the skill.
SkillData GameData::skill(int id, int level) {
    const auto record = packed("skills").entry(skill_key(id, level));
    // Fields that the index lacks get the defaults below, such as "active" and a range of -1.
    const Value& r = record->is_map() ? *record : entry("skills_index", id);
    if (!r.is_map()) return {};
    return {.id = id,
            .name = r["name"].as_text(),
            .desc = r["desc"].as_text(),
            .icon = r["icon"].as_text(),
            .operate = r["operate"].as_text("active"),
            .mp = whole(r["mp"]),
            .hp = whole(r["hp"]),
            .range = whole(r["range"], -1)};
}

int GameData::skill_max_level(int id) { return whole(entry("skills_index", id)["max_level"], 1); }

std::string GameData::skill_enchant_route(int id, int level) {
    static const Regex RUSSIAN("Улучшено:\\s*([^.]*)");  // untranslated
    static const Regex ENGLISH("Enchant\\s+([A-Z][a-z]*)");
    if (level <= 100) return "";
    const std::string desc = skill(id, level).desc;
    // Both patterns are tried whatever the language, as the table may have no English twin.
    // "Улучшено: Сила." gives "Сила" and "Enchant Power" gives "Power"; a description with neither
    // gives "".
    for (const Regex* route : {&RUSSIAN, &ENGLISH})
        if (const auto found = route->find(desc); !found.empty()) return text::trim(found[1]);
    return "";
}

NpcData GameData::npc(int id) {
    const Value& r = entry("npcs", id);
    if (!r.is_map()) return {};
    return {.id = id,
            .name = r["name"].as_text(),
            .title = r["title"].as_text(),
            .title_colour = r["title_color"].as_text(),
            .race = whole(r["race"])};
}

ActionData GameData::action(int id) {
    const Value& r = entry("actions", id);
    if (!r.is_map()) return {};
    return {.id = id,
            .name = r["name"].as_text(),
            .desc = r["desc"].as_text(),
            .icon = r["icon"].as_text(),
            .cmd = r["cmd"].as_text(),
            .category = whole(r["category"])};
}

// --- names ---

std::string GameData::item_name(int id) {
    const ItemData item = this->item(id);
    // Without a record the player sees a translated "предмет #57", with a nameless record just
    // "#57".
    if (item.id == 0) return i18n_.t("предмет #%d", id);
    if (item.name.empty()) return fill("#%d", id);
    return item.add_name.empty() ? item.name : item.name + " " + item.add_name;
}

std::string GameData::skill_name(int id, int level) {
    // Reads the packed records directly, because skill would turn to the index at once for a level
    // without a record. Here the name at level 1 comes before the one in the index, and the
    // numbered placeholder is last.
    for (const int known : {level, 1}) {
        const auto record = packed("skills").entry(skill_key(id, known));
        if (std::string name = (*record)["name"].as_text(); !name.empty()) return name;
    }
    const std::string listed = entry("skills_index", id)["name"].as_text();
    return listed.empty() ? i18n_.t("умение #%d", id) : listed;
}

// --- messages ---

std::string GameData::sysstring(int id) { return entry("sysstring", id).as_text(); }

std::string GameData::sysmsg(int id, const Value::List& parameters) {
    const Value& message = entry("sysmsg", id);
    if (message.is_null()) {
        // An unknown message still shows its number and, if there are some, its parameters as
        // JSON.
        const auto listed = parameters.empty() ? "" : to_text(parameters, Notation::json);
        return fill("SystemMessage %d %s", id, listed);
    }
    const std::string text = message.is_map() ? message["text"].as_text() : message.as_text();
    if (parameters.empty()) return text;
    // The letter is ignored and all digits are taken together: "$s12" is the twelfth parameter,
    // not the first followed by a 2.
    static const Regex PLACE("\\$[A-Za-z]([0-9]+)");
    return PLACE.replace(text, [&](const Regex::Groups& place) {
        const auto number = leading_int(place[1]);
        // Places count from 1. One without a parameter stays as written: "$s1: $s2" with a single
        // parameter keeps its "$s2", and "$s0" is left alone too.
        const bool given = number > 0 && std::cmp_less_equal(number, parameters.size());
        return given ? to_text(parameters[number - 1]) : place[0];
    });
}

SystemMessage GameData::chat_message(int id, Colour otherwise) {
    // These texts do not come from the tables of a language, so i18n_ has to translate them; those
    // of sysmsg are shown as the table has them.
    if (is_product_message(id)) {
        const Value& message = (*tables_.whole(PRODUCT_MESSAGES))[std::to_string(id)];
        return {i18n_.t(message[0].as_text()), colour_of(message[1], otherwise)};
    }
    const std::string nameless = fill("msg #%d", id);
    const Value& message = entry("sysmsg", id);
    if (message.is_map())
        return {message["text"].as_text(nameless), colour_of(message["color"], otherwise)};
    if (message.is_text()) return {message.text(), otherwise};
    // Reached when the table has neither a map nor a text for this number. Places such as $s1 are
    // not filled in by this method.
    const auto mail = MAIL_TEXTS.find(id);
    return {mail == MAIL_TEXTS.end() ? nameless : i18n_.t(mail->second), otherwise};
}

bool GameData::is_product_message(int id) {
    // The comparison comes first, so smaller numbers do not touch the file. A number from 5000 up
    // that the file lacks is treated as an ordinary message.
    return id >= FIRST_PRODUCT_MESSAGE &&
           !(*tables_.whole(PRODUCT_MESSAGES))[std::to_string(id)].is_null();
}

// --- pictures ---

TexturePtr GameData::picture(const std::string& path) {
    // A path without a file keeps its null entry, so the files are asked only once for each path,
    // and a picture added later is not noticed.
    const auto [known, is_new] = pictures_.try_emplace(path);
    const std::string whole = "world:/" + path;
    if (is_new && engine_.files.exists(whole))
        known->second = drawn_texture(engine_, [this, path, whole] {
            // Runs on a worker, so it must not touch pictures_ itself; for an empty image it
            // defers that change to the main thread.
            Image image = read_image(engine_.files, whole);
            // Whoever draws again, since it has come, finds that there is none.
            if (image.empty()) engine_.schedule.defer(id(), [this, path] { pictures_[path] = {}; });
            return image;
        });
    return known->second;
}

}  // namespace kv
