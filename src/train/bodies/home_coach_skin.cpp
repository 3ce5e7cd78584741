/*
 * Gives a coach its body: InitView picks a model by the dirt value from Lua, InitModel swaps it in
 * for the old one, and LoadWeapon mounts weapons by slot. Each load goes through UnLoadModel
 * first, so weapons, click box and added light don't outlast their model. Templates are held with
 * this object as the key and have to be released with the same key. `Index` decides which weapons
 * are fetched, so it must be set before InitView. Methods that use `view` untested, such as
 * SetLayer and SetParent, need a loaded model.
 */
#include "train/bodies/home_coach_skin.h"

#include <algorithm>
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/util/class_extend.h"
#include "data/framework/factory_base.h"
#include "engine/render/model_bounds.h"
#include "records/home_coach_dirty_skin.h"
#include "records/home_coach_glass_name.h"
#include "records/home_weapon_pos.h"
#include "resources/loading/held_assets.h"
#include "train/bodies/home_train_manager.h"
#include "train/touch/touch_handler.h"
#include "train/world/player_train.h"

namespace rail::train {

using engine::GameObject;
using engine::Vector3;

GameObject* SpawnHeadLight(std::string_view path, const Object& key, engine::Transform& model) {
    GameObject* light = TrySpawn(path, key, &model);
    if (light == nullptr) return nullptr;
    light->GetTransform().SetLocalScale({0.3f, 0.3f, 0.3f});
    light->GetTransform().SetLocalPosition({0, 0.84f, -4.22f});
    light->GetTransform().SetLocalEulerAngles({-90, 0, -90});
    return light;
}

void HomeCoachSkin::RecyclePrivate() {
    HOT_PATCH(HomeCoachSkin, RecyclePrivate);
    UnLoadModel();
    Product::RecyclePrivate();
}

void HomeCoachSkin::InitView(bool loadWeapon, bool isPlayer, bool isAutoAddCollider) {
    HOT_PATCH(HomeCoachSkin, InitView, loadWeapon, isPlayer, isAutoAddCollider);
    const RecordList<HomeCoachDirtySkin>& skins = ca().dirtySkins;
    if (skins.empty()) throw InvalidOperationException(ca().DebugName().Str() + " has no model in dirtySkins");
    const float cleanliness = _cbus->Get<LuaManager>().GetCoachDirtyPercent();
    // The first record above the value wins, so the order of dirtySkins matters. With limits 30,
    // 60 and 100, a value of 45 picks the second record and state 2; a value of exactly 60 picks
    // the third, because the comparison is strict.
    const auto* match = std::ranges::find_if(skins, [&](const HomeCoachDirtySkin& skin) {
        return skin.dirtyPercent > cleanliness && !skin.path.IsNullOrEmpty();
    });
    state = match == skins.end() ? 0 : static_cast<std::int32_t>(match - skins.begin()) + 1;
    // If no limit lies above the value, the last record's model is used while `state` stays 0.
    InitModel(match == skins.end() ? skins[skins.size() - 1].path : match->path, isAutoAddCollider);
    if (loadWeapon) LoadWeapon(allSlots, isPlayer);
}

void HomeCoachSkin::InitModel(const String& path, bool isAutoAddCollider) {
    HOT_PATCH(HomeCoachSkin, InitModel, path, isAutoAddCollider);
    const auto* homeTrain = _cbus->Find<HomeTrainManager>();
    const String wanted = path;  // `path` may be `resPath`
    // Empties resPath and drops the old weapons, light and click box, on the first load as well as
    // on later ones.
    UnLoadModel();
    view = Spawn(wanted, *this);
    // Set only once the spawn has succeeded; if that throws, resPath stays empty.
    resPath = wanted;
    engine::Transform& model = view->GetTransform();
    model.SetPosition(Vector3::zero);
    // Measured before the model goes under the train's root, while it stands at the world origin.
    if (isAutoAddCollider) AddClickBox();
    if (homeTrain != nullptr) model.SetParent(homeTrain->trainTran.Get());
    // Comes after SetParent, which may change the local scale.
    model.SetLocalScale(Vector3::one);

    // The coupling points are shifted by half the length: with skinSize 10, leftPointX 1 and
    // rightPointX -1, the distances become 6 and 4. HomeTrainManager::ResetCoachPos spaces the
    // coaches by them.
    const float halfLength = static_cast<float>(ca().skinSize) * 0.5f;
    leftConnectX = static_cast<float>(ca().leftPointX) + halfLength;
    RightConnectX = static_cast<float>(ca().rightPointX) + halfLength;
}

void HomeCoachSkin::AddClickBox() {
    engine::Transform& model = view->GetTransform();
    const engine::Quaternion rotation = model.Rotation();
    // The bounds go into the box without conversion, so they are taken with the model unrotated;
    // its rotation is put back straight afterwards.
    model.SetRotation(engine::Quaternion::identity);
    const engine::Bounds bounds = ModelBounds(*view).value_or(engine::Bounds());
    model.SetRotation(rotation);

    _boxCollider = ClassExtend::AddComponentIfNoExist<engine::BoxCollider>(*view);
    _boxCollider->center = bounds.center;
    _boxCollider->size = bounds.Size();
    auto& touch = ClassExtend::AddComponentIfNoExist<TouchHandler>(*view);
    touch.data = this;
    touch.clickUpAction = [self = Ref(*this)](const Value&) {
        // `Index` is read at the time of the click, so a later change of the coach's place is
        // respected.
        CBus::Instance().Get<LuaManager>().ClickCoach(self->Index);
    };
}

void HomeCoachSkin::ReloadView() {
    HOT_PATCH(HomeCoachSkin, ReloadView);
    // Fetches the weapons of the player's own train, as isPlayer stays false. The new model has
    // lost its orientation and place, which the caller must restore, as
    // HomeTrainManager::ReloadTrains does.
    InitView({.loadWeapon = true});
    // The new objects don't have the remembered layer yet. This follows the weapons so that parts
    // they add below the model are reached too.
    SetLayer(layer);
}

void HomeCoachSkin::UnLoadModel() {
    HOT_PATCH(HomeCoachSkin, UnLoadModel);
    RemoveWeapon(allSlots);
    ReleaseTemplate(std::exchange(resPath, {}), *this);
    // WasSet is asked instead of testing for a live object: the light sits below the model and may
    // be gone with it, while its template is still held.
    if (go_LightEffect.WasSet()) ReleaseTemplate(lightEffect, *this);
    GameObject::Destroy(std::exchange(view, nullptr).Get());
    go_LightEffect = nullptr;
    _boxCollider = nullptr;
}

void HomeCoachSkin::SetLayer(std::int32_t l) {
    HOT_PATCH(HomeCoachSkin, SetLayer, l);
    // Reaches the parts that exist at this moment; a head light that SetLight spawns later isn't
    // included.
    for (engine::Transform* part : view->GetComponentsInChildren<engine::Transform>()) part->Owner().layer = l;
    layer = l;
}

void HomeCoachSkin::SetRightDir() {
    HOT_PATCH(HomeCoachSkin, SetRightDir);
    view->GetTransform().SetForward(-Vector3::right);
}

void HomeCoachSkin::SetParent(engine::Transform* parent) {
    HOT_PATCH(HomeCoachSkin, SetParent, parent);
    view->GetTransform().SetParent(parent);
}

void HomeCoachSkin::SetPosition(Vector3 position) {
    HOT_PATCH(HomeCoachSkin, SetPosition, position);
    if (view) view->GetTransform().SetLocalPosition(position);
}

// Needs a loaded model, whereas SetPosition and SetActive do nothing without one.
Vector3 HomeCoachSkin::GetPosition() const { return view->GetTransform().LocalPosition(); }

void HomeCoachSkin::SetActive(bool isActive) {
    HOT_PATCH(HomeCoachSkin, SetActive, isActive);
    if (view) view->SetActive(isActive);
}

void HomeCoachSkin::EnabledClick(bool enabled) {
    HOT_PATCH(HomeCoachSkin, EnabledClick, enabled);
    if (_boxCollider) _boxCollider->SetEnabled(enabled);
}

void HomeCoachSkin::ShowChild(std::string_view name, bool isShown) {
    // A model without a child of this name is left as it is, so skins needn't have a lamp or fog.
    if (engine::Transform* child = view ? view->GetTransform().Find(name) : nullptr) child->Owner().SetActive(isShown);
}

void HomeCoachSkin::ShowOutSideLight(bool isShow) {
    HOT_PATCH(HomeCoachSkin, ShowOutSideLight, isShow);
    ShowChild("Huochedengtou_light", isShow);
}

void HomeCoachSkin::SetLight(bool isBreak) {
    HOT_PATCH(HomeCoachSkin, SetLight, isBreak);
    // Turning the light off before it was ever on spawns nothing. If the template is missing, the
    // reference stays null and the next call with true tries again.
    if (!go_LightEffect && isBreak) go_LightEffect = SpawnHeadLight(lightEffect, *this, view->GetTransform());
    if (go_LightEffect) go_LightEffect->SetActive(isBreak);
}

void HomeCoachSkin::ShowLight(bool isShow) {
    HOT_PATCH(HomeCoachSkin, ShowLight, isShow);
    for (engine::MeshRenderer* part : view->GetComponentsInChildren<engine::MeshRenderer>()) {
        // Only renderers whose object name equals a name in glassNames are touched.
        if (std::ranges::count(ca().glassNames, part->Owner().name, &HomeCoachGlassName::name) == 0) continue;
        const Shared<engine::Material> glass = part->OwnMaterial();
        if (glass) isShow ? glass->EnableKeyword("_EMISSION") : glass->DisableKeyword("_EMISSION");
    }
}

void HomeCoachSkin::BreakDown() {
    HOT_PATCH(HomeCoachSkin, BreakDown);
    ShowChild("Fog", true);
}

void HomeCoachSkin::Revert() {
    HOT_PATCH(HomeCoachSkin, Revert);
    ShowChild("Fog", false);
}

void HomeCoachSkin::LoadWeapon(std::int32_t weaponIdx, bool isPlayer) {
    HOT_PATCH(HomeCoachSkin, LoadWeapon, weaponIdx, isPlayer);
    // A coach without a place in the train, such as a preview skin, has no weapons to look up.
    if (Index == -1) return;
    const auto& lua = _cbus->Get<LuaManager>();
    const std::vector<int> ids =
        isPlayer ? lua.GetDisplayTrainIndexCoachWeapon(DisplayedTrainIndex(), Index) : lua.GetIndexCoachWeapon(Index);
    // The position in the list is the slot. With ids 7, 0 and 3, slot 0 gets weapon 7, slot 1
    // stays empty because GenerateWeapon ignores ids below 1, and slot 2 gets weapon 3. A
    // weaponIdx of 2 mounts only the last.
    for (std::int32_t slot = 0; slot < std::ssize(ids); ++slot) {
        if (weaponIdx == allSlots || weaponIdx == slot) GenerateWeapon(ids[static_cast<std::size_t>(slot)], slot);
    }
}

void HomeCoachSkin::GenerateWeapon(std::int32_t id, std::int32_t weaponIdx) {
    HOT_PATCH(HomeCoachSkin, GenerateWeapon, id, weaponIdx);
    if (id < 1 || weaponIdx < 0 || weaponIdx >= std::ssize(ca().homeWeaponPosList)) return;
    const Ref<HomeWeapon> weapon = _cbus->GetFactory("HomeWeaponFactory")->Produce<HomeWeapon>(id);
    weapon->Index = weaponIdx;
    // Listed before it is attached, so that RemoveWeapon can still find it if a later step throws.
    // A weapon already in the slot isn't replaced; ReloadWeapon removes it first.
    weaponList.push_back(weapon);
    weapon->SetOwner(*this);
    const HomeWeaponPos& slot = ca().homeWeaponPosList[static_cast<std::size_t>(weaponIdx)];
    weapon->SetPosition({static_cast<float>(slot.x), static_cast<float>(slot.y), static_cast<float>(slot.z)});
}

void HomeCoachSkin::RemoveWeapon(std::int32_t weaponIdx) {
    HOT_PATCH(HomeCoachSkin, RemoveWeapon, weaponIdx);
    for (HomeWeapon* weapon : MountedWeapons()) {
        if (weaponIdx != allSlots && weapon->Index != weaponIdx) continue;
        weapon->Recycle();
        // For a single slot, the first match ends the search.
        if (weaponIdx != allSlots) break;
    }
    // Also drops entries whose weapons were recycled or destroyed elsewhere.
    std::erase_if(weaponList, [](const Ref<HomeWeapon>& weapon) { return !weapon || weapon->isRecycled; });
}

void HomeCoachSkin::ReloadWeapon(std::int32_t weaponIdx) {
    HOT_PATCH(HomeCoachSkin, ReloadWeapon, weaponIdx);
    RemoveWeapon(weaponIdx);
    LoadWeapon(weaponIdx, false);
}

void HomeCoachSkin::SetTarget(GameObject* target) {
    HOT_PATCH(HomeCoachSkin, SetTarget, target);
    for (HomeWeapon* weapon : MountedWeapons()) weapon->SetTarget(target);
}

void HomeCoachSkin::RecycleWeaponBullet() {
    HOT_PATCH(HomeCoachSkin, RecycleWeaponBullet);
    for (HomeWeapon* weapon : MountedWeapons()) weapon->RecycleBullet();
}

void HomeCoachSkin::Update() {
    HOT_PATCH(HomeCoachSkin, Update);
    for (HomeWeapon* weapon : MountedWeapons()) weapon->Update();
}

HomeStrike* HomeCoachSkin::Strike() const {
    for (const Ref<HomeWeapon>& weapon : weaponList) {
        // The cast of a null pointer gives null, so weapons that are gone are passed over.
        auto* ram = dynamic_cast<HomeStrike*>(weapon.Get());
        if (ram != nullptr && !ram->isRecycled) return ram;
    }
    return nullptr;
}

// A scene change recycles all weapons, but not the coaches.
std::vector<HomeWeapon*> HomeCoachSkin::MountedWeapons() const {
    // Callers loop over this separate list, so weaponList may change while they visit the weapons.
    std::vector<HomeWeapon*> mounted;
    for (const Ref<HomeWeapon>& weapon : weaponList) {
        if (weapon && !weapon->isRecycled) mounted.push_back(weapon.Get());
    }
    return mounted;
}

}  // namespace rail::train
