/*
 * Plays a group's sound after a delay and lets scripts shape the lines among its children. Showing
 * the group rearms the sound, Update counts frames, starts it and watches for its end, and hiding
 * resets the count. The line operations find their target through GetLine, which yields null for a
 * bad index. Curves are built from the line's own two end points and control points that all lines
 * of the group share, so those have to be set beforehand.
 */
#include "ui/grids/groups.h"

#include <algorithm>
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/media/audio.h"
#include "engine/render/line_renderer.h"
#include "engine/scene/game_object.h"
#include "resources/loading/res_manager.h"
#include "ui/audio/sound.h"
#include "ui/audio/sound_manager.h"

namespace rail::ui {

using engine::LineRenderer;
using engine::Vector3;

void UIGroup::OnEnable() { _isPlaying = _awaitsSoundEnd = false; }

void UIGroup::OnDisable() {
    _currentFrame = 0;
    if (Sound* sound = _sound.Get(); sound != nullptr && stopSound) sound->Stop();
}

void UIGroup::Update() {
    if (soundID == -1) return;
    // Delays of 0 and 1 both start the sound in the first update, and 3 starts it in the third.
    // Once a start was tried, the count stands still until the group is shown again.
    if (!_isPlaying && ++_currentFrame >= delayFrame) StartSound();
    if (!_awaitsSoundEnd) return;
    // A sound that is gone counts as ended. Otherwise the source is moved along only if its
    // spatial blend is within 0.01 of 1.
    const Sound* sound = _sound.Get();
    if (sound == nullptr || sound->IsStop()) {
        _awaitsSoundEnd = false;
        if (IsStopAndCloseNode && !_isLooping) Owner().SetActive(false);
    } else if (sound->audioSource && std::abs(sound->audioSource->spatialBlend - 1) <= 0.01f) {
        // The source is pooled, so it follows the group: as a child it would be hidden and destroyed with it.
        sound->audioSource->GetTransform().SetPosition(GetTransform().Position());
    }
}

void UIGroup::StartSound() {
    // Set before the sound is created, so a failure isn't retried in each frame. Nothing is
    // awaited then, and IsStopAndCloseNode doesn't hide the group.
    _isPlaying = true;
    Sound* sound = CBus::Instance().Get<SoundManager>().TryCreateSound(soundID);
    _sound = sound;
    if (sound == nullptr || !sound->audioSource) return;
    sound->Play();
    _awaitsSoundEnd = true;
    // The source is tested again because it may be gone after Play.
    _isLooping = sound->audioSource && sound->audioSource->loop;
}

void UIGroup2Line::InitPrivate() {
    HOT_PATCH(UIGroup2Line, InitPrivate);
    UIGroup::InitPrivate();
    lineCount = GetTransform().ChildCount();
    // Clearing keeps a repeated initialization from listing lines twice.
    _lines.clear();
    for (int i = 0; i < lineCount; ++i) {
        if (auto* line = GetTransform().GetChild(i).GetComponent<LineRenderer>()) _lines.push_back({.renderer = line});
    }
}

void UIGroup2Line::ReleaseDynamicLoadGCKey() {
    HOT_PATCH(UIGroup2Line, ReleaseDynamicLoadGCKey);
    // Each path is reset as it is released, so a second call doesn't release it again and
    // SetMaterial can load the same path anew.
    for (Line& line : _lines) UnloadDynamicRes(std::exchange(line.materialPath, embeddedPath));
}

void UIGroup2Line::SetMaterial(const String& path, std::int32_t listIdx) {
    HOT_PATCH(UIGroup2Line, SetMaterial, path, listIdx);
    // GetLine also vouches for the index used below.
    if (GetLine(listIdx) == nullptr || !_resManager) return;
    Line& line = _lines[static_cast<std::size_t>(listIdx)];
    if (path == line.materialPath) return;
    line.renderer->SetSharedMaterial(
        Shared<engine::Material>(DynamicLoadRes<engine::Material>(line.materialPath, path)));
    // The load is given the old path as well as the new one, so the old one may be overwritten
    // only afterwards.
    line.materialPath = path;
}

void UIGroup2Line::SetMaterialTiling(std::int32_t listIdx, float density) {
    HOT_PATCH(UIGroup2Line, SetMaterialTiling, listIdx, density);
    LineRenderer* line = GetLine(listIdx);
    if (line == nullptr) return;
    engine::PropertyBlock block = line->GetPropertyBlock();
    // A line of length 4 with a density of 0.5 shows the texture twice. The length is read now, so
    // a line that is reshaped later needs another call. Writing to the block leaves the shared
    // material untouched, and reading it first preserves its other properties.
    block.SetVector("_MainTex_ST", {line->Length() * density, 1, 0, 0});
    line->SetPropertyBlock(block);
}

void UIGroup2Line::SetlinePosition(std::int32_t listIdx, std::int32_t posIdx, float x, float y, float z) {
    HOT_PATCH(UIGroup2Line, SetlinePosition, listIdx, posIdx, x, y, z);
    if (LineRenderer* line = GetLine(listIdx)) line->SetPosition(posIdx, {x, y, z});
}

void UIGroup2Line::SetlinePositionCount(std::int32_t listIdx, std::int32_t cnt) {
    HOT_PATCH(UIGroup2Line, SetlinePositionCount, listIdx, cnt);
    if (LineRenderer* line = GetLine(listIdx)) line->SetPositionCount(cnt);
}

void UIGroup2Line::ShowLine(std::int32_t listIdx, bool isShow) {
    HOT_PATCH(UIGroup2Line, ShowLine, listIdx, isShow);
    if (LineRenderer* line = GetLine(listIdx)) line->Owner().SetActive(isShow);
}

void UIGroup2Line::SetBezierCtrlPoint(std::int32_t nowPoint, float x, float y, float z) {
    HOT_PATCH(UIGroup2Line, SetBezierCtrlPoint, nowPoint, x, y, z);
    (nowPoint == 1 ? bezierCtrlPoint1 : bezierCtrlPoint2) = {x, y, z};
}

void UIGroup2Line::SetPostionByCurve(std::int32_t listIdx, std::int32_t pointCnt, std::int32_t power) {
    HOT_PATCH(UIGroup2Line, SetPostionByCurve, listIdx, pointCnt, power);
    LineRenderer* line = GetLine(listIdx);
    if (line == nullptr) return;
    // Both ends are read before the points are overwritten. Afterwards point 1 is the second point
    // of the curve, so bending a line again needs its end put back there first.
    const Vector3 start = line->GetPosition(0), end = line->GetPosition(1);
    line->SetPositionCount(std::max(pointCnt, 0));
    for (int i = 0; i < pointCnt; ++i) {
        // Five points get t = 0, 0.25, 0.5, 0.75 and 1. The case for the first point avoids 0 / 0
        // when there is just one; a count of 0 or less leaves the line empty.
        const float t = i == 0 ? 0 : static_cast<float>(i) / static_cast<float>(pointCnt - 1);
        line->SetPosition(i, power == 2 ? QuardaticBezier(start, bezierCtrlPoint1, end, t)
                                        : CubicBezier(start, bezierCtrlPoint1, bezierCtrlPoint2, end, t));
    }
}

LineRenderer* UIGroup2Line::GetLine(std::int32_t listIdx) const {
    // The index counts lines, not children: if the second of three children has no line, index 1
    // is the third child and index 2 fails the last test.
    if (listIdx < 0 || listIdx >= lineCount || listIdx >= std::ssize(_lines)) return nullptr;
    return _lines[static_cast<std::size_t>(listIdx)].renderer.Get();
}

Vector3 UIGroup2Line::QuardaticBezier(Vector3 startPoint, Vector3 controlPoint1, Vector3 endPoint, float t) const {
    // Interpolates between two interpolated points: for 0, 10 and 0 at t = 0.5 both are 5, and so
    // is the result. A t outside 0 to 1 runs on past the ends.
    return LerpUnclamped(LerpUnclamped(startPoint, controlPoint1, t), LerpUnclamped(controlPoint1, endPoint, t), t);
}

Vector3 UIGroup2Line::CubicBezier(Vector3 startPoint, Vector3 controlPoint1, Vector3 controlPoint2, Vector3 endPoint,
                                  float t) const {
    // Blends the quadratic curves over the first three and the last three points: 0, 10, 10 and 0
    // at t = 0.5 give 7.5 from both.
    return LerpUnclamped(QuardaticBezier(startPoint, controlPoint1, controlPoint2, t),
                         QuardaticBezier(controlPoint1, controlPoint2, endPoint, t), t);
}

}  // namespace rail::ui
