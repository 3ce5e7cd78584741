/*
 * Gives the asset tests a component and an asset to load, with their descriptions for the class
 * registry. JSON field names reach the members through DescribeLamp, which must be included before
 * a file that names these classes is read.
 */
#pragma once

#include <map>
#include <vector>

#include "base/registry/class_builder.h"
#include "engine/assets/text_asset.h"
#include "engine/describe.h"
#include "engine/math/quaternion.h"
#include "engine/math/vector.h"
#include "engine/scene/game_object.h"

namespace rail::engine {

// A component and an asset with a field of each kind.
enum class LampMode { Off, Dim = 3 };

class Timetable : public Asset {
public:
    std::vector<int> stops;
    Ref<Timetable> next;
};

class Lamp : public Behaviour {
public:
    float power = 1;
    LampMode mode = LampMode::Off;
    std::vector<Vector3> places;
    std::map<int, String> texts;
    const Class* maker = nullptr;
    Shared<Timetable> timetable;
    Ref<TextAsset> label;
    Ref<GameObject> post;
    Ref<Lamp> neighbour;
    // Set by Awake, so a test can tell whether power was filled in before the component awoke.
    float powerWhenAwoken = 0;

protected:
    void Awake() override { powerWhenAwoken = power; }
};

inline void DescribeLamp(ClassRegistry& classes) {
    // The engine's classes come first, as Asset and Behaviour serve as bases below.
    classes.Include(DescribeEngine);
    classes.AddEnumeration<LampMode>("Test.LampMode", {{"Off", LampMode::Off}, {"Dim", LampMode::Dim}});
    classes.Add<Timetable, Asset>("Test.Timetable").Field("stops", &Timetable::stops).Field("next", &Timetable::next);
    // secret shares the storage of power but is read-only, so files can't set it.
    classes.Add<Lamp, Behaviour>("Test.Lamp")
        .Field("power", &Lamp::power)
        .Field("mode", &Lamp::mode)
        .Field("places", &Lamp::places)
        .Field("texts", &Lamp::texts)
        .Field("maker", &Lamp::maker)
        .Field("timetable", &Lamp::timetable)
        .Field("label", &Lamp::label)
        .Field("post", &Lamp::post)
        .Field("neighbour", &Lamp::neighbour)
        .ReadOnlyField("secret", &Lamp::power);
}

}  // namespace rail::engine
