/*
 * Compares the rows of XML tables with the columns of their kinds and gathers what is lost,
 * malformed or out of place as messages that name the spot. Run first lets Collect note the ids
 * across the tables, so that references can point forward. Then a RowCheck per row matches
 * elements to columns, descends into lists and passes single values to ExpectedIn. The Expected
 * functions describe the form a value should have, and an empty text means there is nothing to
 * report. KindOf reads the noted ids, so it needs Run first.
 */
#include "data/manager/table_check.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "base/text/similar_name.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"

namespace rail {

namespace {

using Column = KindLayout::Column;

constexpr std::string_view listItem = "_item";

// The editor's range of a number, which follows its default as in "4:2~8". Empty without one.
std::string_view RangeOf(const ModPropertyVO& property, String& buffer) {
    if (property.arg0.IsNull() || property.arg0.GetCollection() != nullptr) return {};
    // The result points into `buffer`, which must outlive it unchanged. "4:2~8" gives "2~8"; "4"
    // has no colon and gives nothing.
    buffer = TextOf(property.arg0);
    const std::size_t colon = buffer.View().find(':');
    return colon == std::string_view::npos ? std::string_view() : buffer.View().substr(colon + 1);
}

bool IsInRange(double value, std::string_view range) {
    const std::size_t middle = range.find('~');
    if (middle == std::string_view::npos) return true;
    // Both ends are included, and an end that isn't a number is open: "2~" accepts 2 and above.
    const auto low = TryParse<double>(range.substr(0, middle)), high = TryParse<double>(range.substr(middle + 1));
    return (!low || value >= *low) && (!high || value <= *high);
}

// The game skips commas, and so reads "0,5" as 5. Only "1,500" and the like have them on purpose.
bool HasDecimalComma(std::string_view text) {
    const std::size_t comma = text.find(',');
    if (comma == text.npos) return false;
    // In "1,500" the comma is at 1 and the digits end at 5, so three digits follow, and 1 stands
    // before: no decimal comma. "0,5" fails on the digits, "0,500" on the leading 0. Only the
    // first comma is looked at.
    const std::size_t end = std::min(text.find_first_not_of("0123456789", comma + 1), text.size());
    return end != comma + 4 || TryParse<double>(text.substr(0, comma)).value_or(0) == 0;
}

// Describes the form that a value of this type must have, or returns an empty string if `text` has it.
std::string_view ExpectedNumber(PropertyType type, std::string_view text) {
    // TryParse is asked whether there is a value, not which, so 0 and False pass. 3000000000 is
    // too large for Int but fits Long.
    switch (type) {
        case PropertyType::Int:
        case PropertyType::Factory: return TryParse<std::int32_t>(text) ? "" : "a whole number";
        case PropertyType::Long:
        case PropertyType::SafeNumber: return TryParse<std::int64_t>(text) ? "" : "a whole number";
        case PropertyType::Double: return TryParse<double>(text) && !HasDecimalComma(text) ? "" : "a number like 0.5";
        case PropertyType::Bool: return TryParse<bool>(text) ? "" : "True or False";
        default: return "";
    }
}

std::string ExpectedInRange(const ModPropertyVO& property, std::string_view text) {
    String buffer;
    const std::string_view range = RangeOf(property, buffer);
    return IsInRange(Parse<double>(text), range) ? "" : Format("a value in {0}", range);
}

std::string ExpectedOption(const Column& column, std::string_view text) {
    // A column without options, or with enumOption set, accepts any text.
    if (column.options.empty() || column.property->enumOption ||
        std::ranges::count(column.options, text, &String::View) > 0)
        return "";
    const std::vector<std::string_view> options(column.options.begin(), column.options.end());
    constexpr std::size_t fewOptions = 12;
    std::string expected = "one of its options";
    if (options.size() <= fewOptions) {
        expected = "one of";
        for (const std::string_view option : options) expected.append(" ").append(option);
    }
    return expected + DidYouMean(text, options);
}

// The table that ids of this range belong to. Empty if none does.
String OwnerOf(std::int32_t id) {
    try {
        return CBus::Instance().Get<DataManager>().GetFactoryNameById(id);
    } catch (const MissingKeyException&) {
        return "";
    }
}

}  // namespace

class TableCheck::RowCheck {
public:
    RowCheck(TableCheck& check, const Table& table, const ModVO& kind)
        : _check(check), _table(table), _layout(kind.Layout()) {}

    // Compares the element's children with the columns `first` to `end`.
    void Run(XmlElement element, std::int32_t first, std::int32_t end) {
        for (XmlElement child = element.FirstChild(); child; child = child.Next()) {
            const std::string_view name = child.Name();
            // Collect deals with these three, at the top of a row. Inside a list `first` is at
            // least 1, so there they are looked up like other names.
            if (first == 0 && (name == "id" || name == "idCN" || name == "mod")) continue;
            const std::int32_t number = _layout.Find(name, first, end);
            if (number >= 0) {
                CheckValue(child, number);
            } else {
                _check._report.warnings.push_back(Format("{0}: no column has this name{1}", _table.Place(child),
                                                         DidYouMean(name, NamesOf(first, end))));
            }
        }
    }

private:
    const Column& At(std::int32_t number) const { return _layout.Columns()[static_cast<std::size_t>(number)]; }

