/*
 * Turns the text of a page into a tree of nodes in one pass. TreeBuilder asks Tags for the next
 * tag, adds the text before it, then lets the tag add, open or close an element; when no tag is
 * left, the rest is text. The path of open elements decides where new nodes go, and tables get the
 * rows and cells they lack. One decoder serves the whole page, so its limits hold for all texts
 * together.
 */
#include "pages/html_parser.h"

#include <algorithm>
#include <array>
#include <optional>

#include "core/game_data.h"
#include "engine/base/text.h"
#include "pages/html_decoder.h"

namespace kv {
namespace {

using std::string_view;

// These never go on the path of open elements, so what follows one is its sibling, with or without
// a slash or an end tag.
constexpr std::array<string_view, 10> NEVER_OPEN{
    "br", "br1", "img", "button", "edit", "multiedit", "combobox", "input", "hr", "meta"};
constexpr std::array<string_view, 3> IGNORED{"tbody", "thead", "tfoot"};
constexpr auto NPOS = string_view::npos;

bool is_blank(char c) { return static_cast<unsigned char>(c) <= ' '; }
bool is_letter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool is_name(char c) { return is_letter(c) || (c >= '0' && c <= '9'); }

std::size_t skip(string_view text, std::size_t at, bool (*what)(char)) {
    while (at < text.size() && what(text[at])) ++at;
    return at;
}

// --- tags ---

struct Tag {
    std::size_t start, end;  // in the page
    std::string name;        // in lower case; "" for a comment
    bool closes = false;
    string_view attrs = {};
};

// Finds the tags and comments of a page, one after the other. No text is read again and again in
// search of an end that isn't there.
class Tags {
public:
    explicit Tags(string_view page) : page_(page), last_comment_end_(page.rfind("-->")) {}

    std::optional<Tag> next(std::size_t from) {
        // A "<" that begins neither a tag nor a comment is passed over and stays in the text: in
        // "a < 5" a digit follows the blank, so tag() refuses it.
        for (std::size_t at = page_.find('<', from); at != NPOS; at = page_.find('<', at + 1))
            if (auto found = page_.substr(at).starts_with("<!--") ? comment(at) : tag(at))
                return found;
        return std::nullopt;
    }

private:
    std::optional<Tag> comment(std::size_t at) const {
        // An end at or after at + 4 makes sure that the search below finds one. Without this test
        // it could give NPOS, and adding 3 would wrap around.
        if (last_comment_end_ == NPOS || last_comment_end_ < at + 4) return std::nullopt;
        return Tag{at, page_.find("-->", at + 4) + 3, ""};
    }

    std::optional<Tag> tag(std::size_t at) {
        std::size_t name = skip(page_, at + 1, is_blank);
        const bool closes = name < page_.size() && page_[name] == '/';
        if (closes) name = skip(page_, name + 1, is_blank);
        if (name == page_.size() || !is_letter(page_[name])) return std::nullopt;
        const std::size_t attrs = skip(page_, name, is_name), end = end_of_tag(attrs);
        if (end == NPOS) return std::nullopt;
        return Tag{at, end + 1, text::lower(page_.substr(name, attrs - name)), closes,
                   page_.substr(attrs, end - attrs)};
    }

    // The next ">" outside of strings. No string holds a "<": a quote before one is a plain sign.
    // That is why a tag behind one without an end has none either.
    std::size_t end_of_tag(std::size_t at) {
        if (ends_are_over_) return NPOS;
        // In msg="1 > 0"> the first quote leads to its partner, so the ">" between them is passed
        // over and the last one ends the tag. Where a "<" or nothing comes before a partner, the
        // search goes on right behind the quote.
        while ((at = page_.find_first_of(">\"", at)) != NPOS && page_[at] == '"') {
            const std::size_t close = page_.find_first_of("\"<", at + 1);
            at = close != NPOS && page_[close] == '"' ? close + 1 : at + 1;
        }
        ends_are_over_ = at == NPOS;
        return at;
    }

    const string_view page_;
    const std::size_t last_comment_end_;
    bool ends_are_over_ = false;
};

// --- the tree ---

class TreeBuilder {
public:
    explicit TreeBuilder(const HtmlNames& names) : decoder_(names) {}

    HtmlNode build(string_view page) {
        Tags tags(page);
        std::size_t at = 0;
        while (const auto tag = tags.next(at)) {
            add_text(page.substr(at, tag->start - at));
            at = tag->end;
            if (!add(*tag)) return std::move(root_);
        }
        add_text(page.substr(at));
        return std::move(root_);
    }

private:
    HtmlNode& innermost() { return *open_.back(); }
    bool is_full() const { return open_.size() >= MAX_DEPTH; }

    // Growing the list may move the siblings of the new node, which is harmless only because none
    // of them is on the path: whatever was open in the innermost element has been closed by then.
    // Adding to an outer element would leave pointers in open_ that lead nowhere.
    HtmlNode& append(std::string tag) {
        return innermost().children.emplace_back(HtmlNode{.tag = std::move(tag)});
    }
    void open_implicit(const char* tag) { open_.push_back(&append(tag)); }

