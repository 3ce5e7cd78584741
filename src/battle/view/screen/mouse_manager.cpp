/*
 * Projects the pointer onto two fixed planes by a ray from the main camera, and plays an effect in
 * a canvas of its own wherever a button is released. Init places the planes and InitParams links
 * Update to the frame loop; Clear undoes that link, which matters because the linked callback
 * holds this object's address. Each plane remembers its own last hit for the times when the ray
 * misses it.
 */
#include "battle/view/screen/mouse_manager.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "battle/view/effect_base.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"
#include "engine/input/input.h"
#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "records/default_config.h"

namespace rail::battle {

using engine::GameObject;
using engine::Vector3;

void MouseManager::Init() {
    HOT_PATCH(MouseManager, Init);
    ManagerBase::Init();
    const float pitch = GameSetting::Instance().viewRotation.EulerAngles().x * std::numbers::pi_v<float> / 180;
    _ground = {.plane = engine::Plane::Through({}, {0, 1, 0})};
    // The normal leans with the view's pitch: at 45 degrees it is (0, 1, -1), pointing back along
    // the line of sight.
    _cardEffect = {.plane = engine::Plane::Through({0, 0, -9}, {0, std::tan(pitch), -1})};
}

void MouseManager::InitParams() {
    HOT_PATCH(MouseManager, InitParams);
    ManagerBase::InitParams();
    OEF::Instance().AddCantPauseLink(*this, {.name = "MouseManager.Update", .run = [this] { Update(); }});
}

void MouseManager::Clear() {
    HOT_PATCH(MouseManager, Clear);
    OEF::Instance().Remove(*this);
    // The reference is emptied too, so a later click builds a new canvas.
    GameObject::Destroy(std::exchange(_canvas, nullptr).Get());
    ManagerBase::Clear();
}

void MouseManager::Update() {
    HOT_PATCH(MouseManager, Update);
    if (!engine::Input::Get().WasButtonReleased() || _cbus->currentScene == "Entrance") return;
    const DefaultConfig* config = _cbus->Get<DataManager>().defaultConfig.Get();
    if (config == nullptr || config->ca().clickEffectId.id < 1) return;
    auto* effect =
        dynamic_cast<EffectBase*>(_cbus->GetFactory("EffectFactory")->Produce(config->ca().clickEffectId.id));
    if (effect == nullptr) return;

    const GameSetting& setting = GameSetting::Instance();
    const engine::Resolution& screen = engine::Screen::Get().resolution;
    const Vector3 centre{static_cast<float>(screen.width / 2), static_cast<float>(screen.height / 2), 0};
    // Turns pixels into canvas units counted from the centre: on 1920 x 1080 with a smaller scale
    // of 2, an x of 1160 becomes 100.
    const Vector3 place = (GetMousePosition() - centre) / std::min(setting.scaleWidth, setting.scaleHeight);
    effect->SetLocalPosition(place.x, place.y, place.z);
    if (const GameObject* canvas = ClickCanvas()) effect->SetParent(&canvas->GetTransform());
    effect->Excute();
}

GameObject* MouseManager::ClickCanvas() {
    const GameObject* parent = _canvas ? nullptr : GameObject::Find("Canvas");
    // Looks for the parent just when there is no canvas yet. If none is found it returns null, and
    // the effect plays without a parent.
    if (parent == nullptr) return _canvas.Get();
    _canvas = GameObject::Create("ClickEffectCanvas", parent->GetTransform());
    _canvas->layer = engine::Layers::Find("UI");
    auto& rect = _canvas->AddComponent<engine::RectTransform>();
    // Stretching it over the parent keeps both middles together, which is where Update's offsets
    // count from.
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 1});
    rect.SetSizeDelta({});
    auto& sorting = _canvas->AddComponent<engine::Canvas>();
    sorting.overrideSorting = true;
    sorting.sortingOrder = 9999;
    return _canvas.Get();
}

Vector3 MouseManager::GetMousePosition() const { return engine::ToVector3(engine::Input::Get().MousePosition()); }

Vector3 MouseManager::Surface::PointerHit() {
    const engine::Camera* camera = engine::Camera::Main();
    if (camera == nullptr) return lastHit;
    const engine::Ray ray = camera->ScreenPointToRay(engine::ToVector3(engine::Input::Get().MousePosition()));
    if (const auto distance = plane.Hit(ray)) lastHit = ray.PointAt(*distance);
    return lastHit;
}

}  // namespace rail::battle
