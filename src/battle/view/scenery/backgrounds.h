#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "battle/view/battle_scenery.h"
#include "battle/view/widget_parts.h"
#include "engine/math/color.h"
#include "records/background3_dca.h"
#include "records/background_ca.h"

namespace rail {
class ColorBlend;
}

namespace rail::engine {
class ParticleSystem;
class Scene;
class SpriteRenderer;
}  // namespace rail::engine

namespace rail::battle {

// What both kinds of scenery share: screen shakes on timers, and an object that scrolls past endlessly.
class BackgroundBase : public BattleScenery {
public:
    void InitParams() override;
    void Destroy() override;
    void Update();

    virtual void SetPosition(engine::Vector3 /*position*/) {}
    void SetLoadedCallback(std::function<void()> callback);  // called at once if it has loaded
    engine::Color GetBlendColor(std::int32_t index) const;   // of the record's `blendList`; white if it doesn't parse

protected:
    void StartLoop(engine::GameObject& looping);
    void ReportLoaded();

private:
    void UpdateShakes();
    void UpdateLoop();

    std::vector<std::int32_t> _nextShakeIndexList;  // steps left, for each shake of the record
    Ref<engine::GameObject> _loopGOClone;
    Ref<engine::Transform> _currentLoop, _nextLoop;
    std::function<void()> _loadedCallback;
};

// A flat picture from a template. The sprites of its layer "FRONT" fade away while units fight behind them, and its
// colours are laid over all that the battle's camera draws.
class Background final : public ProductOf<BackgroundCA, BackgroundBase> {
public:
    void InitParams() override;
    void RecyclePrivate() override;

    void SetPosition(engine::Vector3 position) override;
    void FrontFade(float endValue) override;

private:
    void BlendColors();

    Ref<engine::GameObject> _bg;
    Ref<ColorBlend> _blend;  // null without colours
    std::vector<Ref<engine::SpriteRenderer>> _frontRenderList;
    TweenSlot _fading;
};

// A scene that is loaded beside the battle's, and whose camera becomes the main one.
class Background3D final : public ProductOf<Background3DCA, BackgroundBase> {
public:
    void InitParams() override;
    void RecyclePrivate() override;

    bool isLoaded() const override;  // also when loading has failed: the battle goes on without scenery
    void Pause() override;
    void Play() override;

private:
    void AfterSceneLoaded(engine::Scene& scene);

    bool _isLoaded = false;
    std::vector<Ref<engine::GameObject>> _shownRoots;
    std::vector<Ref<engine::ParticleSystem>> _particleList;
};

}  // namespace rail::battle
