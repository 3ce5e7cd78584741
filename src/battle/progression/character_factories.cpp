/*
 * Attaches handlers to table columns, so that an edit in the table editor refreshes the values
 * derived from it. Both factories let the base class register its properties first and then search
 * the property lists for the columns to watch. One handler writes its result into the edited row;
 * the other changes only the captions of columns.
 */
#include "battle/progression/character_factories.h"

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "battle/flow/safe_math.h"
#include "core/settings/game_setting.h"

namespace rail::battle {

namespace {

constexpr const char* growthKind = "基础成长";

struct GainPreview {
    const char* gain;
    const char* caption;
    const char* label;
};
constexpr GainPreview gainPreviews[] = {
    {.gain = "gHp_SN", .caption = "showHp", .label = "血量成长："},
    {.gain = "gDef_SN", .caption = "showDef", .label = "防御成长："},
    {.gain = "gAtk_SN", .caption = "showAtk", .label = "攻击成长："},
};

// Text that isn't a whole number counts as 0, so a half-typed cell doesn't stop the edit.
std::int64_t StoredNumber(XmlElement row, std::string_view column) {
    return TryParse<std::int64_t>(row.Child(column).InnerText()).value_or(0);
}

}  // namespace

void UnitFactory::RegProperties() {
    FactoryBase::RegProperties();
    for (const String& kind : ModNames()) {
        for (ModPropertyVO* column : GetMod(kind)->propertyList) {
            if (column->name == "costRestore_SN") column->SetOnEdit(OnCostRestoreEdit);
        }
    }
}

void UnitFactory::OnCostRestoreEdit(XmlElement row) {
    const std::string perFrame =
        rail::ToText(SafeMath::DivisionByCount(StoredNumber(row, "costRestore_SN"), GameSetting::Instance().fps));
    // Older rows may have no such cell, so it is appended when absent and overwritten otherwise.
    if (XmlElement cell = row.Child("costRestorePerFrame_SN")) {
        cell.SetText(perFrame);
    } else {
        row.Append("costRestorePerFrame_SN", perFrame);
    }
}

void GrowthFactory::RegProperties() {
    FactoryBase::RegProperties();
    for (ModPropertyVO* column : GetMod(growthKind)->propertyList) {
        const bool isGainOrButton = column->type == PropertyType::SafeNumber || column->des == "计算99级属性";
        // The handler keeps `this`, so the factory has to live as long as its columns can be
        // edited.
        if (isGainOrButton) column->SetOnEdit([this](XmlElement row) { CountProperty(row); });
    }
}

void GrowthFactory::CountProperty(XmlElement row) {
    for (const GainPreview& preview : gainPreviews) {
        // Turns the stored whole number back into its real value: a real gain of 2.5 is shown as
        // 247.5 over 99 levels.
        const double gain = static_cast<double>(StoredNumber(row, preview.gain)) / SafeMath::safeNumberTime;
        for (ModPropertyVO* column : GetMod(growthKind)->propertyList) {
            // The caption belongs to the column and not to a row, so it shows the row that was
            // handled last.
            if (column->name == preview.caption) column->des = Format("{0}{1}", preview.label, gain * 99);
        }
    }
}

}  // namespace rail::battle
