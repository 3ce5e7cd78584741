#pragma once

#include <cstddef>
#include <cstdint>
#include <mutex>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/bytes/byte_reader.h"
#include "base/bytes/byte_writer.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "base/value/value.h"

namespace rail {

namespace as3r {
class AS3Dictionary;
}

class BinarySection;
struct BinarySectionPropertyTable;

// The storage type of a section's field (called a "line" here).
enum class SectionValue : std::uint8_t {
    Byte,
    Bool,
    Int32,
    Int64,
    Double,
    Text,              // stored inline
    StringPoolOffset,  // stored once in the file's string pool
    Section,           // a nested section, prefixed with its size
    ByType,            // given by the previous line; see `KindOfProperty`
    None,              // nothing is stored
};

struct VO_BinarySectionPropertyLine {
    const char* key;
    SectionValue type;
    const BinarySectionPropertyTable* table = nullptr;  // the schema of nested sections
    std::int32_t countLine = -1;                        // for lists, the line that holds the item count
    const char* memo = "";
};

// The schema of a section: its lines in storage order.
struct BinarySectionPropertyTable {
    const char* name;
    std::span<const VO_BinarySectionPropertyLine> lines;

    std::int32_t Find(std::string_view key) const;  // -1 if unknown
};

// A binary section file: version, check string, string pool, then the section tree. It is parsed lazily: a section is
// only an offset until one of its values is read.
class BinarySectionContext : public Object {
public:
    static constexpr std::uint8_t version = 1;

    // Throws if the bytes aren't a valid file. An empty `checkHash` accepts any.
    BinarySectionContext(std::vector<std::byte> file, const BinarySectionPropertyTable& rootTable,
                         std::string_view checkHash = {});
    // Creates an empty tree for writing.
    explicit BinarySectionContext(const BinarySectionPropertyTable& rootTable);

    BinarySection& root() const { return *_root; }
    const String& hash() const { return _hash; }
    ByteReader ReaderAt(std::size_t position) const { return ByteReader(_file, position); }

    // Overrides the schema that nested sections of `tableType` use. Call at most once per type, before any such section
    // is used.
    void RegTable(const BinarySectionPropertyTable& tableType, const BinarySectionPropertyTable& table);
    const BinarySectionPropertyTable& GetTableByType(const BinarySectionPropertyTable& type) const;

    String GetStringFromPool(std::int32_t offset) const;   // thread-safe
    String ReadStringFromPool(std::int32_t offset) const;  // uncached, for strings used only once
    std::int32_t AddStringToPool(const String& text);
    std::vector<std::byte> WriteData();  // serializes the whole file

private:
    std::vector<std::byte> _file;
    std::size_t _stringPoolStart = 0;
    std::size_t _stringPoolSize = 0;
    String _hash;
    Shared<BinarySection> _root;
    std::unordered_map<const BinarySectionPropertyTable*, const BinarySectionPropertyTable*> _tables;

    mutable std::mutex _lock;
    mutable std::unordered_map<std::int32_t, String> _stringPoolCache;
    ByteWriter _newPool;
    std::unordered_map<String, std::int32_t> _newPoolOffsets;
};

// A section being read or built. Must not outlive its context.
class BinarySection : public Object {
public:
    BinarySection(const BinarySectionPropertyTable& table, BinarySectionContext& context, BinarySection* parent)
        : _table(table), _context(context), _parent(parent) {}
    // A section backed by `size` bytes of the file at `start`.
    BinarySection(const BinarySectionPropertyTable& table, BinarySectionContext& context, BinarySection* parent,
                  std::size_t start, std::size_t size)
        : _table(table), _context(context), _parent(parent), _start(start), _size(size), _isInFile(true) {}

    const BinarySectionPropertyTable& table() const { return _table; }
    BinarySection* parent() const { return _parent; }
    std::size_t start() const { return _start; }
    std::size_t size() const { return _size; }

    // Returns null for a line without a value. Throws if the name isn't in the schema.
    const Value& GetValue(std::string_view name);
    const Value& GetValue(std::int32_t line);
    BinarySection* GetChild(std::string_view name);
    std::span<const Value> GetList(std::string_view name);

    // For sections whose second line is a list of "key"/"value" sections. Returns the key's value, or null. With
    // duplicate keys the first wins, but the last wins in the cache, which is built once.
    Value GetDictionaryItemValue(const Value& key, bool useCache = false);
    Shared<as3r::AS3Dictionary> GenerateValueDictionary(std::string_view keyName, std::string_view valueName);
    Shared<as3r::AS3Dictionary> GenerateDictionary(std::string_view dicKeyName);  // maps keys to the entry sections
    const Value& GetArrayItemValue(std::int32_t line);  // the "value" of the section at that line

    void SetValue(std::string_view name, const Value& value);
    // Creates a nested section at the line, appending it if the line is a list.
    BinarySection& CreateSection(std::string_view name);

    void WriteData(ByteWriter& writer);

private:
    std::vector<BinarySection*> Entries();
    void Expand();
    SectionValue KindOf(const VO_BinarySectionPropertyLine& line) const;
    Value ReadValue(const VO_BinarySectionPropertyLine& line, ByteReader& reader);
    void WriteValue(const VO_BinarySectionPropertyLine& line, const Value& value, ByteWriter& writer);
    std::int32_t LineOf(std::string_view name, const char* before, const char* after) const;

    const BinarySectionPropertyTable& _table;
    BinarySectionContext& _context;
    BinarySection* _parent;
    std::size_t _start = 0;
    std::size_t _size = 0;
    bool _isInFile = false;
    std::vector<Value> _data;  // indexed by line; empty until parsed
    Value _dicCache;
};

}  // namespace rail
