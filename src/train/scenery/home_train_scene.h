#pragma once

#include <cstdint>

#include "data/framework/product.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/home_train_scene_ca.h"

namespace rail::train {

// A strip of the landscape that passes the home train, made of sprites and models.
class HomeTrainScene final : public ProductOf<HomeTrainSceneCA> {
public:
    void RecyclePrivate() override;

    void LoadParts(std::int32_t index);  // builds it, hidden, for that layer of its group
    void SetGroupZ(float z);
    void SetStartPos(float posx, bool isRandom);  // shows it one gap to the right of `posx`

    float GetGroupZ() const { return groupZ; }
    float GetRightPosX() const;  // in world space
    float GetLeftPosX() const;   // in its parent's space
    bool CheckOutScene() const;  // whether it has left on the left

    Ref<engine::GameObject> obj;
    float leftPosX = 0, rightPosX = 0;  // the parts' extent around the root, which it always includes
    float SizeX = 0;
    std::int32_t layer = 0;  // the sorting order of its sprites

private:
    void AddPart(const HomeTrainSceneFVO& part);

    engine::Vector3 offset;  // where the scenery's root was when it was built
    float groupZ = 0;
};

}  // namespace rail::train
