/*
 * Describes the home's character managers, the chat bubble and two helper types to a class
 * registry, so that scripts can reach them by name. Each description ties a string to a C++
 * member, and a braced list at the end of a method gives the defaults for its last parameters.
 * Those lists are needed because a pointer to member carries no default arguments, so a default in
 * a header has to be repeated here. DescribeCharacterManagers is the entry point and passes the
 * same registry through all the descriptions.
 */
#include "home/managers/manager_classes.h"

#include "base/registry/class_builder.h"
#include "home/furniture/home_furniture.h"
#include "home/managers/home_character_manager.h"
#include "home/managers/home_chat_bubble.h"
#include "home/managers/home_station_store_manager.h"
#include "home/managers/main_scene_character_manager.h"

namespace rail::home {

namespace {

// The strings are the names that scripts use, so a C++ member can be renamed freely as long as its
// string keeps the present spelling. CreateCharacter appears twice under one name, and the two
// entries differ in their parameters: three integers, or two integers and a CharacterInfo with
// optional extras.
void DescribeHomeCharacterManager(ClassRegistry& classes) {
    using C = HomeCharacterManager;
    using Info = C::CharacterInfo;
    // Enumerators are listed by hand, so a new one has no name in the registry until it is added
    // here.
    classes.AddEnumeration<enOrderRole>("oriv.home.enOrderRole",
                                        {{"normal", enOrderRole::normal}, {"closest", enOrderRole::closest}});
    // The constructor takes three flags, two floats and a string, in line with the fields below.
    // Neighbours of the same type can trade places without a compile error, so a change to the
    // order of the arguments must be checked by hand.
    classes.Add<Info>("oriv.home.CharacterInfo")
        .Constructor<bool, bool, bool, float, float, String>()
        .Field("isTrain", &Info::isTrain)
        .Field("isReceptionist", &Info::isReceptionist)
        .Field("isRandom", &Info::isRandom)
        .Field("offsetX", &Info::offsetX)
        .Field("offsetZ", &Info::offsetZ)
        .Field("aiTree", &Info::aiTree);
    // Defaults fill from the end: {nullptr, 0, -1} covers the last three parameters of
    // CreatePassengerCharacter. The cast on the first CreateCharacter is needed because the name
    // is overloaded and its address alone would be ambiguous.
    classes.Add<C, ManagerBase>("oriv.home.HomeCharacterManager")
        .Field("bRecyleAll", &C::bRecyleAll)
        .Field("passengerSitNum", &C::passengerSitNum)
        .Field("curPassengerSitNum", &C::curPassengerSitNum)
        .Method("CreateAll", &C::CreateAll, {nullptr})
        .Method("CreateAllCharacter", &C::CreateAllCharacter)
        .Method("CreateAllPet", &C::CreateAllPet)
        .Method("CreateCharacter", static_cast<HomeCharacter* (C::*)(int, int, int)>(&C::CreateCharacter), {-1})
        .Method("CreateCharacter",  // scripts also pass a layer, a panel and its data
                +[](C& self, int id, int index, const Info& info, int, const String&, const String&) {
                    // The last three arguments are accepted and dropped, which keeps script calls
                    // that pass them working. The lambda captures nothing, so the unary plus can
                    // turn it into a plain function pointer.
                    return self.CreateCharacter(id, index, info);
                },
                {0, nullptr, nullptr})
        .Method("CreateSpeicalCharacter", &C::CreateSpeicalCharacter, {nullptr, -1})
        .Method("CreatePet", &C::CreatePet, {false, -1})
        .Method("CreatePassengerCharacter", &C::CreatePassengerCharacter, {nullptr, 0, -1})
        .Method("CreatePerformCharactor", &C::CreatePerformCharactor)
        .Method("CreateCharactor", &C::CreateCharactor)
        .Method("RemoveCharacter", &C::RemoveCharacter)
        .Method("RecycleCharacterById", &C::RecycleCharacterById)
        .Method("RecyclePet", &C::RecyclePet)
        .Method("RecyclePassenger", &C::RecyclePassenger)
        .Method("ClearPerformRoles", &C::ClearPerformRoles)
        .Method("RecycleAll", &C::RecycleAll)
        .Method("StopAll", &C::StopAll)
        .Method("HideAll", &C::HideAll)
        .Method("ReShowAll", &C::ReShowAll, {false})
        .Method("AddFilterHideId", &C::AddFilterHideId)
        .Method("ClearFilteHideIdList", &C::ClearFilteHideIdList)
        .Method("RefreshRoleInCoachSkin", &C::RefreshRoleInCoachSkin)
        .Method("InitSceneCharacterSkin", &C::InitSceneCharacterSkin)
        .Method("InitContinuousOp", &C::InitContinuousOp)
        .Method("StartOp", &C::StartOp)
        .Method("StopOp", &C::StopOp)
        .Method("ChangeOpTime", &C::ChangeOpTime)
        .Method("ChangeOpFurniture", &C::ChangeOpFurniture)
        .Method("AddOrReduceSitNum", &C::AddOrReduceSitNum)
        .Method("SetSitNum", &C::SetSitNum)
        .Method("ResetCurSitNum", &C::ResetCurSitNum)
        .Method("GetCharacterById", &C::GetCharacterById)
        .Method("GetHomeCharactersByIdx", &C::GetHomeCharactersByIdx)
        .Method("GetPassenger", &C::GetPassenger)
        .Method("GetRoleCountByRoomIdx", &C::GetRoleCountByRoomIdx)
        .Method("GetCloseRole", &C::GetCloseRole, {nullptr, nullptr})
        .Method("GetRoleByFlag", &C::GetRoleByFlag)
        .Method("OrderRole", &C::OrderRole);
}

// Covers what scripts may use of the store. Clear, FindOccupant and the three public queues are
// left out, so they can be reached from C++ only.
void DescribeStationStore(ClassRegistry& classes) {
    using C = HomeStationStoreManager;
    // Scripts can read the room but not replace it, while the paths can be set. CreateRole reads
    // FastFoodPath and effectPath afresh, so a new value counts from the next staged scene. The
    // default of -1 for Create means no station place, and the nullptr defaults of the play
    // methods give an empty callback.
    classes.Add<C, ManagerBase>("oriv.home.HomeStationStoreManager")
        .ReadOnlyField("room", &C::room)
        .Field("modelPath", &C::modelPath)
        .Field("FastFoodPath", &C::FastFoodPath)
        .Field("effectPath", &C::effectPath)
        .Method("Create", &C::Create, {-1})
        .Method("Load", &C::Load)
        .Method("QuitStationStore", &C::QuitStationStore)
        .Method("Cache", &C::Cache)
        .Method("Unload", &C::Unload)
        .Method("Recycle", &C::Recycle)
        .Method("ClearRole", &C::ClearRole)
        .Method("SetDefaultCamera", &C::SetDefaultCamera)
        .Method("SetSpecialCamera", &C::SetSpecialCamera)
        .Method("GetCurStationPlace", &C::GetCurStationPlace)
        .Method("CreateCustom", &C::CreateCustom, {nullptr, 0})
        .Method("RecycleCustom", &C::RecycleCustom)
        .Method("CreateSpeicalCharacter", &C::CreateSpeicalCharacter, {nullptr})
        .Method("HideAll", &C::HideAll)
        .Method("ReShowAll", &C::ReShowAll, {false})
        .Method("ClearKCDCustomQueue", &C::ClearKCDCustomQueue)
        .Method("GetCustomNum", &C::GetCustomNum)
        .Method("GetCharacterById", &C::GetCharacterById)
        .Method("SetFastFoodPath", &C::SetFastFoodPath)
        .Method("CreateRole", &C::CreateRole)
        .Method("CreatFoodList", &C::CreatFoodList)
        .Method("CreateNPC", &C::CreateNPC)
        .Method("SetRolePickFood", &C::SetRolePickFood)
        .Method("TempCharacterPlay", &C::TempCharacterPlay, {nullptr})
        .Method("TempCharacterPause", &C::TempCharacterPause)
        .Method("TempCharacterPlaySingle", &C::TempCharacterPlaySingle, {nullptr})
        .Method("TempCharacterPauseSingle", &C::TempCharacterPauseSingle)
        .Method("NpcCharacterPlaySingle", &C::NpcCharacterPlaySingle, {nullptr})
        .Method("NpcCharacterPauseSingle", &C::NpcCharacterPauseSingle)
        .Method("NpcCharacterPause", &C::NpcCharacterPause)
        .Method("PlayGenerAni", &C::PlayGenerAni, {nullptr})
        .Method("PauseGenerAni", &C::PauseGenerAni)
        .Method("ShowEffect", &C::ShowEffect)
        .Method("AfterStorePlay", &C::AfterStorePlay);
}

}  // namespace

void DescribeCharacterManagers(ClassRegistry& classes) {
    DescribeHomeCharacterManager(classes);
    DescribeStationStore(classes);
    using Main = MainSceneCharacterManager;
    // No defaults are given here, so scripts must pass every argument, including `enter`. A script
    // that changes npcPosPath should do so before InitNpcPos spawns the object, because RecycleAll
    // reads the path again to release the template.
    classes.Add<Main, ManagerBase>("oriv.home.MainSceneCharacterManager")
        .Field("npcPosPath", &Main::npcPosPath)
        .Method("CreatePassengers", &Main::CreatePassengers)
        .Method("InitNpcPos", &Main::InitNpcPos)
        .Method("CreateNpc", &Main::CreateNpc)
        .Method("RecycleAll", &Main::RecycleAll);
    // This name has no "oriv.home." prefix, unlike the others here, so a lookup must use the bare
    // name.
    classes.Add<HomeChatBubble, Product>("HomeChatBubble")
        .Property("content", &HomeChatBubble::content)
        .Method("PlayBubble", &HomeChatBubble::PlayBubble)
        .Method("Update", &HomeChatBubble::Update);
}

}  // namespace rail::home
