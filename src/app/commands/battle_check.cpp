/*
 * Looks for slips in the battle's tables by reading their XML rows. CheckBattle compares each
 * table's alias with a short list of checks and runs the matching one on every row, which appends
 * to the report's faults. Tables without a check are passed over.
 */
#include "app/commands/battle_check.h"

#include <set>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "data/framework/factory_base.h"

namespace rail {

namespace {

using Table = TableCheck::Table;

void CheckState(const Table& table, XmlElement state, std::vector<std::string>& faults) {
    const auto length = TryParse<std::int32_t>(state.Child("totalFrame").InnerText());
    // Without a numeric length there is nothing to compare with, and states with a customFrameTag
    // are exempt.
    if (!length || state.Child("customFrameTag").HasContent()) return;
    for (const char* list : {"frameEventList", "effectList", "soundList"}) {
        for (XmlElement item = state.Child(list).FirstChild(); item; item = item.Next()) {
            const XmlElement frame = item.Child("triggerFrame");
            // With a length of 30, frame 30 passes and 31 is reported. Text that isn't a number
            // counts as 0 and passes.
            if (TryParse<std::int32_t>(frame.InnerText()).value_or(0) <= *length) continue;
            faults.push_back(Format("{0}: \"{1}\" stands there, but the state ends at frame {2}", table.Place(frame),
                                    frame.InnerText(), *length));
        }
    }
}

void CheckSkill(const Table& table, XmlElement skill, std::vector<std::string>& faults) {
    const XmlElement levels = skill.Child("skillParamList");
    // The union of all levels' element names comes first, since the second pass measures each
    // level against it: with levels {a, b} and {a}, the second lacks b.
    std::set<std::string_view> rates;
    for (XmlElement level = levels.FirstChild(); level; level = level.Next()) {
        for (XmlElement rate = level.FirstChild(); rate; rate = rate.Next()) rates.insert(rate.Name());
    }
    for (XmlElement level = levels.FirstChild(); level; level = level.Next()) {
        for (const std::string_view rate : rates) {
            if (level.Child(rate)) continue;
            faults.push_back(Format("{0}: this level has no {1}, which others have", table.Place(level), rate));
        }
    }
}

constexpr struct {
    std::string_view table;
    void (*check)(const Table& table, XmlElement row, std::vector<std::string>& faults);
} checks[] = {{.table = "UnitStateFactory", .check = CheckState}, {.table = "SkillFactory", .check = CheckSkill}};

}  // namespace

TableCheck::Report CheckBattle(std::span<const Table> tables) {
    TableCheck::Report report;
    for (const Table& table : tables) {
        for (const auto& [name, check] : checks) {
            if (table.factory->alias != name) continue;
            for (XmlElement row = table.FirstRow(); row; row = row.Next()) check(table, row, report.faults);
        }
    }
    return report;
}

}  // namespace rail
