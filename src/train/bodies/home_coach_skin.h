#pragma once

#include <cstdint>
#include <vector>

#include "data/framework/product.h"
#include "engine/physics/collider.h"
#include "engine/scene/game_object.h"
#include "records/home_coach_skin_ca.h"
#include "train/bodies/home_weapon.h"

namespace rail::train {

// Instantiates a head light at the front of a coach's model. Returns null if the template is missing.
engine::GameObject* SpawnHeadLight(std::string_view path, const Object& key, engine::Transform& model);

struct CoachViewOptions {
    bool loadWeapon = false;
    bool isPlayer = false;  // takes the weapons of the displayed train, which is another player's
    bool isAutoAddCollider = false;
};

// The body of one coach: a model chosen by how clean the train is, with its weapons. Set `Index`, then call `InitView`.
class HomeCoachSkin final : public ProductOf<HomeCoachSkinCA> {
public:
    static constexpr std::int32_t allSlots = -1;

    void RecyclePrivate() override;
    bool isHardGCKey() const override { return true; }  // coaches outlive scenes

    void InitView(const CoachViewOptions& options) {
        InitView(options.loadWeapon, options.isPlayer, options.isAutoAddCollider);
    }
    void InitView(bool loadWeapon, bool isPlayer, bool isAutoAddCollider);  // the same for scripts and patches
    void InitModel(const String& path, bool isAutoAddCollider);             // throws if the model is missing
    void ReloadView();                                                      // without a click box
    void UnLoadModel();

    void SetLayer(std::int32_t l);
    void SetRightDir();  // faces world left
    void SetParent(engine::Transform* parent);
    void SetPosition(engine::Vector3 position);  // local
    engine::Vector3 GetPosition() const;
    void SetActive(bool isActive);
    void EnabledClick(bool enabled);

    void ShowOutSideLight(bool isShow);  // the head light that is part of the model
    void SetLight(bool isBreak);         // an added head light, made when first shown
    void ShowLight(bool isShow);         // the glow of the windows
    void BreakDown();
    void Revert();

    void LoadWeapon(std::int32_t weaponIdx, bool isPlayer);
    void GenerateWeapon(std::int32_t id, std::int32_t weaponIdx);  // ignores an id below 1 and an unknown slot
    void RemoveWeapon(std::int32_t weaponIdx);
    void ReloadWeapon(std::int32_t weaponIdx);
    void SetTarget(engine::GameObject* target);
    void RecycleWeaponBullet();
    void Update();
    HomeStrike* Strike() const;  // the first ram, or null

    std::int32_t Index = -1;       // its place in the train
    std::int32_t InnerIndex = -1;  // its place among the coaches that have rooms
    std::int32_t state = 0;        // the dirt skin in use, counted from 1; 0 if none matched
    std::int32_t layer = 0;
    float leftConnectX = 0, RightConnectX = 0;  // from the model's origin to the couplings
    String resPath;
    String lightEffect = "Environment/MapEffect/Particle/Prefabs/Huochedengtou_light";
    Ref<engine::GameObject> view;
    std::vector<Ref<HomeWeapon>> weaponList;  // in mounting order

private:
    void AddClickBox();
    void ShowChild(std::string_view name, bool isShown);
    std::vector<HomeWeapon*> MountedWeapons() const;

    Ref<engine::GameObject> go_LightEffect;
    Ref<engine::BoxCollider> _boxCollider;
};

}  // namespace rail::train