    std::vector<std::string_view> NamesOf(std::int32_t first, std::int32_t end) const {
        std::vector<std::string_view> names;
        // A list's item columns directly follow it in the same array. They belong to a deeper
        // level, so the step is NextAfter and not plus 1.
        for (std::int32_t number = first; number < end; number = _layout.NextAfter(number)) {
            if (!At(number).property->name.IsNullOrEmpty()) names.push_back(At(number).property->name.View());
        }
        return names;
    }

    void CheckValue(XmlElement element, std::int32_t number) {
        const Column& column = At(number);
        if (column.property->type == PropertyType::Tree) CheckTree(element);
        if (column.property->IsList()) {
            for (XmlElement item = element.FirstChild(); item; item = item.Next()) {
                if (item.Name() == listItem) {
                    // A list at column 4 whose `end` is 7 has its items checked against columns 5
                    // and 6. Lists inside the items recurse the same way.
                    Run(item, number + 1, column.end);
                } else {
                    Fault(item, Format("a list has only items <{0}>, so this is lost", listItem));
                }
            }
            return;
        }
        const std::string text = element.InnerText(), expected = _check.ExpectedIn(column, text);
        if (!expected.empty()) Fault(element, Format("\"{0}\" stands there, expected {1}", text, expected));
    }

    // Each empty item closes a node.
    void CheckTree(XmlElement tree) {
        // `open` counts the nodes not yet closed. For A, B, empty, empty, C it goes 1, 2, 1, 0,
        // and C then stands outside the tree. Surplus empty items at the end keep it at 0 and
        // aren't reported.
        int open = 0;
        bool hasRoot = false;
        for (XmlElement item = tree.FirstChild(); item; item = item.Next()) {
            if (!item.HasContent()) {
                open = std::max(open - 1, 0);
            } else if (hasRoot && open == 0) {
                return Fault(item, "the tree has ended before this, so it is lost; is there an <_item/> too many?");
            } else {
                hasRoot = true;
                ++open;
            }
        }
    }

    void Fault(XmlElement element, std::string_view text) {
        _check._report.faults.push_back(Format("{0}: {1}", _table.Place(element), text));
    }

