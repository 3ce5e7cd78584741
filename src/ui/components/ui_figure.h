#pragma once

#include <cstdint>
#include <string_view>

#include "engine/render/mesh_renderer.h"
#include "engine/skeleton/skeleton_player.h"
#include "ui/components/kill_tween.h"
#include "ui/components/ui_asset_view.h"

namespace rail::ui {

enum class MotionStart : bool { Queued, Now };

// Plays an animation on track 0. Returns false, and changes nothing, if the skeleton data doesn't have it.
bool PlayMotion(engine::SkeletonPlayer& player, std::string_view name, bool isLoop, MotionStart start);

// The base of skeletal figures that scripts can tint, fade and slide in.
class UIFigure : public UIAssetView {
public:
    void Clear() override;

    virtual void SetColor(engine::Color color) = 0;
    void SetColor(const String& colorStr);
    void SetColorFadeIn();
    void SetColorFadeOut();
    void SetMove(float startX, float endX);
    bool GetTweenStatus() const { return bFinishTween; }  // true when the last fade or move has ended

    bool isLoadResAsync = false;

protected:
    static constexpr std::string_view defaultMotion = "idle";

    bool LoadsInBackground() const;
    void StepFade();
    // Changes a shader value for this figure alone.
    void SetShaderValue(engine::ShaderProperty property, engine::ShaderValues::Stored value);
    void SetShaderColor(engine::ShaderProperty property, engine::Color color);

    Ref<engine::MeshRenderer> _mesh;
    engine::PropertyBlock _block;

private:
    enum class Fade : std::uint8_t { None, In, Out };

    void StartFade(Fade fade);

    Fade _fade = Fade::None;
    float _fadeAlpha = 1;
    bool bFinishTween = true;
    Shared<engine::Tween> _move;
};

}  // namespace rail::ui
