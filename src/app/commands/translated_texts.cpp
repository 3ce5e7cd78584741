#include "app/commands/translated_texts.h"

#include <cstdint>
#include <map>
#include <string>

#include "base/bytes/byte_writer.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"

namespace rail {

namespace {

constexpr std::uint16_t longText = 0xFFFF;  // a 32-bit length follows

void WriteCounted(ByteWriter& to, std::string_view text) {
    const bool isLong = text.size() >= longText;
    to.Write(isLong ? longText : static_cast<std::uint16_t>(text.size()));
    if (isLong) to.Write(static_cast<std::int32_t>(text.size()));
    to.WriteText(text);
}

ByteWriter CompileTable(XmlElement table) {
    std::map<std::string_view, std::vector<XmlElement>> columns;
    for (XmlElement text = table.FirstChild(); text; text = text.Next()) columns[text.Name()].push_back(text);
    ByteWriter block;
    block.Write(static_cast<std::int32_t>(columns.size()));
    for (const auto& [column, texts] : columns) {
        WriteCounted(block, column);
        block.Write(static_cast<std::int32_t>(texts.size()));
        for (const XmlElement text : texts) {
            WriteCounted(block, text.Attribute("zh"));
            WriteCounted(block, text.InnerText());
        }
    }
    return block;
}

}  // namespace

std::vector<std::byte> CompileTranslatedTexts(const XmlDocument& texts) {
    ByteWriter tables, file;
    std::int16_t count = 0;
    for (XmlElement table = texts.Root().FirstChild(); table; table = table.Next(), ++count) {
        if (CBus::Instance().FindFactory(table.Name()) == nullptr)
            throw MissingKeyException(Format("there is no table {0} to translate", table.Name()));
        const ByteWriter block = CompileTable(table);
        WriteCounted(tables, table.Name());
        tables.Write(static_cast<std::int32_t>(block.Size()));
        tables.WriteBytes(block.Bytes());
    }
    file.Write(std::uint8_t{1});  // the version
    WriteCounted(file, "");       // a remark and a time stamp, which nobody reads
    file.Write(std::int64_t{0});
    file.Write(count);
    file.WriteBytes(tables.Bytes());
    return {file.Bytes().begin(), file.Bytes().end()};
}

}  // namespace rail
