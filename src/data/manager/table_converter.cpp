#include "data/manager/table_converter.h"

#include <cstdlib>
#include <unordered_set>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/time/date_time.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "data/files/table_sections.h"
#include "data/framework/factory_base.h"
#include "data/framework/kind_layout.h"

namespace rail {

namespace {

using Column = KindLayout::Column;

constexpr const char* itemName = "_item";

Value NumberOrText(PropertyType type, std::string_view text) {
    switch (KindOfProperty(static_cast<std::uint8_t>(type))) {
        case SectionValue::Int32: return Parse<std::int32_t>(text);
        case SectionValue::Int64: return Parse<std::int64_t>(text);
        case SectionValue::Double: return Parse<double>(text);
        case SectionValue::Bool: return Parse<bool>(text);
        default: return text;
    }
}

BinarySection& AddProperty(BinarySection& record, std::string_view key, PropertyType type) {
    BinarySection& property = record.CreateSection("propertyLines");
    property.SetValue("key", key);
    property.SetValue("type", static_cast<std::uint8_t>(type));
    return property;
}

void FinishRecord(BinarySection& record) {
    const std::size_t count = record.GetList("propertyLines").size();
    record.SetValue("numProperties", static_cast<std::int32_t>(count));
}

class RowWriter {
public:
    explicit RowWriter(const KindLayout& layout) : _layout(layout) {}

    // Writes the element's children that match columns `first` to `end`, in document order. Of those with one name,
    // only the first counts.
    void Write(XmlElement element, std::int32_t first, std::int32_t end, BinarySection& record) {
        std::unordered_set<std::string_view> names;
        for (XmlElement child = element.FirstChild(); child; child = child.Next()) {
            const std::string_view name = child.Name();
            if (!names.insert(name).second) continue;
            const bool isRow = first == 0;  // a list item may have a column of such a name
            if (isRow && (name == "id" || name == "idCN" || name == "mod")) continue;
            const std::int32_t number = _layout.Find(name, first, end);
            const PropertyType type = number < 0 ? PropertyType::String : At(number).property->type;
            if (type > PropertyType::Long) continue;
            try {
                WriteColumn(child, type, number, record);
            } catch (const Exception& error) {
                throw FormatException(Format("{0}: {1}", name, error.Message()));
            }
        }
    }

private:
    const Column& At(std::int32_t number) const { return _layout.Columns()[static_cast<std::size_t>(number)]; }

    void WriteColumn(XmlElement element, PropertyType type, std::int32_t number, BinarySection& record) {
        if (type == PropertyType::Array || type == PropertyType::Tree) {
            BinarySection& list = AddProperty(record, element.Name(), type).CreateSection("value");
            list.SetValue("itemType", static_cast<std::uint8_t>(PropertyType::Array_Item_VO));
            std::int32_t count = 0;
            for (XmlElement item = element.FirstChild(); item; item = item.Next()) {
                if (item.Name() != itemName) continue;
                ++count;
                BinarySection& written = list.CreateSection("items");
                Write(item, number + 1, At(number).end, written);
                const bool isEmptyNode =
                    type == PropertyType::Tree && item.HasContent() && written.GetList("propertyLines").empty();
                // Without any property it would close its parent instead. Readers skip unknown ones.
                if (isEmptyNode) AddProperty(written, itemName, PropertyType::String).SetValue("value", "");
                FinishRecord(written);
            }
            list.SetValue("numItems", count);
            return;
        }
        const std::string text = element.InnerText();
        const bool isText = KindOfProperty(static_cast<std::uint8_t>(type)) == SectionValue::StringPoolOffset;
        if (text.empty() && !isText) return;
        AddProperty(record, element.Name(), type).SetValue("value", NumberOrText(type, text));
    }

