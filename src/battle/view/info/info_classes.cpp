/*
 * Registers the battle's info widgets with the class registry, giving each class its base and the
 * names under which its members can be reached from scripts. It runs as one chain of calls and
 * keeps no state of its own. A base that is added here comes before the classes derived from it,
 * as with BattleInfoBase, BattleInfoNumber and BattleInfoComboNumber. The names are plain strings
 * beside the member pointers, so renaming a C++ member doesn't rename it for scripts, and a member
 * left out of the list isn't offered by it.
 */
#include "battle/view/info/info_classes.h"

#include "base/registry/class_builder.h"
#include "battle/units/unit.h"
#include "battle/units/unit_classes.h"
#include "battle/view/info/battle_info_manager.h"
#include "battle/view/info/battle_tag.h"
#include "battle/view/info/battle_text.h"
#include "battle/view/info/boss_status.h"
#include "battle/view/info/counters.h"
#include "battle/view/info/cut_ins.h"
#include "battle/view/info/floating_infos.h"
#include "battle/view/info/hp_bar.h"
#include "battle/view/info/player_buff.h"
#include "battle/view/info/result_panel.h"
#include "battle/view/info/weather_widgets.h"
#include "data/framework/product_rows.h"
#include "engine/describe.h"
#include "engine/render/sprite.h"
#include "records/weather_base_ca.h"

