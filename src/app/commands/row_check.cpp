/*
 * Looks for mistakes in table rows that need knowledge of what the columns mean together.
 * CheckRows collects the names of the behaviour trees first, then picks the check that belongs to
 * a table's alias and runs it on the table's rows. The checks share one Context, to which they add
 * faults for clear mistakes and warnings for what may be intended. Tables without an entry in the
 * list of checks are passed over.
 */
#include "app/commands/row_check.h"

#include <algorithm>
#include <set>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/json_reader.h"
#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "base/text/similar_name.h"
#include "data/framework/factory_base.h"
#include "engine/assets/object_reader.h"
#include "engine/platform/files.h"
#include "home/behaviour/behavior_tree_mgr_cfg.h"

namespace rail {

namespace {

using Table = TableCheck::Table;

struct Context {
    const TableCheck& check;
    std::vector<std::string> behaviours;  // each as "file:tree"
    TableCheck::Report report;            // with a warning for what may be on purpose
};

// Compares the trigger frames in three lists with the state's length. With a totalFrame of 30, an
// event at 30 passes and one at 31 is a fault. States whose totalFrame is empty or no number are
// skipped, and so are those with a customFrameTag. A trigger frame that can't be parsed counts as
// 0.
void CheckState(const Table& table, XmlElement state, Context& context) {
    const auto length = TryParse<std::int32_t>(state.Child("totalFrame").InnerText());
    if (!length || state.Child("customFrameTag").HasContent()) return;
    for (const char* list : {"frameEventList", "effectList", "soundList"}) {
        for (XmlElement item = state.Child(list).FirstChild(); item; item = item.Next()) {
            const XmlElement frame = item.Child("triggerFrame");
            if (TryParse<std::int32_t>(frame.InnerText()).value_or(0) <= *length) continue;
            context.report.faults.push_back(Format("{0}: \"{1}\" stands there, but the state ends at frame {2}",
                                                   table.Place(frame), frame.InnerText(), *length));
        }
    }
}

void CheckSkill(const Table& table, XmlElement skill, Context& context) {
    const XmlElement levels = skill.Child("skillParamList");
    // The first pass gathers the names that occur in any level, the second looks for them in each
    // level. If level 1 has a and b but level 2 has just a, level 2 is reported for b. This way no
    // level serves as the model, and the order of the levels doesn't matter.
    std::set<std::string_view> rates;
    for (XmlElement level = levels.FirstChild(); level; level = level.Next()) {
        for (XmlElement rate = level.FirstChild(); rate; rate = rate.Next()) rates.insert(rate.Name());
    }
    for (XmlElement level = levels.FirstChild(); level; level = level.Next()) {
        for (const std::string_view rate : rates) {
            if (level.Child(rate)) continue;
            context.report.faults.push_back(
                Format("{0}: this level has no {1}, which others have", table.Place(level), rate));
        }
    }
}

void CheckAction(const Table& table, XmlElement action, Context& context) {
    if (action.Child("stateIdList").HasContent()) return;
    context.report.warnings.push_back(
        Format("{0}: without a stateIdList the action does nothing", table.Place(action)));
}

void CheckUnit(const Table& table, XmlElement unit, Context& context) {
    // Units of this one kind may lack a view without a warning.
    if (!unit.Child("viewId").HasContent() && unit.Child("mod").InnerText() != "系统单位")
        context.report.warnings.push_back(Format("{0}: without a viewId nobody sees the unit", table.Place(unit)));
    for (XmlElement item = unit.Child("passiveSkillList").FirstChild(); item; item = item.Next()) {
        const XmlElement skill = item.Child("skillId");
        if (context.check.KindOf(skill.InnerText()) != "主动技能") continue;
        context.report.faults.push_back(Format("{0}: \"{1}\" stands there, an active skill, expected a passive one",
                                               table.Place(skill), skill.InnerText()));
    }
}

// Trees may also come with an update, so only a name that looks misspelt is a mistake.
void CheckCharacter(const Table& table, XmlElement character, Context& context) {
    const std::vector<std::string_view> known(context.behaviours.begin(), context.behaviours.end());
    for (const char* column : {"aiTree", "trainmanTree", "catchTree"}) {
        const XmlElement cell = character.Child(column);
        const std::string behaviour = cell.InnerText();
        const auto address = home::ai::BehaviorAddress::Parse(behaviour);
        // An address that parses is put together again in the form that BehavioursIn uses, so the
        // two can be compared. Other text is compared as it stands.
        const std::string name = address ? Format("{0}:{1}", address->file, address->tree) : behaviour;
        // Files are found in any case.
        const auto isMeant = [&](std::string_view other) { return EqualsIgnoringCase(other, name); };
        // An empty suggestion means that no known name is close, so the tree is taken to come from
        // elsewhere. A close name may also be the same one in another case, which the second test
        // lets pass.
        const std::string meant = DidYouMean(name, known);
        if (meant.empty() || std::ranges::any_of(known, isMeant)) continue;
        context.report.faults.push_back(Format("{0}: \"{1}\" stands there, expected a behaviour tree, \"file:name\"{2}",
                                               table.Place(cell), behaviour, meant));
    }
}

// Pairs a table's alias with the check for its rows. A new check takes effect once it has an entry
// here.
constexpr struct {
    std::string_view table;
    void (*check)(const Table& table, XmlElement row, Context& context);
} checks[] = {{.table = "UnitStateFactory", .check = CheckState},
              {.table = "SkillFactory", .check = CheckSkill},
              {.table = "UnitActionFactory", .check = CheckAction},
              {.table = "UnitFactory", .check = CheckUnit},
              {.table = "HomeCharacterFactory", .check = CheckCharacter}};

// Names a tree by its file's path below the folder, without the extension: the tree "patrol" in
// npc/guard.txt becomes "npc/guard:patrol". If the folder doesn't exist the list is empty, which
// leaves CheckCharacter without names to suggest and so without faults.
std::vector<std::string> BehavioursIn(const std::filesystem::path& folder) {
    std::vector<std::string> behaviours;
    if (!std::filesystem::is_directory(folder)) return behaviours;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (file.path().extension() != ".txt") continue;
        const std::string name = file.path().lexically_relative(folder).replace_extension().string();
        try {
            for (const Value& tree : engine::ItemsOf(ReadJson(engine::Files::Read(file.path())), "trees"))
                behaviours.push_back(Format("{0}:{1}", name, engine::TextIn(tree, "name")));
        } catch (const FormatException&) {
            continue;  // packing names the mistake
        }
    }
    return behaviours;
}

}  // namespace

TableCheck::Report CheckRows(std::span<const Table> tables, const TableCheck& check,
                             const std::filesystem::path& assetFolder) {
    Context context{
        .check = check, .behaviours = BehavioursIn(assetFolder / home::ai::BehaviorTreeMgrCfg::folder), .report = {}};
    for (const Table& table : tables) {
        for (const auto& [name, checkRow] : checks) {
            if (table.factory->alias != name) continue;
            for (XmlElement row = table.FirstRow(); row; row = row.Next()) checkRow(table, row, context);
        }
    }
    // The report is a member of a local variable, which a plain return would copy, hence the
    // explicit move.
    return std::move(context.report);
}

}  // namespace rail
