/*
 * Covers text formatting, lenient number parsing, type-driven parsing through the class registry,
 * JSON writing, string classification and CSV reading. Most tests compare a call with a literal
 * result. Those on vectors and nested types go further: one listens to the log to check the error
 * text, the other registers its own types before it parses into them. Failure takes several forms,
 * from a default value or false to an exception, and the tests fix which one applies where.
 */
#include "core/util/string_util.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "core/util/string_tool.h"
#include "core/util/utils_csv.h"
#include "engine/log/log.h"
#include "engine/math/math_classes.h"
#include "engine/math/vector.h"
#include "engine/platform/files.h"

namespace rail {
namespace {

using engine::Vector3;

TEST(StringUtil, FormatsTimesForDisplay) {
    // Hours are dropped, not carried into the minutes: 3700 seconds is 1:01:40 and shows as 01:40.
    // SceIntToHourMinSceStr drops days in the same way, so 25 hours show as 01:00:00.
    EXPECT_EQ(StringUtil::SceIntToMinSceStr(3700), "01:40");
    EXPECT_EQ(StringUtil::SceIntToMinSceStr(-5), "00:00");
    EXPECT_EQ(StringUtil::SceIntToMinSceStr2(0), "00分00秒");
    EXPECT_EQ(StringUtil::SceIntToMinSceStr2(61), "01分01秒");
    EXPECT_EQ(StringUtil::SceIntToHourMinSceStr(90000), "01:00:00");
    EXPECT_EQ(StringUtil::MinToStr(59), "0分钟前");
    // The argument is in seconds, whatever the name suggests: 7300 / 3600 gives 2 hours. Negative
    // spans count as zero.
    EXPECT_EQ(StringUtil::MinToStr(7300), "2小时前");
    EXPECT_EQ(StringUtil::MinToStr(86400), "1天前");
    EXPECT_EQ(StringUtil::MinToStr(-100), "0分钟前");

    // A span of a day or more stops at hours, so 90061 loses its minute and second. Below a day,
    // zero minutes end the text after the hours (3601), while zero seconds are written once there
    // are minutes (3660).
    const std::pair<int, const char*> spans[] = {
        {90061, "1天1时"}, {86400, "1天"}, {3601, "1时"}, {3660, "1时1分0秒"}, {61, "1分1秒"}, {7, "7秒"}, {0, "0秒"},
    };
    for (const auto& [seconds, text] : spans) EXPECT_EQ(StringUtil::FormatTimeSpan(seconds), text);
}

TEST(StringUtil, CountsAndCutsByCharacters) {
    EXPECT_EQ(StringUtil::CountStrLength("a^中"), 5);
    EXPECT_EQ(StringUtil::Limit("车站车站", 4, "…"), "车站车站");
    // The limit counts characters, not bytes, and the suffix comes on top of it: three characters
    // are kept and the mark is added.
    EXPECT_EQ(StringUtil::Limit("车站车站", 3, "…"), "车站车…");
    EXPECT_EQ(StringUtil::FillNum(-7, 3), "007");
    // The sign is dropped before padding. The magnitude of the smallest int does not fit an int,
    // so it must be taken in a wider type. The subtraction is needed because 2147483648 is no int
    // literal.
    EXPECT_EQ(StringUtil::FillNum(-2147483647 - 1, 3), "2147483648");
    EXPECT_EQ(StringUtil::ToHexString(std::vector<std::uint8_t>{0x0a, 0xff}), "0AFF");
    EXPECT_EQ(StringUtil::ToHexString(std::vector<std::uint8_t>{1, 2, 3}, 1, 1), "02");
    // Offset 1 with count 1 reaches past an array of one byte.
    EXPECT_THROW(StringUtil::ToHexString(std::vector<std::uint8_t>{1}, 1, 1), OutOfRangeException);
    EXPECT_EQ(StringUtil::Join(std::vector<int>{1, 2, 3}, "、"), "1、2、3");
}

TEST(StringUtil, ReadsNumbersLeniently) {
    EXPECT_EQ(StringUtil::ToInt("12", 7), 12);
    EXPECT_EQ(StringUtil::ToInt("12.5", 7), 7);
    std::vector<std::int32_t> numbers;
    // TryParse stops at the first bad item and keeps what it read before it, here 1.
    EXPECT_FALSE(StringUtil::TryParse(std::vector<String>{"1", "x", "2"}, numbers));
    EXPECT_EQ(numbers, std::vector<std::int32_t>{1});
    // Parse skips bad items instead of stopping. It also empties the list first, or the 1 from the
    // call above would appear twice.
    StringUtil::Parse("1;x;2;", numbers, ";");
    EXPECT_EQ(numbers, (std::vector<std::int32_t>{1, 2}));

    bool isPercent = false;
    float value = 0;
    EXPECT_TRUE(StringUtil::TryParsePercent("50%", isPercent, value));
    EXPECT_TRUE(isPercent);
    EXPECT_EQ(value, 0.5f);
    EXPECT_FALSE(StringUtil::TryParsePercent("half", isPercent, value));
    // A failed parse resets the flag, which was still true from the call before.
    EXPECT_FALSE(isPercent);
}

TEST(StringUtil, ParsesVectorsAndReportsErrors) {
    std::string said;
    const auto listening = engine::Log::Subscribe([&](const engine::LogLine& line) { said = line.text; });
    struct Case {
        const char* text;
        bool isRead;
        Vector3 vector;
        const char* said;
    };
    // A name before '=' is ignored, and so is a fourth part. Components are stored as they are
    // read, so "1,b,3" fails with x already set to 1. The number in the message tells which part
    // was bad: error2 the second, error3 the third.
    constexpr Case cases[] = {
        {.text = "1.5,y=2, 3 ,4", .isRead = true, .vector = {1.5f, 2, 3}, .said = ""},
        {.text = "", .isRead = true, .vector = {}, .said = ""},
        {.text = "1,2", .isRead = false, .vector = {}, .said = "ParseVector error :1,2"},
        {.text = "1,b,3", .isRead = false, .vector = {1, 0, 0}, .said = "ParseVector error2 :1,b,3"},
        {.text = "1,2,z=c", .isRead = false, .vector = {1, 2, 0}, .said = "ParseVector error3 :1,2,z=c"},
    };
    for (const Case& c : cases) {
        // A successful parse logs nothing, so an old message would otherwise remain and be
        // compared.
        said.clear();
        Vector3 vector;
        EXPECT_EQ(StringUtil::TryParse(c.text, vector, ","), c.isRead) << c.text;
        EXPECT_EQ(vector, c.vector) << c.text;
        EXPECT_EQ(said, c.said);
    }
}

// The values leave gaps, so that a number such as 9 belongs to no member.
enum class Fuel { Coal = 1, Oil = 4 };
// Registered with a constructor from one String, the way a parser can build it straight from text.
struct Station {
    String name;
};
// Registered with an empty constructor and Init, so the parser has to create it first and then
// pass it the split text.
struct Route : Object {
    void Init(const std::vector<String>& parts) { stops = parts; }
    std::vector<String> stops;
};

// Returns nullopt when TryParse reports failure. Exceptions pass through, which lets the tests
// tell the two kinds of failure apart.
template <class T>
std::optional<T> Read(int indent, const char* text) {
    Value value;
    if (!StringUtil::TryParse(indent, text, typeOf<T>, value)) return std::nullopt;
    return Convert<T>::Unbox(value);
}

TEST(StringUtil, ParsesNestedTypesWithOneSeparatorPerDepth) {
    // The types must be registered before the first Read that names them, as the parser builds
    // them through their registered constructors and methods.
    ClassRegistry::Get().Include([](ClassRegistry& classes) {
        classes.AddEnumeration<Fuel>("StringUtilTest.Fuel", {{"Coal", Fuel::Coal}, {"Oil", Fuel::Oil}});
        classes.Add<Station>("StringUtilTest.Station").Constructor<String>();
        classes.Add<Route>("StringUtilTest.Route").Constructor<>().Method("Init", &Route::Init);
    });
    using Ints = std::vector<std::int32_t>;
    // The indent selects the separator: a comma at depth 0 and '|' at depth 1. At depth 0 this
    // text is therefore one item, "1|2|3", which is no integer.
    EXPECT_EQ(Read<Ints>(0, "1|2|3"), std::nullopt);
    EXPECT_EQ(Read<Ints>(1, "1|2|3"), (Ints{1, 2, 3}));
    // The outer list splits at the comma into "1|2" and "3", and the inner lists, one level
    // deeper, split at '|'.
    EXPECT_EQ(Read<std::vector<Ints>>(0, "1|2,3"), (std::vector<Ints>{{1, 2}, {3}}));
    EXPECT_EQ(Read<std::vector<Vector3>>(0, "1|2|3"), std::vector<Vector3>({{1, 2, 3}}));
    EXPECT_EQ(Read<bool>(0, "1"), true);
    EXPECT_EQ(Read<bool>(0, "True"), std::nullopt);
    EXPECT_EQ(Read<Fuel>(0, "Oil"), Fuel::Oil);
    // A number is accepted for an enumeration even if no member has it, while an unknown name
    // throws.
    EXPECT_EQ(Read<Fuel>(0, "9"), static_cast<Fuel>(9));
    EXPECT_THROW(Read<Fuel>(0, "Wood"), ArgumentException);
    // The single constructor argument takes the whole text, comma included. Route below gets the
    // same kind of text split into a list.
    EXPECT_EQ(Read<Station>(0, "North,1")->name, "North,1");
    EXPECT_EQ(Read<Shared<Route>>(0, "North,South").value()->stops, (std::vector<String>{"North", "South"}));
    // There is no separator for depth 5.
    EXPECT_THROW(Read<Ints>(5, "1"), OutOfRangeException);
}

TEST(StringTool, WritesJsonThatReadsBack) {
    std::string json;
    StringTool::AppendJsonKV(json, "name", "a\"b\\c\n\x01", true);
    StringTool::AppendJsonKV(json, "size", 1.5, false);
    EXPECT_EQ(json, R"("name":"a\"b\\c\n\u0001","size":1.5)");
}

TEST(StringTool, ClassifiesStrings) {
    struct Case {
        const char* text;
        bool isNumeric, isInt, isUnsign;
    };
    // A sign and a single dot are enough for IsNumeric, even without digits. IsInt refuses the
    // dot, IsUnsign refuses the sign, and full-width digits count as digits.
    constexpr Case cases[] = {
        {.text = "", .isNumeric = false, .isInt = false, .isUnsign = false},
        {.text = "+12", .isNumeric = true, .isInt = true, .isUnsign = false},
        {.text = "1.5", .isNumeric = true, .isInt = false, .isUnsign = true},
        {.text = "-.", .isNumeric = true, .isInt = false, .isUnsign = false},
        {.text = "１２", .isNumeric = true, .isInt = true, .isUnsign = true},
        {.text = "1.5.2", .isNumeric = false, .isInt = false, .isUnsign = false},
        {.text = "5a", .isNumeric = false, .isInt = false, .isUnsign = false},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(StringTool::IsNumeric(c.text), c.isNumeric) << c.text;
        EXPECT_EQ(StringTool::IsInt(c.text), c.isInt) << c.text;
        EXPECT_EQ(StringTool::IsUnsign(c.text), c.isUnsign) << c.text;
    }
    EXPECT_TRUE(StringTool::isTel("电话 010-12345678"));
    // The number may stand anywhere in the text, and the search goes on past "1-2", which does not
    // fit. Four digits with seven pass here, three with eight pass above, but three with seven do
    // not.
    EXPECT_TRUE(StringTool::isTel("1-2 0571-1234567"));
    EXPECT_FALSE(StringTool::isTel("010-1234567"));
}

TEST(StringTool, FillsPlaceholdersWhileThereAreItems) {
    // With one item for two marks, the second #r stays as it is. The backslash and n are two
    // characters that become one line break, and the lone # at the end disappears.
    EXPECT_EQ(StringTool::Repleace("deal #r, heal #r\\nend#", std::vector<String>{"50%"}), "deal 50%, heal #r\nend#");
}

TEST(UtilsCSV, SplitsLinesAtEveryComma) {
    // The process id keeps test runs that share the temporary folder from overwriting each other's
    // file.
    const std::string path = testing::TempDir() + std::to_string(::getpid()) + "utils_csv_test.csv";
    const auto read = [&](std::string_view text) {
        engine::Files::Write(path, text);
        return UtilsCSV::ReadCSV(path);
    };
    using Rows = std::vector<std::vector<std::string>>;
    // The byte order mark and the carriage return are dropped. Quotes have no meaning, so "1,2"
    // becomes two fields that keep their quote marks. A blank line still gives a row of one field,
    // but the final line break adds no row.
    EXPECT_EQ(read("\xef\xbb\xbfid,名\r\n\n\"1,2\"\n"), (Rows{{"id", "名"}, {""}, {"\"1", "2\""}}));
    EXPECT_EQ(read("a"), Rows{{"a"}});
    EXPECT_EQ(read(""), Rows{});
    std::filesystem::remove(path);
    EXPECT_THROW(UtilsCSV::ReadCSV(path), Exception);
}

}  // namespace
}  // namespace rail
