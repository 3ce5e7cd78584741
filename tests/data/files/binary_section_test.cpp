/*
 * Writes one record to bytes, reads it back and checks how its property lines are found. Both
 * tests start from the bytes of OneRecord, in which "power" appears twice, so that a look-up of
 * the first match and one of the last give different values. The second test reads the same bytes
 * with other column names.
 */
#include "data/files/binary_section.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "data/files/table_sections.h"
#include "script/dynamic/dynamic_dictionary.h"

namespace rail {
namespace {

// The file of one record with two properties of the same name.
std::vector<std::byte> OneRecord() {
    BinarySectionContext file(propertyMapTable);
    constexpr std::pair<const char*, std::int32_t> properties[] = {{"power", 5}, {"cost", 2}, {"power", 7}};
    // The count is set by hand and has to match the number of sections created below, here 3.
    file.root().SetValue("numProperties", static_cast<std::int32_t>(std::size(properties)));
    for (const auto& [key, value] : properties) {
        BinarySection& line = file.root().CreateSection("propertyLines");
        line.SetValue("key", key);
        line.SetValue("type", std::uint8_t{0});
        line.SetValue("value", value);
    }
    return file.WriteData();
}

TEST(BinarySection, FindsEntriesByTheirKeys) {
    BinarySectionContext file(OneRecord(), propertyMapTable);
    BinarySection& record = file.root();
    EXPECT_EQ(record.GetDictionaryItemValue("power"), Value(5)) << "the first";
    EXPECT_EQ(record.GetDictionaryItemValue("power", true), Value(7)) << "the last";
    EXPECT_TRUE(record.GetDictionaryItemValue("speed").IsNull());
    EXPECT_TRUE(record.GetDictionaryItemValue("speed", true).IsNull());

    // The dictionary leads to the record's own section, so the value set on it shows in a later
    // look-up.
    auto* cost = record.GenerateDictionary("key")->getElement<BinarySection>("cost");
    ASSERT_NE(cost, nullptr);
    cost->SetValue("value", 3);
    EXPECT_EQ(record.GetDictionaryItemValue("cost"), Value(3));
    // The first look-up from the end, made above for "power", settled the last values of the other
    // keys too. "cost" therefore stays 2 here, while the look-up from the front already finds 3.
    EXPECT_EQ(record.GetDictionaryItemValue("cost", true), Value(2)) << "as it was when first asked for";
}

TEST(BinarySectionContext, ReadsSectionsWithAnOverriddenSchema) {
    static constexpr VO_BinarySectionPropertyLine lines[] = {
        {.key = "name", .type = SectionValue::StringPoolOffset},
        {.key = "kind", .type = SectionValue::Byte},
        {.key = "amount", .type = SectionValue::Int32},
    };
    static constexpr BinarySectionPropertyTable renamed{.name = "Renamed", .lines = lines};
    BinarySectionContext file(OneRecord(), propertyMapTable);
    // Has to come before the lines are read. The new columns keep the order string, byte, number,
    // so only the names change.
    file.RegTable(caPropertyTable, renamed);
    // A repeated key keeps its first place but takes its last value: "power" comes first, with 7
    // instead of 5.
    EXPECT_EQ(file.root().GenerateValueDictionary("name", "amount")->ToText(), "(power, 7) | (cost, 2)");
    EXPECT_THROW(file.RegTable(caPropertyTable, caPropertyTable), DuplicateKeyException);
}

}  // namespace
}  // namespace rail
