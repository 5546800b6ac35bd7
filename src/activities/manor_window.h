#pragma once

#include <map>
#include <optional>
#include <variant>

#include "activities/manor_messages.h"
#include "kit/goods_window.h"

namespace kv {

// Buys seeds, sells crops, and shows what castles trade in.
class ManorWindow : public GoodsWindow {
public:
    static constexpr std::string_view MODULE = "82_manor";

    ManorWindow();
    void ready() override;

private:
    void take_seeds(const SeedBuyList& list);
    void take_crops(const CropSellList& list);
    void take_seed_info(const CastleSeedInfo& info);
    void take_crop_info(const CastleCropInfo& info);
    void take_prices(const ManorDefaultPrices& prices);
    void take_castles(const ManorCastleList& list);
    void take_buyers(const CropBuyers& offers);

    struct Kind {
        const char *title, *when_empty;
        const char* action = nullptr;  // null: it is only to be read
    };
    void show_list(const Kind& kind, std::optional<std::int32_t> castle, std::vector<Line> lines);
    void name_castle();
    std::string castle_name(std::int32_t id) const;
    Line info_line(std::int32_t id, Phrase facts, const CropRewards& rewards) const;
    std::vector<Line> crop_lines() const;
    void choose_buyer(const CropBuyers::Buyer& buyer);

    void complete(Row& row, std::size_t line) override;
    void count_changed() override;
    void send() override;

    std::variant<std::monostate, SeedBuyList, CropSellList> list_;  // what can be traded
    std::optional<std::int32_t> castle_;  // none: what is shown holds for all of them
    Label& castle_label_ = window.bar.head.make<Label>("", 17, DIM);
    std::map<std::int32_t, std::string> castles_;
    bool asked_for_castles_ = false;
    std::optional<std::size_t> asked_crop_;  // whose buyers the player wants to know
};

}  // namespace kv
