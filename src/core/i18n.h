#pragma once

#include <set>
#include <string>
#include <string_view>

#include "engine/base/fill.h"
#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

namespace kv {

class Config;
class Engine;

struct Language {
    std::string_view code, name;
    std::string_view base;  // "ru" or "en": the language of its data tables and missing texts
};

// The language of the interface. Texts in the code are Russian and are the keys of the catalogues
// in `content/texts/`. Controls translate their own text when they show it; `t` is for texts that
// code puts together.
class I18n : public Object {
public:
    I18n(const Config& config, Engine& engine, std::string catalogues = "app:/texts/");

    static constexpr Language LANGUAGES[]{{"ru", "Русский", "ru"},  // untranslated
                                          {"en", "English", "en"},
                                          {"uk", "Українська", "ru"},  // untranslated
                                          {"es", "Español", "en"},
                                          {"pt", "Português", "en"}};

    std::string t(std::string_view text) const;
    template <class... A>
    std::string t(std::string_view pattern, const A&... values) const {
        return kv::fill(t(pattern), values...);  // not that of std
    }

    std::string_view current() const { return language_->code; }
    std::string_view lang() const { return language_->base; }

    void set_language(std::string_view code);       // of LANGUAGES; remembered
    void remember(const Language& language) const;  // for the next start
    Signal<> changed;

private:
    const Language* first_language(const Config& config) const;
    void fill_catalogue();

    Engine& engine_;
    const std::string catalogues_;
    const Language* language_;
    std::set<std::string_view> shown_;  // languages of this run that are not a base
    // From Russian texts, and from what they read in other languages of this run.
    OrderedMap<std::string, std::string> catalogue_;
};

}  // namespace kv
