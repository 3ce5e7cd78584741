/*
 * Publishes the characters of the home to a class registry, so that code holding only a name such
 * as "oriv.home.AnimePart" can reach the C++ type and its members. DescribeCharacters is the entry
 * point: it takes in the rooms, then runs the helpers one after another and ends with
 * HomeCharacter. The helpers share nothing but the registry passed to them, and each binds text
 * names to member pointers, or to small lambdas where a pointer would not do. Order matters to a
 * reader: a base such as CharacterPart or CharacterState is registered before the types that name
 * it as theirs.
 */
#include "base/registry/class_builder.h"
#include "data/framework/product_rows.h"
#include "home/characters/find_path.h"
#include "home/characters/home_character.h"
#include "home/describe.h"
#include "home/furniture/home_furniture.h"
#include "records/home_chat_content_ca.h"
#include "train/touch/touch_handler.h"
#include "train/world/home_time_manager.h"

namespace rail::home {
namespace {

using engine::Vector3;

// The kind is a template argument, so each use makes a plain function with nothing to capture,
// which can be handed to Property like any other getter. PartOfKind<enPart::ani>, for instance,
// becomes a function that calls GetPart(enPart::ani). A getter for a new kind needs only another
// Property line in DescribeCharacters.
template <enPart kind>
CharacterPart* PartOfKind(const HomeCharacter& character) {
    // The result goes on just as GetPart gives it, typed as the base CharacterPart. No cast to the
    // concrete part and no null check happens here.
    return character.GetPart(kind);
}

// Each entry pairs a text with the C++ enumerator, so the numbers follow the enum declarations and
// are not repeated here. The texts do not follow: renaming an enumerator leaves its text as it
// was, and a new enumerator stays unknown by name until it gets an entry.
void DescribeCharacterEnumerations(ClassRegistry& classes) {
    // The values count up from 0 in the order of the declaration: ai is 0, ani is 2, effect is 13,
    // changeSkin is 14 and max is 15. Putting a new kind in the middle shifts the numbers after
    // it, and with them the order in which parts are set up and updated. The last two are listed
    // although neither is the kind of a part.
    classes.AddEnumeration<enPart>("oriv.home.enPart", {{"ai", enPart::ai},
                                                        {"flag", enPart::flag},
                                                        {"ani", enPart::ani},
                                                        {"tran", enPart::tran},
                                                        {"move", enPart::move},
                                                        {"sta", enPart::sta},
                                                        {"pick", enPart::pick},
                                                        {"flip", enPart::flip},
                                                        {"group", enPart::group},
                                                        {"face", enPart::face},
                                                        {"talk", enPart::talk},
                                                        {"tag", enPart::tag},
                                                        {"work", enPart::work},
                                                        {"effect", enPart::effect},
                                                        {"changeSkin", enPart::changeSkin},
                                                        {"max", enPart::max}});
    classes.AddEnumeration<enHomeProType>("oriv.home.enHomeProType", {{"normal", enHomeProType::normal},
                                                                      {"trainman", enHomeProType::trainman},
                                                                      {"speical", enHomeProType::speical}});
    // Of these states, the ones with a class of their own registered below are idle, emoj, move
    // and work. The others can still be named as values.
    classes.AddEnumeration<enCharacterStates>("oriv.home.enCharacterStates", {{"empty", enCharacterStates::empty},
                                                                              {"born", enCharacterStates::born},
                                                                              {"idle", enCharacterStates::idle},
                                                                              {"move", enCharacterStates::move},
                                                                              {"work", enCharacterStates::work},
                                                                              {"emoj", enCharacterStates::emoj},
                                                                              {"leave", enCharacterStates::leave},
                                                                              {"wait", enCharacterStates::wait},
                                                                              {"pick", enCharacterStates::pick},
                                                                              {"normal", enCharacterStates::normal}});
    // These overlap in name with the character states: empty, wait and move occur in both lists.
    // They are separate scoped enums under separate type names, so equal texts need not mean equal
    // numbers; wait is 2 here only if the declaration has the same order as this list.
    classes.AddEnumeration<enMoveStates>("oriv.home.enMoveStates", {{"empty", enMoveStates::empty},
                                                                    {"find", enMoveStates::find},
                                                                    {"wait", enMoveStates::wait},
                                                                    {"move", enMoveStates::move},
                                                                    {"stop", enMoveStates::stop},
                                                                    {"error", enMoveStates::error}});
    classes.AddEnumeration<GroupSta>(
        "oriv.home.GroupSta", {{"idle", GroupSta::idle}, {"working", GroupSta::working}, {"moving", GroupSta::moving}});
}

// Three ways of binding are mixed here. A method with one signature is bound by its pointer.
// ChangeSkin, LoadSpineEffectGo and UnLoadSpineEffectGo are overloaded, so a bare pointer would be
// ambiguous and a lambda picks the overload by its parameters. AddSpineEffectRes takes a struct,
// which its lambdas build from loose values. The unary plus turns a lambda without captures into
// an ordinary function pointer.
void DescribeAnimePart(ClassRegistry& classes) {
    using Skins = std::vector<CharacterUtil::CharacterSkinInfo>;
    // A member pointer carries no default arguments, so the braces after a method give values for
    // its last parameters. Play with {true, nullptr} loops and has no callback, as in the header.
    // LoadModel and ForceLoadModel get -1, which is not above 0 and so selects none of the other
    // figures. PlayOnce has no entry; Play with false for the loop does the same. The short
    // AddSpineEffectRes sets only the position, which leaves the scale at {1, 1, 1} and the layer
    // at 0.
    classes.Add<AnimePart, CharacterPart>("oriv.home.AnimePart")
        .ReadOnlyField("model", &AnimePart::model)
        .ReadOnlyField("shadowModel", &AnimePart::shadowModel)
        .ReadOnlyField("resPath", &AnimePart::resPath)
        .ReadOnlyField("aniName", &AnimePart::aniName)
        .ReadOnlyField("isAniLoop", &AnimePart::isAniLoop)
        .ReadOnlyField("localPos", &AnimePart::localPos)
        .ReadOnlyField("localScale", &AnimePart::localScale)
        .ReadOnlyField("faceName", &AnimePart::faceName)
        .ReadOnlyField("toLoadResState", &AnimePart::toLoadResState)
        .Field("IsActive", &AnimePart::IsActive)
        .Property("IsLoaded", &AnimePart::IsLoaded)
        .Property("_isShow", &AnimePart::_isShow)
        .Method("ForceLoadModel", &AnimePart::ForceLoadModel, {-1})
        .Method("SetToLoadResState", &AnimePart::SetToLoadResState)
        .Method("LoadModel", &AnimePart::LoadModel, {-1})
        .Method("UnloadModel", &AnimePart::UnloadModel)
        .Method("InitSkeletonDataAsset", &AnimePart::InitSkeletonDataAsset)
        .Method("ApplyModelProperty", &AnimePart::ApplyModelProperty)
        .Method("ResetModelProperty", &AnimePart::ResetModelProperty)
        .Method("SetModelActive", &AnimePart::SetModelActive)
        .Method("Play", &AnimePart::Play, {true, nullptr})
        .Method("Pause", &AnimePart::Pause)
        .Method("ContainsAnimationName", &AnimePart::ContainsAnimationName)
        .Method("CheckHasBeforeAnim", &AnimePart::CheckHasBeforeAnim)
        .Method("CheckHasAfterAnim", &AnimePart::CheckHasAfterAnim)
        .Method("SetLocalPosition", &AnimePart::SetLocalPosition)
        .Method("SetLocalPositionAdd", &AnimePart::SetLocalPositionAdd)
        .Method("ResetModelPosition", &AnimePart::ResetModelPosition)
        .Method("SyncView", &AnimePart::SyncView)
        .Method("DoLocalMove", &AnimePart::DoLocalMove, {nullptr})
        .Method("SetLocalScale", &AnimePart::SetLocalScale)
        .Method("SetFilp", &AnimePart::SetFilp)
        .Method("SetFace", &AnimePart::SetFace)
        .Method("SetSortOrder", &AnimePart::SetSortOrder)
        .Method("SetLayer", &AnimePart::SetLayer)
        .Method("SwitchShaderToOutlineSettings", &AnimePart::SwitchShaderToOutlineSettings)
        .Method("SetOutlineColor", &AnimePart::SetOutlineColor)
        .Method("SetRenderQueue", &AnimePart::SetRenderQueue)
        .Method("GetBonePos", &AnimePart::GetBonePos)
        .Method("GetBoneRot", &AnimePart::GetBoneRot)
        .Method("GetBoneEuler", &AnimePart::GetBoneEuler)
        .Method("ChangeSpineSkin", &AnimePart::ChangeSpineSkin)
        .Method("ChangeSpineAttachment", &AnimePart::ChangeSpineAttachment)
        .Method("InitSkin", &AnimePart::InitSkin)
        .Method("SetSkin", &AnimePart::SetSkin)
        .Method("SetSpineEffectGoActive", &AnimePart::SetSpineEffectGoActive)
        .Method(
            "ChangeSkin", +[](AnimePart& part, std::string_view takeOn,
                              std::string_view takeOff) { part.ChangeSkin(takeOn, takeOff); })
        .Method(
            "ChangeSkin",
            +[](AnimePart& part, const Skins& takeOn, const Skins& takeOff) { part.ChangeSkin(takeOn, takeOff); })
        .Method(
            "AddSpineEffectRes", +[](AnimePart& part, const String& path,
                                     Vector3 position) { part.AddSpineEffectRes(path, {.localPosition = position}); })
        .Method(
            "AddSpineEffectRes",
            +[](AnimePart& part, const String& path, Vector3 position, Vector3 angles, Vector3 scale, int layer) {
                // The braces fill SpineEffectData by position: localPosition, localEulerAngles,
                // localScale, layer. The first three have the same type, so reordering the struct
                // or these arguments would still compile and would quietly swap, say, angles and
                // scale.
                part.AddSpineEffectRes(path, {position, angles, scale, layer});
            })
        .Method(
            "LoadSpineEffectGo",
            +[](AnimePart& part, const String& path, Vector3 position, Vector3 angles, Vector3 scale, int layer) {
                // This relies on the same field order as the longer AddSpineEffectRes. Since every
                // field is given, the struct's own defaults do not apply: a caller who passes a
                // zero scale gets {0, 0, 0} and not {1, 1, 1}.
                part.LoadSpineEffectGo(path, {position, angles, scale, layer});
            })
        .Method(
            "LoadSpineEffectGo", +[](AnimePart& part) { part.LoadSpineEffectGo(); })
        .Method(
            "UnLoadSpineEffectGo", +[](AnimePart& part) { part.UnLoadSpineEffectGo(); })
        .Method(
            "UnLoadSpineEffectGo", +[](AnimePart& part, const String& path) { part.UnLoadSpineEffectGo(path); });
}

// The four parts here name CharacterPart as their base, which is where their `type` and `master`
// are registered. They are therefore not repeated for each part.
void DescribeMotionParts(ClassRegistry& classes) {
    // The room index can be read by name but not assigned. Positions come in two pairs, SetPos
    // with GetPos and SetWorldPos with GetWorldPos; a value read with one pair should not be
    // written with the other.
    classes.Add<TranPart, CharacterPart>("oriv.home.TranPart")
        .ReadOnlyField("curRoomIdx", &TranPart::curRoomIdx)
        .Method("SetPos", &TranPart::SetPos)
        .Method("SetWorldPos", &TranPart::SetWorldPos)
        .Method("FixZ", &TranPart::FixZ)
        .Method("GetPos", &TranPart::GetPos)
        .Method("GetWorldPos", &TranPart::GetWorldPos);
    // MovePos is overloaded, so two lambdas tell the forms apart: one takes no tile, the other a
    // tile pointer that is passed on unchecked. Both return what MovePos returns, so the caller
    // keeps the result. The moveInBg fields can be assigned directly, while `target` can only be
    // read.
    classes.Add<MovePart, CharacterPart>("oriv.home.MovePart")
        .ReadOnlyField("target", &MovePart::target)
        .Field("moveInBg", &MovePart::moveInBg)
        .Field("enter", &MovePart::enter)
        .Field("waitInBg", &MovePart::waitInBg)
        .Field("moveInBgSpeed", &MovePart::moveInBgSpeed)
        .Field("moveInBgAnim", &MovePart::moveInBgAnim)
        .Field("moveInBgTarget", &MovePart::moveInBgTarget)
        .Field("animDelayFrameNum", &MovePart::animDelayFrameNum)
        .Property("IsMoving", &MovePart::IsMoving)
        .Property("IsError", &MovePart::IsError)
        .Property("MoveTime", &MovePart::MoveTime)
        .Method("Stop", &MovePart::Stop)
        .Method(
            "MovePos", +[](MovePart& part) { return part.MovePos(); })
        .Method(
            "MovePos", +[](MovePart& part, TileVO* tile) { return part.MovePos(tile); });
    // `faceToRight` is offered for reading only, so a caller by name has to use the methods to
    // turn the character and cannot set the flag alone.
    classes.Add<FlipPart, CharacterPart>("oriv.home.FlipPart")
        .ReadOnlyField("faceToRight", &FlipPart::faceToRight)
        .Method("SetFlip", &FlipPart::SetFlip)
        .Method("FlipBack", &FlipPart::FlipBack)
        .Method("SetDir", &FlipPart::SetDir);
    classes.Add<FacePart, CharacterPart>("oriv.home.FacePart")
        .ReadOnlyField("curTime", &FacePart::curTime)
        .Method("ChangeFace", &FacePart::ChangeFace)
        .Method("ResetFace", &FacePart::ResetFace);
}

// HomeGroup sits among the parts because GroupPart has a `group` field, but it is not a part
// itself. The other five types here are.
void DescribeActivityParts(ClassRegistry& classes) {
    // Fields bound with Field are written straight through a data member pointer, so assigning
    // opUfId, opIndex or workTime by name runs none of the code in SetOpData or SetWorkTime.
    // `curWork` and `opTile` have no such direct way in.
    classes.Add<WorkPart, CharacterPart>("oriv.home.WorkPart")
        .ReadOnlyField("curWork", &WorkPart::curWork)
        .ReadOnlyField("opTile", &WorkPart::opTile)
        .Field("lastWork", &WorkPart::lastWork)
        .Field("workTime", &WorkPart::workTime)
        .Field("workPause", &WorkPart::workPause)
        .Field("opUfId", &WorkPart::opUfId)
        .Field("opIndex", &WorkPart::opIndex)
        .Field("opStartTime", &WorkPart::opStartTime)
        .Field("opTime", &WorkPart::opTime)
        .Method("SetWork", &WorkPart::SetWork)
        .Method("SetWorkTime", &WorkPart::SetWorkTime)
        .Method("SetLastWork", &WorkPart::SetLastWork)
        .Method("WorkOver", &WorkPart::WorkOver)
        .Method("SetOpData", &WorkPart::SetOpData)
        .Method("SetOpTime", &WorkPart::SetOpTime)
        .Method("ResetOpData", &WorkPart::ResetOpData);
    // SetOrderDrink is registered with a second parameter, a bool that the lambda leaves unnamed
    // and drops. It defaults to false, and passing true gives the same call: only the path reaches
    // the part. The parameter has to stay for as long as callers pass two arguments.
    classes.Add<PickPart, CharacterPart>("oriv.home.PickPart")
        .Field("leftPick", &PickPart::leftPick)
        .Field("rightPick", &PickPart::rightPick)
        .Field("leftPickTF", &PickPart::leftPickTF)
        .Field("rightPickTF", &PickPart::rightPickTF)
        .Field("followBone", &PickPart::followBone)
        .Field("afterTakeOrderWalkAnim", &PickPart::afterTakeOrderWalkAnim)
        .ReadOnlyField("foodObj", &PickPart::foodObj)
        .ReadOnlyField("dirnkObj", &PickPart::dirnkObj)
        .ReadOnlyField("orderFoodPath", &PickPart::orderFoodPath)
        .ReadOnlyField("orderDrinkPath", &PickPart::orderDrinkPath)
        .Method("SetPick", &PickPart::SetPick)
        .Method("ReleasePick", &PickPart::ReleasePick)
        .Method("SetOrderFood", &PickPart::SetOrderFood)
        .Method("SetOrderDrink", +[](PickPart& part, const String& path, bool) { part.SetOrderDrink(path); }, {false})
        .Method("SetOrderFoodFollowBone", &PickPart::SetOrderFoodFollowBone)
        .Method("ReleaseOrderFood", &PickPart::ReleaseOrderFood)
        .Method("ReleaseOrderDrink", &PickPart::ReleaseOrderDrink);
    // No base is named, so a group has neither the `type` nor the `master` of a part. `leader` is
    // given a getter without a setter, unlike curTile of HomeCharacter, so it can be read but not
    // assigned, while `curSta` can be both.
    classes.Add<HomeGroup>("oriv.home.HomeGroup")
        .ReadOnlyField("member", &HomeGroup::member)
        .Field("curSta", &HomeGroup::curSta)
        .Property("leader", &HomeGroup::leader)
        .Method("Join", &HomeGroup::Join)
        .Method("Leave", &HomeGroup::Leave)
        .Method("BreakUp", &HomeGroup::BreakUp);
    classes.Add<GroupPart, CharacterPart>("oriv.home.GroupPart")
        .ReadOnlyField("group", &GroupPart::group)
        .Method("MakeGroup", &GroupPart::MakeGroup)
        .Method("JoinGroup", &GroupPart::JoinGroup)
        .Method("LeaveGroup", &GroupPart::LeaveGroup)
        .Method("BreakUpGroup", &GroupPart::BreakUpGroup)
        .Method("CheckExist", &GroupPart::CheckExist)
        .Method("CheckIsLeader", &GroupPart::CheckIsLeader);
    // The default of false fills the last parameter of SetFlag when it is left out. HomeCharacter
    // registers its own AddFlag and GetFlag as well, so those two names exist on both the
    // character and this part.
    classes.Add<FlagPart, CharacterPart>("oriv.home.FlagPart")
        .Method("SetFlag", &FlagPart::SetFlag, {false})
        .Method("AddFlag", &FlagPart::AddFlag)
        .Method("GetFlag", &FlagPart::GetFlag);
    classes.Add<TagPart, CharacterPart>("oriv.home.TagPart")
        .ReadOnlyField("tagsDic", &TagPart::tagsDic)
        .Method("Add", &TagPart::Add)
        .Method("Delete", &TagPart::Delete)
        .Method("Find", &TagPart::Find)
        .Method("IsHaveTag", &TagPart::IsHaveTag);
}

// These are three parts and TalkBubble, which derives from the engine's Behaviour. It is thus a
// component of a scene object and not one of the character's enPart kinds.
void DescribeInteractionParts(ClassRegistry& classes) {
    // All the fields are writable, because the bubble is a component whose references may be
    // filled in from outside. None of them passes through a setter.
    classes.Add<TalkBubble, engine::Behaviour>("oriv.home.TalkBubble")
        .Field("talk", &TalkBubble::talk)
        .Field("txt", &TalkBubble::txt)
        .Field("talkBg", &TalkBubble::talkBg)
        .Field("contentBg", &TalkBubble::contentBg)
        .Field("talkBtn", &TalkBubble::talkBtn)
        .Field("automaticTalk", &TalkBubble::automaticTalk)
        .Field("target", &TalkBubble::target)
        .Method("Init", &TalkBubble::Init)
        .Method("SetRes", &TalkBubble::SetRes)
        .Method("SetText", &TalkBubble::SetText)
        .Method("EnableAutomaticTalk", &TalkBubble::EnableAutomaticTalk)
        .Method("DisableAutomaticTalk", &TalkBubble::DisableAutomaticTalk)
        .Method("UnActive", &TalkBubble::UnActive);
    // DoChat is registered with one parameter more than the C++ method has. The first four go on
    // in order, and the two floats stand side by side as bubble time and then wait time, so a swap
    // would compile unnoticed. The fifth defaults to nullptr and is dropped, so no caller may wait
    // for it to be called.
    classes.Add<TalkPart, CharacterPart>("oriv.home.TalkPart")
        .Property("isOver", &TalkPart::isOver)
        .Method("SetTalkFace", &TalkPart::SetTalkFace)
        .Method("DoTalk", &TalkPart::DoTalk)
        // Scripts may pass a callback, which no talk has ever called.
        .Method("DoChat",
                +[](TalkPart& part, const String& content, const String& emoji, float bubbleTime, float waitTime,
                    const std::function<void()>&) { part.DoChat(content, emoji, bubbleTime, waitTime); },
                {nullptr})
        .Method("DoAutomaticTalk", &TalkPart::DoAutomaticTalk, {nullptr})
        .Method("AutomaticTalk", &TalkPart::AutomaticTalk)
        .Method("ShowBubble", &TalkPart::ShowBubble)
        .Method("HideBubble", &TalkPart::HideBubble);
    // SetCharacterTouchEvent has a form without arguments and one with two texts, hence the two
    // lambdas. `resPath` is this part's own field and is separate from the one of the same name in
    // AnimePart.
    classes.Add<EffectPart, CharacterPart>("oriv.home.EffectPart")
        .ReadOnlyField("touchHandler", &EffectPart::touchHandler)
        .ReadOnlyField("childTouchHandler", &EffectPart::childTouchHandler)
        .ReadOnlyField("resPath", &EffectPart::resPath)
        .ReadOnlyField("isOutLine", &EffectPart::isOutLine)
        .Method("ShowOutline", &EffectPart::ShowOutline)
        .Method("HideOutline", &EffectPart::HideOutline)
        .Method("SetTouchEvent", &EffectPart::SetTouchEvent)
        .Method("SetTouchEventWithObj", &EffectPart::SetTouchEventWithObj)
        .Method("SetTouchEventPos", &EffectPart::SetTouchEventPos)
        .Method("SetLayer", &EffectPart::SetLayer)
        .Method("SetPassengerTouchEvent", &EffectPart::SetPassengerTouchEvent)
        .Method("SetPetTouchEvent", &EffectPart::SetPetTouchEvent)
        .Method("PassengerBubbleConfirm", &EffectPart::PassengerBubbleConfirm)
        .Method("BubbleConfirm", &EffectPart::BubbleConfirm)
        .Method(
            "SetCharacterTouchEvent", +[](EffectPart& part) { part.SetCharacterTouchEvent(); })
        .Method(
            "SetCharacterTouchEvent", +[](EffectPart& part, const String& panel, const String& param) {
                // Both texts go on as they are, empty ones included; this form never falls back to
                // the one without arguments.
                part.SetCharacterTouchEvent(panel, param);
            });
    // The registered name has an extra "AI" segment that the other parts lack, so a lookup under
    // "oriv.home.AIPart" would not match this entry. Of the three tree fields only `nextTree` can
    // be assigned; `curTree` and `lastTree` are for reading.
    classes.Add<AIPart, CharacterPart>("oriv.home.AI.AIPart")
        .ReadOnlyField("curTree", &AIPart::curTree)
        .ReadOnlyField("lastTree", &AIPart::lastTree)
        .Field("nextTree", &AIPart::nextTree)
        .Property("IsPlaying", &AIPart::IsPlaying)
        .Property("BehaviorTree", &AIPart::BehaviorTree)
        .Property("timeMgr", &AIPart::timeMgr)
        .Method("Play", &AIPart::Play)
        .Method("Stop", &AIPart::Stop)
        .Method("Pause", &AIPart::Pause)
        .Method("RePlay", &AIPart::RePlay)
        .Method("SafeStop", &AIPart::SafeStop)
        .Method("CanUpdateAI", &AIPart::CanUpdateAI);
}

// AIPath and Pathfinder are the two types in these helpers with a Constructor entry, so a caller
// can make them by name. PathfindManager is reached through a static method instead.
void DescribePathSearch(ClassRegistry& classes) {
    classes.Add<AIPath>("oriv.home.AIPath")
        .Constructor<>()
        .Method("SetPath", &AIPath::SetPath)
        .Method("GoNext", &AIPath::GoNext);
    // The first argument is a pointer and may be null as far as the type goes, but the map and
    // both tiles are references and must exist. The single nullptr is the default for the last
    // parameter, the completion callback. The results, `foundPath` and `jobDone`, can only be
    // read.
    classes.Add<Pathfinder>("oriv.home.Pathfinder")
        .Constructor<Occupant*, HomeMapVO&, TileVO&, TileVO&, Pathfinder::PathfindingJobComplete>({nullptr})
        .ReadOnlyField("foundPath", &Pathfinder::foundPath)
        .ReadOnlyField("jobDone", &Pathfinder::jobDone)
        .Method("FindPath", &Pathfinder::FindPath)
        .Method("NotifyComplete", &Pathfinder::NotifyComplete);
    // There is no Constructor entry: a caller first gets the instance from GetInstance and then
    // makes requests on it. The callback of RequestPathfind may be left out, which passes nullptr.
    classes.Add<PathfindManager>("oriv.home.PathfindManager")
        .Static("GetInstance", &PathfindManager::GetInstance)
        .Method("RequestPathfind", &PathfindManager::RequestPathfind, {nullptr});
}

// The base state comes first, then the four states derived from it, then the machine. StateMachine
// derives from CharacterPart and not from CharacterState, so it has `master` and `type` but not
// `staType`.
void DescribeCharacterStates(ClassRegistry& classes) {
    // GotoState has defaults for its last two parameters here, and for its last three in
    // StateMachine. The two methods share a name but not a parameter list, so a call cannot be
    // moved from one to the other unchanged.
    classes.Add<CharacterState>("oriv.home.state.CharacterState")
        .ReadOnlyField("staType", &CharacterState::staType)
        .Property("IsCur", &CharacterState::IsCur)
        .Method("CanEnter", &CharacterState::CanEnter)
        .Method("CanLeave", &CharacterState::CanLeave)
        .Method("GotoState", &CharacterState::GotoState, {nullptr, false});
    // This is the only field of a state that can be assigned by name; the fields of the other
    // states are for reading.
    classes.Add<IdleState, CharacterState>("oriv.home.state.IdleState")
        .Field("recoverAiTime", &IdleState::recoverAiTime);
    classes.Add<EmojState, CharacterState>("oriv.home.state.EmojState")
        .ReadOnlyField("isEnd", &EmojState::isEnd)
        .ReadOnlyField("still", &EmojState::still)
        .Method("AnimeOver", &EmojState::AnimeOver);
    // The names here differ from those of MovePart only in case: `isMoving` and `isError` belong
    // to the state, `IsMoving` and `IsError` to the part. `tarTile` and `finalTile` are separate
    // fields and need not hold the same tile.
    classes.Add<MoveState, CharacterState>("oriv.home.state.MoveState")
        .ReadOnlyField("enSta", &MoveState::enSta)
        .ReadOnlyField("tarTile", &MoveState::tarTile)
        .ReadOnlyField("finalTile", &MoveState::finalTile)
        .Property("isMoving", &MoveState::isMoving)
        .Property("isError", &MoveState::isError)
        .Method("Stop", &MoveState::Stop);
    classes.Add<WorkState, CharacterState>("oriv.home.state.WorkState")
        .ReadOnlyField("startTime", &WorkState::startTime)
        .Property("homeFurniture", &WorkState::homeFurniture)
        .Method("Reset", &WorkState::Reset);
    // HomeCharacter offers this part as `stateMachine`, under the kind enPart::sta.
    classes.Add<StateMachine, CharacterPart>("oriv.home.StateMachine")
        .Property("curState", &StateMachine::curState)
        .Method("GetState", &StateMachine::GetState)
        .Method("GotoState", &StateMachine::GotoState, {nullptr, false, nullptr})
        .Method("ForceInitWorkState", &StateMachine::ForceInitWorkState);
}

}  // namespace

// Call this once the registry exists; everything else in this namespace is private to the file. A
// new part needs an entry in one of the helpers, and also a Property in the HomeCharacter chain if
// it is to be read as a member of the character.
void DescribeCharacters(ClassRegistry& classes) {
    // HomeCharacter names Occupant as its base, and several methods take TileVO or RoomVO. None of
    // these is registered here, so the room descriptions are brought in before anything else.
    classes.Include(DescribeRooms);
    DescribeCharacterEnumerations(classes);
    // This has to stand before the helpers below, which name CharacterPart as a base. `master` is
    // a reference, and C++ has no pointer to a reference member, so a lambda returns its address;
    // the result is therefore never null. `type` is const and can only be read.
    classes.Add<CharacterPart>("oriv.home.CharacterPart")
        .ReadOnlyField("type", &CharacterPart::type)
        .Property(
            "master", +[](const CharacterPart& part) { return &part.master; });
    DescribeAnimePart(classes);
    DescribeMotionParts(classes);
    DescribeActivityParts(classes);
    DescribeInteractionParts(classes);
    DescribePathSearch(classes);
    DescribeCharacterStates(classes);
    // The fourteen part properties cover each kind from ai to effect; changeSkin and max have
    // none. All are typed as CharacterPart, whatever the part really is. `curTile` is the one
    // property with a setter, so assigning it runs SetCurTile. SetRoom and DistanceSq are
    // overloaded and go through lambdas: those for SetRoom return nothing, those for DistanceSq
    // pass the distance back. The index form of SetRoom has no default for `autoSetTile`, so
    // callers must give it.
    classes.Add<HomeCharacter, Occupant>("oriv.home.HomeCharacter")
        .Field("id", &HomeCharacter::id)
        .Field("uId", &HomeCharacter::uId)
        .Field("aiTree", &HomeCharacter::aiTree)
        .Field("pro", &HomeCharacter::pro)
        .Field("isReceptionist", &HomeCharacter::isReceptionist)
        .Field("targetCharacter", &HomeCharacter::targetCharacter)
        .Field("IsChatClick", &HomeCharacter::IsChatClick)
        .Field("IsChat", &HomeCharacter::IsChat)
        .Field("inClickNav", &HomeCharacter::inClickNav)
        .Field("isStop", &HomeCharacter::isStop)
        .Field("needRecycle", &HomeCharacter::needRecycle)
        .ReadOnlyField("view", &HomeCharacter::view)
        .ReadOnlyField("RoomIdx", &HomeCharacter::RoomIdx)
        .ReadOnlyField("x_SN", &HomeCharacter::x_SN)
        .ReadOnlyField("y_SN", &HomeCharacter::y_SN)
        .ReadOnlyField("z_SN", &HomeCharacter::z_SN)
        .Property("aiPart", PartOfKind<enPart::ai>)
        .Property("flagPart", PartOfKind<enPart::flag>)
        .Property("animePart", PartOfKind<enPart::ani>)
        .Property("tranPart", PartOfKind<enPart::tran>)
        .Property("movePart", PartOfKind<enPart::move>)
        .Property("stateMachine", PartOfKind<enPart::sta>)
        .Property("pickPart", PartOfKind<enPart::pick>)
        .Property("flipPart", PartOfKind<enPart::flip>)
        .Property("groupPart", PartOfKind<enPart::group>)
        .Property("facePart", PartOfKind<enPart::face>)
        .Property("talkPart", PartOfKind<enPart::talk>)
        .Property("tagPart", PartOfKind<enPart::tag>)
        .Property("workPart", PartOfKind<enPart::work>)
        .Property("effectPart", PartOfKind<enPart::effect>)
        .Method("GetPart", &HomeCharacter::GetPart)
        .Method("SetTile", &HomeCharacter::SetTile)
        .Method("GetTile", &HomeCharacter::GetTile)
        .Method("ResetRandomTile", &HomeCharacter::ResetRandomTile)
        .Method("ResetAIPart", &HomeCharacter::ResetAIPart)
        .Method("SetLayer", &HomeCharacter::SetLayer)
        .Method("GetPos", &HomeCharacter::GetPos)
        .Method("SetLocalPositionNoY", &HomeCharacter::SetLocalPositionNoY)
        .Method("ChangeBoxColiider", &HomeCharacter::ChangeBoxColiider)
        .Method("ResetBoxCollider", &HomeCharacter::ResetBoxCollider)
        .Method("AddFlag", &HomeCharacter::AddFlag)
        .Method("GetFlag", &HomeCharacter::GetFlag)
        .Method("CheckSleepRemainTimeShow", &HomeCharacter::CheckSleepRemainTimeShow)
        .Property("curTile", &HomeCharacter::curTile, &HomeCharacter::SetCurTile)
        .Method(
            "SetRoom",
            +[](HomeCharacter& character, int index, bool autoSetTile) { character.SetRoom(index, autoSetTile); })
        .Method(
            "SetRoom", +[](HomeCharacter& character, const RoomVO& room) { character.SetRoom(room); })
        .Method(
            "DistanceSq",
            +[](HomeCharacter& character, const HomeCharacter& other) { return character.DistanceSq(other); })
        .Method(
            "DistanceSq", +[](HomeCharacter& character, const TileVO& tile) { return character.DistanceSq(tile); });
    // This takes the registry itself and not the builder above, so what it adds is separate from
    // the entry of HomeCharacter.
    AddProducts<HomePet>(classes);
}

}  // namespace rail::home
