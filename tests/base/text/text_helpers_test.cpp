/*
 * Checks three small text helpers by comparing them with literal text: splitting a path, escaping
 * URLs and writing JSON. The JSON layouts share one builder, SampleJson, which makes the same
 * calls for each, so only the whitespace may differ.
 */
#include <gtest/gtest.h>

#include <limits>

#include "base/error/exception.h"
#include "base/text/json_writer.h"
#include "base/text/path.h"
#include "base/text/url_escape.h"

namespace rail {
namespace {

TEST(Path, OnlyTheLastDotOfTheFileNameStartsAnExtension) {
    struct Case {
        std::string_view path, directory, stem, extension;
    };
    // A dot counts only after the last slash, so v1.2/readme has no extension. The dot belongs to
    // the extension even if nothing follows it: c. splits into c and a lone dot.
    constexpr Case cases[] = {
        {.path = "a/b/c.tar.gz", .directory = "a/b", .stem = "c.tar", .extension = ".gz"},
        {.path = "v1.2/readme", .directory = "v1.2", .stem = "readme", .extension = ""},
        {.path = "c.", .directory = "", .stem = "c", .extension = "."},
        {.path = "a/", .directory = "a", .stem = "", .extension = ""},
        {.path = "", .directory = "", .stem = "", .extension = ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.path);
        EXPECT_EQ(DirectoryOf(c.path), c.directory);
        EXPECT_EQ(StemOf(c.path), c.stem);
        EXPECT_EQ(ExtensionOf(c.path), c.extension);
    }
}

TEST(UrlEscape, EncodesUtf8BytesAndLeavesMalformedEscapesAlone) {
    EXPECT_EQ(EscapeUrl("a b/站~"), "a%20b%2F%E7%AB%99~");
    // The second argument lists characters to leave as they are.
    EXPECT_EQ(EscapeUrl("a b/c", "/"), "a%20b/c");
    EXPECT_EQ(UnescapeUrl("%e7%AB%99%zz%4"), "站%zz%4");
}

std::string SampleJson(JsonWriter::Layout layout) {
    JsonWriter json(layout);
    json.BeginObject();
    json.Key("empty");
    json.BeginArray();
    json.EndArray();
    json.Key("list");
    json.BeginArray();
    // A float must be written with its own short digits; widened to double it would show as
    // 0.10000000149011612.
    json.WriteReal(0.1f);
    json.WriteString("a\n");
    json.EndArray();
    json.EndObject();
    return json.Take();
}

TEST(JsonWriter, PlacesCommasAndIndentationForEachLayout) {
    EXPECT_EQ(SampleJson(JsonWriter::Layout::Compact), R"({"empty":[],"list":[0.1,"a\n"]})");
    EXPECT_EQ(SampleJson(JsonWriter::Layout::Spaced), R"({"empty": [], "list": [0.1, "a\n"]})");
    EXPECT_EQ(SampleJson(JsonWriter::Layout::Indented), R"({
    "empty": [],
    "list": [
        0.1,
        "a\n"
    ]
})");
}

TEST(JsonWriter, RejectsNumbersThatJsonCannotRepresent) {
    EXPECT_THROW(JsonWriter().WriteReal(std::numeric_limits<float>::infinity()), NotSupportedException);
    EXPECT_THROW(JsonWriter().WriteReal(std::numeric_limits<double>::quiet_NaN()), NotSupportedException);
}

}  // namespace
}  // namespace rail
