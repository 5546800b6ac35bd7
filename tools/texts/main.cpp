#include <fmt/format.h>

#include "engine/files/config_file.h"
#include "texts/shown_texts.h"

namespace kv {
namespace {

// New texts come in without a translation; those that nobody shows any more go.
ConfigFile updated(const ConfigFile& old, const std::vector<ShownText>& shown) {
    OrderedMap<std::string, std::string> folders;  // of texts that have no place yet
    for (const auto& text : shown) folders.set(text.text, text.folder);
    ConfigFile result;
    for (const auto& [folder, texts] : old.sections())
        for (const auto& [text, translation] : texts)
            if (folders.erase(text)) result.set(folder, text, translation);
    for (const auto& [text, folder] : folders) result.set(folder, text, "");
    return result;
}

}  // namespace
}  // namespace kv

// Brings the catalogues of all languages up to date with the code: `texts FOLDER_OF_THE_PROJECT`.
int main(int argc, char** argv) {
    using namespace kv;
    const auto project = std::filesystem::absolute(argc > 1 ? argv[1] : ".");
    const auto shown = shown_texts(project);
    Files files({.user = project / "content/texts", .app = {}});
    for (const auto& [name, is_folder] : files.list("user:/")) {
        const std::string path = "user:/" + name;
        ConfigFile catalogue;
        if (catalogue.load(files, path) == ConfigFile::Loaded::damaged) return 1;
        if (!updated(catalogue, shown).save(files, path)) return 1;
    }
}
