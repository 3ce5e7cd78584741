#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/ref.h"
#include "base/object/shared.h"
#include "engine/animation/animation_clip.h"
#include "engine/scene/behaviour.h"

namespace rail {

namespace engine {
class Animator;
class GameObject;
}  // namespace engine

// Records how everything below its object moves, by physics or by an animator's state, and makes an
// animation clip of it:
//
//     recorder.StartRecord("Roll", 3);   // and three seconds later
//     recorder.Save();
//
// Of each value it keeps the samples that differ from the last one kept at the set precision.
class PhyAnim2Anim final : public engine::Behaviour {
public:
    using Curves = std::vector<std::pair<std::string_view, engine::AnimationCurve>>;  // by the members' names

    // One object's samples.
    class FrameData {
    public:
        FrameData(std::string path, engine::GameObject& object, std::int32_t precisionPosition,
                  std::int32_t precisionRotation);

        void AddOneData(float time);
        void SetPrecision(std::int32_t pp, std::int32_t pr);
        void Clear();
        Curves GetCurve() const;  // of the values with two samples or more

        std::string fullName;  // its path below the recorder
        Ref<engine::GameObject> go;

    private:
        struct Sample {
            float time, value;
        };
        // The three of the position, then the angles. Positions are local ones, angles the world's.
        std::array<std::vector<Sample>, 6> _samples;
        std::int32_t precisionPos, precisionRot;
    };

    void StartRecord(std::string_view staName, float length);
    void InsertFrameCurveData();
    void SetPrecision(std::int32_t pp, std::int32_t pr);  // of those recorded now
    // Puts the curves into the clip, and that into a file; throws when that can't be written.
    void Save();

    OrderedMap<std::string, FrameData> frameData;  // by path
    float runningTime = 0;
    bool hasDone = true;
    Shared<engine::AnimationClip> resultClip;
    Ref<engine::Animator> targetAnimator;
    String resultAnimName = "HomeCapsuleBallRoll";
    String resultAnimPath;  // a folder
    std::int32_t curSelectAnim = 0;
    float animLength = -1;
    std::int32_t precisionPosition = 100'000, precisionRotation = 100'000;

protected:
    void Awake() override;

private:
    void FixedUpdate() override;
    void AddBelow(const engine::Transform& parent, const std::string& prefix);
};

}  // namespace rail