namespace rail::battle {

namespace {

// Scripts hand over separate values, which are packed into a NumberStyle here. The braces fill it
// by position, so the order must follow its fields: swapping skill with crit, or damageSN with
// atkSN, would still compile.
FloatingInfo* CreateHitNumberFromScript(BattleInfoManager& infos, Enum_Unit::Side side, bool isEnv, DamageType dmgType,
                                        bool skill, bool crit, std::int64_t damageSN, std::int64_t atkSN) {
    return infos.CreateNumber(NumberStyle{side, isEnv, dmgType, skill, crit, damageSN, atkSN});
}

}  // namespace

// The engine's and the units' descriptions are included before anything is added, because classes
// below name bases that this function doesn't add itself, such as engine::Behaviour.
void DescribeBattleInfos(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    classes.Include(DescribeBattleUnits);
    // The size can be read but not set from a script, while placing, scaling and moving the glyph
    // are open to it.
    classes.Add<BattleTextBase, Product>("BattleTextBase")
        .ReadOnlyField("width", &BattleTextBase::width)
        .ReadOnlyField("height", &BattleTextBase::height)
        .Method("SetParent", &BattleTextBase::SetParent)
        .Method("SetActive", &BattleTextBase::SetActive)
        .Method("SetLocalPosition", &BattleTextBase::SetLocalPosition)
        .Method("SetLocalScale", &BattleTextBase::SetLocalScale)
        .Method("SetLocalMove", &BattleTextBase::SetLocalMove);
    // Scripts may place a popup and start its animations. The steps of its life, such as Init,
    // Update and RecyclePrivate, are not in the list, so its counting and its return to the pool
    // stay with the C++ side.
    classes.Add<BattleInfoBase, FloatingInfo>("BattleInfoBase")
        .Method("SetParent", &BattleInfoBase::SetParent)
        .Method("SetPosition", &BattleInfoBase::SetPosition)
        .Method("SetPositionSN", &BattleInfoBase::SetPositionSN)
        .Method("SetScale", &BattleInfoBase::SetScale)
        .Method("ShowUp", &BattleInfoBase::ShowUp)
        .Method("StartMove", &BattleInfoBase::StartMove)
        .Method("StartDoScale", &BattleInfoBase::StartDoScale);
    // BattleInfoText only overrides Init and Destroy and adds no public call of its own, so there
    // is no method to list.
    AddProducts<BattleInfoText>(classes);
    // The digits themselves are not offered, as they are products that SetNumber and ClearNumber
    // replace.
    classes.Add<BattleInfoNumber, BattleInfoBase>("BattleInfoNumber")
        .Method("SetNumber", &BattleInfoNumber::SetNumber)
        .Method("ClearNumber", &BattleInfoNumber::ClearNumber);
    // comboId is read-only because it has to agree with the manager's key for this number. The
    // object empties it on leaving, and a script that wrote to it would break that link.
    classes.Add<BattleInfoComboNumber, BattleInfoNumber>("BattleInfoComboNumber")
        .ReadOnlyField("comboId", &BattleInfoComboNumber::comboId)
        .Method("AddNum", &BattleInfoComboNumber::AddNum)
        .Method("ChangeNumEffect", &BattleInfoComboNumber::ChangeNumEffect)
        .Method("StartDisappear", &BattleInfoComboNumber::StartDisappear);
    // CreateNumber is overloaded, so the cast is needed to pick the version that takes a single
    // std::int32_t. The second entry of the same name goes through the helper above, and the two
    // differ in their number of arguments.
    classes.Add<BattleInfoManager, BattleInfos>("BattleInfoManager")
        .Method("CreateText", &BattleInfoManager::CreateText)
        .Method("CreateNumber",
                static_cast<FloatingInfo* (BattleInfoManager::*)(std::int32_t)>(&BattleInfoManager::CreateNumber))
        .Method("CreateNumber", CreateHitNumberFromScript)
        .Method("CreateComboNumber", &BattleInfoManager::CreateComboNumber)
        .Method("AddComboNum", &BattleInfoManager::AddComboNum)
        .Method("RemoveComboNum", &BattleInfoManager::RemoveComboNum)
        .Method("UnregComboNum", &BattleInfoManager::UnregComboNum);
    classes.Add<BattleTag, Product>("BattleTag")
        .ReadOnlyField("currentIcon", &BattleTag::currentIcon)
        .Method("RefreshRes", &BattleTag::RefreshRes)
        .Method("SetViewByTagId", &BattleTag::SetViewByTagId)
        .Method("SetParent", &BattleTag::SetParent)
        .Method("SetPosition", &BattleTag::SetPosition)
        .Method("SetPositionX", &BattleTag::SetPositionX)
        .Method("StartMove", &BattleTag::StartMove)
        .Method("SetAlpha", &BattleTag::SetAlpha);

    // Scripts get the setters with two flags instead of the Show calls with a BarChange: false and
    // false jump, false and true glide, true and false redraw. Both true is possible only this
    // way, and glides even for an equal value. What SetActive sets lasts until HpShieldHandler
    // next runs, since that decides the visibility anew.
    classes.Add<HpBar, engine::Behaviour>("HpBar")
        .Method("Init", &HpBar::Init)
        .Method("Destroy", &HpBar::Destroy)
        .Method("SetHpPercent", &HpBar::SetHpPercent)
        .Method("SetShieldPercent", &HpBar::SetShieldPercent)
        .Method("SetBanHealPercent", &HpBar::SetBanHealPercent)
        .Method("SetEnergyPercent", &HpBar::SetEnergyPercent)
        .Method("SetEnergyActive", &HpBar::SetEnergyActive)
        .Method("SetEnergyBarColor", &HpBar::SetEnergyBarColor)
        .Method("SetSide", &HpBar::SetSide)
        .Method("SetPosition", &HpBar::SetPosition)
        .Method("SetName", &HpBar::SetName)
        .Method("SetParent", &HpBar::SetParent)
        .Method("SetActive", &HpBar::SetActive)
        .Method("GetPositionZ", &HpBar::GetPositionZ);
    // It comes before BossStatus, which names it as its base and so lists only what it adds.
    classes.Add<BossHp, engine::Behaviour>("BossHp")
        .Method("Destroy", &BossHp::Destroy)
        .Method("SetActive", &BossHp::SetActive)
        .Method("SetName", &BossHp::SetName)
        .Method("SetHead", &BossHp::SetHead)
        .Method("SetStatusTemp", &BossHp::SetStatusTemp)
        .Method("SetHpPercent", &BossHp::SetHpPercent)
        .Method("SetShieldPercent", &BossHp::SetShieldPercent)
        .Method("SetEnergyBarActive", &BossHp::SetEnergyBarActive)
        .Method("SetEnergyBarPercent", &BossHp::SetEnergyBarPercent);
    // The plus turns the lambda into a plain function pointer, from which the template can deduce
    // its types. Only a getter is given, and it returns a copy.
    classes.Add<BossStatus, BossHp>("BossStatus")
        .Property(
            "isUsed", +[](const BossStatus& display) { return display.isUsed; })
        .Method("SetLevel", &BossStatus::SetLevel)
        .Method("SetBanHealPercent", &BossStatus::SetBanHealPercent);

    classes.Add<ResultTest, engine::Behaviour>("ResultTest")
        .Method("ShowResult", &ResultTest::ShowResult)
        .Method("Win", &ResultTest::Win)
        .Method("Lose", &ResultTest::Lose)
        .Method("ReadyToClick", &ResultTest::ReadyToClick)
        .Method("NextClick", &ResultTest::NextClick)
        .Method("SetActive", &ResultTest::SetActive);
    // The callbacks for pressing and releasing are set separately, so a script that wants both has
    // to make both calls.
    classes.Add<PlayerBuff, engine::Behaviour>("PlayerBuff")
        .Method("Init", &PlayerBuff::Init)
        .Method("HandleBuffStatus", &PlayerBuff::HandleBuffStatus)
        .Method("SetMouseDownCallBack", &PlayerBuff::SetMouseDownCallBack)
        .Method("SetMouseUpCallBack", &PlayerBuff::SetMouseUpCallBack);
    classes.Add<PlayerBuffDes, engine::Behaviour>("PlayerBuffDes")
        .Method("Init", &PlayerBuffDes::Init)
        .Method("SetPurpleActive", &PlayerBuffDes::SetPurpleActive)
        .Method("SetRedActive", &PlayerBuffDes::SetRedActive)
        .Method("SetGreenActive", &PlayerBuffDes::SetGreenActive)
        .Method("SetYellowActive", &PlayerBuffDes::SetYellowActive)
        .Method("SetBlueActive", &PlayerBuffDes::SetBlueActive)
        .Method("SetActive", &PlayerBuffDes::SetActive);
    // From here on the classes are registered on Object and not on engine::Behaviour, so they
    // bring no behaviour members with them.
    classes.Add<CutinUnit, Object>("CutinUnit")
        .Method("SetParams", &CutinUnit::SetParams)
        .Method("SetActive", &CutinUnit::SetActive)
        .Method("SetParent", &CutinUnit::SetParent);
    classes.Add<BuffCountMain, Object>("BuffCountMain").Method("SetActive", &BuffCountMain::SetActive);
    // onClickBtnIcon keeps the spelling of its C++ member, unlike the capitalised names around it,
    // and a script must write it the same way.
    classes.Add<BattleUIEnvironment, Object>("BattleUIEnvironment")
        .ReadOnlyField("isDesShow", &BattleUIEnvironment::isDesShow)
        .Method("SetEnvironmentUIActive", &BattleUIEnvironment::SetEnvironmentUIActive)
        .Method("SetWeatherUIActive", &BattleUIEnvironment::SetWeatherUIActive)
        .Method("SetWeatherUIDetails", &BattleUIEnvironment::SetWeatherUIDetails)
        .Method("RefreshWeatherUIDetails", &BattleUIEnvironment::RefreshWeatherUIDetails)
        .Method("onClickBtnIcon", &BattleUIEnvironment::onClickBtnIcon);
    // The only class here with a constructor in its list, so scripts can make one themselves. Its
    // flag is also the only one added as a plain Field, which leaves it open to writing.
    classes.Add<BattleUIWeather, Object>("BattleUIWeather")
        .Constructor<>()
        .Field("isActiveWeatherBtn", &BattleUIWeather::isActiveWeatherBtn)
        .Method("Init", &BattleUIWeather::Init)
        .Method("SetWeatherUIActive", &BattleUIWeather::SetWeatherUIActive)
        .Method("SetWeatherUIDetails", &BattleUIWeather::SetWeatherUIDetails)
        .Method("WeatherDetailButtonClick", &BattleUIWeather::WeatherDetailButtonClick)
        .Method("SetScale", &BattleUIWeather::SetScale);
}

}  // namespace rail::battle
