/*
 * Turns the number of a residence into its name and, for castles, its place. Castles have the
 * numbers 1 to 9 and clan halls 21 to 64, so residence_name() can try one table after the other. A
 * number in neither still gets a text.
 */
#include "core/residences.h"

#include "core/i18n.h"
#include "engine/base/tree.h"

namespace kv {
namespace {

constexpr std::int32_t FIRST_HALL = 21;
// The place in the list is the number: 22 is FIRST_HALL + 1, "Дом Рыбака", and the last, 64, is
// "Дальний Редут". A name put in between would shift those after it.
constexpr const char* HALLS[]{
    "Сторожевой Камень", "Дом Рыбака",    "Дом Лоцмана",    "Дом Паромщика",   "Дом Смотрителя",
    "Дом Звонаря",       "Дом Плотника",  "Дом Кузнеца",    "Дом Ткача",       "Дом Пекаря",
    "Дом Гончара",       "Дом Пивовара",  "Дом Аптекаря",   "Волчий Редут",    "Форт Прилива",
    "Янтарный Зал",      "Медный Зал",    "Соляной Зал",    "Хрустальный Зал", "Железный Зал",
    "Каменный Зал",      "Дубовый Зал",   "Ольховый Зал",   "Вересковый Зал",  "Зал Свечей",
    "Зал Фонарей",       "Зал Колоколов", "Зал Знамён",     "Зал Песен",       "Зал Карт",
    "Зал Писем",         "Зал Масок",     "Двор Совы",      "Двор Лисы",       "Двор Журавля",
    "Двор Медведя",      "Двор Выдры",    "Двор Оленя",     "Двор Цапли",      "Двор Барсука",
    "Двор Ласточки",     "Оплот Бури",    "Лесная Застава", "Дальний Редут"};

}  // namespace

// find_castle() indexes by id - 1, so the entries must stay in order and without gaps.
const std::array<Castle, 9> CASTLES{{{1, "Вороний Утёс", {-18120, 112600}},
                                     {2, "Медный Рог", {22080, 160400}},
                                     {3, "Семь Причалов", {117160, 145040}},
                                     {4, "Старая Ольха", {82800, 37200}},
                                     {5, "Пустой Трон", {147450, 4280}},
                                     {6, "Девятый Вал", {116030, 248400}},
                                     {7, "Дальний Гром", {147450, -48700}},
                                     {8, "Тёплый Пепел", {11400, -49200}},
                                     {9, "Первый Снег", {77560, -152300}}}};

const Castle* find_castle(std::int32_t id) {
    // The lower bound comes first, so 0 and negative numbers don't reach the index.
    // std::cmp_less_equal compares signed with unsigned by value.
    return id >= 1 && std::cmp_less_equal(id, CASTLES.size()) ? &CASTLES[id - 1] : nullptr;
}

const char* clan_hall_name(std::int32_t id) {
    return id >= FIRST_HALL && std::cmp_less(id - FIRST_HALL, std::size(HALLS))
               ? HALLS[id - FIRST_HALL]
               : nullptr;
}

std::string residence_name(const Node& from, std::int32_t id) {
    const auto& i18n = from.service<I18n>();
    if (const Castle* castle = find_castle(id)) return i18n.t("Замок %s", i18n.t(castle->name));
    if (const char* hall = clan_hall_name(id)) return i18n.t(hall);
    // For example 15, which lies between the castles and the halls.
    return i18n.t("Резиденция #%d", id);
}

}  // namespace kv
