/*
 * Checks the names of residences by number, with the bare number as a fallback, in two languages.
 */
#include "core/residences.h"

#include <gtest/gtest.h>

#include "support/test_client.h"

namespace kv {
namespace {

TEST(Residences, are_called_by_their_numbers) {
    TestClient client;
    // The pairs 9 and 10, 20 and 21, 64 and 65 stand on both sides of an edge between named and
    // unnamed numbers.
    const std::pair<int, const char*> CASES[]{{1, "Замок Вороний Утёс"}, {9, "Замок Первый Снег"},
                                              {10, "Резиденция #10"},    {20, "Резиденция #20"},
                                              {21, "Сторожевой Камень"}, {64, "Дальний Редут"},
                                              {65, "Резиденция #65"},    {-1, "Резиденция #-1"}};
    for (const auto& [id, name] : CASES) EXPECT_EQ(residence_name(client.tree.root(), id), name);
    client.core.i18n.set_language("en");
    EXPECT_EQ(residence_name(client.tree.root(), 5), "Empty Throne Castle");
}

}  // namespace
}  // namespace kv
