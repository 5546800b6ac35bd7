/*
 * Shows the pet's skills as tiles and either orders a tapped one or hands it to the shortcut bar.
 * The toggle in the head decides which, and it is read at the moment of the tap, so the tiles need
 * no rebuilding when it flips. renew() compares the skills with those shown and replaces the tiles
 * if they differ, then rewrites the note, which depends on the pet, the tiles and the toggle.
 */
#include "activities/pet.h"
#include "activities/pet_page.h"
#include "core/game_data.h"
#include "engine/ui/label.h"
#include "faces/shortcuts.h"
#include "kit/module.h"
#include "kit/palette.h"
#include "kit/widgets.h"

namespace kv {
namespace {

class SkillsPage : public PetPage {
public:
    explicit SkillsPage(Pet& pet) : pet_(pet) {
        auto& head = make<Row>(16);
        note_ = &expand(head.make<Paragraph>("", 17, DIM));
        to_bar_ = &head.make<PushButton>(
            "На панель", [this] { show_note(); }, Vec2(150, 56), 18.0f);
        to_bar_->set_toggle(true);
        tiles_ = &expand(make<ScrollArea>(), 1, 1).make<Wrap>(Vec2(6));
    }

    void ready() override {
        // The mode does not outlast a visit: after coming back, a tap orders the skill again.
        visibility_changed.connect(*this, [this] { to_bar_->set_on(false); });
    }

    void renew() override {
        const auto skills = pet_.skills();
        // Unchanged skills keep their tiles, as renew() also runs for mere changes of gauges.
        if (skills != shown_) {
            shown_ = skills;
            tiles_->free_children();
            for (const PetAction& skill : skills) add(skill);
        }
        show_note();
    }

private:
    void add(const PetAction& skill) {
        constexpr Vec2 TILE{114, 116};
        auto& data = service<GameData>();
        // The skill is captured by copy, because shown_ is replaced while the page lives on.
        auto& tile = tiles_->make<ListRow>([this, skill] { press(skill); }, TILE.y);
        tile.set_min_size(TILE);
        tile.set_tooltip(data.skill(skill.skill).desc);
        auto& column = expand(tile.content.make<Column>(4, Align::centre));
        auto icon = data.skill_icon(skill.skill);
        // A skill without an icon of its own gets that of its action.
        if (!icon) icon = data.icon_texture(data.action(skill.id).icon);
        column.make<IconSlot>(icon, 52.0f).set_sizing({Fill::centre});
        auto& name = column.make<Label>(as_is(skill.name), 14, TEXT);
        name.set_wrap(true, 2);
        name.set_align(Align::centre);
    }

    void press(const PetAction& skill) {
        auto* bar = module<ShortcutsFace>(*this);
        // Without a shortcut bar the skill is ordered even if the toggle is on.
        if (!to_bar_->is_on() || !bar) return pet_.order(skill.id);
        // The window closes first, as the player is to choose a cell of the bar next.
        module_of(*this)->close();
        bar->assign({Shortcut::ACTION, skill.id}, skill.name);
    }

    void show_note() {
        const bool to_bar = to_bar_->is_on();
        note_->set_colour(to_bar ? GOLD : DIM);
        // The order of the cases matters: no pet goes before no skills, and both before the mode.
        note_->set_text(
            !pet_.info() ? "Питомец не вызван."
            : shown_.empty() ? "У этого питомца нет умений (или уровень мал)."
            : to_bar ? "Режим «На панель»: выберите умение, затем ячейку панели ярлыков."
                     : "Касание - применить умение к цели. «На панель» - поставить умение в ячейку "
                       "ярлыков.");
    }

    Pet& pet_;
    Label* note_;
    PushButton* to_bar_;
    Wrap* tiles_;
    std::vector<PetAction> shown_;
};

}  // namespace

std::unique_ptr<PetPage> pet_skills_page(Pet& pet) { return std::make_unique<SkillsPage>(pet); }

}  // namespace kv
