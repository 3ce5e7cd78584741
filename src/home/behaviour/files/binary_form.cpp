// The binary form of a tree file. Numbers are little-endian.
//
//     header     version (1 byte), object count (4, unused), start of the string keys (4), start of the data (4)
//     strings    each a signed 16-bit length and UTF-8; a string's key is its offset from the start of the keys
//     data       5 unused bytes, then the root's members
//     members    a 16-bit count; each is a name key (4), a tag (1) and the tag's payload
#include <limits>
#include <unordered_map>

#include "base/bytes/byte_reader.h"
#include "base/bytes/byte_writer.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "home/behaviour/files/datum.h"

namespace rail::home::ai {

namespace {

constexpr std::uint8_t MIN_VERSION = 1, MAX_VERSION = 1;
// The sum of the header's fields, 1 + 4 + 4 + 4, and so also the offset at which the writer starts
// the strings.
constexpr std::int32_t treeHeaderSize = 13;
constexpr std::size_t unusedRootBytes = 5;

// Containers have the highest values: the writer tests `tag >= TYPE_INSTANCE` to decide whether
// padding and items follow, so a new scalar tag must stay below 11.
enum DatumTag : std::uint8_t {
    TYPE_NULL = 0,
    TYPE_TRUE = 1,
    TYPE_FALSE = 2,
    TYPE_NUMBER = 3,              // a double
    TYPE_STRING_POOL_OFFSET = 4,  // a key
    TYPE_INSTANCE = 11,           // 4 unused bytes, the class name's key, members
    TYPE_STRUCT = 12,             // 4 unused bytes, members
    TYPE_ARRAY = 13,              // 4 unused bytes, a 16-bit count, tagged elements
};

class BehaviorTreeBinaryReader {
public:
    explicit BehaviorTreeBinaryReader(std::string_view bytes) : _bytes(std::as_bytes(std::span(bytes))) {}

    // The root has neither a tag nor a name in the file. It is taken as a Struct, and the kind
    // must be set before ReadItems, which reads names for everything but an Array.
    Datum ReadRoot() {
        ReadHeaderAndStrings();
        Datum root{.kind = Datum::Kind::Struct};
        ReadItems(root, 0);
        return root;
    }
    std::size_t Position() const { return _bytes.Position(); }

private:
    void ReadHeaderAndStrings() {
        const int version = _bytes.Read<std::uint8_t>();
        if (version < MIN_VERSION || version > MAX_VERSION) {
            throw FormatException(Format("BehaviorTreeBinaryReader读取到了错误版本{0}的数据，请检查", version));
        }
        _bytes.Skip(sizeof(std::int32_t));
        const std::int64_t keysStart = _bytes.Read<std::int32_t>();
        const std::size_t dataStart = _bytes.Read<std::uint32_t>();
        // The strings have no count and run until the data starts. If the keys start at 13, the
        // string "ab" at 13 gets key 0 and takes 2 + 2 bytes, so the next one gets key 4.
        while (_bytes.Position() < dataStart) {
            const std::int64_t key = static_cast<std::int64_t>(_bytes.Position()) - keysStart;
            const int length = _bytes.Read<std::int16_t>();
            // A zero or negative length means an empty string, with no text bytes to read.
            _strings[key] = length < 1 ? "" : _bytes.ReadText(static_cast<std::size_t>(length));
        }
        _bytes.Seek(dataStart + unusedRootBytes);
    }

    const String& ReadString() {
        const std::int32_t key = _bytes.Read<std::int32_t>();
        const auto found = _strings.find(key);
        if (found == _strings.end()) throw MissingKeyException(Format("no string has the key {0}", key));
        return found->second;
    }

    // The root's list has depth 0 and each enclosing container adds 1. A list at depth 256 is read
    // and one at 257 throws, which bounds the recursion on damaged input.
    void ReadItems(Datum& parent, int depth) {
        if (depth > Datum::maxDepth) throw FormatException("the tree is nested too deeply");
        for (int count = _bytes.Read<std::uint16_t>(); count > 0; --count) {
            // The reference survives the recursion, which only grows the item's own list and not
            // the parent's.
            Datum& item = parent.items.emplace_back();
            // Taken before the name key, so that an error in a member is placed at its first byte.
            item.position = _bytes.Position();
            if (parent.kind != Datum::Kind::Array) item.name = ReadString();
            ReadTagged(item, depth + 1);
        }
    }

