/*
 * Reads and writes files that hold a tree of sections, whose layout is given by property tables
 * rather than by the file itself. BinarySectionContext keeps the file's bytes, its string pool and
 * the root section. A section read from a file knows just its place at first and decodes its
 * values on first use, so child sections stay unread until someone asks for them. Sections go back
 * to the context for bytes, texts and tables, so it has to outlive their use. Writing walks the
 * tree again and builds a new pool on the way.
 */
#include "data/files/binary_section.h"

#include <algorithm>
#include <limits>

#include "base/bytes/sized_text.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/files/hash_tool.h"
#include "data/files/table_sections.h"
#include "script/dynamic/dynamic_dictionary.h"

namespace rail {

namespace {

// The size is compared with what is left after the size itself. With 8 bytes left, a size of 8
// passes, while 9 or -1 throws.
std::size_t ReadSize(ByteReader& reader) {
    const auto size = reader.Read<std::int32_t>();
    if (size < 0 || static_cast<std::size_t>(size) > reader.Left()) {
        throw EndOfDataException(
            Format("{0} bytes are announced at {1}, but {2} follow", size, reader.Position(), reader.Left()));
    }
    return static_cast<std::size_t>(size);
}

}  // namespace

// The index found here is also the index into a section's _data, so both follow the order of the
// table's lines. The comparison is case-sensitive, and -1 means the key is unknown.
std::int32_t BinarySectionPropertyTable::Find(std::string_view key) const {
    const auto found = std::ranges::find(
        lines, key, [](const VO_BinarySectionPropertyLine& line) { return std::string_view(line.key); });
    return found == lines.end() ? -1 : static_cast<std::int32_t>(found - lines.begin());
}

BinarySectionContext::BinarySectionContext(std::vector<std::byte> file, const BinarySectionPropertyTable& rootTable,
                                           std::string_view checkHash)
    : _file(std::move(file)) {
    // Reads from the member, because the parameter file has been moved from by now.
    ByteReader reader(_file);
    if (const auto found = reader.Read<std::uint8_t>(); found != version) {
        throw FormatException(Format("BinarySectionContext::被读取bin数据是不支持的版本[{0}] <> {1}", found, version));
    }
    // An empty checkHash skips the comparison, so the hash in the file is then just stored.
    _hash = ReadSizedText(reader);
    if (!checkHash.empty() && _hash != checkHash)
        throw FormatException("BinarySectionContext::正在读取bin文件校验和错误");
    // The pool is stepped over, and only its place is remembered. Its texts are read later, one at
    // a time, by GetStringFromPool.
    _stringPoolSize = ReadSize(reader);
    _stringPoolStart = reader.Position();
    reader.Skip(_stringPoolSize);
    const std::size_t size = ReadSize(reader);
    // Nothing in the root is decoded yet, which leaves time to call RegTable before the first
    // access. The root keeps rootTable as given, without a lookup for a replacement.
    _root = MakeShared<BinarySection>(rootTable, *this, nullptr, reader.Position(), size);
}

// Starts a tree without a file, to be filled with SetValue and CreateSection before WriteData.
BinarySectionContext::BinarySectionContext(const BinarySectionPropertyTable& rootTable)
    : _root(MakeShared<BinarySection>(rootTable, *this, nullptr)) {}

// Tables are matched by address, so an equal copy of tableType doesn't count as the same. Both
// tables must outlive the context, which keeps pointers to them. A section takes its table when it
// is created, so a later registration doesn't change it.
void BinarySectionContext::RegTable(const BinarySectionPropertyTable& tableType,
                                    const BinarySectionPropertyTable& table) {
    if (!_tables.emplace(&tableType, &table).second) {
        throw DuplicateKeyException(Format("{0} has a table already", tableType.name));
    }
}

// Looks up one step only: if A is replaced by B and B by C, a section of type A still gets B.
const BinarySectionPropertyTable& BinarySectionContext::GetTableByType(const BinarySectionPropertyTable& type) const {
    if (_tables.empty()) return type;
    const auto found = _tables.find(&type);
    return found == _tables.end() ? type : *found->second;
}

String BinarySectionContext::GetStringFromPool(std::int32_t offset) const {
    // Reading a text also fills the cache, so the lock has to cover both the lookup and the
    // insertion.
    const std::lock_guard guard(_lock);
    const auto found = _stringPoolCache.find(offset);
    if (found != _stringPoolCache.end()) return found->second;
    // The right side is evaluated first, so a read that throws leaves no empty entry in the cache.
    return _stringPoolCache[offset] = ReadStringFromPool(offset);
}

String BinarySectionContext::ReadStringFromPool(std::int32_t offset) const {
    if (offset < 0 || static_cast<std::size_t>(offset) >= _stringPoolSize) {
        throw OutOfRangeException(Format("there is no text at {0} in a pool of {1} bytes", offset, _stringPoolSize));
    }
    // The reader sees the pool alone, so a damaged length can't make a text run on into the
    // section tree. Offsets count from the start of the pool: in one of 10 bytes, 0 to 9 are
    // accepted.
    const std::span<const std::byte> file(_file);
    ByteReader reader(file.subspan(_stringPoolStart, _stringPoolSize), static_cast<std::size_t>(offset));
    return ReadSizedText(reader);
}

std::int32_t BinarySectionContext::AddStringToPool(const String& text) {
    // The offset is the pool's size before the text is written, which is where the text will
    // begin. With 40 bytes in the pool, a new text gets 40; a text added before gets its earlier
    // offset, and nothing is written.
    const auto [place, isNew] = _newPoolOffsets.try_emplace(text, static_cast<std::int32_t>(_newPool.Size()));
    if (isNew) WriteSizedText(_newPool, text);
    return place->second;
}

std::vector<std::byte> BinarySectionContext::WriteData() {
    // The pool and its offsets must be reset together, or a second call would hand out offsets of
    // texts that the new pool doesn't contain.
    _newPool = {};
    _newPoolOffsets.clear();
    ByteWriter tree;
    // The tree comes after the pool in the file but has to be written first, since writing it is
    // what fills the pool.
    _root->WriteData(tree);
    // The hash joins two MD5 sums, the tree's first and then the pool's, so changing their order
    // changes the hash of every file.
    _hash = HashTool::CreateMD5(tree.Bytes()) + HashTool::CreateMD5(_newPool.Bytes());

    ByteWriter file;
    file.Write(version);
    WriteSizedText(file, _hash);
    file.Write(static_cast<std::int32_t>(_newPool.Size()));
    file.WriteBytes(_newPool.Bytes());
    // The tree begins with the root's own size, which the reading constructor expects right after
    // the pool.
    file.WriteBytes(tree.Bytes());
    return file.Take();
}

std::int32_t BinarySection::LineOf(std::string_view name, const char* before, const char* after) const {
    const std::int32_t line = _table.Find(name);
    if (line < 0)
        throw MissingKeyException(Format("BinarySection::{0}[{1}]中未注册的属性键[{2}]{3}，请检查键名和大小写。",
                                         before, _table.name, name, after));
    return line;
}

const Value& BinarySection::GetValue(std::string_view name) { return GetValue(LineOf(name, "无法从属性表", "获值")); }

// The line isn't checked, so it must be a valid index into the table. An empty _data means the
// section hasn't been expanded. The returned reference points into _data, so a later SetValue on
// that line shows through it.
const Value& BinarySection::GetValue(std::int32_t line) {
    if (_data.empty()) Expand();
    return _data[static_cast<std::size_t>(line)];
}

BinarySection* BinarySection::GetChild(std::string_view name) {
    return dynamic_cast<BinarySection*>(GetValue(name).GetObject());
}

// A value that isn't a list gives an empty span. The span points into the list, so adding a
// section to that list or replacing the value can leave it dangling.
std::span<const Value> BinarySection::GetList(std::string_view name) {
    const auto* list = dynamic_cast<const ValueList*>(GetValue(name).GetObject());
    return list == nullptr ? std::span<const Value>() : list->items;
}

std::vector<BinarySection*> BinarySection::Entries() {
    std::vector<BinarySection*> entries;
    const auto* list = dynamic_cast<const ValueList*>(GetValue(1).GetObject());
    if (list == nullptr) return entries;
    // An entry that holds an object of another class makes this cast throw std::bad_cast.
    for (const Value& entry : list->items) entries.push_back(&dynamic_cast<BinarySection&>(*entry.GetObject()));
    return entries;
}

Value BinarySection::GetDictionaryItemValue(const Value& key, bool useCache) {
    if (useCache) {
        // The dictionary is built on the first cached lookup and then kept, so entries changed
        // afterwards are seen only with useCache off. That path scans the entries in order and
        // takes the first match, or gives null.
        if (_dicCache.IsNull()) _dicCache = GenerateValueDictionary("key", "value");
        return static_cast<const as3r::AS3Dictionary&>(*_dicCache.GetObject()).getObject(key);
    }
    for (BinarySection* entry : Entries()) {
        if (entry->GetValue("key") == key) return entry->GetValue("value");
    }
    return {};
}

Shared<as3r::AS3Dictionary> BinarySection::GenerateValueDictionary(std::string_view keyName,
                                                                   std::string_view valueName) {
    auto values = MakeShared<as3r::AS3Dictionary>();
    for (BinarySection* entry : Entries()) values->Add(entry->GetValue(keyName), entry->GetValue(valueName));
    return values;
}

// Unlike GenerateValueDictionary, this maps each key to the entry section itself, so a change made
// through the result changes this tree.
Shared<as3r::AS3Dictionary> BinarySection::GenerateDictionary(std::string_view dicKeyName) {
    auto entries = MakeShared<as3r::AS3Dictionary>();
    for (BinarySection* entry : Entries()) entries->Add(entry->GetValue(dicKeyName), entry);
    return entries;
}

const Value& BinarySection::GetArrayItemValue(std::int32_t line) {
    return dynamic_cast<BinarySection&>(*GetValue(line).GetObject()).GetValue("value");
}

void BinarySection::SetValue(std::string_view name, const Value& value) {
    const std::int32_t line = LineOf(name, "无法向属性表", "赋值");
    // Expanding first keeps the section's other values. It also gives _data its full size, without
    // which the assignment would be out of range.
    if (_data.empty()) Expand();
    _data[static_cast<std::size_t>(line)] = value;
}

BinarySection& BinarySection::CreateSection(std::string_view name) {
    const auto line = static_cast<std::size_t>(LineOf(name, "无法凭属性表", "生成Section"));
    const VO_BinarySectionPropertyLine& described = _table.lines[line];
    if (_data.empty()) Expand();
    const SectionValue kind = KindOf(described);
    if (kind != SectionValue::Section) {
        throw InvalidOperationException(
            Format("BinarySection::键{0}的类型是{1}，无法使用CreateSection方法，请改用SetValue", name,
                   static_cast<std::int32_t>(kind)));
    }
    auto section = MakeShared<BinarySection>(_context.GetTableByType(*described.table), _context, this);
    // A line without a count holds one section, and a new one replaces it. A line with a count
    // collects sections in a list made on first use. The count itself isn't updated here, and
    // WriteData goes by it, so the caller has to set it.
    if (described.countLine < 0) {
        _data[line] = section;
    } else {
        if (_data[line].IsNull()) _data[line] = MakeShared<ValueList>();
        static_cast<ValueList*>(_data[line].GetObject())->items.emplace_back(section);
    }
    return *section;
}

SectionValue BinarySection::KindOf(const VO_BinarySectionPropertyLine& line) const {
    if (line.type != SectionValue::ByType) return line.type;
    return KindOfProperty(ToNumber<std::uint8_t>(_data[1]));
}

void BinarySection::Expand() {
    // The resize marks the section as expanded and leaves each value null, which is all that a
    // section without a file needs.
    _data.resize(_table.lines.size());
    if (!_isInFile) return;
    // Values lie back to back in the order of the table's lines, so one line that doesn't match
    // the file shifts the reading of all that follow.
    ByteReader reader = _context.ReaderAt(_start);
    for (std::size_t i = 0; i < _data.size(); ++i) {
        const VO_BinarySectionPropertyLine& line = _table.lines[i];
        if (line.countLine < 0) {
            _data[i] = ReadValue(line, reader);
            continue;
        }
        auto list = MakeShared<ValueList>();
        // The count is a value of this same section, so its line must stand before the list's
        // line. A count of zero or less gives an empty list.
        const auto count = ToNumber<std::int32_t>(_data[static_cast<std::size_t>(line.countLine)]);
        // Each value takes at least one byte, so reject a larger count before allocating.
        if (count > 0 && static_cast<std::size_t>(count) > reader.Left()) {
            throw EndOfDataException(Format("{0} values of {1} are announced at {2}, but {3} bytes follow", count,
                                            line.key, reader.Position(), reader.Left()));
        }
        for (std::int32_t n = 0; n < count; ++n) list->items.push_back(ReadValue(line, reader));
        _data[i] = list;
    }
}

Value BinarySection::ReadValue(const VO_BinarySectionPropertyLine& line, ByteReader& reader) {
    switch (KindOf(line)) {
        case SectionValue::Byte: return reader.Read<std::uint8_t>();
        case SectionValue::Bool: return reader.Read<std::uint8_t>() != 0;
        case SectionValue::Int32: return reader.Read<std::int32_t>();
        case SectionValue::Int64: return reader.Read<std::int64_t>();
        case SectionValue::Double: return reader.Read<double>();
        case SectionValue::Text: return ReadSizedText(reader);
        case SectionValue::StringPoolOffset: return _context.GetStringFromPool(reader.Read<std::int32_t>());
        case SectionValue::Section: {
            // Only the child's place is recorded. Skipping its bytes puts the reader on this
            // section's next value, however much of the child is ever decoded.
            const std::size_t size = ReadSize(reader);
            const std::size_t start = reader.Position();
            reader.Skip(size);
            return MakeShared<BinarySection>(_context.GetTableByType(*line.table), _context, this, start, size);
        }
        default: return {};
    }
}

void BinarySection::WriteData(ByteWriter& writer) {
    // A section nobody has read is decoded now, so that its content carries over into the new
    // file.
    if (_data.empty()) Expand();
    const std::size_t sizePlace = writer.Size();
    // The size isn't known until the body is written, so four bytes are held free and filled in at
    // the end. With the size at 100, a body from 104 to 130 puts 26 there, not counting the size
    // itself.
    writer.Write(std::int32_t{0});
    const std::size_t start = writer.Size();
    for (std::size_t i = 0; i < _table.lines.size(); ++i) {
        const VO_BinarySectionPropertyLine& line = _table.lines[i];
        if (line.countLine < 0) {
            WriteValue(line, _data[i], writer);
            continue;
        }
        // The count line decides how many values are written. With a count of 2, a list of three
        // loses its last value, while a list of one throws.
        const auto count = ToNumber<std::int32_t>(_data[static_cast<std::size_t>(line.countLine)]);
        const std::span<const Value> values = GetList(line.key);
        if (count > 0 && static_cast<std::size_t>(count) > values.size()) {
            throw OutOfRangeException(
                Format("{0} of {1} has {2} values instead of {3}", line.key, _table.name, values.size(), count));
        }
        for (std::int32_t n = 0; n < count; ++n) WriteValue(line, values[static_cast<std::size_t>(n)], writer);
    }
    const std::size_t size = writer.Size() - start;
    if (size > std::numeric_limits<std::int32_t>::max())
        throw OverflowException(Format("the section {0} is too large", _table.name));
    writer.WriteAt(sizePlace, static_cast<std::int32_t>(size));
}

void BinarySection::WriteValue(const VO_BinarySectionPropertyLine& line, const Value& value, ByteWriter& writer) {
    const SectionValue kind = KindOf(line);
    // Null can't be encoded, so each value must have been set before writing. Lines of kind None
    // are exempt, as they take no bytes.
    if (value.IsNull() && kind != SectionValue::None) {
        throw MissingKeyException(Format("the section {0} is written without its {1}", _table.name, line.key));
    }
    switch (kind) {
        case SectionValue::Byte: writer.Write(ToNumber<std::uint8_t>(value)); break;
        case SectionValue::Bool: writer.Write(static_cast<std::uint8_t>(ToBool(value))); break;
        case SectionValue::Int32: writer.Write(ToNumber<std::int32_t>(value)); break;
        case SectionValue::Int64: writer.Write(ToNumber<std::int64_t>(value)); break;
        case SectionValue::Double: writer.Write(ToReal(value)); break;
        case SectionValue::Text: WriteSizedText(writer, value.TextView()); break;
        // The text goes to the new pool and the tree gets its offset, so the number can differ
        // from the one in the file that was read.
        case SectionValue::StringPoolOffset: writer.Write(_context.AddStringToPool(value.Text())); break;
        case SectionValue::Section: dynamic_cast<BinarySection&>(*value.GetObject()).WriteData(writer); break;
        default: break;
    }
}

}  // namespace rail
