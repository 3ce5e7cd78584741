/*
 * Turns one list item, given as XML, into a short line of text. FindItemSummary picks the function
 * for a factory and a name: four cases have code of their own, the others fill in a pattern from
 * the table. Fill walks through the pattern and asks TextOf for each placeholder. A missing value
 * travels back as nullopt, until a bracketed part drops it or the table's fallback text replaces
 * the whole line.
 */
#include "data/framework/item_summary.h"

#include <algorithm>
#include <optional>

#include "base/text/number_text.h"
#include "data/framework/ca_base.h"

namespace rail {

namespace {

// A pattern's placeholders refer to the item's children: "{num}" is the text of the child `num`, "{num!}" the same but
// required to be non-empty, "{num?}" only requires that and shows nothing, and "{itemId>}" is the name of the record
// with that id. A "[…]" part is omitted if its child is missing. If any other child is missing, the summary is
// `otherwise`.
struct Summary {
    std::string_view factory, name, pattern;
    const char* otherwise;
};
// The key is the pair of factory and name, as names such as ShowDetail occur under several
// factories with different patterns. The first match wins. A pattern without placeholders can't
// fail, so its `otherwise` isn't used. Every bracket needs its closing partner, and brackets of
// one sort don't nest.
constexpr Summary summaries[] = {
    {"ConfigFactory", "VorantineSourceMaterialDetail", "{sourceMaterialId>}", "未配置"},
    {"ConfigFactory", "ScoreRankDetail", "score:{score}/rank:{rank}", "未配置"},
    {"ConfigFactory", "UIBgmDetail", "PrefabUrl,{soundId>}", "PrefabUrl,"},
    {"ConfigFactory", "ExpDetail", "升到下级经验{levelUpExp}[,升级获得体力{levelUpEnergy}][,体力上限{EnergyMax}]",
     "未配置！"},
    {"ConfigFactory", "NoticeDetail", "公告 {lmtID}", "未配置"},
    {"ConfigFactory", "DailySigninDetail", "配上了", ""},
    {"ConfigFactory", "NormalSigninDetail", "活动注释 {activeAnnotation}/ 活动签到id:{activeSigninId}", "未配置"},
    {"ConfigFactory", "PassagewayDetail", "{z}", "未配置！"},
    {"ConfigFactory", "AwakeLevelDetail", "{level}", "未配置"},
    {"ConfigFactory", "SquadDetail", "默认:{defaultSquadName!}", "未配置"},
    {"CardFactory", "ShowTagDetail", "{tagId>}", ""},
    {"CardFactory", "ShowTargetTagDetail", "{tagId>}", ""},
    {"CardFactory", "RandomActionShowDetail", "动作：{actionId>} - 权重：[{weight_SN}]", "未配置"},
    {"CardFactory", "ChangeActionShowDetail", "[{charge}],[{cost_SN}]:{actionId>}", "未配置"},
    {"ItemFactory", "ExchangeShowDetail", "[{num}]*{itemId>}", "未配置。"},
    {"ItemFactory", "EquipmentSkillShowDetail", "{skillId>}", "未配置"},
    {"BuffFactory", "ShowTagDetail", "{tagId>}", ""},
    {"BuffFactory", "ShowTargetTagDetail", "{tagId>}", ""},
    {"BuffFactory", "ShowUnitDetail", "{summonId>}", ""},
    {"BuffFactory", "DotEffectShowDetail", "{buffId>}", ""},
    {"BuffFactory", "ShowAdditionalBuffDetail", "{additionalBuffId>}", ""},
    {"BuffFactory", "ShowOverlaySourceDetail", "{sourceType}", ""},
    {"BuffFactory", "ShowDetail", "{frameEventId>}", ""},
    {"SkillListFactory", "SkillDetail", "{weight} {id>}", "未配置"},
    {"LevelFactory", "ShowGuildanceDetail", "{guildanceID>}", "未配置。"},
    {"LevelFactory", "FPAwardShowDetail", "[{num}]*{itemId>}", "未配置。"},
    {"EnemyWaveFactory", "ShowGuildanceDetail", "{guildanceID>}", "未配置。"},
    {"LevelChainFactory", "DropListShowDetail", "未配置。", ""},
    {"ChapterFactory", "ShowDetail", "[{start}]->[{finish}]", ""},
    {"UnitFactory", "ShowTargetTagDetail", "{tagId>}", ""},
    {"UnitFactory", "skillShowDetail", "{skillId>}", "未配置"},
    {"UnitFactory", "PassiveSkillShowDetail", "{skillId>}", "未配置"},
    {"UnitFactory", "BreakthroughShowDetail", "{breakthroughId>}", "未配置"},
    {"UnitFactory", "TalentShowDetail", "{talentId>}", "未配置"},
    {"UnitFactory", "AwakeShowDetail", "{awakeId>}", "未配置"},
    {"UnitFactory", "EquipmentSlotShowDetail", "{tagID}", "未配置"},
    {"UnitFactory", "SkinShowDetail", "{unitViewId>}", "未配置"},
    {"UnitFactory", "RewardShowDetail", "[{num}]*{id>}", "未配置"},
    {"TalentFactory", "SkillShowDetail", "{skillId>}", "未配置"},
    {"BreakthroughFactory", "MaterialShowDetail", "[{num}]X{itemId>}", "未配置"},
    {"AwakeFactory", "MaterialShowDetail", "[{num}]X{itemId>}", "未配置"},
    {"VorantineFactory", "SkillShowDetail", "{skillId>}", "未配置"},
    {"VorantineFactory", "ExpShowDetail", "升到下一级经验{levelUpExp}", "未配置！"},
    {"UnitActionFactory", "ShowTargetTagDetail", "{tagId>}", ""},
    {"UnitActionFactory", "ShowDetail", "{stateId>}", ""},
    {"UnitStateFactory", "ShowDetail", "{frameEventId>}", ""},
    {"UnitStateFactory", "EffectShowDetail", "{effectId>}", ""},
    {"UnitStateFactory", "SoundDetail", "{soundId>}", ""},
    {"UnitStateFactory", "StateYShowDetail", "", ""},
    {"UnitStateFactory", "ShowKeyFrameDetail", "frame:{keyFrame} x:[{x_SN}]  y:[{y_SN}]", ""},
    {"BulletFactory", "EffectShowDetail", "{effectId>}", ""},
    {"BulletFactory", "HitFrameShowDetail", "已配置{hitFrame?}", ""},
    {"NoticeFactory", "ShowActiveDetail", "已配置{jumpInterfaceId?}", "空"},
    {"NoticeFactory", "NoticeShowDetail", "{noticeBoardId>}", "空"},
    {"HomeFurnitureSkinFactory", "ShowDetail", "{resPath}/{offsetX}/{offsetY}/{offsetZ}", "未配置"},
    {"PlaygroundFactory", "PassagewayDetail", "{z}", "未配置！"},
    {"GuildanceFactory", "ShowConditionDetail", "{conditionID>}", ""},
    {"GuildanceFactory", "ShowOrderDetail", "{orderID>}", ""},
    {"GuildanceOrderFactory", "ShowOrderDetail", "{orderID>}", ""},
    {"GuildanceOrderFactory", "ShowCardDetail", "{unitID>}", ""},
    {"ParagraphFactory", "ShowPlotDetail", "{plotID>}", ""},
    {"PlotFactory", "ShowPlotDetail", "{plotID>}", ""},
    {"PlotFactory", "ShowDetail", "无具体描述", ""},
    {"PlotFactory", "ShowPlotRoleID", "{plotID}", ""},
    {"SigninFactory", "ShowActiveDetail", "itemid{itemid}", "请输入"},
    {"SigninFactory", "NoticeShowDetail", "{noticeBoardId>}", "未配置"},
};

std::optional<std::string> TextOf(XmlElement item, std::string_view key) {
    const bool isRecord = key.ends_with('>');
    const bool isHidden = key.ends_with('?');
    // A child without a mark may be empty as long as it exists. The marks all demand text, and
    // must be cut off before the lookup because they aren't part of the child's name.
    const bool isNeverEmpty = isRecord || isHidden || key.ends_with('!');
    if (isNeverEmpty) key.remove_suffix(1);
    const XmlElement child = item.Child(key);
    std::string text = child.InnerText();
    if (!child || (isNeverEmpty && text.empty())) return std::nullopt;
    if (!isRecord) return isHidden ? "" : text;
    // A text that isn't a number is looked up as id -1. If no record is found, the placeholder
    // counts as missing.
    const CABase* record = FactoryOrder(TryParse<std::int32_t>(text).value_or(-1)).GetCA();
    return record == nullptr ? std::nullopt : std::optional(record->idCN.Str());
}

// For "[{num}]*{itemId>}", an item with `num` 3 and the id of a record called "Gold" gives
// "3*Gold". Without `num` it gives "*Gold", and without `itemId` the result is nullopt.
std::optional<std::string> Fill(XmlElement item, std::string_view pattern) {
    std::string line;
    while (!pattern.empty()) {
        // Without a further bracket, find_first_of gives npos and the limit makes the rest of the
        // pattern plain text.
        const std::size_t own = std::min(pattern.find_first_of("{["), pattern.size());
        line += pattern.substr(0, own);
        pattern.remove_prefix(own);
        if (pattern.empty()) break;
        const bool isOptional = pattern.front() == '[';
        // For "{num}" `end` is 4, so the inside is the 3 characters from position 1. An unclosed
        // bracket would make `end + 1` wrap to 0, and the loop would stop advancing.
        const std::size_t end = pattern.find(isOptional ? ']' : '}');
        const std::string_view inside = pattern.substr(1, end - 1);
        // The inside of a "[…]" is a pattern itself, so one missing child removes its plain text
        // too: "[,体力上限{EnergyMax}]" leaves no comma behind.
        const std::optional<std::string> text = isOptional ? Fill(item, inside) : TextOf(item, inside);
        if (!text && !isOptional) return std::nullopt;
        line += text.value_or("");
        pattern.remove_prefix(end + 1);
    }
    return line;
}

// The only summary that needs arithmetic: 0.2 as a percentage gives "Atk:20%".
String EquipmentAttributeShowDetail(XmlElement item) {
    std::string number = item.Child("num").InnerText();
    // A missing number is shown as 0, and Parse isn't given an empty text.
    if (number.empty()) number = "0";
    if (item.Child("numType").InnerText() == "Percent")
        number = std::to_string(Parse<std::int32_t>(number) * 100) + "%";
    return item.Child("attributeType").InnerText() + ":" + number;
}

// "A=15000,T=600000,": the stored rates of a skill's level that are above 0.
String SkillRateDetail(XmlElement item) {
    std::string line;
    for (const char letter : std::string_view("ABCDEFGHIJTL")) {
        const std::string rate = item.Child(std::string("skillRate") + letter + "_SN").InnerText();
        // A rate that is missing or not a number counts as 0 and is left out. The parentheses
        // matter: `letter + "="` alone would add a char to a pointer rather than join text.
        if (TryParse<std::int64_t>(rate).value_or(0) > 0) line += letter + ("=" + rate) + ",";
    }
    return line;
}

String SkillParamDetail(XmlElement item) {
    // Anything that can't be read as a bool counts as false, so a `param` of 30 then shows as
    // "参数：30" without a percent sign.
    const bool isPercent = TryParse<bool>(item.Child("isPercent").InnerText()).value_or(false);
    return "参数：" + item.Child("param").InnerText() + (isPercent ? "%" : "");
}

String SkillCostDetail(XmlElement item) {
    const std::optional<std::int64_t> cost_SN = TryParse<std::int64_t>(item.Child("cost_SN").InnerText());
    // The bracket drops the card's name and the label together if there is no such card, so the
    // cost can stand alone. The division cuts off the remainder: 25000 shows as 2.
    return Fill(item, "[{cardId>}: 差值]").value_or("") + (cost_SN ? std::to_string(*cost_SN / 10000) : "");
}

}  // namespace

// An unknown pair gives an empty function, so test the result before calling it.
ModPropertyVO::ShowArrayDetail FindItemSummary(std::string_view factory, std::string_view name) {
    if (factory == "ItemFactory" && name == "EquipmentAttributeShowDetail") return EquipmentAttributeShowDetail;
    if (factory == "SkillFactory" && name == "RateDetail") return SkillRateDetail;
    if (factory == "SkillFactory" && name == "ParamDetail") return SkillParamDetail;
    if (factory == "BuffFactory" && name == "ShowSkillCostDetail") return SkillCostDetail;
    const auto* found = std::ranges::find_if(
        summaries, [&](const Summary& summary) { return summary.factory == factory && summary.name == name; });
    if (found == std::end(summaries)) return {};
    // Capturing the pointer is enough, as `summaries` lives as long as the program.
    return [found](XmlElement item) { return String(Fill(item, found->pattern).value_or(found->otherwise)); };
}

}  // namespace rail
