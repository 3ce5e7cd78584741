#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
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

// What a line of a section holds.
enum class SectionValue : std::uint8_t {
    Byte,
    Bool,
    Int32,
    Int64,
    Double,
    Text,              // its bytes stand in the line
    StringPoolOffset,  // its bytes stand in the file's pool, once for all lines
    Section,           // a nested section behind its size
    ByType,            // what the line before says: see `KindOfProperty`
    None,              // nothing is stored
};

struct VO_BinarySectionPropertyLine {
    const char* key;
    SectionValue type;
    const BinarySectionPropertyTable* table = nullptr;  // of nested sections
    std::int32_t countLine = -1;                        // for lists: the line that says how many values there are
    const char* memo = "";
};

// The lines of one kind of section, in the order in which they are stored.
struct BinarySectionPropertyTable {
    const char* name;
    std::span<const VO_BinarySectionPropertyLine> lines;

    std::int32_t Find(std::string_view key) const;  // -1 for an unknown one
};

// One file of sections: version, check string, pool of texts, then the tree of sections. Files are
// read in place: a section is a position until someone asks for one of its values.
class BinarySectionContext : public Object {
public:
    static constexpr std::uint8_t version = 1;

    // Throws when the bytes are no such file; `checkHash` may be empty for any.
    BinarySectionContext(std::vector<std::byte> file, const BinarySectionPropertyTable& rootTable,
                         std::string_view checkHash = {});
    // An empty tree to be filled and written.
    explicit BinarySectionContext(const BinarySectionPropertyTable& rootTable);

    BinarySection& root() const { return *_root; }
    const String& hash() const { return _hash; }
    ByteReader ReaderAt(std::size_t position) const { return ByteReader(_file, position); }

    // Nested sections are read and built by the tables that their lines name, unless another one was registered for
    // that: before the first of them, and only once.
    void RegTable(const BinarySectionPropertyTable& tableType, const BinarySectionPropertyTable& table);
    const BinarySectionPropertyTable& GetTableByType(const BinarySectionPropertyTable& type) const;

    String GetStringFromPool(std::int32_t offset) const;   // from any thread
    String ReadStringFromPool(std::int32_t offset) const;  // for a text that no other place shares
    std::int32_t AddStringToPool(const String& text);
    std::vector<std::byte> WriteData();  // the whole file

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

// A section that is read or built. It lives no longer than its file's context.
class BinarySection : public Object {
public:
    BinarySection(const BinarySectionPropertyTable& table, BinarySectionContext& context, BinarySection* parent)
        : _table(table), _context(context), _parent(parent) {}
    // Lies in the file, its content between the two positions.
    BinarySection(const BinarySectionPropertyTable& table, BinarySectionContext& context, BinarySection* parent,
                  std::size_t start, std::size_t size)
        : _table(table), _context(context), _parent(parent), _start(start), _size(size), _isInFile(true) {}

    const BinarySectionPropertyTable& table() const { return _table; }
    BinarySection* parent() const { return _parent; }
    std::size_t start() const { return _start; }
    std::size_t size() const { return _size; }

    // Null for a line without a value. A name that isn't in the table throws.
    const Value& GetValue(std::string_view name);
    const Value& GetValue(std::int32_t line);
    BinarySection* GetChild(std::string_view name);
    std::span<const Value> GetList(std::string_view name);

    // Of sections whose second line is a list of entries, each a section with a "key" and a "value": the value behind
    // a key, null without one. Of equal keys the first counts, but the last in the cache, which is made once.
    Value GetDictionaryItemValue(const Value& key, bool useCache = false);
    Shared<as3r::AS3Dictionary> GenerateValueDictionary(std::string_view keyName, std::string_view valueName);
    Shared<as3r::AS3Dictionary> GenerateDictionary(std::string_view dicKeyName);  // of the entries themselves
    const Value& GetArrayItemValue(std::int32_t line);                            // the "value" of the section there

    void SetValue(std::string_view name, const Value& value);
    // Adds a nested section at the line: the next one of a list, else the only one.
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
    std::vector<Value> _data;  // by line; empty until it is expanded
    Value _dicCache;
};

}  // namespace rail
