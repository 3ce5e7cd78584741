#include "app/commands/translated_texts.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <utility>

#include "base/bytes/byte_writer.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/similar_name.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "engine/log/log.h"

namespace rail {

namespace {

// Of all kinds, including the columns of lists.
std::vector<std::string_view> TranslatedColumns(const FactoryBase& table) {
    std::vector<std::string_view> names;
    for (const String& kind : table.ModNames()) {
        for (const ModPropertyVO* column : table.GetMod(kind)->propertyList) {
            if (column->type == PropertyType::StringT || column->type == PropertyType::TextT)
                names.push_back(column->name.View());
        }
    }
    return names;
}

ByteWriter CompileTable(XmlElement table) {
    std::map<std::string_view, std::vector<XmlElement>> columns;
    for (XmlElement text = table.FirstChild(); text; text = text.Next()) columns[text.Name()].push_back(text);
    ByteWriter block;
    block.Write(static_cast<std::int32_t>(columns.size()));
    for (const auto& [column, texts] : columns) {
        block.WriteCountedText(column);
        block.Write(static_cast<std::int32_t>(texts.size()));
        for (const XmlElement text : texts) {
            block.WriteCountedText(text.Attribute("zh"));
            block.WriteCountedText(text.InnerText());
        }
    }
    return block;
}

}  // namespace

std::vector<std::byte> CompileTranslatedTexts(const XmlSource& texts) {
    ByteWriter tables, file;
    std::int16_t count = 0;
    std::string faults;
    for (XmlElement table = texts.content.Root().FirstChild(); table; table = table.Next(), ++count) {
        const FactoryBase* factory = CBus::Instance().FindFactory(table.Name());
        if (factory == nullptr) {
            faults += Format("\n{0}: there is no such table to translate", texts.Place(table));
            continue;
        }
        const std::vector<std::string_view> columns = TranslatedColumns(*factory);
        std::set<std::pair<std::string_view, std::string_view>> known;
        for (XmlElement text = table.FirstChild(); text; text = text.Next()) {
            const std::string_view column = text.Name(), source = text.Attribute("zh");
            if (std::ranges::count(columns, column) == 0) {  // scripts may ask for any name
                engine::Log::Warning(Format("{0}: {1} has no translated column of this name{2}", texts.Place(text),
                                            table.Name(), DidYouMean(column, columns)));
            }
            if (!known.emplace(column, source).second)  // the game wouldn't load the language
                faults += Format("\n{0}: \"{1}\" is translated twice", texts.Place(text), source);
        }
        const ByteWriter block = CompileTable(table);
        tables.WriteCountedText(table.Name());
        tables.Write(static_cast<std::int32_t>(block.Size()));
        tables.WriteBytes(block.Bytes());
    }
    if (!faults.empty()) throw FormatException("The translations have mistakes:" + faults);
    file.Write(std::uint8_t{1});  // the version
    file.WriteCountedText("");    // a remark and a time stamp, which nobody reads
    file.Write(std::int64_t{0});
    file.Write(count);
    file.WriteBytes(tables.Bytes());
    return {file.Bytes().begin(), file.Bytes().end()};
}

}  // namespace rail
