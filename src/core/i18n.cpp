/*
 * Turns the Russian texts of the code into the player's language. The constructor picks a
 * language, builds one lookup table for it and hands `t` to the UI as its translator;
 * `set_language` does the same at run time, saves the choice and tells the listeners. The table
 * leads from Russian keys, and from translations shown earlier in this run, straight to the
 * present language. A text that is not in it comes back as it is.
 */
#include "core/i18n.h"

#include <algorithm>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/regex.h"
#include "engine/engine.h"
#include "engine/files/config_file.h"

namespace kv {
namespace {

constexpr auto BASE_FILE = "user:/lang.cfg", EXTRA_FILE = "user:/lang_ui.cfg";
// Taken by place: Russian and English must stay first and second in LANGUAGES.
constexpr const Language &RUSSIAN = I18n::LANGUAGES[0], &ENGLISH = I18n::LANGUAGES[1];

const Language* language_of(std::string_view code) {
    const auto* found = std::ranges::find(I18n::LANGUAGES, code, &Language::code);
    return found == std::end(I18n::LANGUAGES) ? nullptr : found;
}

const Language* for_system(std::string_view language) {
    if (const Language* own = language_of(language)) return own;
    return language == "be" || language == "kk" ? &RUSSIAN : &ENGLISH;
}

using Texts = OrderedMap<std::string, std::string>;

Texts read_texts(const Files& files, const std::string& path) {
    constexpr std::size_t LARGEST = 16 << 20;
    ConfigFile file;
    // Damage is only logged, and whatever was parsed is still used. Blank translations are left
    // out below, so that a lookup moves on to English or to the Russian key.
    if (!file.parse(files.read_text(path, LARGEST))) log::warn("[i18n] {} is damaged", path);
    Texts texts;
    for (const auto& [section, entries] : file.sections())
        for (const auto& [text, translation] : entries)
            if (!translation.text().empty()) texts.set(text, translation.text());
    return texts;
}

// Names and short codes in Latin letters are never taken for a translated text.
bool is_like_a_name(const std::string& text) {
    static const Regex NAME("^[A-Za-z0-9]{2,16}$");
    return NAME.matches(text);
}

}  // namespace

I18n::I18n(const Config& config, Engine& engine, std::string catalogues)
    : engine_(engine), catalogues_(std::move(catalogues)), language_(first_language(config)) {
    fill_catalogue();
    engine.ui.translate = [this](const std::string& text) { return t(text); };
}

// The hook wins, then what was saved, then the system. A saved extra language counts only if its
// base is the saved one: "ru" with "es" gives Russian, since the base of "es" is "en". With
// nothing saved, a system in "uk" gets "uk" itself.
const Language* I18n::first_language(const Config& config) const {
    if (const Language* asked = language_of(config.hook("TYV_LANG"))) return asked;
    const Language* system = for_system(engine_.process->language());
    ConfigFile file;
    file.load(engine_.files, BASE_FILE);
    const bool chosen = file.has("lang", "lang");
    const auto base = chosen ? file.get("lang", "lang").as_text() : std::string(system->base);
    const Language* plain = base == ENGLISH.code ? &ENGLISH : &RUSSIAN;
    file.load(engine_.files, EXTRA_FILE);
    if (file.has("lang", "ui")) {
        const Language* extra = language_of(file.get("lang", "ui").as_text());
        return extra && extra->base == plain->code ? extra : plain;
    }
    return chosen ? plain : system;
}

std::string I18n::t(std::string_view text) const {
    const std::string* found = catalogue_.find(text);
    return found ? *found : std::string(text);
}

void I18n::set_language(std::string_view code) {
    const Language* language = language_of(code);
    if (!language || language == language_) return;
    // The order matters: the table is filled for `language_`, and controls may translate again
    // only once it is full.
    language_ = language;
    remember(*language);
    fill_catalogue();
    engine_.ui.language_changed();
    changed.emit();
}

void I18n::remember(const Language& language) const {
    ConfigFile base, extra;
    base.set("lang", "lang", language.base);
    extra.set("lang", "ui", language.code == language.base ? "" : language.code);
    base.save_soon(engine_.files, BASE_FILE);
    extra.save_soon(engine_.files, EXTRA_FILE);
}

void I18n::fill_catalogue() {
    const bool is_base = current() == lang();
    if (!is_base) shown_.insert(current());
    const auto read = [this](std::string_view language) {
        return read_texts(engine_.files, fmt::format("{}{}.cfg", catalogues_, language));
    };
    const Texts english = read(ENGLISH.code);
    const Texts own = is_base ? Texts() : read(current());

    catalogue_.clear();
    // Looks for the Russian `text` in the present language, then in English if that is the base,
    // and else keeps it. Pairs that would change nothing are not stored, as `t` returns unknown
    // texts unchanged.
    const auto add = [&](const std::string& shown, const std::string& text) {
        const std::string* now = own.find(text);
        if (!now && lang() == ENGLISH.code) now = english.find(text);
        if (!now) now = &text;
        if (*now != shown) catalogue_.set(shown, *now);
    };
    // Code may have handed a translated text to a control that still shows it.
    const auto add_translations = [&](const Texts& texts) {
        // After a switch from English to Russian, "Open map" has to lead back to its key. "Map"
        // alone would pass for a name and is skipped, as is a translation that is itself a key.
        for (const auto& [text, translation] : texts)
            if (!is_like_a_name(translation) && !english.contains(translation))
                add(translation, text);
    };
    add_translations(english);
    for (const auto language : shown_)
        if (language != current()) add_translations(read(language));
    for (const Texts* texts : {&english, &own})
        for (const auto& [text, _] : *texts) add(text, text);
}

}  // namespace kv
