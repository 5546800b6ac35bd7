#pragma once

#include <set>

#include "kit/items.h"
#include "kit/number_field.h"
#include "kit/palette.h"
#include "social/mail_messages.h"

namespace kv {

class ModalWindow;
class TextArea;

ItemRow::Line line_of(const ItemRecord& item);  // with its count, where there are several

// A letter that the player writes, and what he puts into it.
class LetterDraft : public Column {
public:
    LetterDraft();

    Signal<> left;                         // back to the lists
    Signal<const Phrase&, Colour> remark;  // to the player

    void begin(const std::string& to, const std::string& topic);
    void offer(const std::vector<ItemRecord>& items);  // to choose from
    std::string receiver() const;
    void add(ItemRecord item, std::int64_t count);
    void send();
    bool is_sent() const { return is_sent_; }  // though the server may yet refuse it
    void take_answer();                        // of the server: the player may send again

    static constexpr std::size_t LONGEST_TOPIC = 120;

private:
    void show_items();
    bool is_complete();  // false: something was used up while he wrote, and he is told so

    TextField *to_, *topic_;
    TextArea* text_;
    List* list_;
    Row* payment_;
    NumberField* price_;
    Label* postage_;
    Button* send_;
    Timer patience_;
    bool is_sent_ = false;
    bool wants_items_ = false;
    std::vector<ItemRecord> items_;    // with as many as go
    std::set<std::int32_t> from_bag_;  // of them; the server may know others otherwise
    Ref<ModalWindow> choice_;
};

}  // namespace kv
