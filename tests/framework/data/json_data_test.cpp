/*
 * Checks what records get from being described field by field: change tracking, clearing, JSON and
 * binary forms, files, and lists merged by key. The two sample records are registered by the
 * fixture before each test, and the rest works from that description. IsSameData compares field
 * values, whereas a record's own Equals may look at its identity alone, so the tests use the
 * former to judge a round trip.
 */
#include "framework/data/json_data.h"

#include <gtest/gtest.h>

#include <map>

#include "base/error/exception.h"
#include "engine/math/color.h"
#include "engine/testing/temp_folder.h"
#include "framework/data/describe_record.h"
#include "framework/data/list_json_data.h"
#include "framework/io/utils_binary_file.h"
#include "framework/io/utils_json.h"
#include "framework/settings/sasset_version.h"

namespace rail {
namespace {

// One field of each type, and each `FieldMarks` option once.
class Weather final : public JsonDataOf<Weather> {
public:
    // A negative wind is the one invalid state, which the tests use to see that such a record is
    // neither applied nor turned into text.
    bool Valid() const override { return wind >= 0; }
    // Compares identity, not content: two records for "North" with winds 1.5 and 9 are equal here,
    // and a list holds one of them.
    bool Equals(const Weather& other) const { return station == other.station; }
    String Key() const { return station; }

