/*
 * Shows the folders and files of one folder at a time and answers with the path of a chosen file.
 * Opening a folder starts a read on a worker, whose result comes back through the tree's schedule
 * and fills the rows. A tapped row then either opens a further folder or frees the dialog and
 * emits the path. The current folder is the state that ties this together: late results are
 * compared with it, and paths are built from it.
 */
#include "engine/ui/file_chooser.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/base/workers.h"
#include "engine/files/files.h"
#include "engine/platform/environment.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/ui.h"

namespace kv {

// The contents of a folder, drawn as one: it may hold thousands.
class FileRows : public Control {
public:
    FileRows() {
        catches = Catch::pass;
        draws_only_seen = true;
        second_tap = SecondTap::never;
    }

    Signal<std::size_t> chosen;

    void show(const std::string& folder, std::vector<Files::Entry> entries) {
        folder_ = std::hash<std::string>()(folder);
        entries_ = std::move(entries);
        content_changed();
    }
    const Files::Entry& operator[](std::size_t row) const { return entries_[row]; }

    // Changes with the folder shown and is 0 before the first one; the hash is made once in
    // show(), not at each call.
    std::size_t reads() const override { return folder_; }

    void draw(Canvas& canvas) override {
        const TextStyle look = text_style();
        // With 44 units a row, a view from 100 to 300 draws rows 2 to 6. The added height takes in
        // a last row that is partly seen, and row_at() keeps the end within the entries.
        for (std::size_t row = row_at(seen().at.y); row < row_at(seen().end().y + HEIGHT); ++row) {
            const auto& [name, is_folder] = entries_[row];
            const float baseline = HEIGHT * static_cast<float>(row) + HEIGHT * 0.65f;
            if (is_folder) canvas.text({4, baseline}, "▸", look);
            canvas.text({28, baseline}, text::repaired(name), look, size().x - 28);
        }
    }

    void on_pointer(PointerEvent& event) override {
        if (!event.presses()) return;
        const std::size_t row = row_at(event.local.y);
        // The row of the press is kept, so that a release on another row chooses nothing.
        if (event.kind == PointerEvent::Kind::down) held_ = row;
        if (event.kind != PointerEvent::Kind::up || event.cancelled) return;
        if (row == held_ && row < entries_.size()) chosen.emit(row);
    }

protected:
    float content_height(float) override { return HEIGHT * static_cast<float>(entries_.size()); }

private:
    static constexpr float HEIGHT = 44;

    // Points above the list give row 0. Points below it give the number of entries, which is no
    // valid row, so on_pointer() checks for it.
    std::size_t row_at(float y) const {
        return std::min(static_cast<std::size_t>(std::max(y, 0.0f) / HEIGHT), entries_.size());
    }

    std::size_t folder_ = 0;
    std::vector<Files::Entry> entries_;
    std::size_t held_ = 0;
};

namespace {

// Folders first.
std::vector<Files::Entry> entries_of(const Files& files, const std::string& folder,
                                     const std::vector<std::string>& endings) {
    std::vector<Files::Entry> entries = files.list(folder + "/");
    std::erase_if(entries, [&](const Files::Entry& entry) {
        // Only the name is folded, so the endings have to come in folded form to match.
        const std::string name = text::fold(text::repaired(entry.name));
        const bool fits = entry.is_folder || endings.empty() ||
                          std::ranges::any_of(endings, [&](const std::string& ending) {
                              return name.ends_with(ending);
                          });
        return !fits || name.starts_with('.');
    });
    // Stable, so that folders and files each keep the order in which they were listed.
    std::ranges::stable_partition(entries, &Files::Entry::is_folder);
    // Added after the filter, which drops names that start with a dot. The empty folder stands for
    // the root, which has no parent.
    if (!folder.empty()) entries.insert(entries.begin(), {"..", true});
    return entries;
}

struct Frame : Panel {
    Widget widget() const override { return Widget::window; }
};

}  // namespace

FileChooser::FileChooser(std::string title, std::vector<std::string> endings)
    : endings_(std::move(endings)) {
    auto& panel = sheet_.make<Frame>();
    panel.set_anchors({0.1f, 0.1f, 0.9f, 0.9f});
    auto& column = panel.make<Column>();

    auto& head = column.make<Row>();
    expand(head.make<Label>(std::move(title))).set_style(Type::face, Face::title);
    head.make<Button>("✕", [this] { dismiss(); });

    path_ = &column.make<Label>();
    path_->set_translates(false);
    path_->set_ellipsis(true);
    list_ = &expand(column.make<ScrollArea>(), 0, 1);
    rows_ = &list_->make<FileRows>();
    rows_->chosen.connect(*this, &FileChooser::choose);
}

void FileChooser::ready() { open(service<Environment>().variable("HOME")); }

// Folders may be large or far away, so a worker reads them.
void FileChooser::open(std::string folder) {
    folder_ = std::move(folder);
    // Until the new rows arrive the old ones must not be chosen: choose() would join their names
    // to the new folder.
    rows_->catches = Catch::ignore;
    path_->set_text(text::repaired(folder_ + "/"));
    const auto show = [this](const std::string& read, std::vector<Files::Entry> entries) {
        if (read != folder_) return;  // the player has gone on
        rows_->show(read, std::move(entries));
        rows_->catches = Catch::pass;
        list_->scroll_to({0, 0});
    };
    // The worker gets its own copies of folder and endings, as the fields may change while it
    // reads. It doesn't touch the controls itself but leaves that to the deferred call.
    service<Workers>().run(
        "list of files", Priority::high,
        [show, folder = folder_, endings = endings_, id = id(), &files = service<Files>(),
         &schedule = tree().schedule()](StopFlag) {
            schedule.defer(id, [show, folder, entries = entries_of(files, folder, endings)] {
                show(folder, entries);
            });
        });
}

void FileChooser::choose(std::size_t row) {
    const auto& [name, is_folder] = (*rows_)[row];
    const std::string path = folder_ + "/" + name;
    // "/home/a" becomes "/home", and "/home" becomes the empty root.
    if (name == "..") return open(folder_.substr(0, folder_.rfind('/')));
    if (is_folder) return open(path);
    free();
    chosen.emit(path);
}

}  // namespace kv
