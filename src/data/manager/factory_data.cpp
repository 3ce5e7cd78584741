/*
 * Builds an index from record id to the place of its row in a table, read from XML or from a
 * sectioned binary file, and leaves the fields of the rows unread. The XML path fills the ids and
 * names in one pass and keeps the document, because the rows point into it. The binary path walks
 * the menu and the data section side by side and takes only ids, offsets and sizes. Its names wait
 * until idCN2IdDic is first called, which reads the menu again under a lock.
 */
#include "data/manager/factory_data.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "data/files/table_sections.h"
#include "engine/log/log.h"

namespace rail {

namespace {

ByteReader ReaderOf(BinarySection& root, std::string_view name, const BinarySectionContext& file) {
    const BinarySection& section = *root.GetChild(name);
    return file.ReaderAt(section.start()).TakePart(section.size());
}

// Reads a list's count and checks it against the remaining bytes.
std::int32_t ReadCount(ByteReader& reader, std::size_t itemSize, const char* what) {
    const auto count = reader.Read<std::int32_t>();
    // Dividing what is left, rather than multiplying the count, can't overflow. With 10 bytes left
    // and items of 4 bytes, a count of 2 passes and 3 throws.
    if (count < 0 || static_cast<std::size_t>(count) > reader.Left() / itemSize) {
        throw EndOfDataException(Format("{0} {1} are announced, but {2} bytes follow", count, what, reader.Left()));
    }
    return count;
}

// Its size serves as the length of an entry in the file, so it must stay four packed 32-bit
// numbers in this order.
struct MenuEntry {
    std::int32_t size, id, name, index;  // `name` is an offset in the string pool
};

MenuEntry ReadMenuEntry(ByteReader& menu) {
    const auto next = [&] { return menu.Read<std::int32_t>(); };
    // Initializers in braces are evaluated from left to right, which keeps the four reads in file
    // order.
    return {.size = next(), .id = next(), .name = next(), .index = next()};
}

}  // namespace

Shared<FactoryData> FactoryData::FromXml(XmlDocument document, std::string_view name) {
    auto data = MakeShared<FactoryData>();
    data->Xmldoc = std::make_unique<XmlDocument>(std::move(document));
    const XmlElement root = data->Xmldoc->Root();
    if (root.Name() != "root") throw FormatException(Format("{0} has no element \"root\"", name));
    const XmlElement items = root.Child("items");

    std::string buffer;
    for (XmlElement row = (items ? items : root).FirstChild(); row; row = row.Next()) {
        std::string_view id = row.Attribute("id");
        String idCN = row.Attribute("idCN");
        if (id.empty()) {
            idCN = row.Child("idCN").InnerText();
            id = row.Child("id").InnerText(buffer);
        }
        const auto number = TryParse<std::int32_t>(id);
        if (!number)
            throw FormatException(
                Format("{0}: the row \"{1}\" has the id \"{2}\", which is not a number", name, idCN, id));
        if (data->dataDic.Contains(*number)) {
            engine::Log::Warning(Format("{0} has two rows with the id {1}; the later one is used", name, *number));
        }
        // For a repeated id the row is replaced, but the earlier row's name stays in the name
        // index and leads to the same id.
        data->dataDic.Set(*number, {.element = row});
        data->_idsByName.Set(idCN, *number);
    }
    return data;
}

Shared<FactoryData> FactoryData::FromBinary(std::vector<std::byte> file) {
    auto data = MakeShared<FactoryData>();
    const std::span<const std::byte> bytes = file;  // stays valid when the vector moves
    data->binary = MakeShared<BinarySectionContext>(std::move(file), singleBinTable);
    const BinarySectionContext& context = *data->binary;
    BinarySection& root = context.root();

    // The menu lists the records in their order, so the two are matched by position.
    ByteReader records = ReaderOf(root, "dataSection", context);
    // Positions in the reader count from the section, those in Row from the file. With the section
    // at 100, the count and the first size take 4 bytes each, so the first record starts at 108.
    const std::size_t base = root.GetChild("dataSection")->start();
    const std::int32_t recordCount = ReadCount(records, sizeof(std::int32_t), "records");
    ByteReader menu = ReaderOf(root, "menuSection", context);
    const std::int32_t count = ReadCount(menu, sizeof(MenuEntry), "menu entries");
    if (count > recordCount) {
        throw FormatException(Format("the menu lists {0} records, but there are {1}", count, recordCount));
    }
    data->dataDic.Reserve(static_cast<std::size_t>(count));
    constexpr std::size_t cacheLineSize = 64, prefetchDistance = 2048;
    std::size_t prefetched = base;
    for (std::int32_t i = 0; i < recordCount; ++i) {
        const auto size = records.Read<std::uint32_t>();
        const auto start = static_cast<std::uint32_t>(base + records.Position());
        records.Skip(size);
        // The processor can't prefetch by itself, because each record's size gives the address of the next one.
        const std::size_t wanted = std::min(bytes.size(), base + records.Position() + prefetchDistance);
        for (; prefetched < wanted; prefetched += cacheLineSize) __builtin_prefetch(&bytes[prefetched]);
        if (i < count) data->dataDic.Set(ReadMenuEntry(menu).id, {.start = start, .size = size});
    }
    return data;
}

const OrderedMap<String, std::int32_t>& FactoryData::idCN2IdDic() const {
    // Guards the late filling, since several threads may ask at once. The map doesn't change after
    // that, so the reference stays usable without the lock.
    const std::lock_guard guard(_namesLock);
    if (binary != nullptr && !_areNamesRead) {
        ByteReader menu = ReaderOf(binary->root(), "menuSection", *binary);
        const auto count = menu.Read<std::int32_t>();
        _idsByName.Reserve(static_cast<std::size_t>(count));
        for (std::int32_t i = 0; i < count; ++i) {
            const MenuEntry entry = ReadMenuEntry(menu);
            _idsByName.Set(binary->ReadStringFromPool(entry.name), entry.id);
        }
        // Set last, so that after a read that throws, the next call starts over.
        _areNamesRead = true;
    }
    return _idsByName;
}

}  // namespace rail
