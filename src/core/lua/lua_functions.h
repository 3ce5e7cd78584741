/*
 * Gathers the calls from C++ into Lua as typed members of one object. A member's signature fixes
 * the arguments and the result that cross between the languages, and its string names the Lua
 * table and function behind it. The members share one call list, so an instance has to be built
 * and its list bound before a call can reach a script. Nothing checks a signature or a string
 * against the scripts at compile time, so both sides have to be changed together.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "base/text/string.h"
#include "base/value/value.h"
#include "engine/lua/call.h"
#include "engine/math/vector.h"

namespace rail {

namespace story {
// The signatures below use MapEventBase, UIBase and GameObject only through pointers, so
// declarations are enough and the header needs no definitions of them.
class MapEventBase;
}

namespace ui {
class UIBase;
}

namespace engine {
class GameObject;
}

// Every Lua function that C++ calls, one line each, grouped by Lua table. Parameters ending in SN are safe numbers
// (fixed point).
class LuaFunctions {
    using GameObject = engine::GameObject;
    using LuaTable = engine::LuaTable;
    using Vector3 = engine::Vector3;
    // The alias is private, so code outside the class that names the type has to write
    // engine::LuaCall.
    template <class F>
    using LuaCall = engine::LuaCall<F>;
    using Callback = std::function<void()>;
    using TextCallback = std::function<void(String)>;
    using NumberCallback = std::function<void(int)>;

protected:
    // Protected, so a derived class can bind the list as LuaDelegatePay::Get binds its own. Unlike
    // that static list, this one belongs to the instance, as do the calls in it.
    engine::LuaCallList _calls;  // must be declared before the calls, which register in it

public:
    // Per-step script update
    LuaCall<void(float, float)> LuaUpdate{_calls, "LuaUpdate.Update"};

    // Prompts, tips, dialogs and click blocking. Unless `isText` is set, the texts are ids in the language tables.
    LuaCall<void(String param, bool isText)> OpenTips{_calls, "CommonTips.OpenTips"};
    // Has no isText flag, unlike OpenTips, so a caller can't tell the script that param is
    // finished text.
    LuaCall<void(String param)> OpenPolluteDialogBoxTip{_calls, "CommonTips.OpenPolluteDialogBoxTip"};
    // Returns an int, so the caller waits for the Lua function, whereas the prompts below answer
    // through callbacks.
    LuaCall<int(int a)> openAntiAddiction{_calls, "CommonTips.OpenAntiAddiction"};
    // The answer comes through yesFuc or noFuc and not as a result, so whatever they capture must
    // still be valid when the script runs them. The last three arguments are all bool, and a
    // swapped pair would still compile: isText, then isBGClick, then isLoadingCanvas.
    LuaCall<void(String content, String yesTxt, String noTxt, Callback yesFuc, Callback noFuc, bool isText,
                 bool isBGClick, bool isLoadingCanvas)>
        OnPrompt{_calls, "CommonTips.OnPrompt"};
    // Takes the same parameters in the same order as OnPrompt, so a caller can switch between the
    // two without touching its arguments.
    LuaCall<void(String content, String yesTxt, String noTxt, Callback yesFuc, Callback noFuc, bool isText,
                 bool isBGClick, bool isLoadingCanvas)>
        OnPromptMax{_calls, "CommonTips.OnPromptMax"};
    // Has no isBGClick, so isLoadingCanvas is the seventh argument here but the eighth in
    // OnPrompt.
    LuaCall<void(String content, String yesTxt, String noTxt, Callback yesFuc, Callback noFuc, bool isText,
                 bool isLoadingCanvas)>
        OpenDiscardTip{_calls, "CommonTips.OpenDiscardTip"};
    // Leaves out noTxt, noFuc and isBGClick, so isText is the fourth argument and isLoadingCanvas
    // the fifth.
    LuaCall<void(String content, String yesTxt, Callback yesFuc, bool isText, bool isLoadingCanvas)>
        OnPromptConfirmOnly{_calls, "CommonTips.OnPromptConfirmOnly"};
    LuaCall<void()> OpenReachTip{_calls, "CommonTips.OpenReachTip"};
    LuaCall<void()> OpenArriveTip{_calls, "CommonTips.OpenArriveTip"};
    // The text id is an int here, where OpenTips takes a String.
    LuaCall<void(String facePath, int textId, bool isSuccess)> OpenDialogBoxTipWithDetail{
        _calls, "CommonTips.OpenDialogBoxTipWithDetail"};
    // One call covers both directions, with isForbid telling forbidding from allowing.
    LuaCall<void(bool isForbid)> SetForbidClick{_calls, "CommonTips.SetForbidClick"};
    LuaCall<void(int, Shared<LuaTable>, bool)> OpenStrikeTip{_calls, "CommonTips.OpenStrikeTip"};
    // The script decides when action runs, which may be after this call has returned, so action
    // must not capture the caller's locals by reference.
    LuaCall<void(Callback action)> OpenLoadingCB{_calls, "CommonTips.OpenLoadingCB"};

    // Server responses, server time offset and guide step reports
    LuaCall<void(String json, TextCallback callback)> ServerCallback{_calls, "Net.Callback"};
    // The call itself returns nothing; the offset is handed to the callback as an int.
    LuaCall<void(NumberCallback callback)> GetServeTimeOffset{_calls, "Net.GetServeTimeOffset"};
    LuaCall<void(String methodName, int guideId, int second, bool isAtOnce)> SendGuideNO{_calls, "Net.SendGuideNO"};

    // Player state, and the script reset at logout
    LuaCall<String()> GetPid{_calls, "PlayerData.GetPid"};
    // Answers directly with its result, unlike GetPlayerInfo, which needs a callback.
    LuaCall<int()> GetPlayerLevel{_calls, "PlayerData.GetPlayerLevel"};
    LuaCall<bool(int levelId)> IsLevelFinished{_calls, "PlayerData.IsLevelFinished"};
    LuaCall<bool(int levelId)> IsQuestComplete{_calls, "PlayerData.IsQuestComplete"};
    LuaCall<bool(int levelId)> IsStationRepLvLimit{_calls, "PlayerData.IsStationRepLvLimit"};
    // Bound to DelegateGetPlayerInfo, so search the scripts for that name. The information reaches
    // C++ as a single String through the callback.
    LuaCall<void(TextCallback callback)> GetPlayerInfo{_calls, "PlayerData.DelegateGetPlayerInfo"};
    LuaCall<void(String preName)> ClearLua{_calls, "PlayerData.ClearLua"};
    LuaCall<float()> GetCurrentDurable{_calls, "PlayerData.GetCurrentDurable"};
    // The unusual spelling is part of the bound name; changing the string here alone would point
    // the call at a different Lua name.
    LuaCall<String(int)> GetFurtureStatusIcon{_calls, "PlayerData.GetFurtureStatusIcon"};
    // The GameObject goes over as a raw pointer, which doesn't keep it alive, so it has to exist
    // for the whole call.
    LuaCall<void(String, GameObject*)> ShowSpecialFurnitureStatus{_calls, "PlayerData.ShowSpecialFurnitureStatus"};
    // Both arguments are unnamed ints, so the compiler can't catch them in the wrong order; the
    // script's parameter list decides.
    LuaCall<String(int, int)> GetRoleInCoachSkinPath{_calls, "PlayerData.GetRoleInCoachSkinPath"};
    LuaCall<float(int)> GetDisplayTrainSpeedAdd{_calls, "PlayerData.GetDisplayTrainSpeedAdd"};
    LuaCall<float(int)> GetDisplayTrainSpeedDec{_calls, "PlayerData.GetDisplayTrainSpeedDec"};
    // The result is a vector by value, so the caller may change it without affecting the script's
    // own data.
    LuaCall<std::vector<int>(int, int)> GetDisplayTrainIndexCoachWeapon{_calls,
                                                                        "PlayerData.GetDisplayTrainIndexCoachWeapon"};
    LuaCall<void()> RealName{_calls, "PlayerData.RealName"};
    LuaCall<bool()> IsInStation{_calls, "PlayerData.IsInStation"};
    // Reports back by passing a String to cb, while IsMale answers directly with a bool.
    LuaCall<void(TextCallback cb)> SwitchGender{_calls, "PlayerData.SwitchGender"};
    // Takes one index, where GetDisplayTrainIndexCoachWeapon takes two ints; both return a list of
    // ints.
    LuaCall<std::vector<int>(int idx)> GetIndexCoachWeapon{_calls, "PlayerData.GetIndexCoachWeapon"};
    LuaCall<bool()> IsMale{_calls, "PlayerData.IsMale"};
    LuaCall<bool()> IsEnergyEnough{_calls, "PlayerData.IsEnergyEnough"};
    LuaCall<int()> GetCurPlaygroundId{_calls, "PlayerData.GetCurPlaygroundId"};
    // The screen is passed as a raw pointer, and nothing in this class keeps it alive.
    LuaCall<void(ui::UIBase*, int)> UIReplace{_calls, "PlayerData.UIReplace"};

    // Character skins
    LuaCall<void(int)> InitCharacterSpineSkin{_calls, "CharacterUtil.InitCharacterSpineSkin"};
    // The result holds separate strings, so a caller that reads the JSON parses them one at a
    // time.
    LuaCall<std::vector<String>(int characterId)> GetCharacterAllSkinJson{_calls,
                                                                          "CharacterUtil.GetCharacterAllSkinJson"};

    // Map needles
    LuaCall<bool(int)> CheckNeedleShow{_calls, "MapNeedleData.CheckNeedleShow"};
    // Returns nothing, unlike CheckNeedleShow, so the outcome of the check stays on the Lua side.
    LuaCall<void(int)> NeedClickCheck{_calls, "MapNeedleData.NeedClickCheck"};

    // Developer gacha command
    LuaCall<void(String idStr)> GMGacha{_calls, "GMTool.Gacha"};

    // Out-of-battle guide orders
    LuaCall<bool()> IsOrderFinish{_calls, "GuideOrderController.IsCurrentOrderFinish"};
    // The spelling Excute is in the bound string too, so renaming the member must leave the string
    // as it is.
    LuaCall<void(int orderId)> ExcuteGuideOrder{_calls, "GuideOrderController.ExcuteOrder"};
    LuaCall<void(String triggerKey)> AnimatorTrigger{_calls, "GuideOrderController.AnimatorTrigger"};
    LuaCall<int()> GetJumpToOrderId{_calls, "GuideOrderController.GetJumpToOrderId"};
    // The Lua function carries the Lua prefix as well, so the string must not be shortened to
    // CheckCanExecute.
    LuaCall<bool(int)> LuaCheckCanExecute{_calls, "GuideOrderController.LuaCheckCanExecute"};

    // Module switches
    LuaCall<void(String moduleName)> IsModuleActive{_calls, "LuaSetting.IsModuleActive"};

    // Logs that the scripts keep for error reports
    LuaCall<void(String logString, String stackTrace, String type, String extension)> toLuaHandleErrorLog{
        _calls, "ErrorLog.AddHandleLog"};
    // The frame comes first here and in toLuaProtocolErrorLog, but last in toLuaBattleErrorLog.
    LuaCall<void(int frame, String callbackname)> toLuaUIClickErrorLog{_calls, "ErrorLog.AddClickLog"};
    LuaCall<void(String battleInfo, int frame)> toLuaBattleErrorLog{_calls, "ErrorLog.AddBattleInfo"};
    // Has the same signature as toLuaUIClickErrorLog, so mixing up the two compiles and sends the
    // entry to the wrong Lua function.
    LuaCall<void(int frame, String callbackname)> toLuaProtocolErrorLog{_calls, "ErrorLog.AddProtocolLog"};
    LuaCall<void(String gamesetting)> toLuaGameSettingErrorLog{_calls, "ErrorLog.AddGameSettingLog"};
    // Bound to GetSendList but declared void, so no list is handed back to C++.
    LuaCall<void()> PullErrorLogFromLua{_calls, "ErrorLog.GetSendList"};
    // The member and its Lua function share no wording, so look for SendManyHero in the scripts.
    LuaCall<void()> toLuaSendProtocolLog{_calls, "ErrorLog.SendManyHero"};

    // Analytics of guide flow and story playback
    LuaCall<void(int guide_id)> ClientFlow{_calls, "ReportTrackEvent.Guide_flow"};
    // Six of the seven arguments are ints, is_skipable among them, so only a misplaced story_name
    // would be caught by its type.
    LuaCall<void(int story_type, int story_id, String story_name, int story_index, int is_skipable, int reason,
                 int duration)>
        StoryPlay{_calls, "ReportTrackEvent.Story_play"};

    // Touches in the home (furniture, pets, passengers, characters, coaches) and home queries
    LuaCall<void(Vector3 pos, int typeID, String uid)> FurnitureClick{_calls, "PosClickHandler.OnFurnitureClick"};
    // Carries neither uid nor position, unlike FurnitureClick, so the call alone doesn't say which
    // piece was released.
    LuaCall<void()> FurnitureRelease{_calls, "PosClickHandler.OnReleaseFurniture"};
    LuaCall<void()> SpecialFurnitureRelease{_calls, "PosClickHandler.OnReleaseSpecialFurniture"};
    LuaCall<void()> FurniturePileUp{_calls, "PosClickHandler.OnFurniturePileUp"};
    LuaCall<void(int index)> HomeRoomIndex{_calls, "PosClickHandler.OnHomeRoomIndex"};
    LuaCall<void()> TrainClose{_calls, "PosClickHandler.OnTrainClose"};
    LuaCall<void(String data)> SpecialCharacterTouch{_calls, "PosClickHandler.OnSpecialCharacterTouch"};
    // Takes an int, where SpecialCharacterTouch takes a String.
    LuaCall<void(int param)> SpecialCharacterOver{_calls, "PosClickHandler.OnSpecialCharacterOver"};
    // The order differs from FurnitureClick: uid is second and the int last, while FurnitureClick
    // has typeID second and uid last.
    LuaCall<void(Vector3 pos, String uid, int cid)> SpecialFurnitureClick{_calls,
                                                                          "PosClickHandler.OnSpecialFurnitureClick"};
    LuaCall<void(String uid)> SpecialFurnitureClickRewards{_calls, "PosClickHandler.OnSpecialFurnitureClickRewards"};
    // Needs an index in front of the uid, which SpecialFurnitureClickRewards takes alone.
    LuaCall<void(int index, String uid)> SpecialFurnitureCollectRubbish{
        _calls, "PosClickHandler.OnSpecialFurnitureCollectRubbish"};
    // Looks furniture up by an int id; FurnitureTipIsActive further down takes a String ufid and
    // goes to another Lua table.
    LuaCall<bool(int id)> FurnitureTipIsHave{_calls, "PosClickHandler.OnSpecialFurnitureTipIsHave"};
    LuaCall<bool(int id)> IsCargoHold{_calls, "PosClickHandler.IsCargoHold"};
    // The script may run comfirm after the click has been handled, so the callback has to own what
    // it uses.
    LuaCall<void(Vector3 pos, String param, Callback comfirm)> PetClick{_calls, "PosClickHandler.PetClick"};
    LuaCall<void(Vector3 pos, String param, Callback comfirm)> PassengerClick{_calls, "PosClickHandler.PassengerClick"};
    // Has no position or param, unlike PetClick and PassengerClick, and names the character by an
    // int id.
    LuaCall<void(int characterId, Callback comfirm)> CharacterClick{_calls, "PosClickHandler.CharacterClick"};
    // The signature leaves the scale open, so check the script for whether the value runs to 1 or
    // to 100.
    LuaCall<float()> GetCoachDirtyPercent{_calls, "PosClickHandler.GetCoachDirtyPercent"};
    LuaCall<int(String)> GetFurnitureAnimationState{_calls, "PosClickHandler.GetFurnitureAnimationState"};
    LuaCall<int(String)> GetFurnitureSkinId{_calls, "PosClickHandler.GetFurnitureSkinId"};
    LuaCall<void(String)> RefreshLiveFurniture{_calls, "PosClickHandler.RefreshLiveFurniture"};
    LuaCall<void(String)> RefreshAutoSleep{_calls, "PosClickHandler.RefreshAutoSleep"};
    LuaCall<void(String, int)> GotoSleep{_calls, "PosClickHandler.GotoSleep"};
    LuaCall<bool(int id)> IsStopCarriage{_calls, "PosClickHandler.IsStopCarriage"};
    LuaCall<void(int)> ClickCoach{_calls, "PosClickHandler.ClickCoach"};

    // Wasteland map touches
    LuaCall<void(int)> ClickEntityUp{_calls, "WasteLandUtility.ClickEntityUp"};
    // Has the same signature as ClickEntityUp, so only the member name separates press from
    // release at the call.
    LuaCall<void(int)> ClickEntityDown{_calls, "WasteLandUtility.ClickEntityDown"};

    // Home state queries, adventure events and record lookup
    LuaCall<bool(String ufid)> FurnitureTipIsActive{_calls, "HomeUpdateHandler.FurnitureTipIsActive"};
    // Takes an index before the ufid, which is all that FurnitureTipIsActive needs.
    LuaCall<bool(int index, String ufid)> FurnitureRubbishTipIsActive{_calls,
                                                                      "HomeUpdateHandler.FurnitureRubbishTipIsActive"};
    LuaCall<void(int index)> AdvGameOver{_calls, "HomeUpdateHandler.AdvGameOver"};
    // Takes an id, while AdvGameOver and AdvStageStep take an index. All three are ints, so
    // passing the wrong kind compiles.
    LuaCall<void(int id)> AdvResourceGet{_calls, "HomeUpdateHandler.AdvResourceGet"};
    LuaCall<void(int index)> AdvStageStep{_calls, "HomeUpdateHandler.AdvStageStep"};
    LuaCall<bool(int id)> IsReachStation{_calls, "HomeUpdateHandler.IsReachStation"};
    LuaCall<void()> ExitHomeScene{_calls, "HomeUpdateHandler.ExitHomeScene"};
    // The table comes back as a Shared pointer, so the caller holds a reference while using it.
    // The type allows null, so test the result when the id may be unknown.
    LuaCall<Shared<LuaTable>(int id, String factoryName)> GetCA{_calls, "HomeUpdateHandler.GetCA"};

    // Train journey events and queries
    LuaCall<void(int sid, float distance, bool isAstern)> TrainStop{_calls, "Train.Stop"};
    // The distance is the only float, in third place among five ints. Numbers convert silently
    // between the two, so a misplaced argument may still compile.
    LuaCall<void(int sid, int eventId, float distance, int lineId, int areaId, int lv)> TrainEvent{_calls,
                                                                                                   "Train.Event"};
    // Goes to Train.Eventing and takes two ints, so it can't stand in for TrainEvent with its six
    // arguments.
    LuaCall<void(int, int)> TrainEventing{_calls, "Train.Eventing"};
    // The remaining time comes before the rush time; both are floats, so a swap would go
    // unnoticed.
    LuaCall<void(float remainTime, float rushTime)> TrainRush{_calls, "Train.Rush"};
    LuaCall<void(int sid, int boxId, int index, bool isAuto)> TrainBox{_calls, "Train.Box"};
    // The key calls carry no arguments, so the script learns only that the event happened and has
    // to take the rest from its own state.
    LuaCall<void()> TrainKeyDrive{_calls, "Train.KeyDrive"};
    LuaCall<void()> TrainKeyRush{_calls, "Train.KeyRush"};
    LuaCall<void()> TrainKeyStop{_calls, "Train.KeyStop"};
    LuaCall<void()> TrainKeyAstern{_calls, "Train.KeyAstern"};
    LuaCall<void()> TrainKeyBattleEventFinish{_calls, "Train.KeyBattleEventFinish"};
    LuaCall<void()> TrainArriving{_calls, "Train.Arriving"};
    LuaCall<void()> TrainTrailerStop{_calls, "Train.TrailerStop"};
    // The raw GameObject pointer comes last and doesn't extend the object's life, so a script that
    // stores it can't count on the object staying there.
    LuaCall<void(int clickEventId, int index, int areaId, String key, GameObject* gameObject)> TrainClickLevelEvent{
        _calls, "Train.ClickLevelEvent"};
    // The Lua name is CloseLevelEventIndexUI, with Index added and Click left out.
    LuaCall<void()> TrainCloseClickLevelEventUI{_calls, "Train.CloseLevelEventIndexUI"};
    LuaCall<void()> TrainBack{_calls, "Train.Back"};
    // Steps 1 to 3 are separate Lua functions that each take two ints; steps 2 and 3 are declared
    // further down.
    LuaCall<void(int, int)> TrainStrikeReadyStep1{_calls, "Train.StrikeReadyStep1"};
    // Takes a float after two ints, while TrainStrikeStart has only the two ints.
    LuaCall<void(int, int, float)> TrainStrike{_calls, "Train.Strike"};
    LuaCall<void()> TrainStrikeDialogClose{_calls, "Train.StrikeDialogClose"};
    LuaCall<void(int, int)> TrainStrikeStart{_calls, "Train.StrikeStart"};
    LuaCall<void(int, bool)> TrainStrikeFail{_calls, "Train.StrikeFail"};
    // The Lua name is PolluteClickEvent, and TrainDungeonEvent follows the same pattern with
    // DungeonClickEvent.
    LuaCall<void(int, int, int)> TrainPolluteEvent{_calls, "Train.PolluteClickEvent"};
    // Showing and hiding both go through SetRushEffectState, so there is no separate call for
    // hiding.
    LuaCall<void(bool)> TrainRushEffectShow{_calls, "Train.SetRushEffectState"};
    LuaCall<void(int, int, int)> TrainDungeonEvent{_calls, "Train.DungeonClickEvent"};
    // The Lua name keeps the Train prefix that TrainStop and TrainStrike drop, so the word appears
    // twice in the string.
    LuaCall<void(int)> TrainStrikeDisTrigger{_calls, "Train.TrainStrikeDisTrigger"};
    LuaCall<void()> TrainRushDelayComplete{_calls, "Train.RushDelayComplete"};
    LuaCall<void()> TrainRushLeave{_calls, "Train.RushLeave"};
    LuaCall<void(int, int)> TrainStrikeReadyStep2{_calls, "Train.StrikeReadyStep2"};
    LuaCall<void(int, int)> TrainStrikeReadyStep3{_calls, "Train.StrikeReadyStep3"};
    LuaCall<void()> TrainBacking{_calls, "Train.Backing"};
    LuaCall<float(int, bool)> GetTrainAcceleratedSpeedChange{_calls, "Train.GetTrainAcceleratedSpeedChange"};
    LuaCall<void()> TrainRushEnter{_calls, "Train.RushEnter"};
    LuaCall<float()> GetStrikePower{_calls, "Train.GetStrikePower"};
    LuaCall<float()> GetExtraBoxClickDistance{_calls, "Train.GetExtraBoxClickDistance"};
    LuaCall<float()> GetExtraMonsterClickDistance{_calls, "Train.GetExtraMonsterClickDistance"};
    LuaCall<bool()> GetIsAutoPickGoods{_calls, "Train.GetIsAutoPickGoods"};
    // The signature doesn't tie the returned bool to sta, so check the script before reading the
    // result as the new state. The same goes for SetBreakEffect.
    LuaCall<bool(bool sta)> SetSpeedEffect{_calls, "Train.SetSpeedEffect"};
    LuaCall<bool(bool sta)> SetBreakEffect{_calls, "Train.SetBreakEffect"};

    // Main-screen music
    LuaCall<bool()> PlayMainBGM{_calls, "UIMainUIController.PlayBGM"};

    // World-map events
    LuaCall<Value(story::MapEventBase* obj, int id, String args)> MapEventInit{_calls, "MapEventController.InitEvent"};
    // The sid comes before the id; both are ints, so a swap would compile.
    LuaCall<void(int sid, int id)> MapEventSetFlag{_calls, "MapEventController.SetFlag"};
    // Returns nothing to C++, so whatever the group is used for happens on the Lua side.
    LuaCall<void(int sid, String groupId)> MapEventGetGroup{_calls, "MapEventController.GetGroup"};

    // Automatic battle settings
    LuaCall<void()> ApplyAICoreSet{_calls, "UIAutoBattle.ApplyAICoreSet"};
    // The Lua name is just LoadData; the CardAI prefix exists only in C++.
    LuaCall<void()> CardAILoadData{_calls, "UIAutoBattle.LoadData"};
    // Asks whether automatic battle is on, which is a separate question from whether it is
    // available, answered by the next call. The Lua name has no On at the end.
    LuaCall<bool()> IsAutoBattleOn{_calls, "UIAutoBattle.IsAutoBattle"};
    LuaCall<bool()> IsAutoBattleAvailable{_calls, "UIAutoBattle.IsAutoBattleAvailable"};

    // Battle formulas on fixed-point numbers
    LuaCall<std::int64_t(std::int64_t atkSN, std::int64_t skillRateSN, std::int64_t makeDamageUpSN,
                         std::int64_t makeDamageDownSN, std::int64_t makeDamageMultiplierSN,
                         std::int64_t makeDamageByTypeUpSN, std::int64_t makeDamageByTypeDownSN,
                         std::int64_t makeDamageFinalUpSN, std::int64_t makeDamageFinalDownSN, std::int64_t defenceSN,
                         std::int64_t getDamageUpSN, std::int64_t getDamageDownSN, std::int64_t getDamageMultiplierSN,
                         std::int64_t getDamageByTypeUpSN, std::int64_t getDamageByTypeDownSN,
                         std::int64_t getDamageFinalUpSN, std::int64_t getDamageFinalDownSN, std::int64_t blockSN,
                         std::int64_t lvConstantSN, bool isStraightDamage, bool isIgnoreDefence)>
        CountDamage{_calls, "BattleFormula.CountDamage"};
    // Takes only attack and skill rate, so the defence, block and damage modifiers that
    // CountDamage receives can't affect the result.
    LuaCall<std::int64_t(std::int64_t iAtkSN, std::int64_t skillRateSN)> CountRealDamage{
        _calls, "BattleFormula.CountRealDamage"};
    // Turns a defence value alone into a fixed-point result; no attacker data goes in.
    LuaCall<std::int64_t(std::int64_t defSN)> CountDefPercent{_calls, "BattleFormula.CountDefPercent"};
    // The healer's up, down and multiplier values come before the receiver's three, in the same
    // order. All eight arguments are 64-bit integers, so a swap between the two groups compiles.
    LuaCall<std::int64_t(std::int64_t atkSN, std::int64_t skillRateSN, std::int64_t makeHealUpSN,
                         std::int64_t makeHealDownSN, std::int64_t makeHealMultiplierSN, std::int64_t getHealUpSN,
                         std::int64_t getHealDownSN, std::int64_t getHealMultiplierSN)>
        CountHeal{_calls, "BattleFormula.CountHeal"};
    // The second argument is a skill rate factor and the third a damage type rate, so the list
    // can't be copied from CountHeal.
    LuaCall<std::int64_t(std::int64_t atkSN, std::int64_t skillRateFactorSN, std::int64_t damageTypeRateSN)>
        CountShield{_calls, "BattleFormula.CountShield"};
    // The attack speed goes in as a fixed-point number, but the result is a plain int, unlike the
    // 64-bit results of the other formulas.
    LuaCall<int(std::int64_t atkSpeedSN, bool overMaxSpeed)> CountAtkSpeedInterval{
        _calls, "BattleFormula.CountAtkSpeedInterval"};

    // Bug-report tail lines
    LuaCall<void(int, String)> BugReporterTail{_calls, "BugLogReporter.AddTailCS"};

    // Volleyball mini-game screen
    LuaCall<void(int teamid)> StartQTE{_calls, "UIVolleyBallMainController.StartQTE"};
    LuaCall<void()> QTEOver{_calls, "UIVolleyBallMainController.QTEOver"};
    LuaCall<void()> ShowWin{_calls, "UIVolleyBallMainController.ShowWin"};
    LuaCall<void()> ShowLose{_calls, "UIVolleyBallMainController.ShowLose"};
    // The C++ side says Character where Lua says Role: this is OnRoleAnim, and the next call is
    // OnRoleAnimEnd.
    LuaCall<void(String, int, int)> onCharacterAnimation{_calls, "UIVolleyBallMainController.OnRoleAnim"};
    LuaCall<void(String, int, int)> onCharacterAnimationEnd{_calls, "UIVolleyBallMainController.OnRoleAnimEnd"};
    // The string starts with a lower-case letter, unlike OnRoleAnim above. Lua names are
    // case-sensitive, so keep it exactly as written.
    LuaCall<void(int)> onHitBall{_calls, "UIVolleyBallMainController.onHitBall"};
    // Bound to onHitBallSetTarget, which differs from the member name in its last part.
    LuaCall<void(String, int, int)> onHitBallInitTargetPos{_calls, "UIVolleyBallMainController.onHitBallSetTarget"};
    LuaCall<void(bool)> showNextRound{_calls, "UIVolleyBallMainController.showNextRound"};

    // Battle sub-panels
    LuaCall<void()> OpenSubUI{_calls, "BattleSubUI.OpenSubUI"};

    // Collaboration mode screen
    LuaCall<void(int buffid, int time)> buffTrigger{_calls, "UISorvennaMainController.TriggerBuff"};
    // Bound to UpdateGrid, so the word trigger won't be found in the string.
    LuaCall<void(int grid)> nextGridTrigger{_calls, "UISorvennaMainController.UpdateGrid"};
    // The score rate comes before the damage rate; both are floats, so their order isn't checked.
    LuaCall<void(float scoreRate, float damageRate)> strikeAry{_calls, "UISorvennaMainController.StrikeAry"};
    LuaCall<void(int, int)> strikeStaticMonster{_calls, "UISorvennaMainController.StrikeStaticMonster"};
    // Goes to the collaboration screen, while TrainRushEnter goes to the Train table; calling one
    // doesn't call the other.
    LuaCall<void()> QVTrainRushEnter{_calls, "UISorvennaMainController.TrainRushEnter"};
    LuaCall<void()> QVTrainRushDelay{_calls, "UISorvennaMainController.TrainRushDelay"};
    LuaCall<void()> QVTrainRushEnd{_calls, "UISorvennaMainController.TrainRushEnd"};
    LuaCall<void(float, float)> QVTrainRush{_calls, "UISorvennaMainController.OnRush"};
    LuaCall<void(int)> QVDoAttack{_calls, "UISorvennaMainController.DoAttack"};
    LuaCall<void(int, int)> OnTrainReachPoint{_calls, "UISorvennaMainController.OnTrainReachPoint"};
    // The Lua name drops the On prefix, while OnTrainReachPoint just above keeps it.
    LuaCall<void()> OnFollowMonsterSubDeath{_calls, "UISorvennaMainController.FollowMonsterSubDeath"};
    // All four arguments are Strings, so numbers have to be written as text by the caller and the
    // order of the params isn't checked.
    LuaCall<void(String eType, String param1, String param2, String param3)> QVDealSkillSpecialEvent{
        _calls, "UISorvennaMainController.DealSkillSpecialEvent"};
    // Bound to InitDirSelect, with three unnamed ints whose order the script defines.
    LuaCall<void(int, int, int)> QVSetPlayerDirSelect{_calls, "UISorvennaMainController.InitDirSelect"};
    LuaCall<void(int, int)> RefreshAmmo{_calls, "UISorvennaMainController.RefreshAmmo"};

    // Train battle screen
    LuaCall<void(float, float)> Reloading{_calls, "UITrainBattleController.Reloading"};
    // Takes a plain int, so a fixed-point result such as that of CountDamage has to be converted
    // before it is passed here.
    LuaCall<void(int)> TakeDamage{_calls, "UITrainBattleController.TakeDamage"};
};

}  // namespace rail
