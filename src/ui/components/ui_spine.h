#pragma once

#include <cstdint>

#include "engine/time/routine.h"
#include "engine/ui/skeleton_graphic.h"
#include "ui/components/ui_figure.h"

namespace rail::ui {

enum class LoadFormat : std::int32_t {
    Panel,  // the panel's script loads the skeleton
    Node,   // the component holds `resPath` and `materialPath` while it is enabled
};

// A skeletal figure on the canvas. New skeleton data takes effect in the next fixed step.
class UISpine final : public UIFigure {
public:
    void InitPrivate() override;

    void SetData(const String& path);  // then plays `defaultAction`, or "idle"
    void SetData(const String& path, const String& aniName);
    // Ignores unknown animations.
    void SetAction(const String& aniName, bool isLoop = true, bool isChangeImmediately = true);
    void SetMaterial(const String& path);
    using UIFigure::SetColor;
    void SetColor(engine::Color color) override;

    engine::SkeletonGraphic* skeletonGraphic();

    String defaultAction = "";
    LoadFormat loadFormat = LoadFormat::Panel;

private:
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;
    void Load(const String& path, const String& aniName);

    Ref<engine::SkeletonGraphic> _skeletonGraphic;
    String _currentAction = "";
    bool _isSpineChanged = false;
};

// A skeletal figure on the canvas that holds its skeleton and material only while it is enabled. Meant for list cells.
class UISpineNode final : public UIAssetView {
public:
    // Whether enabling builds the skeleton in a later frame, to spread the cost of a whole list.
    static inline bool threadSwitch = true;

    void InitPrivate() override;
    void ReleaseRes() override;

    void SetData(const String& path);  // starts no animation
    // A new path starts the graphic's own starting animation; `aniName` is played only if the path is already loaded.
    void SetData(const String& path, const String& aniName);
    engine::RoutineHandle SetDataAsync(const String& path, const String& aniName);
    // Ignores unknown animations.
    void SetAction(const String& aniName, bool isLoop = true, bool isChangeImmediately = true);
    void SetMaterial(const String& path);

    engine::SkeletonGraphic* skeletonGraphic();

    String defaultAction = "";

private:
    void OnEnable() override;
    void OnDisable() override { Unload(); }
    void FixedUpdate() override;
    bool HasLoaded(const String& path) const;
    void Load(const String& path);
    void Show(const String& path, const String& aniName);
    engine::Routine ShowNextFrame(String path, String aniName);
    void Unload();

    Ref<engine::SkeletonGraphic> _skeletonGraphic;
    engine::RoutineHandle _loading;
    std::function<void()> _afterLoading;  // the last animation requested meanwhile
};

}  // namespace rail::ui