    // What stands in a table but in no cell gets one.
    void open_implicit_cell() {
        // At the depth limit no more is opened, and the content stays directly in the table or the
        // row.
        if (innermost().tag == "table" && !is_full()) open_implicit("tr");
        if (innermost().tag == "tr" && !is_full()) open_implicit("td");
    }

    void add_text(string_view run) {
        if (run.empty()) return;
        const bool blank = std::ranges::all_of(run, is_blank);
        // Blanks open no cell, or the line ends between the tags of a table would each make one.
        if (!blank) open_implicit_cell();
        std::string text =
            blank && run.find('\n') != NPOS ? std::string(HtmlNode::LINE_END) : decoder_.text(run);
        // A run that decodes to nothing leaves no node.
        if (!text.empty()) innermost().children.push_back({.text = std::move(text)});
    }

    // False where the page has too many of them.
    bool add(const Tag& tag) {
        const string_view name = tag.name;
        if (name.empty() || std::ranges::count(IGNORED, name)) return true;
        // An end tag closes what is still open inside its element too, and without a match it is
        // ignored. The search ends at index 1, so the page itself is never closed.
        if (tag.closes) {
            close(1, [&](const HtmlNode& open) { return open.tag == name; });
            return true;
        }
        if (name == "tr") {
            // A new row ends the one before it even if its end tag was left out. Cells do the same
            // below.
            close_in_table([](string_view open) { return open == "tr"; });
        } else if (name == "td" || name == "th") {
            close_in_table([](string_view open) { return open == "td" || open == "th"; });
            if (innermost().tag == "table" && !is_full()) open_implicit("tr");
        } else if (name != "br" && name != "br1") {
            open_implicit_cell();
        }
        // Element 20001 ends the page: build() returns the tree so far and leaves out the text
        // that follows.
        if (++count_ > MAX_NODES) return false;

        HtmlNode& added = append(tag.name);
        read_attrs(tag.attrs, added);
        const bool closed = text::trim(tag.attrs).ends_with('/');
        // At the depth limit an element is still added but not opened, so what it holds lands
        // beside it.
        if (!is_full() && !closed && !std::ranges::count(NEVER_OPEN, name)) open_.push_back(&added);
        return true;
    }

    // Closes the innermost open element of this kind, with all in it. Those before `first` stay.
    template <class Test>
    void close(std::size_t first, const Test& test) {
        for (std::size_t i = open_.size(); i-- > first;)
            if (test(*open_[i])) return open_.resize(i);
    }
    template <class Test>
    void close_in_table(const Test& test) {
        // Stops behind the innermost table. With page, table, tr, td and table open, `first` stays
        // 5, the size of the path, so a row of the inner table doesn't close the outer one.
        std::size_t first = open_.size();
        while (first > 1 && open_[first - 1]->tag != "table") --first;
        close(first, [&](const HtmlNode& open) { return test(open.tag); });
    }

    void read_attrs(string_view text, HtmlNode& node);

    HtmlNode root_{.tag = std::string(HtmlNode::ROOT)};
    std::vector<HtmlNode*> open_{&root_};  // each is the last child of the one before
    int count_ = 0;
    HtmlDecoder decoder_;
};

// Takes a value off the text: what stands in quotes, else up to the next blank.
string_view take_value(string_view& text) {
    const char quote = text.front();
    // The text must not be empty. A quote without a partner is part of a plain value, which then
    // ends at the next blank.
    const std::size_t end = quote == '"' || quote == '\'' ? text.find(quote, 1) : NPOS;
    const bool quoted = end != NPOS;
    const std::size_t length =
        quoted ? end + 1 : skip(text, 0, [](char c) { return !is_blank(c) && c != '>'; });
    const string_view value = quoted ? text.substr(1, end - 1) : text.substr(0, length);
    text.remove_prefix(length);
    return value;
}

void TreeBuilder::read_attrs(string_view text, HtmlNode& node) {
    while (true) {
        text.remove_prefix(skip(text, 0, [](char c) { return !is_letter(c) && c != '_'; }));
        const string_view name =
            text.substr(0, skip(text, 0, [](char c) { return is_name(c) || c == '_'; }));
        text.remove_prefix(name.size());
        const std::size_t sign = skip(text, 0, is_blank);
        if (sign == text.size()) return;
        // A name without "=" is not kept, and the search goes on behind it. Each turn takes at
        // least one sign off the text, so the loop ends.
        if (text[sign] != '=') continue;
        text.remove_prefix(skip(text, sign + 1, is_blank));
        if (text.empty()) return;
        const string_view value = take_value(text);
        const std::string key = text::lower(name);
        // Only these two are decoded. Others, "action" among them, keep their references as they
        // were written.
        const bool shown = key == "value" || key == "msg";
        node.attrs.set(key, shown ? decoder_.value(value) : std::string(value));
    }
}

}  // namespace

HtmlNode parse_html(string_view page, const HtmlNames& names) {
    // The builder only refers to the names, so they must live until build() returns. The temporary
    // made in the function below does.
    return TreeBuilder(names).build(text::cut(page, MAX_HTML));
}

HtmlNode parse_html(string_view page, GameData& data) {
    return parse_html(page, {.system_string = [&](int id) { return data.sysstring(id); },
                             .item = [&](int id) { return data.item(id).name; },
                             .person = [&](int id) { return data.npc_name(id); }});
}

}  // namespace kv
