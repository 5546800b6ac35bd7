/*
 * Fills the interface with its modules, keeps them stacked in the right order and decides what the
 * back key closes. `ready` offers the root as a service, connects the signals and starts
 * `make_modules`, which spreads the work over frames. `usual_` remembers the order in which
 * modules were raised; `restack` puts it together with each module's rank and brings the children
 * in line. Windows that the menu opens are kept by id and count only while their feature is on.
 */
#include "kit/ui_root.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "core/device.h"
#include "core/frame_prof.h"
#include "core/power.h"
#include "engine/base/tree.h"
#include "engine/ui/text_entry.h"
#include "engine/ui/ui.h"
#include "faces/questions.h"
#include "faces/shortcuts.h"
#include "faces/sound.h"
#include "kit/game_window.h"
#include "kit/modal.h"
#include "kit/ui_features.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

// The server's questions, above everything else.
constexpr std::string_view DIALOGS = QuestionsFace::MODULE;

// Above those that have none.
int rank(const Node& child) {
    // Higher ranks lie above lower ones: 3 for the server's questions, 2 for a module with a
    // question open, 1 for one that stays in front, 0 for the rest.
    const auto* module = dynamic_cast<const Module*>(&child);
    if (child.name() == DIALOGS) return 3;
    return open_question(child) ? 2 : module && module->stays_in_front() ? 1 : 0;
}

// The one on top.
CloseButton* last_close_button(const Node& below) {
    // From the last child to the first, and into each child before the child itself, so the button
    // drawn on top is found first. A hidden control hides its whole branch; a disabled button is
    // passed over and the search goes on.
    for (const auto& child : below.children() | std::views::reverse) {
        auto* control = dynamic_cast<Control*>(child.get());
        if (control && !control->shown()) continue;
        if (auto* found = last_close_button(*child)) return found;
        if (auto* button = dynamic_cast<CloseButton*>(control); button && !button->disabled())
            return button;
    }
    return nullptr;
}

}  // namespace

UiRoot::UiRoot(Modules modules) : modules_(std::move(modules)) { fill_parent(); }

void UiRoot::ready() {
    tree().provide(*this);
    set_theme(service<UiStyle>().theme());
    child_order_changed().connect(*this, [this] { keep_order(); });
    ui().input.listen_unhandled(*this, [this](Event& event) {
        auto* key = std::get_if<KeyEvent>(&event);
        if (key && key->key == Key::escape && service<Power>().world.covered)
            key->taken = true;  // nobody sees what it would end
        else
            go_back_on_escape(event, *this);
    });
    service<UiFeatures>().changed.connect(*this, &UiRoot::follow_features);
    ui().input.watchers.connect(*this, [this](const Event& event) {
        const auto* pointer = std::get_if<PointerEvent>(&event);
        if (!pointer || pointer->kind != PointerEvent::Kind::down || !pointer->presses()) return;
        // A press anywhere in a game window brings its module up; presses elsewhere leave the
        // order alone.
        Control* pressed = ui().hit(pointer->screen);
        if (pressed && (dynamic_cast<GameWindow*>(pressed) || pressed->ancestor<GameWindow>()))
            kv::raise_module(*pressed);
    });
    // Last, so that the modules find the service, the theme and the connections in place.
    make_modules();
}

// A few in each frame, behind the loading screen, which is among the first.
Flow UiRoot::make_modules() {
    constexpr std::int64_t MOST_US = 8000;
    const Clock& clock = tree().clock();
    std::int64_t start = clock.us();
    // The time is checked before each module, never within one: a module that takes 20 ms is
    // finished, and the next waits for another frame. `modules_` is constant, so the loop can go
    // on where it stopped.
    for (const auto& [name, make] : modules_) {
        if (clock.us() - start > MOST_US) {
            co_await frames(1);
            start = clock.us();
        }
        add_module(std::string(name), make);
    }
    complete_ = true;
}

void UiRoot::add_module(const std::string& name, Modules::mapped_type make) {
    auto& device = service<Device>();
    const auto start = device.cost_mark();
    auto module = make();
    module->set_name(name);
    // Noted before it is added: should it raise itself on the way in, `raise_module` finds this
    // entry and moves it instead of making a second.
    usual_.push_back(module.get());
    add(std::move(module));
    device.note_cost("модуль " + name, start);
}

void UiRoot::exit() { tree().withdraw<UiRoot>(); }

// --- windows that the menu opens ---

