#include "base/text/json_reader.h"

#include <cstddef>
#include <cstdint>
#include <nlohmann/json.hpp>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/error/exception.h"
#include "base/value/collection.h"

namespace rail {

namespace {

// The parser's SAX handler.
class TreeBuilder {
public:
    Value Take() { return std::move(_root); }

    bool null() { return Add({}); }
    bool boolean(bool value) { return Add(value); }
    bool number_integer(std::int64_t value) { return Add(value); }
    bool number_unsigned(std::uint64_t value) {
        return value <= INT64_MAX ? Add(static_cast<std::int64_t>(value)) : Add(value);
    }
    bool number_float(double value, const std::string&) { return Add(value); }
    bool string(const std::string& value) { return Add(value); }
    bool binary(const std::vector<std::uint8_t>&) { return false; }  // never occurs in JSON text

    bool start_object(std::size_t) { return Open(MakeShared<ValueMap>()); }
    bool start_array(std::size_t) { return Open(MakeShared<ValueList>()); }
    bool end_object() { return Close(); }
    bool end_array() { return Close(); }
    bool key(const std::string& name) {
        _open.back().key = name;
        return true;
    }

    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& error) {
        // "[json.exception.parse_error.101] parse error at line 1, column 2: ..."
        const std::string_view message = error.what();
        throw FormatException(std::string(message.substr(std::min(message.find("] ") + 2, message.size()))));
    }

private:
    // Deeper nesting is hostile input and would overflow the stack of recursive consumers.
    static constexpr std::size_t deepest = 200;

    struct Level {
        Collection* collection;
        String key;  // of the next member
    };

    bool Add(Value value) {
        if (_open.empty()) {
            _root = std::move(value);
        } else if (_open.back().collection->IsMap()) {
            static_cast<ValueMap*>(_open.back().collection)->items.emplace_back(_open.back().key, std::move(value));
        } else {
            static_cast<ValueList*>(_open.back().collection)->items.push_back(std::move(value));
        }
        return true;
    }
    bool Open(const Shared<Collection>& collection) {
        if (_open.size() == deepest) throw FormatException("nested deeper than " + std::to_string(deepest) + " levels");
        Add(collection);
        _open.push_back({.collection = collection.Get(), .key = {}});
        return true;
    }
    // Of equal keys the first keeps its place and gets the last one's value.
    static void MergeEqualKeys(ValueMap& map) {
        auto& items = map.items;
        constexpr std::size_t few = 16;  // searched faster than hashed
        std::unordered_map<std::string_view, std::size_t> places;
        std::size_t kept = 0;
        for (auto& item : items) {
            const std::string_view key = item.first.TextView();
            std::size_t place = items.size() > few ? places.try_emplace(key, kept).first->second : 0;
            while (place < kept && items[place].first.TextView() != key) ++place;
            if (place < kept) {
                items[place].second = std::move(item.second);
            } else if (&items[kept++] != &item) {
                items[place] = std::move(item);
            }
        }
        items.resize(kept);
    }
    bool Close() {
        if (_open.back().collection->IsMap()) MergeEqualKeys(*static_cast<ValueMap*>(_open.back().collection));
        _open.pop_back();
        return true;
    }

    Value _root;
    std::vector<Level> _open;
};

}  // namespace

Value ReadJson(std::string_view text) {
    // The library would stop there and ignore the rest.
    if (const std::size_t nul = text.find('\0'); nul != std::string_view::npos) {
        throw FormatException("parse error at byte " + std::to_string(nul + 1) + ": NUL character");
    }
    TreeBuilder builder;
    nlohmann::json::sax_parse(text, &builder, nlohmann::json::input_format_t::json, true, true);
    return builder.Take();
}

}  // namespace rail
