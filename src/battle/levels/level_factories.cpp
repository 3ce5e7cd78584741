/*
 * Hooks two factories into the handling of their tables: one recomputes a row's grade lines when
 * its `maxScore` is edited, the other drops its records on `Clear` and has the table read again at
 * the next `LoadData`.
 */
#include "battle/levels/level_factories.h"

#include <utility>

#include "base/text/number_text.h"
#include "core/bus/cbus.h"
#include "data/manager/data_manager.h"
#include "records/default_config.h"
#include "records/rank_fvo.h"

namespace rail::battle {

void LevelFactory::RegProperties() {
    FactoryBase::RegProperties();
    for (const String& kind : ModNames()) GetMod(kind)->GetPrimaryPropertyVO("maxScore")->SetOnEdit(CountPlayerRate);
}

void LevelFactory::CountPlayerRate(XmlElement row) {
    const std::optional<std::int32_t> maxScore = TryParse<std::int32_t>(row.Child("maxScore").InnerText());
    if (!maxScore) return;
    std::size_t rankIndex = 0;
    for (XmlElement item = row.Child("maxScoreList").FirstChild(); item; item = item.Next()) {
        // An item without a `gradeLine` doesn't use up a rank.
        if (XmlElement line = item.Child("gradeLine"))
            line.SetText(rail::ToText(CountPlayerSecore(*maxScore, rankIndex++)));
    }
}

std::int32_t LevelFactory::CountPlayerSecore(std::int32_t maxScore, std::size_t rankIndex) {
    const DefaultConfig* config = CBus::Instance().Get<DataManager>().defaultConfig.Get();
    if (config == nullptr || rankIndex >= config->ca().scoreRankComparison.size()) return 0;
    // The cast cuts toward zero: a share of 0.5 of 999 gives 499.
    return static_cast<std::int32_t>(config->ca().scoreRankComparison[rankIndex].score * maxScore);
}

void LevelRoleFactory::Clear() {
    FactoryBase::Clear();
    // A table that wasn't loaded isn't marked as stale.
    if (!hasData()) return;
    ClearCADicCache();
    SetData(nullptr);
    _isStale = true;
}

void LevelRoleFactory::LoadData() {
    // The exchange resets the flag, so one `Clear` causes at most one reload.
    if (std::exchange(_isStale, false)) _cbus->Get<DataManager>().Load({&alias, 1}, false);
    FactoryBase::LoadData();
}

}  // namespace rail::battle