    const KindLayout& _layout;
};

BinarySection& SectionIn(const Value& value) {
    auto* section = dynamic_cast<BinarySection*>(value.GetObject());
    if (section == nullptr)
        throw FormatException("the binary table is damaged: a list holds something that is no section");
    return *section;
}

void WriteElements(BinarySection& record, std::size_t firstProperty, XmlElement element) {
    const std::span<const Value> properties = record.GetList("propertyLines");
    for (std::size_t i = firstProperty; i < properties.size(); ++i) {
        auto& property = SectionIn(properties[i]);
        const String key = property.GetValue("key").Text();
        BinarySection* list = property.GetChild("value");
        if (list == nullptr) {
            const Value value = property.GetValue("value");
            element.Append(key, value.Holds<double>() ? ExactText(value.Real()) : TextOf(value));
            continue;
        }
        XmlElement items = element.Append(key);
        for (const Value& item : list->GetList("items")) {
            WriteElements(SectionIn(item), 0, items.Append(itemName));
        }
    }
}

// The build sets the variable, so that the same table always gives the same file.
std::int64_t TimeOfMaking() {
    const char* const given = std::getenv("SOURCE_DATE_EPOCH");
    if (given == nullptr) return DateTime::UtcNow().SinceEpoch().InSeconds();
    if (const auto seconds = TryParse<std::int64_t>(given)) return *seconds;
    throw FormatException(Format("SOURCE_DATE_EPOCH is \"{0}\", expected the seconds since 1970", given));
}

}  // namespace

std::vector<std::byte> TableConverter::ToBinary(const FactoryBase& factory, const XmlDocument& table) {
    const auto file = MakeShared<BinarySectionContext>(singleBinTable);
    BinarySection& meta = file->root().CreateSection("metaSection");
    meta.SetValue("author", "");
    meta.SetValue("date", TimeOfMaking());
    meta.SetValue("etc", "");
    BinarySection& menu = file->root().CreateSection("menuSection");
    BinarySection& data = file->root().CreateSection("dataSection");

    const XmlElement items = table.Root().Child("items");
    std::int32_t count = 0;
    for (XmlElement row = (items ? items : table.Root()).FirstChild(); row; row = row.Next(), ++count) {
        const bool hasAttributes = !row.Attribute("id").empty();
        const std::string id = hasAttributes ? std::string(row.Attribute("id")) : row.Child("id").InnerText();
        const std::string idCN = hasAttributes ? std::string(row.Attribute("idCN")) : row.Child("idCN").InnerText();
        const std::string kind = row.Child("mod").InnerText();
        const ModVO* mod = factory.GetMod(kind);
        if (mod == nullptr)
            throw MissingKeyException(Format("{0} row {1}: there is no kind \"{2}\"", factory.alias, id, kind));

        BinarySection& entry = menu.CreateSection("caIndexes");
        BinarySection& record = data.CreateSection("caData");
        try {
            entry.SetValue("id", Parse<std::int32_t>(id));
            entry.SetValue("idCN", idCN);
            entry.SetValue("index", count);
            AddProperty(record, "id", PropertyType::Int).SetValue("value", Parse<std::int32_t>(id));
            AddProperty(record, "idCN", PropertyType::String).SetValue("value", idCN);
            AddProperty(record, "mod", PropertyType::String).SetValue("value", kind);
            const KindLayout& layout = mod->Layout();
            RowWriter(layout).Write(row, 0, static_cast<std::int32_t>(layout.Columns().size()), record);
            FinishRecord(record);
        } catch (const Exception& error) {
            throw FormatException(Format("{0} row {1}, {2}", factory.alias, id, error.Message()));
        }
    }
    menu.SetValue("numCAs", count);
    data.SetValue("numCAs", count);
    if (count == 0) {
        menu.SetValue("caIndexes", MakeShared<ValueList>());
        data.SetValue("caData", MakeShared<ValueList>());
    }
    return file->WriteData();
}

XmlDocument TableConverter::ToXml(const FactoryData& binaryTable) {
    XmlDocument table;
    XmlElement items = table.AppendRoot("root").Append("items");
    BinarySection* data = binaryTable.binary->root().GetChild("dataSection");
    if (data == nullptr) throw FormatException("the binary table is damaged: it has no data section");
    for (const Value& value : data->GetList("caData")) {
        auto& record = SectionIn(value);
        const std::span<const Value> properties = record.GetList("propertyLines");
        if (properties.size() < 3) throw FormatException("the binary table is damaged: a record lacks id, idCN or mod");
        const auto first = [&](std::size_t i) { return TextOf(SectionIn(properties[i]).GetValue("value")); };
        XmlElement row = items.Append("item");
        row.SetAttribute("id", first(0));
        row.SetAttribute("idCN", first(1));
        row.Append("mod", first(2));
        WriteElements(record, 3, row);
    }
    return table;
}

}  // namespace rail
