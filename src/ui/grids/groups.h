#pragma once

#include <cstdint>
#include <vector>

#include "data/framework/product_use.h"
#include "ui/components/ui_base.h"

namespace rail::engine {
class LineRenderer;
}

namespace rail::ui {

class Sound;

// A container in a panel. It can play a sound whenever it is shown.
class UIGroup : public UIBase {
public:
    bool AlwaysHasViewTable() const override { return true; }

    std::int32_t soundID = -1;
    std::int32_t delayFrame = 0;      // rendered frames before the sound starts
    bool stopSound = false;           // when the group is hidden
    bool IsStopAndCloseNode = false;  // hides the group when its sound has ended

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Update() override;
    void StartSound();

    ProductUse<Sound> _sound;
    std::int32_t _currentFrame = 0;
    bool _isPlaying = false;  // a sound was asked for since the group was shown
    bool _awaitsSoundEnd = false;
    bool _isLooping = false;
};

// A group whose children are lines that scripts shape. An operation on a line that doesn't exist does nothing.
class UIGroup2Line final : public UIGroup {
public:
    void InitPrivate() override;
    void ReleaseDynamicLoadGCKey() override;

    void SetMaterial(const String& path, std::int32_t listIdx);
    void SetMaterialTiling(std::int32_t listIdx, float density);  // repeats of the texture per unit of length
    void SetlinePosition(std::int32_t listIdx, std::int32_t posIdx, float x, float y, float z);
    void SetlinePositionCount(std::int32_t listIdx, std::int32_t cnt);
    void ShowLine(std::int32_t listIdx, bool isShow);
    void SetBezierCtrlPoint(std::int32_t nowPoint, float x, float y, float z);  // 1 is the first, all else the second
    // Bends the line from its first to its second point: along a quadratic curve for a `power` of 2, else a cubic one.
    void SetPostionByCurve(std::int32_t listIdx, std::int32_t pointCnt, std::int32_t power);

    engine::LineRenderer* GetLine(std::int32_t listIdx) const;
    engine::Vector3 QuardaticBezier(engine::Vector3 startPoint, engine::Vector3 controlPoint1, engine::Vector3 endPoint,
                                    float t) const;
    engine::Vector3 CubicBezier(engine::Vector3 startPoint, engine::Vector3 controlPoint1,
                                engine::Vector3 controlPoint2, engine::Vector3 endPoint, float t) const;

    std::int32_t lineCount = 0;  // counts all children, with a line or not

private:
    struct Line {
        Ref<engine::LineRenderer> renderer;
        String materialPath = embeddedPath;
    };

    std::vector<Line> _lines;
    engine::Vector3 bezierCtrlPoint1, bezierCtrlPoint2;
};

}  // namespace rail::ui
