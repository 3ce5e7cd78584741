/*
 * Registers the furniture classes under the names by which scripts reach them. DescribeFurniture
 * is the way in and calls one helper for each larger class. Members whose C++ form does not suit a
 * script go through small adapters: a map of pointers becomes a ValueMap, and limits changed by a
 * call come back in a tuple. The quoted names are what scripts look up, so renaming a C++ member
 * is harmless as long as its string stays, while changing a string breaks the scripts that use it.
 */
#include "base/registry/class_builder.h"
#include "base/registry/results.h"
#include "data/framework/product_rows.h"
#include "home/describe.h"
#include "home/furniture/furniture_click_button.h"
#include "home/furniture/home_furniture.h"
#include "records/coach_ca.h"
#include "ui/support/runtime_field.h"

namespace rail::home {

namespace {

// Turns the result of GetUsePositions into a map from tile to position that a script can hold. The
// template argument picks whose positions are asked for, so one body serves both
// GetOpTileVoAndActionDic (false) and GetTrainManOpTileVoAndActionDic (true).
template <bool isTrainman>
Value UsePositionsByTile(HomeFurniture& piece) {
    // Each call builds a new map, so adding or removing entries in it does not touch the piece.
    auto map = MakeShared<ValueMap>();
    for (const auto& [tile, position] : piece.GetUsePositions(isTrainman)) {
        // The values are pointers to the existing position objects, not copies. Dropping const
        // lets them be stored in a Value, but it also means that a change made through the map
        // reaches the original object.
        map->items.emplace_back(tile, const_cast<HomeFurnitureOpPosVO*>(position));
    }
    return map;
}

// The wrapped method adjusts the two clamps it is given. Here they are local copies, so a script
// gets the outcome only through the tuple, in the order allowed, left, right. The limits are
// returned whether or not the first element is true.
std::tuple<bool, int, int> ClampByCoachForScript(HomeFurniture& piece, const CoachCA& coach, int compareX,
                                                 int leftClamp, int rightClamp) {
    const bool isAllowed = piece.GetLeftRightClampByRoomCA(coach, compareX, leftClamp, rightClamp);
    return {isAllowed, leftClamp, rightClamp};
}

// Fields can be written, read-only fields cannot, and a property without a second function has no
// setter; SkinId is the one property here that has one, so that a new skin goes through SetSkinId.
// Values in braces after a method are defaults for its last parameters: SetPileUpLayer called with
// just a target gets false for withoutChangePosZ, and so moves the levels. A default changed in
// the C++ declaration has to be changed here as well.
void DescribePiece(ClassRegistry& classes) {
    using C = HomeFurniture;
    // PosX, PosY and roomIdx are read-only, but PosZ can be written; doing so changes the level
    // alone and leaves the heights until the stack is settled again. BoxColliders and
    // BaseBoxColliders return copies of the lists that share the same colliders, while viewPart
    // points into the piece itself. SkinCA and skinCA are two spellings of one getter. The three
    // kind tests at the end give fixed answers, and SetLayer accepts its argument and does
    // nothing.
    classes.Add<C, Product>("oriv.home.HomeFurniture")
        .StaticField("ReceptionID", &C::ReceptionID)
        .StaticField("FloorID", &C::FloorID)
        .StaticField("WallPaperID", &C::WallPaperID)
        .StaticField("DoorID", &C::DoorID)
        .StaticProperty(
            "FloorTag", +[] { return String("Floor"); })
        .StaticProperty(
            "WallTag", +[] { return String("Wall"); })
        .StaticProperty(
            "WallDecorateSortingLayerTag", +[] { return String("Decorate"); })
        .StaticProperty(
            "WallStickerSortingLayerTag", +[] { return String("Sticker"); })
        .StaticProperty(
            "ReceptionTag", +[] { return String("Reception"); })
        .Field("ufid", &C::ufid)
        .Field("PosZ", &C::PosZ)
        .Field("isBlock", &C::isBlock)
        .Field("ClickButton", &C::ClickButton)
        .Field("tempPileUpFur", &C::tempPileUpFur)
        .Field("timelinePath", &C::timelinePath)
        .ReadOnlyField("PosX", &C::PosX)
        .ReadOnlyField("PosY", &C::PosY)
        .ReadOnlyField("roomIdx", &C::roomIdx)
        .ReadOnlyField("container", &C::container)
        .ReadOnlyField("view", &C::view)
        .ReadOnlyField("furGroup", &C::furGroup)
        .ReadOnlyField("user", &C::user)
        .ReadOnlyField("trainman", &C::trainman)
        .ReadOnlyField("lstSpawnCreaturesData", &C::lstSpawnCreaturesData)
        .Property("SkinId", &C::SkinId, &C::SetSkinId)
        .Property("SkinCA", &C::skinCA)
        .Property(
            "viewPart", +[](const C& piece) { return const_cast<HomeFurnitureViewPart*>(&piece.viewPart); })
        .Property(
            "BoxColliders", +[](const C& piece) { return piece.viewPart.boxColliders; })
        .Property(
            "BaseBoxColliders", +[](const C& piece) { return piece.viewPart.baseBoxColliders; })
        .Property("skinCA", &C::skinCA)
        .Property("IsFloor", &C::IsFloor)
        .Property("IsUsing", &C::IsUsing)
        .Property("BoxBounds", &C::BoxBounds)
        .Property("BaseBoxBounds", &C::BaseBoxBounds)
        .Method("Update", &C::Update)
        .Method("GetSize", &C::GetSize)
        .Method("GetCellX", &C::GetCellX)
        .Method("GetCellY", &C::GetCellY)
        .Method("GetCellZ", &C::GetCellZ)
        .Method("GetTileType", &C::GetTileType)
        .Method("CanMove", &C::CanMove)
        .Method("InitHoleInfo", &C::InitHoleInfo)
        .Method("IsInHole", &C::IsInHole)
        .Method("LoadBuild", &C::LoadBuild, {nullptr})
        .Method("ReleaseContain", &C::ReleaseContain, {nullptr})
        .Method("ReleaseTileVOContain", &C::ReleaseTileVOContain)
        .Method("ForeachTiles", &C::ForeachTiles, {false, nullptr})
        .Method("ForeachSafeTiles", &C::ForeachSafeTiles, {nullptr})
        .Method("GetPos", &C::GetPos)
        .Method("isOnGround", &C::isOnGround)
        .Method("GetLeftRightClampByRoomCA", ClampByCoachForScript)
        .Method("GetTileIdx", &C::GetTileIdx)
        .Method("GetTran", &C::GetTran)
        .Method("SetActive", &C::SetActive)
        .Method("CheckInSafeArea", &C::CheckInSafeArea)
        .Method("CheckHideInDesign", &C::CheckHideInDesign)
        .Method("SetSubViewNum", &C::SetSubViewNum)
        .Method("SetFurnitureTL", &C::SetFurnitureTL)
        .Method("SetFurnitureEffectVisible", &C::SetFurnitureEffectVisible)
        .Method("GetCurAnimState", &C::GetCurAnimState)
        .Method("PlayAnim", &C::PlayAnim)
        .Method("PlayAnimationByState", &C::PlayAnimationByState)
        .Method("PlayAnimationWithCallBackByState", &C::PlayAnimationWithCallBackByState)
        .Method("RefreshFurPhotoFrame", &C::RefreshFurPhotoFrame)
        .Method("ChangeLight", &C::ChangeLight)
        .Method("ChangeMaterial", &C::ChangeMaterial)
        .Method("ShowCollider", &C::ShowCollider, {false})
        .Method("HideCollider", &C::HideCollider, {false})
        .Method("AddCreature", &C::AddCreature)
        .Method("SpawnCreature", &C::SpawnCreature)
        .Method("ReSpawnAllCreature", &C::ReSpawnAllCreature)
        .Method("RemoveCreatureById", &C::RemoveCreatureById)
        .Method("RemoveCreatureByIndex", &C::RemoveCreatureByIndex)
        .Method("RemoveAllCreatures", &C::RemoveAllCreatures)
        .Method("GetCreatureMaxIndex", &C::GetCreatureMaxIndex)
        .Method("FastFishes", &C::FastFishes)
        .Method("ClickDownAction", &C::ClickDownAction)
        .Method("ClickUpAction", &C::ClickUpAction)
        .Method("OnPointerEnterAction", &C::OnPointerEnterAction)
        .Method("OnPointerExitAction", &C::OnPointerExitAction)
        .Method("IsPileUp", &C::IsPileUp)
        .Method("GetCurFurPileUpLayer", &C::GetCurFurPileUpLayer)
        .Method("GetMaxPileUpLayer", &C::GetMaxPileUpLayer)
        .Method("GetHighestFurniture", &C::GetHighestFurniture)
        .Method("GetLowestFurniture", &C::GetLowestFurniture)
        .Method("CanPileUp", &C::CanPileUp)
        .Method("SetPileUpLayer", &C::SetPileUpLayer, {false})
        .Method("ClearFurGroup", &C::ClearFurGroup)
        .Method("ReleaseFurniture", &C::ReleaseFurniture, {false})
        .Method("GetSelfHeight", &C::GetSelfHeight, {false})
        .Method("GetBaseHeight", &C::GetBaseHeight)
        .Method("GetHigherHeight", &C::GetHigherHeight)
        .Method("GetLowerHeight", &C::GetLowerHeight, {false})
        .Method("HideBase", &C::HideBase)
        .Method("ShowBase", &C::ShowBase)
        .Method("ResetPileUpPos", &C::ResetPileUpPos)
        .Method("AddUser", &C::AddUser)
        .Method("RemoveUser", &C::RemoveUser)
        .Method("CanAddUser", &C::CanAddUser)
        .Method("CheckInteractive", &C::CheckInteractive)
        .Method("CheckUserFull", &C::CheckUserFull)
        .Method("CheckTrainmanFull", &C::CheckTrainmanFull)
        .Method("CheckFull", &C::CheckFull)
        .Method("GetOpTileVoAry", &C::GetOpTileVoAry)
        .Method("GetTrainManOpTileVoAry", &C::GetTrainManOpTileVoAry)
        .Method("GetQueueLineTileVoArry", &C::GetQueueLineTileVoArry, {false})
        .Method("GetRangeEmptyTile", &C::GetRangeEmptyTile, {nullptr})
        .Method("GetCanReachToOpTile", &C::GetCanReachToOpTile)
        .Method("GetOpTileVoAndActionDic", UsePositionsByTile<false>)
        .Method("GetTrainManOpTileVoAndActionDic", UsePositionsByTile<true>)
        .Method(
            "IsNormalFurniture", +[](C&) { return true; })
        .Method(
            "IsBayFurniture", +[](C&) { return false; })
        .Method(
            "IsGeneralFurniture", +[](C&) { return false; })
        .Method(
            "SetLayer", +[](C&, int) {});
}

// The lists of views, colliders and creatures are read-only here, so scripts change them through
// methods such as Load, ChangeSkin and RemoveAllCreature. The fields subViewNum and animationState
// can be written directly, but that only stores the value; SetSubViewNum and PlayAnimationByState
// are separate calls.
void DescribePieceView(ClassRegistry& classes) {
    using C = HomeFurnitureViewPart;
    classes.Add<C>("HomeFurnitureViewPart")
        .ReadOnlyField("viewList", &C::viewList)
        .ReadOnlyField("spriteList", &C::spriteList)
        .ReadOnlyField("baseView", &C::baseView)
        .ReadOnlyField("boxColliders", &C::boxColliders)
        .ReadOnlyField("baseBoxColliders", &C::baseBoxColliders)
        .ReadOnlyField("lstCreatures", &C::lstCreatures)
        .Field("modelLayer", &C::modelLayer)
        .Field("subViewNum", &C::subViewNum)
        .Field("animationState", &C::animationState)
        .Property(
            "master", +[](const C& view) { return &view.master; })
        .Property("IsLoaded", &C::IsLoaded)
        .Method("Load", &C::Load)
        .Method("UnloadRes", &C::UnloadRes)
        .Method("ChangeSkin", &C::ChangeSkin)
        .Method("SetSubViewNum", &C::SetSubViewNum)
        .Method("PlayAnimation", &C::PlayAnimation)
        .Method("PlayAnimationByState", &C::PlayAnimationByState)
        .Method("PlayAnimationWithCallBackByState", &C::PlayAnimationWithCallBackByState)
        .Method("SetFurnitureTL", &C::SetFurnitureTL)
        .Method("SetFurnitureEffectVisible", &C::SetFurnitureEffectVisible)
        .Method("SetModelProbeOff", &C::SetModelProbeOff)
        .Method("CalcBoxCollider", &C::CalcBoxCollider)
        .Method("LoadViewCreature", &C::LoadViewCreature)
        .Method("RemoveAllCreature", &C::RemoveAllCreature)
        .Method("RemoveCreatureByIndex", &C::RemoveCreatureByIndex)
        .Method("RemoveCreatureById", &C::RemoveCreatureById)
        .Method("SetLuaTable", &C::SetLuaTable);
}

// Furniture and ids go through the ui::GetField and ui::SetField adapters, the two buttons are
// plain fields. A script should link Furniture before the first frame, because Start then builds
// ids from it. When the piece is linked later, FurnitureFurGroupChange has to be called, or ids
// stays as it was until the next stack change. Start, Update and OnDestroy are left out, since
// they are private overrides for the engine to run.
void DescribeTipButton(ClassRegistry& classes) {
    using C = FurnitureClickButton;
    classes.Add<C, engine::Behaviour>("FurnitureClickButton")
        .Field("buttonGet", &C::buttonGet)
        .Field("buttonRubbish", &C::buttonRubbish)
        .Property("Furniture", ui::GetField<&C::Furniture>, ui::SetField<&C::Furniture>)
        .Property("ids", ui::GetField<&C::ids>, ui::SetField<&C::ids>)
        .Method("SetActive", &C::SetActive)
        .Method("FurnitureFurGroupChange", &C::FurnitureFurGroupChange)
        .Method("SetPosition", &C::SetPosition)
        .Method("FurnitureShow", &C::FurnitureShow)
        .Method("CollectRubbish", &C::CollectRubbish);
}

}  // namespace

// The only function here visible to other source files; the helpers have internal linkage and run
// just through it.
void DescribeFurniture(ClassRegistry& classes) {
    // The element type of lstSpawnCreaturesData. The id selects the creature to produce, and the
    // index selects its spot in the skin's creaturePosList.
    classes.Add<SpawnCreatureData>("SpawnCreatureData")
        .Field("id", &SpawnCreatureData::id)
        .Field("index", &SpawnCreatureData::index);
    DescribePiece(classes);
    // These two are registered as products without a member list of their own, unlike
    // HomeFurniture above.
    AddProducts<HomeInformationDesk, HomeSpecialFurniture>(classes);
    DescribePieceView(classes);
    DescribeTipButton(classes);
}

}  // namespace rail::home
