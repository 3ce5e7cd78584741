/*
 * Scrolls several layers of scenery to the left at their own speeds and keeps each one filled
 * across the home and the view beyond it. LoadGroup creates the layers and lays out their first
 * row in the listed order. From then on Update moves the strips, hides those that have left and
 * has Fill append others at random. Each layer keeps its strips in `scenes` and those now in the
 * row, from left to right, in `shown`. Speed changes scale the layers' base speeds, either at once
 * or through a tween down to zero.
 */
#include "train/scenery/home_train_scene_group.h"

#include <algorithm>
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "engine/time/clock.h"
#include "engine/tween/value_tween.h"
#include "records/home_train_scene_group_fvo.h"
#include "script/containers/random.h"
#include "train/scenery/home_scene_manager.h"
#include "train/world/home_peers.h"

namespace rail::train {

namespace {

using GroupCA = HomeTrainSceneGroupCA;

// Pointers to the record's members, so that one loop can build the layers from differently named
// columns.
struct LayerColumns {
    double GroupCA::*z;
    double GroupCA::*speed;
    RecordList<HomeTrainSceneGroupFVO> GroupCA::*scenes;
};

// The position in this table is the layer's key, from which LoadParts derives the sorting order.
// Moving a row changes what is drawn in front.
constexpr LayerColumns layerColumns[] = {
    {&GroupCA::skyGroupZ, &GroupCA::skyGroupSpeed, &GroupCA::skyGroup},
    {&GroupCA::farGroupZ, &GroupCA::farGroupSpeed, &GroupCA::farGroup},
    {&GroupCA::far2GroupZ, &GroupCA::far2GroupSpeed, &GroupCA::far2Group},
    {&GroupCA::midGroupZ, &GroupCA::midGroupSpeed, &GroupCA::midGroup},
    {&GroupCA::mid2GroupZ, &GroupCA::mid2GroupSpeed, &GroupCA::mid2Group},
    {&GroupCA::roadGroupZ, &GroupCA::roadGroupSpeed, &GroupCA::roadGroup},
    {&GroupCA::nearGroupZ, &GroupCA::nearGroupSpeed, &GroupCA::nearGroup},
};

constexpr float leftReserve = 10;
constexpr std::size_t maxShownScenes = 2000;  // per layer; strips without width or gap would never fill it

// `count` must be above 0. The callers make sure of that by testing for hidden scenes or an empty
// layer first.
std::size_t RandomIndexBelow(std::size_t count) {
    return static_cast<std::size_t>(vj::Random::Range(0, static_cast<std::int32_t>(count)));
}

}  // namespace

void HomeTrainSceneGroup::RecyclePrivate() {
    HOT_PATCH(HomeTrainSceneGroup, RecyclePrivate);
    RecycleScenes();
    Product::RecyclePrivate();
}

void HomeTrainSceneGroup::RecycleScenes() {
    // The tween writes to `_layers` by index, so it has to end before they are removed.
    if (stopSpeedSeq) stopSpeedSeq->Kill();
    // `shown` refers to strips that are also in `scenes`, so going through `scenes` recycles each
    // one once.
    for (const Layer& layer : std::exchange(_layers, {})) {
        for (const Ref<HomeTrainScene>& scene : layer.scenes) {
            if (scene) scene->Recycle();
        }
    }
}

void HomeTrainSceneGroup::LoadGroup() {
    HOT_PATCH(HomeTrainSceneGroup, LoadGroup);
    InnerCamera* camera = _cbus->Get<HomeExtent>().RoomCamera();
    const auto& scenery = _cbus->Get<HomeSceneManager>();
    if (camera == nullptr || !scenery.sceneTran)
        throw InvalidOperationException("the landscape needs the home's scene");
    // Comes after the checks, so a call that fails them leaves the present layers as they were.
    RecycleScenes();
    _left = scenery.trainLeftX;
    _right = scenery.trainRightX;
    isStop = false;
    for (const LayerColumns& columns : layerColumns) {
        const std::size_t key = _layers.size();
        const auto z = static_cast<float>(ca().*columns.z), speed = static_cast<float>(ca().*columns.speed);
        // The width of the view depends on the depth, so each layer gets its own margin to fill on
        // both sides.
        _layers.push_back({.halfViewWidth = camera->HalfViewWidthAt(z), .baseSpeed = speed, .speed = speed});
        for (const HomeTrainSceneGroupFVO& scene : ca().*columns.scenes) AddScene(key, scene.id.id, z);
        Fill(key, Order::AsListed);
    }
}

HomeTrainScene& HomeTrainSceneGroup::AddScene(std::size_t key, std::int32_t id, float z) {
    const Ref<HomeTrainScene> scene = _cbus->GetFactory("HomeTrainSceneFactory")->Produce<HomeTrainScene>(id);
    // Added to the layer before its parts are loaded, so that RecycleScenes finds it even if
    // loading throws.
    _layers[key].scenes.push_back(scene);
    scene->LoadParts(static_cast<std::int32_t>(key));
    scene->SetGroupZ(z);
    return *scene;
}

void HomeTrainSceneGroup::Fill(std::size_t key, Order order) {
    Layer& layer = _layers[key];
    if (layer.scenes.empty()) return;
    // An empty row starts beyond the left edge of the view, otherwise it goes on from its last
    // strip. With a span of 0 to 40 and a half width of 15, it starts at -25 and is full at 55.
    float filled = layer.shown.empty() ? _left - layer.halfViewWidth - leftReserve : layer.shown.back()->GetRightPosX();
    for (std::size_t added = 0; filled < _right + layer.halfViewWidth;) {
        if (layer.shown.size() == maxShownScenes) {
            // Stops Update, which would otherwise run into the same exception every frame.
            isActive = false;
            throw InvalidOperationException(ca().DebugName().Str() +
                                            ": the scenes of a layer are too narrow to fill it");
        }
        HomeTrainScene& scene = TakeScene(key, order, added);
        // Also shows the scene. If it stayed hidden, TakeScene could choose it a second time.
        scene.SetStartPos(filled, order == Order::Random);
        layer.shown.emplace_back(scene);
        filled = scene.GetRightPosX();
    }
}

// A hidden scene, or else a new copy of one. `added` counts the copies.
HomeTrainScene& HomeTrainSceneGroup::TakeScene(std::size_t key, Order order, std::size_t& added) {
    const Layer& layer = _layers[key];
    const auto choose = [&](std::size_t count, std::size_t next) {
        // In the listed order, `next` picks the scene and wraps around at the end of the list.
        return order == Order::Random ? RandomIndexBelow(count) : next % count;
    };
    const auto isHidden = [](const Ref<HomeTrainScene>& scene) { return !scene->obj->IsActiveSelf(); };
    if (const auto hidden = static_cast<std::size_t>(std::ranges::count_if(layer.scenes, isHidden)); hidden > 0) {
        // Counts down over hidden scenes only, as the shown ones fail the first test. A `skip` of
        // 2 passes over two hidden scenes and takes the third.
        std::size_t skip = choose(hidden, 0);
        return **std::ranges::find_if(layer.scenes, [&](const auto& scene) { return isHidden(scene) && skip-- == 0; });
    }
    // Copies join the end of `scenes`, so the listed order repeats. With A, B and C all shown, the
    // copies are made from A, B and C, and the fourth from the copy of A.
    const HomeTrainScene& original = *layer.scenes[choose(layer.scenes.size(), added++)];
    return AddScene(key, original.ca().id, original.GetGroupZ());
}

void HomeTrainSceneGroup::Update() {
    HOT_PATCH(HomeTrainSceneGroup, Update);
    if (!isActive) return;
    const float seconds = engine::Clock::Get().DeltaTime();
    for (std::size_t key = 0; key < _layers.size(); ++key) {
        Layer& layer = _layers[key];
        // A layer that stands still loses no strip, so it needs no filling either.
        if (layer.speed == 0) continue;
        for (const Ref<HomeTrainScene>& scene : layer.shown) {
            engine::Transform& root = scene->obj->GetTransform();
            root.SetPosition(root.Position() - engine::Vector3::right * (layer.speed * seconds));
        }
        // The row runs from left to right, so the search can stop at the first strip still in
        // view. Those that left are hidden and kept for TakeScene to use again.
        for (; !layer.shown.empty() && layer.shown.front()->CheckOutScene(); layer.shown.pop_front()) {
            layer.shown.front()->obj->SetActive(false);
        }
        Fill(key, Order::Random);  // last, so that no gap is left on the right
    }
}

void HomeTrainSceneGroup::ChangeSpeed(float speed) {
    HOT_PATCH(HomeTrainSceneGroup, ChangeSpeed, speed);
    // A speed of 0 or below stops the layers at once, unless a stop is already under way, which
    // then runs to its end.
    speed > 0 ? ResetSpeed(speed) : TweenStopSpeed(0);
}

void HomeTrainSceneGroup::ResetSpeed(float speed) {
    HOT_PATCH(HomeTrainSceneGroup, ResetSpeed, speed);
    // A stop still running would overwrite the new speeds with its own.
    if (stopSpeedSeq) stopSpeedSeq->Kill();
    isStop = false;
    // The speed acts as a percentage of the base: a base of 8 at a speed of 50 gives 4.
    for (Layer& layer : _layers) layer.speed = layer.baseSpeed * speed * 0.01f;
}

void HomeTrainSceneGroup::TweenStopSpeed(float time) {
    HOT_PATCH(HomeTrainSceneGroup, TweenStopSpeed, time);
    // A second stop neither restarts nor shortens the first. ResetSpeed and LoadGroup clear the
    // flag.
    if (std::exchange(isStop, true)) return;
    std::vector<float> speeds;
    // The tween scales these starting speeds by a part that goes from 1 to 0. Layers at 8 and 2
    // are at 4 and 1 halfway, so their ratio holds while they slow down.
    for (const Layer& layer : _layers) speeds.push_back(layer.speed);
    const auto slowTo = [this, speeds](float part) {
        for (std::size_t key = 0; key < speeds.size(); ++key) _layers[key].speed = speeds[key] * part;
    };
    if (time > 0) {
        stopSpeedSeq = engine::TweenTo<float>(
            this, [] { return 1.0f; }, slowTo, 0, time);
    } else {
        slowTo(0);
    }
}

}  // namespace rail::train
