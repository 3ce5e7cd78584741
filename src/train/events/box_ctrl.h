#pragma once

#include <vector>

#include "train/events/base_event_ctrl.h"
#include "train/events/train_box_event.h"

namespace rail::train {

// The boxes of the last segment that had any. Scripts name a box by its index, which changes with every pick.
class BoxCtrl final : public BaseEventCtrl {
public:
    explicit BoxCtrl(EventCtrl& owner) : BaseEventCtrl(owner, "Box") {}
    void OnUpdate() override;
    void Dispose() override { DeleteAllBox(true); }

    void LoadAllBox();
    void DeleteBoxByIndex(int index);  // picks it, then numbers the others in travel order
    void ClearAllBoxSkin() { DeleteAllBox(false); }
    void DeleteAllBox(bool completeClear);  // otherwise the unpicked boxes only lose their models

    const std::vector<Ref<TrainBoxEvent>>& Boxes() const { return _boxList; }

private:
    void AddBox(const PathEvent& entry, std::int32_t sid, int index);

    std::vector<Ref<TrainBoxEvent>> _boxList;
    std::vector<Ref<TrainBoxEvent>> _destroyList;  // picked, and still visible
};

}  // namespace rail::train