void UiRoot::register_window(std::string id, Module& module, Task open) {
    // A second registration under the same id replaces the first.
    windows_[std::move(id)] = {module, std::move(open)};
    buttons_changed.emit();
}

Module* UiRoot::window(const std::string& id) const {
    const auto found = windows_.find(id);
    // The entry stays while its feature is off, so the window is back as soon as the feature is.
    const bool there = found != windows_.end() && service<UiFeatures>().window_on(id);
    return there ? found->second.module.get() : nullptr;
}

std::vector<std::string> UiRoot::windows() const {
    std::vector<std::string> ids;
    for (const auto& [id, entry] : windows_)
        if (window(id)) ids.push_back(id);
    return ids;
}

bool UiRoot::open_window(const std::string& id) {
    if (!window(id)) return false;
    // A copy, so that the task stays whole even if it registers its window anew while it runs.
    const Task open = windows_[id].open;
    open();
    return true;
}

void UiRoot::follow_features() {
    const auto& features = service<UiFeatures>();
    for (const auto& feature : UiFeatures::all()) {
        // Features that are off may have just gone off, so their modules are closed if open.
        if (features.enabled(feature.key)) continue;
        auto* module = kv::module<Module>(*this, feature.module);
        if (module && module->is_open()) module->close();
    }
    buttons_changed.emit();
}

// --- order ---

void UiRoot::raise_module(Module& module) {
    std::erase(usual_, &module);
    usual_.push_back(&module);
    lift(module);
    service<FrameProf>().mark_event("окно " + module.name());
}

void UiRoot::lift(Module& module) {
    // `usual_` is left alone: a module of rank 0 is put back in its usual place by `restack`, and
    // only among those of higher rank does the latest lift count.
    module.raise();
    restack();
}

void UiRoot::restack() {
    std::vector<Module*> order = usual_;
    // Rank decides first, then the present place for those in front; the others all get 0, and the
    // stable sort keeps them as in `usual_`. With A, B, C and a question open in B the order is A,
    // C, B, and once it is answered A, B, C again.
    std::ranges::stable_sort(order, {}, [](const Module* module) {
        const int now = rank(*module);
        return std::pair(now, now > 0 ? module->index() : 0);
    });
    // Only the last places belong to modules, so other children end up below them.
    const auto places = children() | std::views::drop(children().size() - order.size());
    // Without this stop each run would change the order and, through `child_order_changed`, bring
    // on the next.
    if (std::ranges::equal(places, order, {}, &std::unique_ptr<Node>::get)) return;
    // From the lowest to the highest, as each one raised goes above those before it.
    for (Module* module : order) module->raise();
}

// --- the back key ---

bool UiRoot::on_go_back() {
    if (service<Power>().world.covered) return false;  // nobody sees what it would close
    // The first step that finds something to do ends the chain, so one press has one effect: a
    // question goes before a text entry loses the focus, and plain windows come last.
    return dismiss_modal() || ask(DIALOGS) || leave_text() || close_foremost() ||
           ask(ShortcutsFace::MODULE) || close_window();
}

bool UiRoot::ask(std::string_view name) {
    auto* module = kv::module<GoBack>(*this, name);
    return module && module->on_go_back();
}

ModalFrame* UiRoot::top_modal() const {
    for (const auto& child : children() | std::views::reverse)
        if (ModalFrame* modal = open_question(*child)) return modal;
    return nullptr;
}

bool UiRoot::dismiss_modal() {
    ModalFrame* modal = top_modal();
    if (modal) modal->dismiss();
    return modal;
}

bool UiRoot::leave_text() {
    auto* text = dynamic_cast<TextEntry*>(ui().input.focused());
    if (text) text->release_focus();
    return text;
}

bool UiRoot::close_foremost() {
    for (const auto& child : children() | std::views::reverse) {
        auto* module = dynamic_cast<Module*>(child.get());
        if (!module || !module->stays_in_front()) continue;
        module->close();
        return true;
    }
    return false;
}

bool UiRoot::close_window() {
    for (const auto& child : children() | std::views::reverse) {
        auto* module = dynamic_cast<Module*>(child.get());
        if (!module || !module->visible()) continue;
        // The button goes before `close`, so that whatever else hangs on it happens too. A visible
        // module with neither a button nor anything open is passed over for the one below.
        if (CloseButton* button = last_close_button(*module)) {
            if (auto* sounds = tree().find_service<SoundBoard>()) sounds->click();
            button->press();
            return true;
        }
        if (module->is_open()) {
            module->close();
            return true;
        }
    }
    return false;
}

}  // namespace kv
