/*
 * Turns short text rows into XML elements and puts them into the data of the factories on the bus.
 * AddRow finds the table and a free id, then SetColumns parses the text with RowParser, stores the
 * document and refreshes a record that already exists. _rows keeps the whole text of a row, so a
 * later change parses everything again instead of editing XML. Reset has to come before Config, as
 * it makes the entries for the two configuration ids.
 */
#include "tests/battle/battle_tables.h"

#include <algorithm>
#include <cmath>

#include "base/error/exception.h"
#include "base/text/number_text.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"

namespace rail::battle {

namespace {

using TableColumns = std::vector<ModPropertyVO*>;

// Turns the text of a row into the elements of a table file.
class RowParser {
public:
    // The parser only views the text and cuts it from the front as it reads, so the string must
    // outlive it.
    explicit RowParser(std::string_view text) : _text(text) {}

    std::string Cells(const TableColumns& columns) {
        // Keyed by column name, so a repeated column overwrites the earlier value, a list as a
        // whole.
        std::map<std::string, std::string> cells;
        // The ; or ] that ends an item stays in the text, for Items to consume.
        while (!SkipBlanks().empty() && _text[0] != ';' && _text[0] != ']') {
            // The first of these characters decides: in "buffId=7" it is =, so a name precedes it.
            // In "7 x_SN=5" it is the blank, so 7 is a value without a name.
            const std::size_t end = _text.find_first_of("= ;]['");
            const bool hasName = end != std::string_view::npos && _text[end] == '=';
            const ModPropertyVO& column = hasName ? Named(columns, _text.substr(0, end)) : Unnamed(columns);
            if (hasName) _text.remove_prefix(end + 1);
            cells[column.name.Str()] = column.IsList() ? Items(column) : Cell(column);
        }
        std::string xml;
        for (const auto& [name, content] : cells) xml += Format("<{0}>{1}</{0}>", name, content);
        return xml;
    }

private:
    std::string_view SkipBlanks() {
        // With nothing but blanks left the search gives npos, which min turns into the size, so
        // the text becomes empty instead of substr throwing.
        return _text = _text.substr(std::min(_text.find_first_not_of(" \n"), _text.size()));
    }
    bool Take(std::string_view start) {
        if (!SkipBlanks().starts_with(start)) return false;
        _text.remove_prefix(start.size());
        return true;
    }

    std::string Items(const ModPropertyVO& list) {
        if (!Take("[")) throw FormatException(Format("{0} is a list, so [ must follow", list.name));
        std::string xml;
        while (!Take("]")) {
            // Without this check an unclosed list would loop forever, since Cells returns at once
            // on empty text.
            if (_text.empty()) throw FormatException(Format("The list {0} has no ]", list.name));
            const bool isEnd = list.type == PropertyType::Tree && Take("end");
            xml += "<_item>" + (isEnd ? "" : Cells(list.childVODic)) + "</_item>";
            // The separator is optional, so the last item may end with or without one.
            Take(";");
        }
        return xml;
    }

    std::string Cell(const ModPropertyVO& column) {
        const bool isQuoted = _text.starts_with('\'');
        _text.remove_prefix(isQuoted);
        const std::string_view value = _text.substr(0, _text.find_first_of(isQuoted ? "'" : " \n;]"));
        // The closing quote goes too. Where it is missing, the value runs to the end of the text
        // and min keeps the cut within it.
        _text.remove_prefix(std::min(value.size() + isQuoted, _text.size()));
        // Rounding matters, as a product may land just below the whole number and a plain cast
        // would lose one.
        if (column.type == PropertyType::SafeNumber) return ToText(std::llround(Parse<double>(value) * 10000));
        return Format("<![CDATA[{0}]]>", value);
    }

    static const ModPropertyVO& Named(const TableColumns& columns, std::string_view name) {
        const auto found =
            std::ranges::find_if(columns, [&](const ModPropertyVO* column) { return column->name == name; });
        if (found == columns.end()) throw MissingKeyException(Format("There is no column {0}", name));
        return **found;
    }
    static const ModPropertyVO& Unnamed(const TableColumns& columns) {
        const auto found = std::ranges::find(columns, PropertyType::Factory, &ModPropertyVO::type);
        return found == columns.end() ? *columns.at(0) : **found;
    }

    std::string_view _text;
};

}  // namespace

void BattleTables::Reset() {
    CBus& bus = CBus::Instance();
    for (const std::string& name : bus.factoryNameList()) {
        if (name != "ConfigFactory" && name != "SnapshotFactory")
            bus.GetFactory(name)->SetData(MakeShared<FactoryData>());
    }
    // Starting the texts afresh drops whatever an earlier Config call had added.
    _rows = {{battleConfigId, FindKind("BattleConfig")}, {damageConfigId, FindKind("DamageFormulaConstantConfig")}};
    SetColumns(battleConfigId, "");
    SetColumns(damageConfigId, "");
}

std::string BattleTables::List(const std::vector<std::int32_t>& ids) {
    std::string items;
    for (const std::int32_t id : ids) items += ToText(id) + ';';
    return '[' + items + ']';
}

BattleTables::Written BattleTables::FindKind(std::string_view kind) {
    CBus& bus = CBus::Instance();
    for (const std::string& name : bus.factoryNameList()) {
        FactoryBase* factory = bus.GetFactory(name);
        for (const String& kindName : factory->ModNames()) {
            const ModVO* mod = factory->GetMod(kindName);
            // The first match in the order of the bus wins.
            if (mod->name == kind || mod->productName == kind || mod->caType->name == kind) return {factory, mod, ""};
        }
    }
    throw MissingKeyException(Format("No table on the bus has the kind {0}", kind));
}

std::int32_t BattleTables::AddRow(std::string_view kind, const std::string& columns) {
    const Written row = FindKind(kind);
    // Counts up from the table's start id to the first free one. The ids key _rows across all
    // tables, so the ranges of two tables must not overlap.
    std::int32_t id = CBus::Instance().Get<DataManager>().GetStartID(row.factory->alias) + 1;
    while (row.factory->GetFactoryData()->dataDic.Contains(id)) ++id;
    _rows.emplace(id, row);
    SetColumns(id, columns);
    return id;
}

void BattleTables::SetColumns(std::int32_t id, const std::string& columns) {
    Written& row = _rows.at(id);
    // After Row with "a=1 b=2" and Set with "a=3" the text reads "a=1 b=2 a=3", which parses to
    // a=3 and b=2.
    row.columns += ' ' + columns;
    TableColumns primary = row.kind->propertyList;
    std::erase_if(primary, [](const ModPropertyVO* column) { return !column->isPrimary; });
    std::string cells;
    try {
        cells = RowParser(row.columns).Cells(primary);
    } catch (Exception& error) {
        // Names the kind and the columns of this call, then rethrows the same exception, so a
        // failed test shows which row was wrong.
        error.AddPlace(Format("{0} \"{1}\"", row.kind->productName, columns));
        throw;
    }
    // A deque leaves its elements in place when it grows, so the roots given to the factories
    // earlier stay valid.
    const XmlDocument& document =
        _documents.emplace_back(Format(R"(<item id="{0}" idCN="{1}"><mod>{2}</mod>{3}</item>)", id,
                                       row.kind->productName, row.kind->name, cells),
                                "test row");
    row.factory->GetFactoryData()->dataDic.Set(id, {.element = document.Root()});
    // A record that the factory already holds has read the old element, so it must be initialised
    // again to take over the change.
    if (std::ranges::count(row.factory->GetAllCA(), id, &CABase::id) > 0) row.factory->GetCA(id, true)->Init();
}

}  // namespace rail::battle
