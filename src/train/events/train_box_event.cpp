/*
 * Lets the player collect a box while the train is near it. SetInfo ties the box to the train's
 * current segment and must come first, since the distance and Pick rely on that segment. The model
 * is loaded later, when the box is streamed in. A tap in reach only reports the box to scripts;
 * Pick is what marks it as taken.
 */
#include "train/events/train_box_event.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "records/box_path_fvo.h"
#include "records/train_config_ca.h"
#include "script/containers/random.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/events/event_ctrl.h"

namespace rail::train {

void TrainBoxEvent::SetInfo(const PathEvent& box, std::int32_t sid, std::int32_t index, engine::Transform* parent) {
    HOT_PATCH(TrainBoxEvent, SetInfo, box, sid, index, parent);
    const InternalTrainManager& journey = Journey();
    _info = box;
    // The box keeps its own segment, because CurrInfo may be another one by the time it is tapped.
    _segment = journey.InnerTrainCtrl->CurrInfo;
    _sid = sid;
    Index = index;
    ObjState = train::ObjState::UnLoad;
    IsClick = false;
    View->name = Format("{0}:{1}:{2}", index, box.distance, sid);

    const auto draw = [](double min, double max) {
        return vj::Random::Range(static_cast<float>(min), static_cast<float>(max));
    };
    const float ahead = static_cast<float>(ca().modelOffset) + draw(ca().vOffsetMin, ca().vOffsetMax);
    // The holder faces the oncoming train, so its x axis runs against the train's. A draw of 2 and
    // a train offset of 3 put the model at -5.
    _sideOffset = -(draw(ca().hOffsetMin, ca().hOffsetMax) + static_cast<float>(journey.TrainCA->offset));
    GetTran().SetParent(parent);
    GetTran().SetLocalScale(engine::Vector3::one * static_cast<float>(ca().modelScale));
    // With distance 100 and an offset of 3 in all, the box stands at 97 remaining, a little
    // further along. Reach is still measured from 100.
    PlaceOnRoad(*journey.Spline, journey.InnerTrainCtrl->Direction, box.distance - ahead);
}

void TrainBoxEvent::LoadModel() {
    const RecordList<BoxPathFVO>& paths = ca().boxPathList;
    if (paths.empty()) throw InvalidOperationException(Format("{0} has no model in boxPathList", ca().DebugName()));
    // It keeps its first choice.
    SpawnModel(resPath.IsNullOrEmpty() ? paths[vj::Random::Range(0, static_cast<int>(paths.size()))].path : resPath);
    // SpawnModel resets the local position, so the side offset has to follow it.
    GetChild().SetLocalPosition({_sideOffset, 0, 0});
    Anim = _instance->GetComponent<engine::Animator>();
    // No animator is added to a model without one; such a box is picked without a clip.
    if (Anim) Anim->SetEnabled(true);
}

void TrainBoxEvent::OnUpdate() {
    HOT_PATCH(TrainBoxEvent, OnUpdate);
    engine::Transform* label = UI();
    if (label == nullptr || !Journey().IsInTrainMap || !ca().isShowUI) return;
    // Beyond disShowUI the label is merely no longer turned to the camera, not hidden.
    if (ca().disShowUI >= DistanceFromTrain()) Journey().FaceCamera(*label);
}

void TrainBoxEvent::OnClickDown([[maybe_unused]] const Value& obj) {
    HOT_PATCH(TrainBoxEvent, OnClickDown, obj);
    // Masked events and boxes already picked ignore the tap without a tip.
    if (Journey().EventCtrl->IsMaskEvent || IsClick) return;
    IsInReach() ? Report(false) : Journey().Lua().OpenTips("80601224", false);
}

void TrainBoxEvent::Report(bool isAuto) const { Journey().Lua().TrainBox(_sid, _info.id, Index, isAuto); }

void TrainBoxEvent::Pick() {
    std::vector<PathEvent>& boxes = _segment->box_events;
    // Boxes are matched by value and only the first match goes. A box no longer on the list is no
    // error.
    if (const auto own = std::ranges::find(boxes, _info); own != boxes.end()) boxes.erase(own);
    IsClick = true;
    if (Anim) Anim->Play("Click");
    View->name = "Destroy";
}

float TrainBoxEvent::BoxClickDistance() const {
    // The record's distance is a base that the journey extends: 20 with an extra 5 reaches 25.
    return static_cast<float>(ca().getBoxDis) + Journey().ExtraBoxClickDistance;
}

// Along the route, because the front coach may be on another segment.
float TrainBoxEvent::DistanceFromTrain() const {
    const InnerTrainCtrl& train = *Journey().InnerTrainCtrl;
    const Train* head = train.FirstTrain.Get();
    // Infinity puts the box out of reach when there is no train to measure from.
    if (head == nullptr || head->Spline() == nullptr || !_segment) return std::numeric_limits<float>::infinity();
    // The sign is dropped, so a box just passed can still be taken: with the box at 100, a head at
    // 130 is 30 away and one at 80 is 20 away.
    return std::abs(train.HeadRemainingOn(*_segment) - _info.distance);
}

}  // namespace rail::train
