/*
 * Keeps the boxes of a segment from loading to removal. LoadAllBox fills _boxList, and OnUpdate
 * offers its boxes for streaming and reports those in reach. DeleteBoxByIndex moves a picked box
 * to _destroyList, where it stays until DeleteAllBox destroys it.
 */
#include "train/events/box_ctrl.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/events/stream_ctrl.h"
#include "train/journey/failure_text.h"

namespace rail::train {

void BoxCtrl::OnUpdate() {
    HOT_PATCH(BoxCtrl, OnUpdate);
    std::vector<Ref<TrainBoxEvent>> inReach;  // the scripts pick a box while it is reported, which changes the list
    for (std::size_t i = 0; i < _boxList.size(); ++i) {
        TrainBoxEvent* box = _boxList[i].Get();
        if (box == nullptr) continue;
        Journey.StreamCtrl->PushIfSeen(*box);
        if (Journey.IsAutoPickGoods && box->IsInReach()) inReach.emplace_back(box);
    }
    for (const Ref<TrainBoxEvent>& box : inReach) {
        // Tested again for each box, since the report of an earlier one may have picked, recycled
        // or destroyed it.
        if (box && !box->IsClick && !box->isRecycled) box->Report(true);
    }
}

void BoxCtrl::LoadAllBox() {
    HOT_PATCH(BoxCtrl, LoadAllBox);
    DeleteAllBox(true);
    const Shared<PathInfo> segment = PlayersTrain().CurrInfo;
    if (!segment) return;
    int index = 0;
    for (const PathEvent& entry : std::vector(segment->box_events)) {
        try {
            AddBox(entry, segment->targetId, index);
            // A failed entry leaves its number to the next: if the second of three throws, the
            // third gets 1. A record of another kind uses up its number.
            ++index;
        } catch (const Exception& error) {
            engine::Log::Error(
                Format("BoxCtrl::{0}描述的资源未能成功加载，请检查资源{1}", entry.id, MessageAndTrace(error)));
        }
    }
}

void BoxCtrl::AddBox(const PathEvent& entry, std::int32_t sid, int index) {
    auto* box = Produce<TrainBoxEvent>(entry.id);
    if (box == nullptr) return;
    try {
        box->SetInfo(entry, sid, index, &Go->GetTransform());
    } catch (const Exception&) {
        // The box isn't in a list yet, so nothing else would destroy it.
        box->Destroy();
        throw;
    }
    _boxList.emplace_back(box);
}

void BoxCtrl::DeleteBoxByIndex(int index) {
    HOT_PATCH(BoxCtrl, DeleteBoxByIndex, index);
    // The search, the sort and the renaming below use every box and its view, so entries without
    // them must go first.
    std::erase_if(_boxList, [](const Ref<TrainBoxEvent>& box) { return !box || !box->View; });
    const auto picked = std::ranges::find(_boxList, index, [](const Ref<TrainBoxEvent>& box) { return box->Index; });
    if (picked != _boxList.end()) {
        _destroyList.push_back(*picked);
        _boxList.erase(picked);
        TrainBoxEvent& box = *_destroyList.back();
        if (box.ObjState != ObjState::Loaded) Journey.StreamCtrl->Pop(box);  // or its model would still load
        box.Pick();
    }
    // The largest distance comes first: boxes at 10, 30 and 20 end as 30, 20, 10 with indices 0,
    // 1, 2.
    std::ranges::stable_sort(_boxList, std::greater(), [](const Ref<TrainBoxEvent>& box) { return box->Distance(); });
    for (int i = 0; i < std::ssize(_boxList); ++i) {
        _boxList[i]->Index = i;
        _boxList[i]->View->name = Format("{0}:{1}", i, _boxList[i]->Distance());
    }
}

void BoxCtrl::DeleteAllBox(bool completeClear) {
    HOT_PATCH(BoxCtrl, DeleteAllBox, completeClear);
    for (const Ref<TrainBoxEvent>& box : completeClear ? std::exchange(_boxList, {}) : _boxList) {
        if (completeClear) {
            DestroyStreamed(box.Get());
        } else if (box) {
            Journey.StreamCtrl->Pop(*box);
            box->UnLoadRes();
        }
    }
    // Picked boxes are destroyed in both modes.
    for (const Ref<TrainBoxEvent>& box : std::exchange(_destroyList, {})) DestroyStreamed(box.Get());
}

}  // namespace rail::train
