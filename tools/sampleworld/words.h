/*
 * Keeps texts in Russian and English side by side and puts names together from them. A caller
 * picks a noun and an entry of ORIGINS, and whole_name joins the two in the wanted Tongue. The
 * origins are phrased to stand after the noun, so the order of the parts is the same in both
 * languages.
 */
#pragma once

#include <array>
#include <string>

namespace kv::sample {

// Words::in treats whatever is not russian as english, so a third value would need a change there
// too.
enum class Tongue { russian, english };

// One text in both languages.
struct Words {
    // Not owned: the characters have to outlive the Words, as string literals do.
    const char *russian, *english;

    // Both pointers must be set before this is called, since a std::string cannot be made from
    // null. A value-initialised Words has null in both.
    std::string in(Tongue tongue) const { return tongue == Tongue::russian ? russian : english; }
};

// Where things and crafts of the sample world come from, as they follow a noun.
inline constexpr std::array ORIGINS{
    Words{"", ""},  // of the village: what newcomers meet has a short name
    Words{"Соляного Ветра", "of the Salt Wind"},
    Words{"Янтарного Берега", "of the Amber Shore"},
    Words{"Последнего Маяка", "of the Last Lighthouse"},
    Words{"Старой Ольхи", "of the Old Alder"},
    Words{"Вороньего Суда", "of the Raven Court"},
    Words{"Тихой Чаши", "of the Quiet Bowl"},
    Words{"Северного Предела", "of the Northern Verge"},
    Words{"Кривоборья", "of Crookwood"},
    Words{"Плач-камней", "of the Weeping Stones"},
    Words{"Девятого Вала", "of the Ninth Wave"},
    Words{"Погасших Фонарей", "of the Spent Lanterns"},
    Words{"Зимней Переправы", "of the Winter Ferry"},
    Words{"Медных Ключей", "of the Copper Springs"},
    Words{"Белой Совы", "of the White Owl"},
    Words{"Горького Мёда", "of Bitter Honey"},
    Words{"Дальнего Грома", "of Far Thunder"},
    Words{"Серых Сестёр", "of the Grey Sisters"},
    Words{"Пустого Трона", "of the Empty Throne"},
    Words{"Спящего Кита", "of the Sleeping Whale"},
    Words{"Тёплого Пепла", "of Warm Ash"},
    Words{"Семи Причалов", "of the Seven Piers"},
    Words{"Лисьего Брода", "of Fox Ford"},
    Words{"Стеклянной Росы", "of Glass Dew"},
    Words{"Железной Вербы", "of the Iron Willow"},
    Words{"Чужой Весны", "of a Stranger's Spring"},
    Words{"Костяной Иглы", "of the Bone Needle"},
    Words{"Ночной Стражи", "of the Night Watch"},
    Words{"Красного Льда", "of Red Ice"},
    Words{"Забытой Клятвы", "of the Forgotten Oath"},
    Words{"Колодезного Эха", "of the Well's Echo"},
    Words{"Первого Снега", "of the First Snow"},
    Words{"Слепого Лоцмана", "of the Blind Pilot"},
    Words{"Тысячи Свечей", "of a Thousand Candles"},
    Words{"Полынной Степи", "of the Wormwood Steppe"},
    Words{"Каменного Хлеба", "of Stone Bread"},
    Words{"Волчьей Луны", "of the Wolf Moon"},
    Words{"Двух Рек", "of Two Rivers"},
    Words{"Ржавого Якоря", "of the Rusty Anchor"},
    Words{"Смеющейся Бури", "of the Laughing Storm"},
};

// A noun "Sword" with the second origin gives "Sword of the Salt Wind" in English. An empty origin
// adds no space either, so the noun stands alone without a trailing blank.
inline std::string whole_name(const Words& what, const Words& origin, Tongue tongue) {
    const std::string from = origin.in(tongue);
    return what.in(tongue) + (from.empty() ? "" : " " + from);
}

}  // namespace kv::sample
