#include "data/manager/factory_data.h"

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

// A list's count, checked against the room that its items need at least.
std::int32_t ReadCount(ByteReader& reader, std::size_t itemSize, const char* what) {
    const auto count = reader.Read<std::int32_t>();
    if (count < 0 || static_cast<std::size_t>(count) > reader.Left() / itemSize) {
        throw EndOfDataException(Format("{0} {1} are announced, but {2} bytes follow", count, what, reader.Left()));
    }
    return count;
}

}  // namespace

Shared<FactoryData> FactoryData::FromXml(XmlDocument document, std::string_view name) {
    auto data = MakeShared<FactoryData>();
    data->Xmldoc = std::make_unique<XmlDocument>(std::move(document));
    const XmlElement root = data->Xmldoc->Root();
    if (root.Name() != "root") throw FormatException(Format("{0} has no element \"root\"", name));
    const XmlElement items = root.Child("items");

    std::string room;
    for (XmlElement row = (items ? items : root).FirstChild(); row; row = row.Next()) {
        std::string_view id = row.Attribute("id");
        String idCN = row.Attribute("idCN");
        if (id.empty()) {
            idCN = row.Child("idCN").InnerText();
            id = row.Child("id").InnerText(room);
        }
        const auto number = TryParse<std::int32_t>(id);
        if (!number)
            throw FormatException(
                Format("{0}: the row \"{1}\" has the id \"{2}\", which is no number", name, idCN, id));
        if (data->dataDic.Contains(*number)) {
            engine::Log::Warning(Format("{0} has two rows of the id {1}; the later one counts", name, *number));
        }
        data->dataDic.Set(*number, {.element = row});
        data->idCN2IdDic.Set(idCN, *number);
    }
    return data;
}

Shared<FactoryData> FactoryData::FromBinary(std::vector<std::byte> file) {
    auto data = MakeShared<FactoryData>();
    data->binary = MakeShared<BinarySectionContext>(std::move(file), singleBinTable);
    const BinarySectionContext& context = *data->binary;
    BinarySection& root = context.root();

    // Where each record lies; its position in the list is all that joins it to its entry in the menu.
    ByteReader records = ReaderOf(root, "dataSection", context);
    const std::size_t base = root.GetChild("dataSection")->start();
    std::vector<Row> rows(static_cast<std::size_t>(ReadCount(records, sizeof(std::int32_t), "records")));
    for (Row& row : rows) {
        const auto size = records.Read<std::int32_t>();
        row.start = static_cast<std::uint32_t>(base + records.Position());
        row.size = static_cast<std::uint32_t>(size);
        records.Skip(row.size);
    }

    constexpr std::size_t entrySize = 4 * sizeof(std::int32_t);
    ByteReader menu = ReaderOf(root, "menuSection", context);
    const std::int32_t count = ReadCount(menu, entrySize, "menu entries");
    if (static_cast<std::size_t>(count) > rows.size()) {
        throw FormatException(Format("the menu lists {0} records, but there are {1}", count, rows.size()));
    }
    data->dataDic.Reserve(static_cast<std::size_t>(count));
    data->idCN2IdDic.Reserve(static_cast<std::size_t>(count));
    for (std::int32_t i = 0; i < count; ++i) {
        menu.Skip(sizeof(std::int32_t));  // the entry's size
        const auto id = menu.Read<std::int32_t>();
        const auto name = menu.Read<std::int32_t>();
        menu.Skip(sizeof(std::int32_t));  // its index
        data->dataDic.Set(id, rows[static_cast<std::size_t>(i)]);
        data->idCN2IdDic.Set(context.ReadStringFromPool(name), id);
    }
    return data;
}

}  // namespace rail