    void ReadTagged(Datum& datum, int depth) {
        const std::uint8_t tag = _bytes.Read<std::uint8_t>();
        switch (tag) {
            case TYPE_TRUE:
            case TYPE_FALSE: datum.scalar = tag == TYPE_TRUE; return;
            case TYPE_NUMBER: datum.scalar = _bytes.Read<double>(); return;
            case TYPE_STRING_POOL_OFFSET: datum.scalar = ReadString(); return;
            case TYPE_INSTANCE: datum.kind = Datum::Kind::Instance; break;
            case TYPE_STRUCT: datum.kind = Datum::Kind::Struct; break;
            case TYPE_ARRAY: datum.kind = Datum::Kind::Array; break;
            default: return;  // unknown tags are null
        }
        _bytes.Skip(sizeof(std::int32_t));
        if (tag == TYPE_INSTANCE) datum.scalar = ReadString();
        ReadItems(datum, depth);
    }

    ByteReader _bytes;
    std::unordered_map<std::int64_t, String> _strings;
};

// Strings and data grow in separate buffers, because a string is met only while the data is being
// written, yet comes before it in the file. Nothing is cleared, so one writer makes one file.
class BehaviorTreeBinaryWriter {
public:
    std::string WriteRoot(const Datum& root) {
        _data.WriteText(std::string(unusedRootBytes, '\0'));
        WriteItems(root);
        ByteWriter file;
        file.Write(MAX_VERSION);
        file.Write(std::int32_t{0});
        file.Write(treeHeaderSize);
        // With 7 bytes of strings, the data starts at 13 + 7 = 20.
        file.Write(treeHeaderSize + static_cast<std::int32_t>(_strings.Size()));
        file.WriteBytes(_strings.Bytes());
        file.WriteBytes(_data.Bytes());
        return {reinterpret_cast<const char*>(file.Bytes().data()), file.Size()};
    }

private:
    // Throws where a cast would wrap. A list of 40000 elements fits the unsigned count, but a text
    // of 40000 bytes exceeds the 32767 of the signed length.
    template <class T>
    static T Counted(std::size_t count) {
        if (count <= std::numeric_limits<T>::max()) return static_cast<T>(count);
        throw OverflowException(Format("a tree file can't hold a string or list of length {0}", count));
    }

    void WriteString(std::string_view text) {
        // The table's size before the text is appended is the new string's key. A repeated text
        // finds its entry, and only the key is written again.
        const auto [entry, isNew] = _keys.try_emplace(text, static_cast<std::int32_t>(_strings.Size()));
        if (isNew) {
            _strings.Write(Counted<std::int16_t>(text.size()));
            _strings.WriteText(text);
        }
        _data.Write(entry->second);
    }

    void WriteItems(const Datum& parent) {
        _data.Write(Counted<std::uint16_t>(parent.items.size()));
        for (const Datum& item : parent.items) {
            if (parent.kind != Datum::Kind::Array) WriteString(item.name);
            WriteTagged(item);
        }
    }

    void WriteTagged(const Datum& datum) {
        const DatumTag tag = TagOf(datum);
        _data.Write<std::uint8_t>(tag);
        // These steps must keep the order in which ReadTagged reads: padding, class name, items.
        // Null and the bools end with their tag.
        if (tag >= TYPE_INSTANCE) _data.Write(std::int32_t{0});
        if (tag == TYPE_NUMBER) _data.Write(ToReal(datum.scalar));
        if (tag == TYPE_STRING_POOL_OFFSET || tag == TYPE_INSTANCE) WriteString(datum.scalar.TextView());
        if (tag >= TYPE_INSTANCE) WriteItems(datum);
    }

    static DatumTag TagOf(const Datum& datum) {
        // The kind is tested before the scalar, because an Instance keeps its class name in
        // `scalar` and would otherwise pass for a string.
        if (datum.kind == Datum::Kind::Instance) return TYPE_INSTANCE;
        if (datum.kind == Datum::Kind::Struct) return TYPE_STRUCT;
        if (datum.kind == Datum::Kind::Array) return TYPE_ARRAY;
        if (datum.scalar.IsNumber()) return TYPE_NUMBER;
        if (datum.scalar.Kind() == ValueKind::Bool) return datum.scalar.Bool() ? TYPE_TRUE : TYPE_FALSE;
        return datum.scalar.Kind() == ValueKind::Text ? TYPE_STRING_POOL_OFFSET : TYPE_NULL;
    }

    ByteWriter _strings, _data;
    // The keys are views of the text inside the datum being written, which must therefore outlive
    // the writer.
    std::unordered_map<std::string_view, std::int32_t> _keys;
};

}  // namespace

// `position` is set only on failure. The reader is declared outside the `try` so that the handler
// can still ask it where it stopped.
Datum ParseTreeBinary(std::string_view bytes, std::size_t& position) {
    BehaviorTreeBinaryReader reader(bytes);
    try {
        return reader.ReadRoot();
    } catch (...) {
        position = reader.Position();
        throw;
    }
}

std::string WriteTreeBinary(const Datum& root) { return BehaviorTreeBinaryWriter().WriteRoot(root); }

}  // namespace rail::home::ai
