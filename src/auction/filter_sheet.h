#pragma once

#include <map>

#include "auction/sheet.h"
#include "kit/number_field.h"

namespace kv {

// What the lists leave out, and their order.
class FilterSheet : public AuctionSheet {
public:
    explicit FilterSheet(AuctionWindow& window);

private:
    Row& add_row(const char* title);
    template <class T>
    void add_choice(const char* title, T AuctionQuery::*value,
                    const std::vector<std::pair<T, Phrase>>& options);
    void add_range(const char* title, const char* hint, std::int64_t most, std::int64_t none,
                   std::int64_t AuctionQuery::*from, std::int64_t AuctionQuery::*to);
    void apply(AuctionQuery filters);

    AuctionQuery filters_;  // as chosen here
    struct Range {
        NumberField *from_field, *to_field;
        std::int64_t none;
        std::int64_t AuctionQuery::*from, AuctionQuery::*to;
    };
    std::vector<Range> ranges_;
};

int count_filters(const AuctionQuery& query);  // kinds of them in use

}  // namespace kv
