/*
 * Gives a coach what the display train needs beyond an ordinary one: a title above the first
 * coach, a place on its own side of the road, and a change of segment that follows the display
 * train's heading. The coach keeps no link to its train and reads the title, stop segment and step
 * from the journey's DisplayTrainCtrl.
 */
#include "train/coaches/display_train.h"

#include <algorithm>
#include <cmath>

#include "core/hotpatch/hot_patch.h"
#include "engine/render/text_mesh.h"
#include "records/train_config_ca.h"
#include "resources/loading/held_assets.h"
#include "train/coaches/display_train_ctrl.h"

namespace rail::train {

constexpr std::string_view titleTemplate = "BigMap/DisplayUI";

void DisplayTrain::Dispose() {
    Train::Dispose();
    // The title hangs under the model and may already be gone after the base disposal, so the test
    // is whether it was set, not whether it still exists.
    if (UI.WasSet()) ReleaseTemplate(titleTemplate, this);
    UI = nullptr;
}

void DisplayTrain::SetPosition(float distance) {
    HOT_PATCH(DisplayTrain, SetPosition, distance);
    SetDirection();
    if (!CurrInfo) return;
    // Direction must be up to date here, hence SetDirection first. On a segment of length 100, a
    // distance of 30 means position 30 going forward and 70 going backward; a distance of 120 is
    // cut to 100.
    Controller->SetPosition(RemainingAt(std::min(distance, CurrInfo->length), CurrInfo->length, Opposite(Direction)));
}

// It keeps to the other side of the road from the player's train, whichever way it runs.
void DisplayTrain::SetDirectionView() {
    if (Model() == nullptr || !CurrInfo) return;
    const TrainConfigCA& config = *Journey().TrainCA;
    const auto side = static_cast<float>(config.offset);
    PlaceModel({CurrInfo->isForward ? -side : side, static_cast<float>(config.offsetY), 5});
}

void DisplayTrain::LoadSkin() {
    HOT_PATCH(DisplayTrain, LoadSkin);
    Train::LoadSkin();
    engine::Transform* model = Model();
    // Only the first coach has a title, and loading again onto the same model keeps the one it
    // has.
    if (Index != 0 || model == nullptr || (UI && UI->Parent() == model)) return;
    engine::GameObject& title = Spawn(titleTemplate, this, model);
    UI = title.GetTransform();
    UI->SetLocalPosition({0, 3, 0});
    UI->SetLocalRotation({});
    UI->SetLocalScale(engine::Vector3::one);
    if (auto* label = title.GetComponentInChildren<engine::TextMesh>(engine::Inactive::Include))
        label->text = Display().Title;
}

// The title is part of the model and goes with it.
void DisplayTrain::ClearSkin() {
    if (UI) UI->Owner().SetActive(false);
    Train::ClearSkin();
}

Train::Weapons DisplayTrain::CarriedWeapons() const {
    return Display().IsPlayer ? Weapons::OtherPlayers : Weapons::None;
}

void DisplayTrain::OnEndReach() {
    HOT_PATCH(DisplayTrain, OnEndReach);
    const DisplayTrainCtrl& train = Display();
    if (train.LastTrain->PathIndex() == train.StopPathIndex) return;
    // SegmentStep is -1 against the player's direction, so a coach on segment 0 then finds no next
    // segment and stays there.
    if (!Journey().GetRoute().Has(PathIndex() + train.SegmentStep())) return;
    if (std::abs(Position() - TargetPosition) >= 0.1f) return;
    Journey().GetDisplayNextInfo(*Controller);
    SwitchSpline();
}

const DisplayTrainCtrl& DisplayTrain::Display() const { return *Journey().DisplayTrainCtrl; }

}  // namespace rail::train