    String station = "North";
    SAssetVersion version;
    float wind = 1.5f;
    double rain = 0.1;
    std::int64_t time = -5;
    std::uint8_t clouds = 8;
    bool isNight = true;
    engine::Color sky{0, 0, 1};
    std::vector<String> warnings;
    std::int32_t reader = 7;
};

class Forecast final : public ListJsonData<Forecast, Weather> {};

// The order of the Field calls is the order of the JSON keys, so moving a line changes the written
// text. The marks make exceptions: station is cleared to an empty text instead of "North", and
// reader is left alone when another record is applied.
void DescribeWeather(ClassRegistry& classes) {
    DescribeRecord<Weather>(classes, "Test.Weather")
        .Field("station", &Weather::station, {.cleared = ""})
        .Field("version", &Weather::version, {.isLastInBinary = true})
        .Field("wind", &Weather::wind)
        .Field("rain", &Weather::rain)
        .Field("time", &Weather::time)
        .Field("clouds", &Weather::clouds)
        .Field("isNight", &Weather::isNight)
        .Field("sky", &Weather::sky)
        .Field("warnings", &Weather::warnings)
        .Field("reader", &Weather::reader, {.isOwn = true});
    DescribeRecord<Forecast>(classes, "Test.Forecast").Field("list", &Forecast::list);
}

class JsonDataTest : public testing::Test {
protected:
    // Runs once per test, so the registry gets the same function repeatedly within one process.
    JsonDataTest() { ClassRegistry::Get().Include(DescribeWeather); }
};

TEST_F(JsonDataTest, ApplyingChangesMarksItDirty) {
    struct Case {
        const char* name;
        void (*change)(Weather& weather);
        bool isChange;
    };
    // The lambdas capture nothing and so convert to plain function pointers. Numbers are compared
    // exactly: nextafter moves 1.5 by the smallest possible step and still counts as a change. A
    // null and an empty text count as the same.
    constexpr Case cases[] = {
        {"nothing", [](Weather&) {}, false},
        {"a letter's case", [](Weather& w) { w.warnings = {"HAIL"}; }, true},
        {"the last bit", [](Weather& w) { w.wind = std::nextafter(w.wind, 9.0f); }, true},
        {"alpha only", [](Weather& w) { w.sky.a = 0.5f; }, true},
        {"a record's field", [](Weather& w) { w.version.mid = 3; }, true},
        {"null for an empty text", [](Weather& w) { w.version.tag = nullptr; }, false},
        {"what is its own", [](Weather& w) { w.reader = 8; }, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Weather current;
        current.warnings = {"hail"};
        current.version.tag = "";
        Weather changed = current;
        c.change(changed);
        Weather imported = current;
        // With true the new values are taken over, as the later comparison shows, but no change is
        // reported and the record stays unmarked.
        EXPECT_FALSE(imported.ApplyData(changed, true));
        EXPECT_FALSE(imported.Dirty());
        EXPECT_EQ(current.ApplyData(changed), c.isChange);
        EXPECT_EQ(current.Dirty(), c.isChange);
        EXPECT_EQ(current.reader, 7);
        // ApplyData left reader at 7 while one case set it to 8, so it is levelled before the
        // contents are compared.
        changed.reader = 7;
        EXPECT_TRUE(IsSameData(current, changed));
        EXPECT_TRUE(IsSameData(imported, changed));
        EXPECT_FALSE(current.ApplyData(changed));  // now they are the same
    }
}

TEST_F(JsonDataTest, IgnoresInvalidAndForeignRecords) {
    Weather weather, broken;
    broken.wind = -1;
    EXPECT_FALSE(weather.ApplyData(broken));
    EXPECT_EQ(weather.wind, 1.5f);
    weather.ApplyData(
        [] {
            Weather other;
            other.wind = 2;
            return other;
        }(),
        false);
    // A record of another class is refused with false, not with an exception, and the wind of 2
    // stays.
    EXPECT_FALSE(weather.ApplyData(Forecast()));
    EXPECT_FALSE(weather.Dirty());
    EXPECT_EQ(weather.wind, 2);
}

TEST_F(JsonDataTest, ClearRestoresDefaultsOrTheDeclaredValue) {
    Weather weather;
    weather.station = "South";
    weather.version.max = 9;
    weather.wind = 3;
    weather.Clear();
    // The mark on station wins over its initializer "North", whereas wind has no mark and returns
    // to 1.5. The nested version is cleared as well: max goes from 9 back to 0.
    EXPECT_EQ(weather.station, "");
    EXPECT_EQ(weather.version.Full(), "0.0.1");
    EXPECT_EQ(weather.wind, 1.5f);
}

TEST_F(JsonDataTest, JsonHasTheFieldsInTheirOrder) {
    Weather weather;
    weather.warnings = {"a\"b"};
    constexpr const char* text =
        R"({"station":"North","version":{"max":0,"mid":0,"min":1,"tag":null},"wind":1.5,"rain":0.1,"time":-5,"clouds":8,)"
        R"("isNight":true,"sky":{"r":0,"g":0,"b":1,"a":1},"warnings":["a\"b"],"reader":7})";
    // This form is compact and ToString's is indented, but both read back to the same record. A
    // null text is written as null, not as an empty string.
    EXPECT_EQ(UtilsJson::ConvertToJsonString(weather), text);
    EXPECT_TRUE(IsSameData(*UtilsJson::ConvertFromJsonString<Weather>(text), weather));
    EXPECT_TRUE(IsSameData(*UtilsJson::ConvertFromJsonString<Weather>(weather.ToString()), weather));
    EXPECT_EQ(SAssetVersion().ToString(), "{\n    \"max\": 0,\n    \"mid\": 0,\n    \"min\": 1,\n    \"tag\": null\n}");
    weather.wind = -1;
    EXPECT_TRUE(weather.ToString().IsNull());
    // Keys absent from the JSON keep the initial values of the fields.
    EXPECT_EQ(UtilsJson::ConvertFromJsonString<Weather>(R"({"wind": 2})")->station, "North");
    // An empty text means no record, while the broken "{" in the next test throws.
    EXPECT_FALSE(UtilsJson::ConvertFromJsonString<Weather>("").has_value());
}

TEST_F(JsonDataTest, RejectsMismatchedJson) {
    // Nothing is converted to fit: 256 is one more than the 8-bit clouds can hold, and a number
    // can't stand for a nested record.
    for (const char* text :
         {"{", "[]", "7", R"({"wind":"strong"})", R"({"clouds":256})", R"({"version":7})", R"({"warnings":{"a":1}})"}) {
        EXPECT_THROW(UtilsJson::ConvertFromJsonString<Weather>(text), FormatException) << text;
    }
}

