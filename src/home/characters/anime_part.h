#pragma once

#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/render/mesh_renderer.h"
#include "engine/render/sprite_renderer.h"
#include "engine/skeleton/skeleton_animation.h"
#include "home/characters/character_part.h"
#include "resources/effects/character_util.h"

namespace rail::home {

class HomeFurniture;

struct SpineEffectData {
    engine::Vector3 localPosition, localEulerAngles;
    engine::Vector3 localScale{1, 1, 1};
    std::int32_t layer = 0;
};

// A character's figure. The model exists only while the camera can see it; the part remembers how it should look, and
// times its animation meanwhile, so that callbacks come on time.
class AnimePart final : public CharacterPart {
    using Vector3 = engine::Vector3;

public:
    using Callback = std::function<void()>;

    explicit AnimePart(HomeCharacter& owner) : CharacterPart(owner, enPart::ani) {}
    void OnInit() override;
    void OnUpdate() override;
    void OnDestroy() override;

    // `state` selects one of the record's other figures if it is above 0. A failed load is logged, and tried again when
    // the character next comes into view.
    void ForceLoadModel(std::int32_t state);  // and keep it, wherever the camera is
    void SetToLoadResState(std::int32_t state) { toLoadResState = state; }
    void LoadModel(std::int32_t state);
    void UnloadModel();
    void InitSkeletonDataAsset(const String& path);  // throws if it is missing
    void ApplyModelProperty();
    void ResetModelProperty() { recordAniTime = 0; }
    void SetModelActive(bool active);
    bool IsLoaded() const { return static_cast<bool>(_animation); }
    bool _isShow() const { return IsActive && IsLoaded(); }

    // `action` runs when the animation, or each loop of it, has played; at once if the animation is unknown.
    void Play(const String& ani, bool isLoop = true, Callback action = {});
    void PlayOnce(const String& ani, Callback whenOver) { Play(ani, false, std::move(whenOver)); }
    void Pause();  // until the next `Play`
    bool ContainsAnimationName(std::string_view name) const { return _data && _data->FindMotion(name) != nullptr; }
    // Whether the figure has the animation that leads into, or out of, using the piece from the character's tile.
    bool CheckHasBeforeAnim(const HomeFurniture* furniture) const;
    bool CheckHasAfterAnim(const HomeFurniture* furniture) const;

    // The look (anime_look.cpp). An order, layer or queue of -1 is ignored.
    void SetLocalPosition(Vector3 pos);
    void SetLocalPositionAdd(Vector3 pos, bool isFilp);  // `isFilp` faces the way it moves
    void ResetModelPosition() { SetLocalPosition({}); }
    void SyncView() { SetLocalPosition(localPos); }
    void DoLocalMove(Vector3 pos, float time, Callback callback);
    void SetLocalScale(Vector3 scale);
    void SetFilp(bool isRight);
    void SetFace(const String& name);  // replaces the animations' faces until it is set to ""
    void SetSortOrder(std::int32_t innerOrder);
    void SetLayer(std::int32_t innerLayer);
    void SwitchShaderToOutlineSettings(bool innerEnableOutline);
    void SetOutlineColor(engine::Color color, float outlineWidth);
    void SetRenderQueue(std::int32_t queue);

    // A hand's pose in the world, ignoring the model's own offset and facing. Without a model, the character's pose.
    Vector3 GetBonePos(bool isLeft) const;
    engine::Quaternion GetBoneRot(bool isLeft) const;
    Vector3 GetBoneEuler(bool isLeft) const { return GetBoneRot(isLeft).EulerAngles(); }

    // These do nothing without a model. See `CharacterUtil` for the texts.
    void ChangeSpineSkin(std::string_view skinJson, bool takeOn);
    void ChangeSpineAttachment(std::string_view attachmentsJson, bool takeOn);
    void ChangeSkin(std::string_view takeOnSkinJson, std::string_view takeOffSkinJson);
    void ChangeSkin(CharacterUtil::SkinInfos takeOnSkinInfos, CharacterUtil::SkinInfos takeOffSkinInfos);
    void InitSkin(std::string_view takeOnSkinJson);
    void SetSkin(std::string_view path);  // other skeleton data, until the model is next loaded

    // Effects that come and go with the model, as roots of the scene. A path keeps the data it was first added with.
    void AddSpineEffectRes(const String& path, const SpineEffectData& data);
    void LoadSpineEffectGo(const String& path, const SpineEffectData& data);
    void LoadSpineEffectGo();
    void UnLoadSpineEffectGo(const String& path);  // also forgets its data
    void UnLoadSpineEffectGo();
    void SetSpineEffectGoActive(bool active);

    // For reading.
    Ref<engine::GameObject> model, shadowModel;
    String resPath;  // of the skeleton data, which stays while the model is unloaded
    String aniName;
    bool isAniLoop = true;
    Vector3 localPos, localScale{1, 1, 1};
    String faceName;
    std::int32_t toLoadResState = -1;
    bool IsActive = true;

private:
    struct Effect {
        String path;
        SpineEffectData data;
        Ref<engine::GameObject> object;
    };

    void FollowCamera();
    String ChooseFigure(std::int32_t state) const;
    void BuildModel(std::int32_t state);
    void AddShadow();
    void ResumeAnimation();
    void Reinitialize();
    void Animate(float seconds);
    void HoldFace();
    const engine::BonePose* HandPose(bool isLeft) const;
    void SpawnEffect(Effect& effect);
    void DestroyEffect(Effect& effect);

    Shared<engine::SkeletonData> _data;
    Ref<engine::SkeletonAnimation> _animation;
    Ref<engine::MeshRenderer> _render;
    Ref<engine::SpriteRenderer> _shadow;
    std::vector<Effect> _effects;
    Callback aniCompleteCallback;
    float maxAniTime = -1;    // the current animation's length, if known
    float recordAniTime = 0;  // how long it has played without a model
    std::int32_t order = -1, layer = -1, renderQueue = -1;
    bool enableOutline = false;
    bool aniPause = false;
    bool _isForceLoaded = false;
    bool _isLoading = false;
    bool _hasFailed = false;  // since it was last out of view
};

}  // namespace rail::home
