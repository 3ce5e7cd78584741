#pragma once

#include "train/coaches/train.h"

namespace rail::train {

class DisplayTrainCtrl;

// A coach of the display train. The first one carries the train's title.
class DisplayTrain final : public Train {
public:
    void Dispose() override;
    void SetPosition(float distance) override;  // from where it enters its segment, unlike other coaches
    void SetDirectionView() override;
    void LoadSkin() override;
    void ClearSkin() override;

    Ref<engine::Transform> UI;  // the title

private:
    Weapons CarriedWeapons() const override;
    void OnEndReach() override;
    const DisplayTrainCtrl& Display() const;
};

}  // namespace rail::train