// Copies with an explicit size, because the integers contain zero bytes that would end a C string
// early.
std::string BytesOf(const JsonData& record) {
    RecordWriter writer;
    record.WriteToBinaryFile(writer);
    return {reinterpret_cast<const char*>(writer.Bytes().data()), writer.Size()};
}

TEST_F(JsonDataTest, BinaryRecordsContainOnlyValues) {
    SAssetVersion version = SAssetVersion::Create(3, 2, 1, "rc");
    // Three little-endian integers of four bytes come first, in the reverse order of Create's
    // arguments, then the length 2 and the text: 12 + 1 + 2 = 15 bytes. An empty tag is written as
    // a marker word of 12 letters, which gives 12 + 1 + 12 = 25.
    EXPECT_EQ(BytesOf(version), std::string("\1\0\0\0\2\0\0\0\3\0\0\0\2rc", 15));
    version.tag = "";
    EXPECT_EQ(BytesOf(version), std::string("\1\0\0\0\2\0\0\0\3\0\0\0\x0cnullAndEmpty", 25));
}

TEST_F(JsonDataTest, StringsArePrefixedWithTheirByteLength) {
    struct Case {
        std::string text, start;
    };
    // The length counts bytes, so é has 2. Each length byte holds seven bits, low ones first, and
    // its top bit says that another follows: 200 = 1 * 128 + 72 becomes 72 + 128 = 0xc8, then 1.
    const Case cases[] = {{"abc", "\3abc"}, {"\xc3\xa9", "\2\xc3\xa9"}, {std::string(200, 'a'), "\xc8\1aaa"}};
    for (const Case& c : cases) {
        RecordWriter writer;
        UtilsBinaryFile::PushText(writer, c.text);
        EXPECT_TRUE(
            std::string_view(reinterpret_cast<const char*>(writer.Bytes().data()), writer.Size()).starts_with(c.start));
        RecordReader reader(writer.Bytes());
        EXPECT_EQ(UtilsBinaryFile::PopText(reader), c.text);
    }
}

TEST_F(JsonDataTest, RejectsMalformedBinaryData) {
    struct Case {
        const char* name;
        std::string bytes;
    };
    // The first 12 bytes of the longer cases are valid integers, so the failure lies in the text
    // behind them. A length may take five bytes but not six, and bytes left over after the record
    // are an error too.
    const Case cases[] = {
        {"nothing", ""},
        {"cut in a number", std::string("\1\0\0\0\2", 5)},
        {"a text longer than the file", std::string("\1\0\0\0\2\0\0\0\3\0\0\0\xff\xff\xff\xff\x0f", 17)},
        {"a size of too many bytes", std::string("\1\0\0\0\2\0\0\0\3\0\0\0\xff\xff\xff\xff\xff\1", 18)},
        {"more than one", std::string("\1\0\0\0\2\0\0\0\3\0\0\0\1rx", 15)},
    };
    SAssetVersion version;
    for (const Case& c : cases) EXPECT_THROW(UtilsBinaryFile::FromBytes(c.bytes, version), FormatException) << c.name;
    Forecast forecast;
    EXPECT_THROW(UtilsBinaryFile::FromBytes("\xff\xff\xff\xff", forecast), FormatException);
    // Invalid UTF-8 must not yield a record whose JSON is unreadable.
    UtilsBinaryFile::FromBytes(std::string("\1\0\0\0\2\0\0\0\3\0\0\0\2\xc3r", 15), version);
    // The byte 0xc3 announces a second byte that "r" can't be, so it alone becomes the replacement
    // character and "r" survives.
    EXPECT_EQ(version.tag, "\xef\xbf\xbdr");
}

