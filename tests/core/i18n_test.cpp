/*
 * Checks how the language is chosen at the start, how a change is announced and kept, and how open
 * controls follow it. A language has a code of its own, current(), and one whose tables it uses,
 * lang(): Russian for uk, English for es and pt. The choice is kept in two files, lang.cfg for the
 * base and lang_ui.cfg for a language on top of it. Building a second I18n on the same files
 * stands for a restart.
 */
#include "core/i18n.h"

#include <gtest/gtest.h>

#include "core/config.h"
#include "engine/ui/label.h"
#include "support/test_ui.h"

namespace kv {
namespace {

class I18nTest : public testing::Test {
protected:
    void write(const std::string& path, std::string_view text) {
        ASSERT_TRUE(engine.files.write_whole(path, bytes_of(text)));
    }

    TestUi engine;
    Config config{engine.files, engine.environment};
};

TEST_F(I18nTest, the_first_language_is_the_players_choice_or_the_systems) {
    struct {
        const char *system, *base, *extra, *hook;
        // The hook wins if it names a known language; "fr" is passed over. Next come the files,
        // then the system. An extra language counts only on its own base: "pt" goes with "en", but
        // "uk" belongs to "ru", so "en" stays.
        const char *language, *tables;
    } const CASES[] = {
        {"kk", "", "", "", "ru", "ru"},         {"uk", "", "", "", "uk", "ru"},
        {"es", "", "", "", "es", "en"},         {"de", "", "", "", "en", "en"},
        {"ru", "en", "", "", "en", "en"},       {"en", "xx", "", "", "ru", "ru"},
        {"ru", "en", "pt", "", "pt", "en"},     {"ru", "en", "uk", "", "en", "en"},
        {"es", "en", "none", "", "en", "en"},   {"ru", "ru", "", "es", "es", "en"},
        {"ru", "ru", "none", "fr", "ru", "ru"},
    };
    for (const auto& [system, base, extra, hook, language, tables] : CASES) {
        engine.process.answers.language = system;
        engine.environment.variables["TYV_LANG"] = hook;
        // Cleared for each case, or a file from the case before would still choose.
        engine.files.clear("user:/");
        if (*base) write("user:/lang.cfg", fill("[lang]\nlang=\"%s\"\n", base));
        if (*extra) write("user:/lang_ui.cfg", fill("[lang]\nui=\"%s\"\n", extra));
        const I18n i18n(config, engine);
        EXPECT_EQ(i18n.current(), language) << system << " " << base << " " << extra;
        EXPECT_EQ(i18n.lang(), tables);
    }
}

TEST_F(I18nTest, an_empty_file_chooses_nothing) {
    engine.process.answers.language = "es";
    for (const char* file : {"user:/lang.cfg", "user:/lang_ui.cfg"}) write(file, "");
    EXPECT_EQ(I18n(config, engine).current(), "es");
}

TEST_F(I18nTest, a_choice_is_told_once_and_survives_a_restart) {
    I18n i18n(config, engine);
    int told = 0;
    i18n.changed.connect(i18n, [&] { ++told; });
    for (const char* code : {"xx", "ru", "es", "es", "en", "pt"}) i18n.set_language(code);
    // es, en and pt are told. "xx" is unknown, and "ru" and the second "es" change nothing.
    EXPECT_EQ(told, 3);
    engine.process.answers.language = "de";
    EXPECT_EQ(I18n(config, engine).current(), "pt");
}

// Each language in turn: what a control shows that was given the Russian text, and another one that
// code gave the text of the language before.
TEST_F(I18nTest, controls_follow_the_language_even_with_translated_texts) {
    write("user:/en.cfg", "[a]\n\"В путь!\"=\"Onward!\"\n\"Ур. %d\"=\"Lv. %d\"\nДа=\"Yes\"\n");
    write("user:/es.cfg", "[a]\n\"В путь!\"=\"¡Adelante!\"\n");
    write("user:/pt.cfg", "[a]\n\"В путь!\"=\"Em frente!\"\n");
    write("user:/uk.cfg", "[a]\n\"В путь!\"=\"Гайда!\"\n");
    I18n i18n(config, engine, "user:/");

    auto& russian = engine.open<Label>("В путь!");
    auto& translated = engine.open<Label>();
    // "Yes" is also the English for "Да", but this label was given it as plain text. It must stay
    // when English is left and not turn into "Да".
    auto& name = engine.open<Label>("Yes");
    const std::pair<const char*, const char*> STEPS[]{
        {"en", "Onward!"}, {"es", "¡Adelante!"}, {"uk", "Гайда!"}, {"pt", "Em frente!"},
        {"ru", "В путь!"}, {"en", "Onward!"},    {"ru", "В путь!"}};
    for (const auto& [language, text] : STEPS) {
        // Set before the change, so the label holds the old language's words and has to be led
        // back to the Russian text first.
        translated.set_text(i18n.t("В путь!"));
        i18n.set_language(language);
        EXPECT_EQ(russian.shown_text(), text);
        EXPECT_EQ(translated.shown_text(), text);
        EXPECT_EQ(name.shown_text(), "Yes");
    }

    i18n.set_language("pt");
    EXPECT_EQ(i18n.t("Ур. %d", 5), "Lv. 5") << "what a language lacks is in that of its base";
    EXPECT_EQ(i18n.t("Без перевода"), "Без перевода");
}

}  // namespace
}  // namespace kv
