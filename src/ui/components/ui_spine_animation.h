#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "engine/scene/game_object.h"
#include "engine/skeleton/skeleton_animation.h"
#include "ui/components/mesh_capture.h"
#include "ui/components/ui_figure.h"

namespace rail::ui {

// A skeletal figure in a panel that is drawn by its own renderer, and so ordered by sorting order. New skeleton data
// takes a step or a frame to set up, after its load. Of the animations requested meanwhile, the last one plays.
class UISpineAnimation : public UIFigure {
public:
    using Action = std::function<void()>;

    // Whether skeletons are built between frames instead of in the fixed step.
    static inline bool threadSwitch = true;

    void InitPrivate() override;
    void Clear() override;
    void ReleaseRes() override;

    void SetData(const String& path, const String& animName, bool isLoop);  // does nothing for the current path
    void SetSpineInit(const String& path, const String& aniName);           // at once

    // These ignore animations that the skeleton lacks. `callBack` is stored only for animations that don't loop.
    void SetAction(const String& aniName, bool isLoop = true, bool isChangeImmediately = true, Action callBack = {});
    void SetActionWithoutMix(const String& aniName, bool isLoop, bool isChangeImmediately, Action callBack);
    bool SetClickAction(const String& aniName, Action action);       // false while the last one is still playing
    void SetPrepareAniAction(const String& aniName, Action action);  // starts in the next fixed step
    void StopAction();

    void ChangeSpineSkin(const String& skinJson, bool takeOn);
    void ChangeSpineAttachment(const String& attachmentsJson, bool takeOn);
    void ChangeSkin(const String& takeOnSkinJson, const String& takeOffSkinJson);

    void SetSoundId(std::int32_t soundCAId) { soundID = soundCAId; }
    void StartPlaySound();  // after `delayFrame` frames

    // Appearance (ui_spine_animation_drawing.cpp).
    using UIFigure::SetColor;
    void SetColor(engine::Color color) override;
    void SetGray();
    void SetPos(float posX, float posY) { SetAnchoredPosition({posX, posY}); }
    void SetOrder(std::int32_t newOrder) override { SetOrder(newOrder, true); }
    void SetOrder(std::int32_t newOrder, bool replaceOrder);
    void SetActive(bool isActive) override;
    void InitSpine2RawImg(const engine::Transform& trans);
    void SetQuadMat(const String& shaderUrl);
    void ClearQuad();

    engine::SkeletonAnimation* skeletonAnimation();
    engine::Color color() const { return m_Color; }
    engine::GameObject* Quad() const { return quad.Get(); }  // null until it is first needed

    engine::Color m_Color = engine::Color::white;
    std::int32_t order = -1;
    std::int32_t soundID = -1;
    std::int32_t delayFrame = 0;
    // While the figure is tinted or translucent, it is drawn into a texture that a quad beside it shows.
    bool useSpine2RawImg = false;
    std::int32_t maxRenderTextureSize = 1024;
    String quadShaderPath = "Shader/Spine/RenderQuadShader";
    Ref<engine::Camera> targetCamera;  // the interface camera if null

protected:
    void OnEnable() override;
    void OnDestroy() override;
    void SortFigure(std::int32_t sortingOrder);

    Ref<engine::SkeletonAnimation> _skeletonAnimation;
    bool _isSpineChanged = false;  // new data waits for the next step

private:
    struct Request {
        String name;
        bool isLoop = true;
        MotionStart start = MotionStart::Now;
        Action callBack = {};
        bool keepsMix = true;
    };

    void FixedUpdate() override;
    void Update() override;
    bool IsChanging() const { return _isSpineChanged || _loading || IsLoadPending(); }
    void ChangeClothes(Action change);
    void PutOnClothes();
    void InitAsync();
    void FinishLoading();
    void Play(const Request& request);  // after the current load, if there is one
    void StartMotion(const Request& request);
    void PlayOnce(const String& aniName);
    void OnMotionComplete();
    engine::SkeletonPlayer& Player();  // throws without a figure

    void UpdateQuad();
    void CreateQuadChild();
    void DrawOntoQuad();

    String _animName;
    std::optional<Request> _afterLoading;  // runs again after each change of skeleton
    bool _isRequestNew = false;            // it was made during the current load
    std::vector<Action> _clothesChanges;   // for the new skeleton
    Action onComplete, clickAction;
    bool _loading = false;
    bool _awaitsCompletion = false;  // `onComplete` is due at the next completion
    bool _awaitsClickEnd = false;    // and so is `clickAction`
    bool _isClick = false;
    bool _prepareAniUsed = false;
    std::optional<std::int32_t> _soundFrames;  // counted while a sound is pending

    std::optional<MeshCapture> _capture;
    Ref<engine::GameObject> quad;
    bool _processAlphaInited = false;
    bool _isSpineFading = false;  // the quad is showing
};

// A figure that comes in a template: its first child is the skeleton, and the others are effects just above it.
class UISpineSecondMode final : public UISpineAnimation {
public:
    void InitPrivate() override { UIFigure::InitPrivate(); }  // the figure is bound with the template
    void ReleaseDynamicLoadGCKey() override { UnloadDynamicRes(_currentResPath, true); }

    void SetPrefab(const String& path);
    void BindAnimation(const engine::Transform& trans);
    void SetOrder(std::int32_t newOrder) override;
    void SetChildrenOrder();
    void SetActiveAllEffects(bool isActive);

private:
    Ref<engine::GameObject> _prefab;
    std::int32_t _prefabSortingOrder = 0;
};

}  // namespace rail::ui