TEST_F(JsonDataTest, AnyRegisteredClassCanBeWrittenToAFile) {
    const engine::TempFolder folder;
    const std::string path = folder / "file";
    Weather weather;
    weather.warnings = {"storm", "Sturm, 暴风"};
    EXPECT_TRUE(UtilsBinaryFile::WriteToFile(weather, path, TextEncoding("utf-16")));
    // The file has to be read with the encoding it was written in, so both calls name it.
    EXPECT_TRUE(IsSameData(*UtilsBinaryFile::ReadFromFile<Weather>(path, TextEncoding("utf-16")), weather));
    EXPECT_TRUE(UtilsBinaryFile::WriteToFile(weather, path));
    EXPECT_TRUE(IsSameData(*UtilsBinaryFile::ReadFromFile<Weather>(path), weather));

    using Stops = std::map<std::string, std::vector<std::int32_t>>;
    const Stops stops = {{"east", {1, 2}}, {"west", {}}};
    EXPECT_TRUE(UtilsBinaryFile::WriteToFile(stops, path));
    EXPECT_EQ(UtilsBinaryFile::ReadFromFile<Stops>(path), stops);
    // Content that doesn't fit the requested type gives an empty result, just as a missing file
    // does.
    EXPECT_EQ(UtilsBinaryFile::ReadFromFile<std::vector<engine::Color>>(path), std::nullopt) << "it is no such list";
    EXPECT_EQ(UtilsBinaryFile::ReadFromFile<std::int32_t>(folder / "missing"), std::nullopt);
}

TEST_F(JsonDataTest, ArraySlicesAreBoundsChecked) {
    RecordWriter writer;
    const std::vector<std::byte> bytes{std::byte{1}, std::byte{2}, std::byte{3}, std::byte{4}};
    // The slice would end at 2 + 3 = 5, beyond the four bytes. A refused slice writes nothing, not
    // even the part that exists.
    EXPECT_FALSE(UtilsBinaryFile::PushBytes(writer, bytes, 2, 3));
    EXPECT_FALSE(UtilsBinaryFile::PushBytes(writer, bytes, -1, 2));
    EXPECT_EQ(writer.Size(), 0u);
    EXPECT_TRUE(UtilsBinaryFile::PushBytes(writer, bytes, 1, 3));
    EXPECT_TRUE(UtilsBinaryFile::PushChars(writer, u"x\u00e9y", 1, 2));
    // Three bytes, then é with two and y with one.
    EXPECT_EQ(writer.Size(), 6u);
    RecordReader reader(writer.Bytes());
    EXPECT_EQ(UtilsBinaryFile::PopBytes(reader, 3).size(), 3u);
    // Asking for more characters than remain returns those that are left.
    EXPECT_EQ(UtilsBinaryFile::PopChars(reader, 9), u"\u00e9y");
}

TEST_F(JsonDataTest, ListsDropDuplicatesAndMergeByKey) {
    Weather north, stronger, south;
    south.station = "South";
    stronger.wind = 9;
    Forecast forecast;
    forecast.AddElement(north);
    forecast.AddElement(stronger);
    EXPECT_EQ(forecast.Count(), 1);
    // AddElement keeps the record that was there first; AddElements below overwrites it with the
    // newer values and marks it dirty.
    EXPECT_EQ(forecast.list[0].wind, 1.5f);
    forecast.AddElements({south, stronger});
    EXPECT_EQ(forecast.Count(), 2);
    EXPECT_EQ(forecast.list[0].wind, 9);
    EXPECT_TRUE(forecast.list[0].Dirty());
    forecast.Sort(false);
    // False sorts in descending order, which puts "South" before "North".
    EXPECT_EQ(forecast.list[0].station, "South");
    EXPECT_TRUE(forecast.RemoveElement("South"));
    EXPECT_FALSE(forecast.RemoveElement("South"));
    EXPECT_EQ(forecast.Exist("South"), nullptr);

    Forecast read;
    EXPECT_TRUE(read.ApplyData(forecast));
    EXPECT_FALSE(read.ApplyData(forecast));
    forecast.list[0].isNight = false;  // the same station, another value
    // The stations match, so Equals sees no difference; the change is found by comparing the
    // fields.
    EXPECT_TRUE(read.ApplyData(forecast));
    EXPECT_FALSE(read.list[0].isNight);
}

}  // namespace
}  // namespace rail
