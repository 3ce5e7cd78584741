/*
 * Registers the battle's C++ types, members and constants with a ClassRegistry under the names
 * that scripts use. DescribeBattleFlow is the way in: it includes the data classes, then runs
 * DescribeSafeMath, DescribeControl and DescribeResults, which add enumerations and classes
 * through chained builder calls. Where a C++ signature doesn't suit a script, a small adapter
 * stands in: TeamsByNumber gathers teams into a map, AddCardViewFromScript turns separate
 * arguments into a struct, and AddPart registers a whole struct from its member list. Nothing here
 * keeps state of its own. The quoted names are the contract with scripts and have to stay the same
 * when a C++ member is renamed.
 */
#include "battle/flow/flow_classes.h"

#include "base/registry/class_builder.h"
#include "battle/buffs/buff_base.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/cards/card_property.h"
#include "battle/control/controller_base.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_operation.h"
#include "battle/flow/battle_result_members.h"
#include "battle/flow/battle_test_manager.h"
#include "battle/flow/point_sn.h"
#include "battle/flow/safe_math.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "records/mvp_type.h"
#include "records/skill_active_ca.h"
#include "script/logic/logic_cpu.h"

namespace rail::battle {

namespace {

// Gives scripts the same integer arithmetic and random streams that the C++ side uses. A script
// that calls SRandom.Next or SafeMath.RandomSN draws from the same thread-local stream as the
// battle code, so an added or removed draw in a script shifts every later result of that stream.
void DescribeSafeMath(ClassRegistry& classes) {
    using RandomType = SRandom::RandomType;
    using Division = std::int64_t (*)(std::int64_t, std::int64_t);
    // Scripts can also pass a plain number for this type. SRandom checks it and throws an
    // ArgumentException for a value other than these two.
    classes.AddEnumeration<RandomType>("SRandom.RandomType", {{"battle", RandomType::battle}, {"ai", RandomType::ai}});
    // Init restarts everything at once: both streams and the generator behind ExtraRange.
    // ExtraRange itself isn't registered here, so a draw through this class always advances one of
    // the two streams.
    classes.Add<SRandom>("SRandom")
        .Static("Init", SRandom::Init)
        .Static("Next", SRandom::Next)
        .Static("GetRandSeed", SRandom::GetRandSeed);
    // The constructor takes safe numbers in the order x, y, z, with the height in the middle:
    // (10000, 0, 25000) is the point (1, 0, 2.5). Plain numbers would end up 10000 times too
    // small.
    classes.Add<PointSN>("PointSN")
        .Constructor<std::int64_t, std::int64_t, std::int64_t>()
        .Field("x_SN", &PointSN::x_SN)
        .Field("y_SN", &PointSN::y_SN)
        .Field("z_SN", &PointSN::z_SN)
        .Method("ExchangeToVector3", &PointSN::ExchangeToVector3);
    // Both kinds of division share the script name Division. The cast picks the overload for two
    // safe numbers, because the bare function name also covers the deleted 32-bit one. The second
    // entry binds DivisionByCount, which doesn't rescale. Dividing 30000 (3.0) by the safe number
    // 20000 gives 15000, and dividing it by the count 2 gives 15000 as well; mixing the two up
    // would be wrong by a factor of 10000.
    classes.Add<SafeMath>("SafeMath")
        .StaticField("safeNumberTime", &SafeMath::safeNumberTime)
        .Static("Multiplication", SafeMath::Multiplication)
        .Static("Division", static_cast<Division>(SafeMath::Division))
        .Static("Division", SafeMath::DivisionByCount)
        .Static("Floor", SafeMath::Floor)
        .Static("IntToSafeNumber", SafeMath::IntToSafeNumber)
        .Static("FloatToSafeNumber", SafeMath::FloatToSafeNumber)
        .Static("DoubleToSafeNumber", SafeMath::DoubleToSafeNumber)
        .Static("SafeNumberToInt", SafeMath::SafeNumberToInt)
        .Static("SafeNumberToLongInt", SafeMath::SafeNumberToLongInt)
        .Static("SafeNumberToFloat", SafeMath::SafeNumberToFloat)
        .Static("SafeNumberToDouble", SafeMath::SafeNumberToDouble)
        .Static("DecimalPlaceHandler", SafeMath::DecimalPlaceHandler)
        .Static("GetSinSN", SafeMath::GetSinSN)
        .Static("GetCos_SN", SafeMath::GetCos_SN)
        .Static("GetRotationSNByXZ", SafeMath::GetRotationSNByXZ)
        .Static("GetRotationSN", SafeMath::GetRotationSN)
        .Static("SetRandomSeed", SafeMath::SetRandomSeed)
        .Static("RandomSN", SafeMath::RandomSN)
        .Static("CountProbability", SafeMath::CountProbability)
        .Static("RandomUnsafe", SafeMath::RandomUnsafe);
}

// Backs the script property teamDataDic. The map is built anew on each read, so adding or removing
// an entry in it doesn't change the manager's teams, while the TeamData objects it points to are
// the manager's own. A script that needs several teams does better to read the property once and
// keep the map.
OrderedMap<std::int32_t, TeamData*> TeamsByNumber(const BattleControlManager& control) {
    OrderedMap<std::int32_t, TeamData*> teams;
    // These are the only team numbers looked up. A team with another number stays out of the map
    // until its number is added here.
    for (const std::int32_t teamNO : {1, 2, 3, 99}) {
        // A team that doesn't exist gets no entry rather than a null one, so scripts can go
        // through the map without checking its values.
        if (TeamData* team = control.GetTeamData(teamNO)) teams[teamNO] = team;
    }
    return teams;
}

// The C++ method takes its details as one struct, which a script would have to build first. This
// adapter takes them as separate arguments instead and is registered under the method's own name,
// with the manager as the first parameter. The order of the parameters is what scripts rely on:
// swapping two of the 32-bit integers would still compile but would change what existing calls
// mean.
void AddCardViewFromScript(BattleControlManager& control, std::int32_t teamNO, CardViewAction action,
                           CardProperty* card, std::int32_t cardIndex, std::int32_t handCardUniqueId,
                           std::int32_t shuffleNum, std::int32_t buffId, BuffBase* buff) {
    // Naming the fields keeps the four integers from being mixed up. The language requires the
    // names to follow the order in which the struct declares them, so reordering the struct breaks
    // this call at compile time.
    control.AddCardViewOperation(teamNO, {.action = action,
                                          .cardProperty = card,
                                          .cardIndex = cardIndex,
                                          .handCardUniqueId = handCardUniqueId,
                                          .shuffleNum = shuffleNum,
                                          .buffId = buffId,
                                          .buff = buff});
}

// Kept apart from DescribeControl only for its length; it has to be called from there for the
// names to exist.
void DescribeCardViewActions(ClassRegistry& classes) {
    using enum CardViewAction;
    // Each name is paired with its enumerator, so the numbers follow the C++ enum and the order of
    // this list has no effect. A new action needs a line here before scripts can refer to it by
    // name. The names are case-sensitive text, as with handCardAddBuff, which starts with a small
    // letter unlike the others.
    classes.AddEnumeration<CardViewAction>("BattleOperationFactory.CardViewAction",
                                           {{"Null", Null},
                                            {"SysShuffle", SysShuffle},
                                            {"DeckDrawToHand", DeckDrawToHand},
                                            {"DeckDrawToGrave", DeckDrawToGrave},
                                            {"DeckSearchToHand", DeckSearchToHand},
                                            {"DeckSearchToGrave", DeckSearchToGrave},
                                            {"DeckDestroy", DeckDestroy},
                                            {"HandToDeck", HandToDeck},
                                            {"HandToGrave", HandToGrave},
                                            {"HandDestroy", HandDestroy},
                                            {"CreateToDeck", CreateToDeck},
                                            {"CreateToHand", CreateToHand},
                                            {"CreateToGrave", CreateToGrave},
                                            {"CreateToDestroy", CreateToDestroy},
                                            {"GraveSearchToHand", GraveSearchToHand},
                                            {"GraveSearchToDeck", GraveSearchToDeck},
                                            {"GraveDestroy", GraveDestroy},
                                            {"ChangeCardHand", ChangeCardHand},
                                            {"ChangeCardDeck", ChangeCardDeck},
                                            {"ChangeCardGrave", ChangeCardGrave},
                                            {"ChangeLeaderCard", ChangeLeaderCard},
                                            {"handCardAddBuff", handCardAddBuff},
                                            {"TeamCardToDeck", TeamCardToDeck},
                                            {"ChooseCardDeckToHand", ChooseCardDeckToHand},
                                            {"AddCardViewEffect", AddCardViewEffect},
                                            {"RemoveCardEffect", RemoveCardEffect},
                                            {"SyncCardTag", SyncCardTag},
                                            {"AddCardViewBuff", AddCardViewBuff},
                                            {"DispelCardViewBuff", DispelCardViewBuff},
                                            {"ChooseCardDeckToGrave", ChooseCardDeckToGrave}});
}

// Registers the battle's central manager, the test manager and the operation factory with its card
// view actions. The first two name ManagerBase as their base and the factory names FactoryBase,
// which links each to its base class in the registry.
void DescribeControl(ClassRegistry& classes) {
    using Control = BattleControlManager;
    using enum Control::State;
    // The order here is free, since each name carries the value of its own enumerator. A state
    // left out of the list would still occur in a battle but would have no name for scripts to
    // compare with.
    classes.AddEnumeration<Control::State>("BattleControlManager.State", {{"FirstGuildance", FirstGuildance},
                                                                          {"FightEnd", FightEnd},
                                                                          {"StartGuildance", StartGuildance},
                                                                          {"StartFightDelay", StartFightDelay},
                                                                          {"Fight", Fight},
                                                                          {"LineUp", LineUp},
                                                                          {"TakeTeamCard", TakeTeamCard},
                                                                          {"Move", Move},
                                                                          {"Victory", Victory}});
    // Read-only fields can be read but not assigned by scripts, so a new state goes through
    // ChangeState instead of currentState. Plain fields are open to writing, and the C++ side sees
    // a written value directly. Properties call a function on each read. The casts at AddCost and
    // UseCard pick one signature, because a bare member name doesn't tell a template which
    // overload is meant. AddCost is registered with one and with four arguments, UseCard only with
    // nine. Changing such a parameter list means changing its cast too, or the line stops
    // compiling.
    classes.Add<Control, ManagerBase>("BattleControlManager")
        .ReadOnlyField("currentState", &Control::currentState)
        .ReadOnlyField("currentPlayerTeamData", &Control::currentPlayerTeamData)
        .ReadOnlyField("currentCore", &Control::currentCore)
        .ReadOnlyField("playerCardAICore", &Control::playerCardAICore)
        .ReadOnlyField("rtUnitList", &Control::rtUnitList)
        .ReadOnlyField("curGSBuff", &Control::curGSBuff)
        .ReadOnlyField("bulletTimeTweenTime", &Control::bulletTimeTweenTime)
        .Field("isOnlineLevel", &Control::isOnlineLevel)
        .Field("timer", &Control::timer)
        .Field("nowTimeStamp", &Control::nowTimeStamp)
        .Field("useSuccess", &Control::useSuccess)
        .Field("isFightJustStart", &Control::isFightJustStart)
        .Field("isFightJustEnd", &Control::isFightJustEnd)
        .Field("isOpenCardChoosePanel", &Control::isOpenCardChoosePanel)
        .Field("chooseCardPanelCardNum", &Control::chooseCardPanelCardNum)
        .Field("isOpenCardFoundPanel", &Control::isOpenCardFoundPanel)
        .Field("foundCardPanelCardNum", &Control::foundCardPanelCardNum)
        .Field("curFoundCardBuffId", &Control::curFoundCardBuffId)
        .Field("curCardFountLimit", &Control::curCardFountLimit)
        .Field("isOverHaneCard", &Control::isOverHaneCard)
        .Field("forceHideDiscardTip", &Control::forceHideDiscardTip)
        .Property("teamDataDic", TeamsByNumber)
        .Property("cardAILogicCPU", &Control::cardAILogicCPU)
        .Property("isUseCardAI", &Control::isUseCardAI)
        .Property("isBulletTime", &Control::isBulletTime)
        .Property("isLogicalFrame", &Control::isLogicalFrame)
        .Property("bulletTimeFrameIndex", &Control::bulletTimeFrameIndex)
        .Method("AddCost", static_cast<void (Control::*)(std::int64_t)>(&Control::AddCost))
        .Method("AddCost", static_cast<void (Control::*)(std::int64_t, bool, std::int32_t, bool)>(&Control::AddCost))
        .Method("ChangeState", &Control::ChangeState)
        .Method("CheckArriveDest", &Control::CheckArriveDest)
        .Method("GetTeamCard", &Control::GetTeamCard)
        .Method("AfterChoseTeamCard", &Control::AfterChoseTeamCard)
        .Method("GameOver", &Control::GameOver)
        .Method("SetCardAIActive", &Control::SetCardAIActive)
        .Method("GetBattleFrame", &Control::GetBattleFrame)
        .Method("Pause", &Control::Pause)
        .Method("SetBulletTimeActive", &Control::SetBulletTimeActive)
        .Method("CardMouseDown", &Control::CardMouseDown)
        .Method("GetTeamData", &Control::GetTeamData)
        .Method("AddRole", &Control::AddRole)
        .Method("SortRole", &Control::SortRole)
        .Method("InitUnitSkill", &Control::InitUnitSkill)
        .Method("InitTeamAttribute", &Control::InitTeamAttribute)
        .Method("SetTeamOrder", &Control::SetTeamOrder)
        .Method("GetRoleIndex", &Control::GetRoleIndex)
        .Method("GetRoleByIndex", &Control::GetRoleByIndex)
        .Method("CheckJob", &Control::CheckJob)
        .Method("AddStartCost", &Control::AddStartCost)
        .Method("MaxCost", &Control::MaxCost)
        .Method("AddAdjustCostDic", &Control::AddAdjustCostDic)
        .Method("ClearAdjustCostDic", &Control::ClearAdjustCostDic)
        .Method("GetAdjustCost", &Control::GetAdjustCost)
        .Method("GetCurAllCostSN", &Control::GetCurAllCostSN)
        .Method("GetMaxCostSN", &Control::GetMaxCostSN)
        .Method("UseCard", static_cast<void (Control::*)(CardProperty&, std::int32_t, Unit*, std::int64_t, std::int64_t,
                                                         const String&, bool, bool, bool)>(&Control::UseCard))
        .Method("RemoveRoleCards", &Control::RemoveRoleCards)
        .Method("DrawCardToStartNum", &Control::DrawCardToStartNum)
        .Method("DrawCardAfterBattle", &Control::DrawCardAfterBattle)
        .Method("ControlDrawCard", &Control::ControlDrawCard)
        .Method("OrderFullLeaderProgress", &Control::OrderFullLeaderProgress)
        .Method("ResetCardsInterverl", &Control::ResetCardsInterverl)
        .Method("SetDiscardTip", &Control::SetDiscardTip)
        .Method("GetForceDiscardTip", &Control::GetForceDiscardTip)
        .Method("GetDiscardCardPercent", &Control::GetDiscardCardPercent)
        .Method("AddCardViewOperation", AddCardViewFromScript)
        .Method("AddFoundCardNum", &Control::AddFoundCardNum)
        .Method("GetFoundCardNum", &Control::GetFoundCardNum)
        .Method("SendGraveYardDataToLua", &Control::SendGraveYardDataToLua)
        .Method("SendDeckDataToLua", &Control::SendDeckDataToLua)
        .Method("AddChainPoint", &Control::AddChainPoint)
        .Method("BreakChain", &Control::BreakChain)
        .Method("RemoveChainPoint", &Control::RemoveChainPoint)
        .Method("RemoveChainByOwner", &Control::RemoveChainByOwner)
        .Method("ClearChain", &Control::ClearChain)
        .Method("AddEffectDuration", &Control::AddEffectDuration)
        .Method("GetEffectDuration", &Control::GetEffectDuration)
        .Method("PRDRandom", &Control::PRDRandom);

    // Registered with methods only, so scripts control the recording and the leader card
    // conditions through calls and see none of the manager's fields here.
    classes.Add<BattleTestManager, ManagerBase>("BattleTestManager")
        .Method("InitLuaDelegate", &BattleTestManager::InitLuaDelegate)
        .Method("StartRecordDamage", &BattleTestManager::StartRecordDamage)
        .Method("StartRecordCardDamageOver", &BattleTestManager::StartRecordCardDamageOver)
        .Method("StartRecordCostUse", &BattleTestManager::StartRecordCostUse)
        .Method("RemoveEventListener", &BattleTestManager::RemoveEventListener)
        .Method("ClearLeaderCardCondition", &BattleTestManager::ClearLeaderCardCondition)
        .Method("SetLeaderCardCondition", &BattleTestManager::SetLeaderCardCondition)
        .Method("LeaderCardConditionFinishCheck", &BattleTestManager::LeaderCardConditionFinishCheck);
    // The factory gets its name and base but no members of its own here. The dotted name of the
    // CardViewAction enumeration places that type inside this class.
    classes.Add<BattleOperationFactory, FactoryBase>("BattleOperationFactory");
    AddProducts<BattleOperation>(classes);
    DescribeCardViewActions(classes);
}

// Registers a plain data struct without listing its fields a second time. VisitMembers supplies
// the name and the member pointer of each field, so a field added there reaches scripts with no
// change in this file. Every field becomes read-only.
template <class Part>
ClassBuilder<Part> AddPart(ClassRegistry& classes, std::string_view name) {
    ClassBuilder<Part> added = classes.Add<Part>(name);
    // The type_identity argument selects the VisitMembers overload by type alone, so no object of
    // the struct is needed. The second lambda parameter is auto because the type of a member
    // pointer differs with the type of the field.
    VisitMembers(std::type_identity<Part>(),
                 [&](const char* member, auto place) { added.ReadOnlyField(member, place); });
    // Returning the builder lets the caller chain further entries onto the same class, as
    // BattleResult does below.
    return added;
}

// Registers what a battle reports at its end. The record structs are read-only data, while
// BattleResult and BattleData also offer methods.
void DescribeResults(ClassRegistry& classes) {
    classes.AddEnumeration<DataType>("DataType", {{"Damage", DataType::Damage},
                                                  {"GetHit", DataType::GetHit},
                                                  {"Heal", DataType::Heal},
                                                  {"GetHeal", DataType::GetHeal},
                                                  {"Dieacts", DataType::Dieacts},
                                                  {"EnergyCost", DataType::EnergyCost}});
    AddPart<RecordCardInfo>(classes, "RecordCardInfo");
    AddPart<RoleInfo>(classes, "RoleInfo");
    AddPart<BattleSkillInfo>(classes, "BattleSkillInfo");
    // GetRoleInfos is a function in C++ but a property here, so scripts read it without a call.
    // GetJson and Clear remain ordinary methods.
    AddPart<BattleResult>(classes, "BattleResult")
        .Property("GetRoleInfos", &BattleResult::GetRoleInfos)
        .Method("GetJson", &BattleResult::GetJson)
        .Method("Clear", &BattleResult::Clear);
    // The BattleResult property hands out the address of the object that BattleData refers to, not
    // a copy, so calling Clear on it empties the recorded result itself. The const_cast is needed
    // because the getter receives a const BattleData. The plus sign turns the lambda into a plain
    // function pointer, from which a template can deduce the argument and return types.
    classes.Add<BattleData>("BattleData")
        .Property(
            "BattleResult", +[](const BattleData& data) { return const_cast<BattleResult*>(&data.result()); })
        .Method("AddRoleData", &BattleData::AddRoleData)
        .Method("AddCoreBuffCount", &BattleData::AddCoreBuffCount);
}

}  // namespace

void DescribeBattleFlow(ClassRegistry& classes) {
    // The function is passed rather than called, which leaves it to the registry to run it. It
    // comes first, ahead of the battle types.
    classes.Include(DescribeData);
    DescribeSafeMath(classes);
    DescribeControl(classes);
    DescribeResults(classes);
}

}  // namespace rail::battle
