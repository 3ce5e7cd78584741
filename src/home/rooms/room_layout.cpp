/*
 * Converts room layouts between JSON text and a list of `LayoutEntry`. Reading goes through
 * `ToStrictJson`, which turns the lenient client format into JSON that `ReadJson` takes, then
 * through `ReadLayoutEntry` for each piece; `ParseCheckedLayout` also looks up the records that
 * the pieces name. The client writer produces text that `ParseLayout` reads back, whereas the
 * server writer has a shorter form of its own.
 */
#include "home/rooms/room_layout.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/json_reader.h"
#include "base/text/json_writer.h"
#include "base/text/number_text.h"
#include "base/value/collection.h"
#include "home/rooms/home_records.h"
#include "records/home_furniture_ca.h"
#include "records/home_furniture_skin_ca.h"

namespace rail::home {

namespace {

constexpr std::string_view jsonBlanks = " \t\r\n";

bool IsDecimalDigit(char c) { return c >= '0' && c <= '9'; }

// The length of the quoted string that `text` starts with.
std::size_t QuotedLength(std::string_view text) {
    // Starts after the opening quote and steps over a backslash together with the character it
    // escapes, so `"a\"b"` has length 6. The final limit keeps the length inside the text when the
    // closing quote is missing.
    std::size_t end = 1;
    while (end < text.size() && text[end] != '"') end += text[end] == '\\' ? 2 : 1;
    return std::min(end + 1, text.size());
}

// Drops trailing commas, and quotes numbers: a ufid may have more digits than any number type holds.
std::string ToStrictJson(std::string_view text) {
    std::string strict;
    while (!text.empty()) {
        std::size_t length = 1;
        if (text.front() == '"') {
            length = QuotedLength(text);
            strict += text.substr(0, length);
        } else if (text.front() == '-' || IsDecimalDigit(text.front())) {
            length = std::min(text.find_first_not_of("+-.0123456789eE"), text.size());
            AppendJsonString(strict, text.substr(0, length));
        } else {
            // A comma is dropped when the next character that isn't blank closes an object or
            // array, so `[1,]` becomes `["1"]`. Strings are copied whole above, which keeps commas
            // and digits inside them untouched.
            const std::size_t next = text.front() == ',' ? text.find_first_not_of(jsonBlanks, 1) : text.npos;
            if (next == text.npos || (text[next] != '}' && text[next] != ']')) strict += text.front();
        }
        text.remove_prefix(length);
    }
    return strict;
}

LayoutEntry ReadLayoutEntry(const Value& item, std::size_t number) {
    const auto fail = [&](std::string_view why) {
        return FormatException(Format("piece {0} of the room layout {1}", number, why));
    };
    const Collection* members = item.GetCollection();
    if (members == nullptr || !members->IsMap()) throw fail("isn't an object");
    const auto integer = [&](std::string_view key) {
        const Value value = members->FindMember(key);
        // Numbers arrive as text because `ToStrictJson` has quoted them, so 5 and "5" in the
        // source are read alike.
        const auto parsed = value.Kind() == ValueKind::Text ? TryParse<std::int32_t>(value.TextView()) : std::nullopt;
        if (!parsed) throw fail(Format("needs an integer \"{0}\"", key));
        return *parsed;
    };
    const Value ufid = members->FindMember("ufid");
    // A missing member and a null one both read as null, hence the extra `HasKey`: the key is
    // required, but null is accepted and becomes an empty ufid.
    if (!members->HasKey("ufid") || !(ufid.IsNull() || ufid.Kind() == ValueKind::Text)) throw fail("needs a \"ufid\"");
    return {.id = integer("id"),
            .ufid = ufid.IsNull() ? String("") : ufid.Text(),
            .skinId = members->HasKey("skinId") ? integer("skinId") : 0,
            .x = integer("x"),
            .y = integer("y"),
            .z = integer("z")};
}

}  // namespace

RoomLayout ParseLayout(std::string_view json) {
    RoomLayout layout;
    // Blank text and a JSON null both mean an empty layout, not an error.
    const Value root = json.find_first_not_of(jsonBlanks) == json.npos ? Value() : ReadJson(ToStrictJson(json));
    if (root.IsNull()) return layout;
    const Collection* members = root.GetCollection();
    if (members == nullptr || !members->IsMap()) throw FormatException("a room layout must be a JSON object");
    members->Each([&](const Value& name, const Value& value) {
        const Collection* pieces = value.GetCollection();
        if (pieces == nullptr || pieces->IsMap()) {
            throw FormatException(Format("member \"{0}\" of the room layout isn't an array", name.TextView()));
        }
        // The arrays of all members are joined into one list. The size so far serves as the
        // piece's number in error messages, counted from 0 across the whole layout.
        pieces->EachItem([&](const Value& item) { layout.push_back(ReadLayoutEntry(item, layout.size())); });
    });
    return layout;
}

RoomLayout ParseCheckedLayout(std::string_view json) {
    RoomLayout layout = ParseLayout(json);
    for (const LayoutEntry& entry : layout) {
        const auto& record = GetRecord<HomeFurnitureCA>("HomeFurnitureFactory", entry.id);
        // The records are looked up only for the check, and the results are dropped. Skin 0 means
        // that none was chosen, so it isn't looked up.
        GetRecord<HomeFurnitureSkinCA>("HomeFurnitureSkinFactory", record.defaultSkin.id);
        if (entry.skinId != 0) GetRecord<HomeFurnitureSkinCA>("HomeFurnitureSkinFactory", entry.skinId);
    }
    return layout;
}

std::string WriteClientLayout(const RoomLayout& layout) {
    std::string json = "{";
    std::size_t number = 0;
    for (const LayoutEntry& entry : layout) {
        json += Format(R"("{0}":[{{"id":{1},"ufid":)", number++, entry.id);
        // A ufid of digits alone is written as a bare number, whatever its length. Reading quotes
        // it again as text, so even "007" comes back unchanged.
        if (!entry.ufid.IsNullOrEmpty() && std::ranges::all_of(entry.ufid.View(), IsDecimalDigit)) {
            json += entry.ufid.View();
        } else {
            AppendJsonString(json, entry.ufid);
        }
        json += Format(R"(,"skinId":{0},"x":{1},"y":{2},"z":{3})", entry.skinId, entry.x, entry.y, entry.z) + "}],";
    }
    return json + "}";
}

std::string WriteServerLayout(const RoomLayout& layout) {
    std::string json = "[";
    for (const LayoutEntry& entry : layout) {
        // A length of 1 means that only the bracket has been written, so the first piece gets no
        // comma. Here "id" holds the ufid, always as a string, and the skin and furniture id are
        // left out.
        json += json.size() == 1 ? R"({"id":)" : R"(,{"id":)";
        AppendJsonString(json, entry.ufid);
        json += Format(R"(,"x":{0},"y":{1},"z":{2})", entry.x, entry.y, entry.z) + "}";
    }
    return json + "]";
}

}  // namespace rail::home
