#pragma once

#include "train/coaches/train.h"

namespace rail::train {

// A coach of the player's train. Each crosses from segment to segment by itself, forwards or in reverse.
class InnerTrain final : public Train {
public:
    void Dispose() override;
    void SetPosition(float remainDis) override;
    void LoadSkin() override;  // also attaches the camera and the map's effects to the first coaches

    bool IsAstern() const { return _isAstern; }
    void SetIsAstern(bool isAstern);  // the model keeps facing the direction of travel

private:
    train::Direction Heading() const override { return _isAstern ? Opposite(Direction) : Direction; }
    Weapons CarriedWeapons() const override { return Index == autoTrailerIndex ? Weapons::None : Weapons::Own; }
    void OnEndReach() override;

    void EnterNextSegment();
    void EnterPreviousSegment();
    void MountCamera(engine::Transform& model) const;
    void MountEffects(engine::Transform& model) const;

    bool _isAstern = false;
};

}  // namespace rail::train
