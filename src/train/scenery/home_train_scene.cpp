/*
 * Builds one strip of scenery from its record's parts and places it in the row of its layer.
 * LoadParts creates a root object, adds the sprites and models under it and measures how far they
 * reach to the left and right. SetStartPos later uses that extent to put the strip next to the
 * previous one and show it. The root's active flag doubles as the mark of use: the group takes
 * hidden strips again and hides those that CheckOutScene reports.
 */
#include "train/scenery/home_train_scene.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/platform/screen.h"
#include "engine/render/model_bounds.h"
#include "engine/render/sprite_renderer.h"
#include "records/home_train_res_ca.h"
#include "records/home_train_scene_fvo.h"
#include "resources/loading/held_assets.h"
#include "script/containers/random.h"
#include "train/scenery/home_scene_manager.h"

namespace rail::train {

using engine::GameObject;

void HomeTrainScene::RecyclePrivate() {
    HOT_PATCH(HomeTrainScene, RecyclePrivate);
    // Gives back the sprites and models that AddPart loaded with this strip as their holder.
    ReleaseAllAssets(*this);
    GameObject::Destroy(std::exchange(obj, nullptr).Get());
    Product::RecyclePrivate();
}

void HomeTrainScene::LoadParts(std::int32_t index) {
    HOT_PATCH(HomeTrainScene, LoadParts, index);
    layer = index > 5 ? index + 1 : index;  // 6 is the train's
    // Loading again replaces the earlier root, so parts don't pile up.
    GameObject::Destroy(obj.Get());
    obj = GameObject::Create(Format("item{0}", ca().id));
    const Ref<engine::Transform>& scenery = _cbus->Get<HomeSceneManager>().sceneTran;
    if (!scenery) return;
    obj->GetTransform().SetParent(scenery.Get());
    obj->GetTransform().SetLocalScale(engine::Vector3::one);
    offset = scenery->Position();

    // Starting from 0 keeps the root inside the extent. Parts that reach from 2 to 6 give a left
    // edge of 0, a right edge of 6 and a size of 6.
    leftPosX = rightPosX = 0;
    for (const HomeTrainSceneFVO& part : ca().parts) AddPart(part);
    SizeX = rightPosX - leftPosX;
    // Hidden means free: the group can now choose it, and SetStartPos shows it.
    obj->SetActive(false);
}

void HomeTrainScene::AddPart(const HomeTrainSceneFVO& part) {
    const auto& resource = part.fid.RequireCA<HomeTrainResCA>();
    const auto size = static_cast<float>(part.size);
    GameObject* object;
    float width;
    if (!resource.path.IsNullOrEmpty()) {
        object = &GameObject::Create("", obj->GetTransform());
        auto& picture = object->AddComponent<engine::SpriteRenderer>();
        picture.sprite = LoadAsset<engine::Sprite>(resource.path, *this);
        picture.sortingOrder = layer;
        // The sprite's own width, without the part's size, which is multiplied in below. The
        // sprite must be set before this.
        width = picture.LocalBounds().Size().x;
    } else if (!resource.threeDPath.IsNullOrEmpty()) {
        // Measured before it is attached, since the scenery may be hidden.
        object = &Spawn(resource.threeDPath, *this);
        // Rotation and scale are reset so that the width is that of the plain model, comparable to
        // a sprite's. The part's own values are applied afterwards.
        object->GetTransform().SetRotation(engine::Quaternion::identity);
        object->GetTransform().SetLocalScale(engine::Vector3::one);
        width = ModelBounds(*object).value_or(engine::Bounds()).Size().x;
        object->GetTransform().SetParent(&obj->GetTransform());
    } else {
        // A resource with neither path adds no object and leaves the extent as it is.
        return;
    }
    object->name = Format("{0}:part{1}", layer, resource.id);
    const auto x = static_cast<float>(part.x);
    object->GetTransform().SetLocalScale(engine::Vector3::one * size);
    object->GetTransform().SetPosition({x, static_cast<float>(part.y), static_cast<float>(part.z)});
    object->GetTransform().SetEulerAngles({0, 0, static_cast<float>(part.rot)});
    // A part at 4 with a width of 6 and a size of 0.5 covers 2.5 to 5.5. The rotation isn't taken
    // into account.
    leftPosX = std::min(leftPosX, x - width / 2 * size);
    rightPosX = std::max(rightPosX, x + width / 2 * size);
}

void HomeTrainScene::SetGroupZ(float z) {
    HOT_PATCH(HomeTrainScene, SetGroupZ, z);
    const engine::Vector3 position = obj->GetTransform().Position();
    obj->GetTransform().SetPosition({position.x, position.y, z});
    // Remembered because SetStartPos writes the whole position, and because the group passes it on
    // to copies of this strip.
    groupZ = z;
}

void HomeTrainScene::SetStartPos(float posx, bool isRandom) {
    HOT_PATCH(HomeTrainScene, SetStartPos, posx, isRandom);
    const auto space = static_cast<float>(ca().space);
    const float gap = isRandom ? vj::Random::Range(space, static_cast<float>(ca().spaceMax)) : space;
    // Subtracting `leftPosX` puts the left edge, not the root, one gap after `posx`. With `posx`
    // 20, a gap of 3 and a left edge of -5, the root goes to 28 and the strip begins at 23.
    obj->GetTransform().SetPosition({posx + gap - leftPosX, 0, groupZ});
    obj->SetActive(true);
}

float HomeTrainScene::GetRightPosX() const { return obj->GetTransform().Position().x + rightPosX; }

float HomeTrainScene::GetLeftPosX() const { return obj->GetTransform().LocalPosition().x + leftPosX; }

// Takes half the screen's width in pixels as a distance in the world, which is more than enough.
bool HomeTrainScene::CheckOutScene() const {
    // On a screen 1920 pixels wide, with the scenery's root at 0, the strip counts as gone once
    // its right edge is below -960.
    return GetRightPosX() < offset.x - static_cast<float>(engine::Screen::Get().resolution.width / 2);
}

}  // namespace rail::train
