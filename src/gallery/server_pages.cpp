/*
 * Puts sample server pages on show in the HTML widget, with a switch between two looks above them.
 * Each public function first calls styled, which builds the switch and gives back a themed row,
 * and then show_sample, which adds one sheet to that row for each page. Inside a sheet the page is
 * loaded first, and its title then goes into the title bar. What the player presses comes back
 * through the view's signals and ends as text in that same bar, so nothing in this code sends a
 * request to a server.
 */
#include "gallery/pages.h"

#include "gallery/parts.h"
#include "kit/game_window.h"
#include "kit/ui_style.h"
#include "pages/html_view.h"

// Pages as servers write them: people who talk, and a board with tables, lists and forms.
namespace kv {
namespace {

// The raw string ends only at the delimiter html, so quotes and brackets in the markup need no
// escapes. One of the links has a msg attribute and the others have none, which gives the view
// both kinds to handle.
constexpr const char* TALK = R"html(<html><head><title>Смотритель маяка</title></head><body>
<font color="LEVEL">Смотритель Корней:</font><br>
Лодка уходит на рассвете, если ветер не переменится. До тех пор я присмотрю за вашими вещами и
расскажу, что слышно на том берегу.<br><br>
<center><table width=270 bgcolor=1a1712><tr>
<td width=40><img src="zrmeta_ostrel.achievements" width=32 height=32></td>
<td><a action="bypass -h buy_candle">Свеча из пчелиного воска</a><br1><font color=9a9a9a>горит всю ночь</font></td>
<td align=right valign=middle><font color=LEVEL>75</font></td></tr><tr>
<td><img src="zrmeta_ostrel.flags.pvp" width=32 height=32></td>
<td><a action="bypass -h buy_rope" msg="Купить пеньковую верёвку?">Пеньковая верёвка</a><br1><font color=9a9a9a>десять саженей</font></td>
<td align=right valign=middle><font color=LEVEL>1 240</font></td></tr></table></center><br>
<a action="bypass -h ferry">Перевезите меня на тот берег</a>
<a action="bypass -h news">Что слышно в порту?</a>
<a action="link keeper-2.htm">Расскажите о маяке</a><br><br>
<center><button value="Сдать вещи" action="bypass -h store" width=120 height=21>
<button value="Забрать вещи" action="bypass -h take" width=120 height=21></center>
</body></html>)html";

// $count and $who in the first button's action match the var names of the edit and the combobox.
// Rename a field and its mention in the action together.
constexpr const char* FORM = R"html(<html><title>Сундук</title><body>
Сколько серебра положить в сундук?<br><br>
<table><tr><td width=80 valign=middle>Серебро</td><td><edit var=count type=number length=9 width=120></td></tr>
<tr><td valign=middle>Кому</td><td><combobox var=who width=120 list="Себе;Отряду;Клану"></td></tr>
<tr><td>Записка</td><td><multiedit var=note width=170 height=50></td></tr></table><br>
<center><button value="Положить" action="bypass -h put $count $who" width=100>
<button value="Вернуться на пристань" action="bypass -h back" width=100></center><br>
<hr>Серебро лежит в сундуке <font name=hs12 color=8fd18f>без срока</font>, а ключ от него
<font color=e07a7a>один</font>.
</body></html>)html";

// The widths are nested by hand: a menu cell of 150 beside tables of 580 makes 730, which leaves
// 40 of the outer 770 for padding. The outer table in turn stays within the 780 that show_board
// passes as design.
constexpr const char* BOARD = R"html(<html><title>Сервис</title><body><center>
<table width=770 cellpadding=4 bgcolor=15130f><tr>
<td width=150 valign=top><table width=140>
<tr><td><button value="Новости" action="bypass _bbsnews" width=136 height=28></td></tr>
<tr><td><button value="Телепорты" action="bypass _bbsgate" width=136 height=28></td></tr>
<tr><td><button value="Магазин" action="bypass _bbsshop" width=136 height=28></td></tr>
<tr><td><button value="Рейтинг" action="bypass _bbstop" width=136 height=28></td></tr></table></td>
<td valign=top><font color=LEVEL name=hs12>Лучшие мореходы недели</font><br1><hr>
<table width=580 border=1 cellpadding=3><tr bgcolor=2a2418>
<td width=30 align=center>№</td><td width=180>Имя</td><td>Клан</td><td width=90 align=right>Рейсов</td></tr>
<tr><td align=center>1</td><td><font color=LEVEL>Ярослава</font></td><td>Северный предел</td><td align=right>214</td></tr>
<tr><td align=center>2</td><td>Эльга из Северной башни</td><td>—</td><td align=right>187</td></tr>
<tr><td align=center>3</td><td>Мороз</td><td>Хранители старого маяка и окрестных островов, что за проливом</td><td align=right>95</td></tr></table><br>
<table width=580><tr><td width=120 valign=middle>Найти морехода</td><td width=220><edit var=name width=210 height=20></td>
<td><button value="Найти" action="bypass _bbsfind $name" width=90 height=24></td>
<td><combobox var=days width=120 height=20 list="За неделю;За месяц"></td></tr></table></td></tr></table>
</center></body></html>)html";

// The handlers keep references to the view and the bar. Both are made in the same column, and the
// connections are tied to the view.
void show_sample(Control& parent, const char* html, const HtmlView::Form& form = {}) {
    auto& column = expand(parent.make<Sheet>(), 1, 1).make<Column>(8);
    // Made with no title because the title is part of the page and can be read only after show;
    // making the bar first still keeps it ahead of the view in the column.
    auto& bar = column.make<TitleBar>("");
    auto& view = expand(column.make<HtmlView>(form), 0, 1);
    view.show(html);
    bar.title.set_text(as_is(view.title()));
    // The first string goes unused: the action runs at once, without a question to the player.
    view.asked.connect(
        view, [&view](const std::string&, const std::string& action) { view.run(action); });
    // The requested value takes the place of the page's title, which makes the result of a link or
    // a filled form visible, including what the view put in for the fields.
    view.requested.connect(
        view, [&bar](const PageRequest& request) { bar.title.set_text(as_is(request.value)); });
}

// In the look that was chosen above them.
Control& styled(Control& page) {
    // Returns the inner row, not the column, so that callers add their sheets below the tabs.
    auto& column = page.make<Column>(12);
    auto& style = page.service<UiStyle>();
    // The tab's index stands for the look: 0 is royal and 1 is classic. The last argument turns
    // the current look back into an index, so the two mappings must change together with the order
    // of the names.
    add_tabs(
        column, {"Royal", "Classic"},
        [&style](int look) { style.set_look(look == 0 ? "royal" : "classic"); },
        style.royal() ? 0 : 1);
    auto& row = expand(column.make<Row>(20), 0, 1);
    // The theme is set on the row alone, which leaves the tabs above it outside.
    row.set_theme(style.theme());
    return row;
}

}  // namespace

// Both samples share one row, and therefore one switch of look.
void show_talk(Control& page) {
    Control& row = styled(page);
    for (const char* html : {TALK, FORM}) show_sample(row, html);
}

void show_board(Control& page) { show_sample(styled(page), BOARD, {.design = 780, .fills = true}); }

}  // namespace kv
