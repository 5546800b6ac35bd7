/*
 * Lets the player turn a picture file into a clan or alliance crest, look at it and send it. The
 * path runs from choose() to load(), which has a worker call prepare_crest(), and back to show()
 * on the editor's schedule. A good result is kept in upload_ until the player presses the button
 * that sends it. Removing a crest uses the same send(), with empty bytes.
 */
#include "social/crest_editor.h"

#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/base/workers.h"
#include "engine/ui/file_chooser.h"
#include "kit/forms.h"
#include "kit/module.h"
#include "kit/palette.h"
#include "kit/social.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "social/clan_messages.h"

namespace kv {
namespace {

// A 16×12 crest is shown at 128×96.
constexpr int SCALE = 8;  // of the large picture

const char* size_text(CrestOf whose) { return whose == CrestOf::clan ? "16×12" : "8×12"; }

// Crests have few pixels, and each is to be seen.
TexturePtr enlarged(const Image& image) {
    return Texture::make(
        image.resized(image.width() * SCALE, image.height() * SCALE, Filter::nearest));
}

}  // namespace

// Limits are tested from cheap to costly: the file's size before it is read, then the picture's
// dimensions before its pixels are decoded. A small file can hold a huge picture, so the first
// test does not replace the second.
Result<NewCrest> prepare_crest(const Files& files, const std::string& path, CrestOf whose) {
    constexpr std::size_t LARGEST_FILE = 20 * 1024 * 1024;
    constexpr std::int64_t MOST_PIXELS = 25'000'000;
    const Failure too_large{"Файл слишком большой"};
    const auto file = files.open(path);
    if (!file) return Failure{"Не удалось открыть файл"};
    if (file->size() > LARGEST_FILE) return too_large;
    const auto bytes = file->read_all(LARGEST_FILE);
    if (!bytes) return Failure{"Не удалось открыть файл"};

    const auto [width, height] = image_size(*bytes);
    // Widening comes before the multiplication: 70000 × 70000 is 4.9 billion, too much for 32
    // bits. A picture of 5000 × 5000 is exactly at the limit and passes.
    if (std::int64_t{width} * height > MOST_PIXELS) return too_large;
    Image picture = load_image(*bytes);
    if (picture.empty())
        return Failure{"Не картинка или формат не поддерживается (нужен PNG, JPEG, WebP, BMP)"};
    NewCrest crest{.upload = encode_crest_dds(fit_crest_image(std::move(picture), whose), whose)};
    // The preview is decoded from the very bytes to be uploaded, so it includes whatever fitting
    // and encoding did to the picture.
    crest.shown = decode_crest(crest.upload, crest_size(whose));
    if (crest.shown.empty()) return Failure{"Не удалось подготовить герб"};
    return crest;
}

CrestEditor::CrestEditor(CrestOf whose, TexturePtr current)
    : ModalWindow(whose == CrestOf::clan ? "Герб клана" : "Герб альянса", 720), whose_(whose) {
    const auto [width, height] = crest_size(whose);
    const Vec2 size(width, height);
    box.make<Paragraph>(Phrase("Картинка %s пикселей: PNG, JPEG, WebP или BMP. Большая картинка "
                               "уменьшается, лишнее по краям обрезается.",
                               size_text(whose)),
                        18, DIM);

    auto& looks = box.make<Row>(24, Align::centre);
    auto& frame = looks.make<Panel>(
        flat_box({.fill = BLACK.with_alpha(0.6f), .border = DIM, .border_width = 2}, 4));
    frame.set_sizing({.y = Fill::centre});
    large_ = &frame.make<Picture>(current, size * float{SCALE});
    auto& words = looks.make<Column>(12);
    words.set_sizing({.y = Fill::centre});
    small_ = &words.make<Picture>(current, size * 2.0f);
    small_->set_sizing({.x = Fill::start});
    status_ = &words.make<Paragraph>(current ? "Сейчас" : "Герба нет", 18, DIM);
    status_->set_min_size({300, 0});

    auto& buttons = box.make<Row>();
    const auto button = [&buttons](const char* title, std::function<void()> press) {
        return &expand(buttons.make<PushButton>(title, std::move(press), Vec2(0, 56), 19.0f));
    };
    choose_ = button("Выбрать картинку", [this] { choose(); });
    // Without a current crest there is nothing to remove, so the button is not made at all.
    if (current) button("Удалить герб", [this] { remove(); });
    // upload_ is read when the button is pressed, not now while it is empty, and send() gets its
    // own copy.
    set_ = button("Установить", [this] { send(upload_, "Герб отправлен на сервер"); });
    set_->set_disabled(true);
}

// There is no way to the player's pictures on these devices.
void CrestEditor::ready() {
    if (!service<Platform>().is_ios()) return;
    box.make<Paragraph>(
           "В версии для iPhone и iPad картинку для герба пока выбрать нельзя: "
           "установите герб с Android или с компьютера.",
           18, DIM)
        .move_to(2);
    // The button for removing a crest stays, since it needs no picture.
    choose_->set_visible(false);
    set_->set_visible(false);
}

void CrestEditor::choose() {
    const std::vector<std::string> endings{".png", ".jpg", ".jpeg", ".webp", ".bmp"};
    auto& chooser = make<FileChooser>("Картинка герба", endings);
    chooser.chosen.connect(*this, [this](const std::string& path) { load(path); });
}

void CrestEditor::load(const std::string& path) {
    status_->set_text("Загрузка...");
    // Both buttons are off during the work, so the player can neither start a second load nor send
    // the earlier picture meanwhile. show() restores them.
    choose_->set_disabled(true);
    set_->set_disabled(true);
    // The kind of crest, the id, the files and the schedule are fetched here, before the worker
    // starts, so the job need not read them through the editor.
    service<Workers>().run(
        "crest of the player", Priority::normal,
        [this, path, whose = whose_, id = id(), &files = service<Files>(),
         &schedule = tree().schedule()](StopFlag) {
            // prepare_crest() runs while the capture is initialised, thus still on the worker.
            // Only show() is deferred, because it changes widgets.
            schedule.defer(id, [this, made = prepare_crest(files, path, whose)] { show(made); });
        });
}

// A failure replaces only the status text. If picture A was good and B then fails, A stays in view
// and in upload_, and can still be sent.
void CrestEditor::show(const Result<NewCrest>& made) {
    choose_->set_disabled(false);
    if (made) {
        upload_ = made->upload;
        const TexturePtr picture = enlarged(made->shown);
        large_->set_texture(picture);
        small_->set_texture(picture);
    }
    set_->set_disabled(upload_.empty());
    status_->set_text(made ? "Так герб увидят игроки. Нажмите «Установить»." : made.error());
}

void CrestEditor::remove() {
    confirm(*this, whose_ == CrestOf::clan ? "Удалить герб клана?" : "Удалить герб альянса?",
            [this] { send({}, "Герб удалён"); });
}

// Empty bytes ask for the crest's removal. The hint tells that the request was sent; no answer is
// awaited before the window closes.
void CrestEditor::send(Bytes picture, const char* done) {
    const SetClanCrest wish{std::move(picture)};
    whose_ == CrestOf::clan ? service<Net>().send(wish) : service<Net>().send(SetAllyCrest{wish});
    hint(*this, service<I18n>().t(done));
    close();
}

// The editor becomes a child of the module rather than of the calling node, so it does not depend
// on widgets that a refill may free.
void open_crest_editor(Node& from, CrestOf whose, TexturePtr current) {
    module_of(from)->make<CrestEditor>(whose, std::move(current));
}

}  // namespace kv
