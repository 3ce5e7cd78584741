#include "home/managers/home_station_store_manager.h"

#include <cmath>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/render/render_settings.h"
#include "engine/scene/scene_manager.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/managers/home_character_manager.h"
#include "home/rooms/home_manager.h"
#include "home/rooms/home_records.h"
#include "records/city_store_config_ca.h"
#include "records/home_config_ca.h"
#include "records/home_station_place_ca.h"
#include "resources/loading/held_assets.h"
#include "resources/scenes/render_settings_util.h"
#include "train/cameras/train_camera_manager.h"

namespace rail::home {

using train::enCameraType;

namespace {

const CityStoreConfigCA& StoreSettings() {
    return GetRecord<CityStoreConfigCA>("ConfigFactory", CityStoreConfigCA::recordId);
}

const HomeStationPlaceCA* StationPlace(std::int32_t id) {
    return id == -1 ? nullptr : &GetRecord<HomeStationPlaceCA>("HomeStationPlaceFactory", id);
}

train::TrainCameraManager& StoreCameras() { return CBus::Instance().Get<train::TrainCameraManager>(); }

}  // namespace

void HomeStationStoreManager::Clear() {
    HOT_PATCH(HomeStationStoreManager, Clear);
    Recycle();
    RestoreLighting();
    room = nullptr;
    ManagerBase::Clear();
}

void HomeStationStoreManager::Create(std::int32_t cid, std::int32_t placeId) {
    HOT_PATCH(HomeStationStoreManager, Create, cid, placeId);
    if (_savedLighting || m_root) QuitStationStore();
    _savedLighting = ExchangeLighting({});
    HomeManager& home = Home();
    Characters().RecycleAll();  // while their tiles are still there
    home.Clear();
    home.Start();
    Cache();
    StoreCameras().OpenCamera(enCameraType::Store);

    room = home.CreateRoom(0, 0, cid, {});
    home.rooms = {room};
    stationPlaceId = placeId;
    SetDefaultCamera();
    room->HideFurnitureCollider(HomeFurniture::ReceptionID);
    home.homeMode = HomeMode::TrainInnerMode;
    home.camRoom = 0;
    effectPath = home.Config().eatEffect;
}

void HomeStationStoreManager::Load(std::int32_t id) {
    HOT_PATCH(HomeStationStoreManager, Load, id);
    if (!room) return;
    room->modelLayer = StoreLayer;
    room->LoadBuilds(id);
    room->CheckWalFloor();
}

void HomeStationStoreManager::QuitStationStore() {
    HOT_PATCH(HomeStationStoreManager, QuitStationStore);
    RestoreLighting();
    Characters().ReShowAll();
    Recycle();
    Characters().RecycleAll();
    StoreCameras().RemoveCamera(enCameraType::Store);
    const bool isInHome = engine::SceneManager::Get().ActiveScene().name == "Home";
    if (isInHome && lastCam) Home().cam = lastCam;  // null if the store was opened elsewhere
    StoreCameras().OpenCamera(isInHome ? enCameraType::CoachInner : enCameraType::Env);
}

void HomeStationStoreManager::Cache() {
    HOT_PATCH(HomeStationStoreManager, Cache);
    if (room) {
        std::erase(Home().rooms, room);
        std::exchange(room, nullptr)->Destroy();
    }
    if (m_root) return Unload();
    m_root = Spawn(modelPath, *this);
    m_camera = m_root->GetTransform().GetChild(1).GetComponent<HomeCamera>();
    if (!m_camera) throw NullReferenceException(Format("The second child of {0} must have a HomeCamera", modelPath));
    if (Home().cam) lastCam = Home().cam;
    Home().cam = m_camera;
}

void HomeStationStoreManager::Unload() {
    HOT_PATCH(HomeStationStoreManager, Unload);
    if (room) room->CleanRoom();
    if (!m_root) return;
    ReleaseTemplate(modelPath, *this);
    engine::GameObject::Destroy(std::exchange(m_root, nullptr).Get());
    m_camera = nullptr;
}

void HomeStationStoreManager::Recycle() {
    HOT_PATCH(HomeStationStoreManager, Recycle);
    ClearRole();
    ClearKCDCustomQueue();
    Unload();
}

void HomeStationStoreManager::ClearRole() {
    HOT_PATCH(HomeStationStoreManager, ClearRole);
    ClearStage();
    customs.RecycleAll();
    serverNpcs.RecycleAll();
}

void HomeStationStoreManager::SetDefaultCamera() {
    HOT_PATCH(HomeStationStoreManager, SetDefaultCamera);
    const CityStoreConfigCA& store = StoreSettings();
    const HomeStationPlaceCA* place = StationPlace(stationPlaceId);
    HomeCamera& camera = Aim({store.stationPlaceCamX, store.stationPlaceCamY, store.stationPlaceCamZ,
                              store.stationPlaceCamRot, static_cast<double>(store.stationPlaceFieldOfView)});
    camera.SetEnabled(true);
    camera._leftx = static_cast<float>(place == nullptr ? store.camLeft : place->cameraLeft);
    camera._rightx = static_cast<float>(place == nullptr ? store.camRight : place->cameraRight);
}

void HomeStationStoreManager::SetSpecialCamera() {
    HOT_PATCH(HomeStationStoreManager, SetSpecialCamera);
    if (const HomeStationPlaceCA* place = StationPlace(stationPlaceId)) {
        Aim({place->animationCameraX, place->animationCameraY, place->animationCameraZ, place->animationCameraRot,
             std::trunc(place->animationFieldOfView)});
    } else {
        const CityStoreConfigCA& store = StoreSettings();
        Aim({store.specialCamX, store.specialCamY, store.specialCamZ, store.specialCamRot,
             static_cast<double>(store.specialFieldOfView)});
    }
    m_camera->SetEnabled(false);
}

HomeCharacter* HomeStationStoreManager::CreateCustom(std::int32_t id, std::int32_t index, bool isRandom, float offsetX,
                                                     float offsetZ, const String& aiTree, std::int32_t layer) {
    HOT_PATCH(HomeStationStoreManager, CreateCustom, id, index, isRandom, offsetX, offsetZ, aiTree, layer);
    HomeCharacter* customer = Characters().Produce(id, customs);
    if (customer == nullptr) return nullptr;
    customer->aiTree = aiTree;
    // After any interruption its tree starts over, but would refuse the piece that it used last, maybe the only table.
    // Getting up records that piece, so it comes first.
    customer->aiPart().BehaviorTree().onStartOver.Add(*customer, [customer] {
        if (customer->IsWorking() && !customer->workPart().HasOrder()) customer->stateMachine().ForceIdle();
        customer->workPart().SetLastWork(nullptr);
    });
    customer->SetRoom(index, true);
    if (!isRandom) customer->SetTile(customer->GetTile(offsetX, offsetZ));
    return customer;
}

void HomeStationStoreManager::RecycleCustom(HomeCharacter& character) {
    HOT_PATCH(HomeStationStoreManager, RecycleCustom, character);
    customs.Remove(character);
    character.needRecycle = true;
}

HomeCharacter& HomeStationStoreManager::CreateSpeicalCharacter(std::int32_t id, std::int32_t bestCoach,
                                                               std::int32_t bestCoachIndex, const String& uipanel) {
    HOT_PATCH(HomeStationStoreManager, CreateSpeicalCharacter, id, bestCoach, bestCoachIndex, uipanel);
    HomeCharacter& staff = serverNpcs.Add(Characters().RequireCharactor(id));
    Characters().PlaceCrew(staff, bestCoach, bestCoachIndex, uipanel);
    return staff;
}

void HomeStationStoreManager::HideAll() {
    HOT_PATCH(HomeStationStoreManager, HideAll);
    customs.Each([](HomeCharacter& customer) {
        customer.pickPart().ReleaseOrderDrink();
        customer.pickPart().ReleaseOrderFood();
        if (customer.IsWorking()) customer.stateMachine().ForceIdle();
        customer.workPart().WorkOver();
    });
    ShowPeople(false);
    ClearKCDCustomQueue();
}

void HomeStationStoreManager::ReShowAll(bool isResetPos) {
    HOT_PATCH(HomeStationStoreManager, ReShowAll, isResetPos);
    ShowPeople(true);
}

void HomeStationStoreManager::ShowPeople(bool isShown) {
    for (const CharacterList* list : {&customs, &serverNpcs}) {
        list->Each([&](HomeCharacter& character) {
            character.view->SetActive(isShown);
            character.isStop = !isShown;
        });
    }
}

void HomeStationStoreManager::ClearKCDCustomQueue() {
    HOT_PATCH(HomeStationStoreManager, ClearKCDCustomQueue);
    for (CharacterList* queue : {&orderQueue, &takeOrderQueue, &takePhotoQueue}) queue->Clear();
}

HomeStationStoreManager::RenderLighting HomeStationStoreManager::ExchangeLighting(RenderLighting lighting) {
    engine::RenderSettings& scene = engine::RenderSettings::Get();
    std::swap(scene.ambientSkyColor, lighting.skyColor);
    std::swap(scene.ambientGroundColor, lighting.groundColor);
    std::swap(scene.ambientEquatorColor, lighting.equatorColor);
    std::swap(scene.ambientLight, lighting.ambientLight);
    RenderSettingsHelper::SetCustomReflectionCubemap(
        std::exchange(lighting.reflection, RenderSettingsHelper::GetCustomReflectionCubemap()));
    return lighting;
}

void HomeStationStoreManager::RestoreLighting() {
    if (_savedLighting) ExchangeLighting(*std::exchange(_savedLighting, std::nullopt));
    stationPlaceId = -1;
}

HomeCamera& HomeStationStoreManager::Aim(const CameraPose& pose) {
    if (!m_camera) throw InvalidOperationException("The station store isn't open");
    m_camera->GetTransform().SetPosition(
        {static_cast<float>(pose.x), static_cast<float>(pose.y), static_cast<float>(pose.z)});
    m_camera->GetTransform().SetEulerAngles({static_cast<float>(pose.pitch), 0, 0});
    m_camera->Lens().fieldOfView = static_cast<float>(pose.fieldOfView);
    return *m_camera;
}

HomeManager& HomeStationStoreManager::Home() const { return CBus::Instance().Get<HomeManager>(); }

HomeCharacterManager& HomeStationStoreManager::Characters() const {
    return CBus::Instance().Get<HomeCharacterManager>();
}

}  // namespace rail::home