    TableCheck& _check;
    const Table& _table;
    const KindLayout& _layout;
};

void TableCheck::Report::Add(Report other) {
    std::ranges::move(other.faults, std::back_inserter(faults));
    std::ranges::move(other.warnings, std::back_inserter(warnings));
}

// The tables are only viewed, and _rows keeps pointers to them, so they must outlive this object
// and stay in place.
TableCheck::TableCheck(std::span<const Table> tables, AssetPaths assets)
    : _tables(tables), _assets(std::move(assets)) {}

XmlElement TableCheck::Table::FirstRow() const {
    // The same fallback as in FactoryData::FromXml, so the rows checked here are the ones that are
    // loaded.
    const XmlElement items = content.Root().Child("items");
    return (items ? items : content.Root()).FirstChild();
}

std::string TableCheck::ExpectedIn(const Column& column, std::string_view text) const {
    const ModPropertyVO& property = *column.property;
    if (text.empty()) return "";  // the default applies
    // Comes before the switch, because the calls to Parse there need a text that is known to be a
    // number.
    if (const std::string_view number = ExpectedNumber(property.type, text); !number.empty())
        return std::string(number);
    switch (property.type) {
        case PropertyType::Int:
        case PropertyType::Double: return ExpectedInRange(property, text);
        case PropertyType::Enum: return ExpectedOption(column, text);
        case PropertyType::Factory: return ExpectedReference(property, Parse<std::int32_t>(text));
        case PropertyType::Path:
        case PropertyType::Png: return ExpectedAsset(text);
        default: return "";
    }
}

std::string TableCheck::ExpectedAsset(std::string_view path) const {
    const bool isAsset = path.find('/') != path.npos;  // else it names a scene, or an object in one
    // An empty list of assets turns this test off. The keys are looked up in lower case, so ASCII
    // case doesn't matter, while the suggestions below use the values.
    if (!isAsset || _assets.empty() || _assets.contains(ToLowerAscii(path))) return "";
    std::vector<std::string_view> known;
    for (const auto& [lowerCase, asset] : _assets) known.push_back(asset);
    return "an asset's path; there is no such asset" + DidYouMean(path, known);
}

std::string TableCheck::ExpectedReference(const ModPropertyVO& property, std::int32_t id) const {
    if (id <= 0) return "";
    const std::string targets = property.arg0.IsNull() ? "" : TextOf(property.arg0).Str();
    const auto found = _rows.find(id);
    if (found == _rows.end()) {
        const String owner = OwnerOf(id);
        const auto isOwner = [&](const Table& table) { return table.IsReadable() && table.factory->alias == owner; };
        // The id belongs to a table that isn't among the readable ones here, so whether the row
        // exists can't be told, and nothing is reported.
        if (!owner.IsNullOrEmpty() && std::ranges::none_of(_tables, isOwner)) return "";
        return Format("the id of a row{0}; there is no such row", targets.empty() ? "" : " of " + targets);
    }
    const String& table = found->second.table->factory->alias;
    // `targets` may name several tables, as in "A#B". If it names none, a row of any table will
    // do.
    if (targets.empty() || std::ranges::count(Split(targets, "#"), table.View()) > 0) return "";
    return Format("the id of a row of {0}; this is one of {1}", targets, table);
}

TableCheck::Report TableCheck::Run() {
    for (const Table& table : _tables) Collect(table);
    for (const Table& table : _tables) {
        for (XmlElement row = table.FirstRow(); row; row = row.Next()) {
            const ModVO* kind = table.factory->GetMod(row.Child("mod").InnerText());
            // Without a kind there are no columns to compare. Collect has already reported this
            // row, for its kind or for its id.
            if (kind == nullptr) continue;
            RowCheck(*this, table, *kind).Run(row, 0, static_cast<std::int32_t>(kind->Layout().Columns().size()));
        }
    }
    // Leaves the report empty but _rows filled, so another run needs a new object; with this one
    // the ids would count as taken.
    return std::exchange(_report, {});
}

std::string_view TableCheck::KindOf(std::string_view id) const {
    // Text that isn't a number is looked up as id 0. The result points into _rows, and for a
    // repeated id it is the kind of the first row.
    const auto row = _rows.find(TryParse<std::int32_t>(id).value_or(0));
    return row == _rows.end() ? std::string_view() : row->second.kind;
}

// Notes the table's ids, and checks them and the kinds.
void TableCheck::Collect(const Table& table) {
    const XmlElement root = table.content.Root(), items = root.Child("items");
    for (XmlElement other = root.FirstChild(); items && other; other = other.Next()) {
        // Without an items element the children of the root are the rows, and the loop doesn't
        // run. With one, a sibling that has a mod or is itself a second items element is reported;
        // others are left alone.
        if (other != items && (other.Child("mod") || other.Name() == items.Name()))
            _report.faults.push_back(Format("{0}: this stands outside of <items>, so it is lost", table.Place(other)));
    }
    const std::span<const String> kinds = table.factory->ModNames();
    std::map<std::string, int> lineOfName;
    for (XmlElement row = table.FirstRow(); row; row = row.Next()) {
        const std::string given =
            row.Attribute("id").empty() ? row.Child("id").InnerText() : std::string(row.Attribute("id"));
        const std::string place = table.Place(row), kind = row.Child("mod").InnerText();
        const auto id = TryParse<std::int32_t>(given);
        if (!id) {
            _report.faults.push_back(Format("{0}: the id is \"{1}\", expected a whole number", place, given));
            // Without a number the row can't enter _rows, so its further checks here are skipped.
            continue;
        }
        if (table.factory->GetMod(kind) == nullptr) {
            const std::vector<std::string_view> names(kinds.begin(), kinds.end());
            _report.faults.push_back(Format("{0} {1}: its mod is \"{2}\", expected a kind of {3}{4}", place, given,
                                            kind, table.factory->alias, DidYouMean(kind, names)));
        }
        const String owner = OwnerOf(*id), &alias = table.factory->alias;
        const std::int32_t firstId = CBus::Instance().Get<DataManager>().GetStartID(alias);
        // With a negative firstId there is no start to expect, so an id that no table owns is
        // accepted. One that another table owns is a fault in either case.
        if (owner != alias && (firstId >= 0 || !owner.IsNullOrEmpty())) {
            _report.faults.push_back(Format("{0}: the id {1} belongs to {2}{3}", place, given,
                                            owner.IsNullOrEmpty() ? "no table" : owner,
                                            firstId < 0 ? "" : Format(", expected one from {0}", firstId)));
        }
        const int line = table.Line(row.Offset());
        // The first row with an id keeps it, and the message on a later one names where the first
        // stands. The map spans the tables, so this also finds repeats across files.
        const auto [known, isNew] = _rows.try_emplace(*id, Row{&table, kind, line});
        if (!isNew) {
            _report.faults.push_back(Format("{0}: the id {1} is taken by {2}:{3}", place, given,
                                            known->second.table->file, known->second.line));
        }
        const std::string name =
            row.Attribute("idCN").empty() ? row.Child("idCN").InnerText() : std::string(row.Attribute("idCN"));
        const auto [namesake, isNewName] = lineOfName.try_emplace(name, line);
        // Names need to be unique only within their table, as lineOfName is local. Rows without a
        // name share the empty key and aren't reported.
        if (!isNewName && !name.empty()) {
            _report.faults.push_back(
                Format("{0} {1}: the idCN \"{2}\" is taken by line {3}", place, given, name, namesake->second));
        }
    }
}

}  // namespace rail
