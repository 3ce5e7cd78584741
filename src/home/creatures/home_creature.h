#pragma once

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_peers.h"
#include "records/home_plant_ca.h"

namespace rail::home {

// A small animated figure that lives in a piece of furniture. It keeps its view while it is pooled.
class HomeCreature : public ProductOf<HomeCreatureCA, FurnitureCreature> {
public:
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void SetOwner(HomeFurniture* fur) override;
    void SetLocalPostion(engine::Vector3 pos) override;
    virtual void FixedStep() {}  // only while its furniture is in view
    virtual void LoadRes();      // shows it; throws if its asset is missing
    void Hide();
    void CloneData(const HomeCreature& creature) { Index = creature.Index; }

    HomeFurniture* GetOwner() const { return owner.Get(); }
    engine::Transform& GetTran() const { return _view->GetTransform(); }

    bool isLoaded = false;  // shown

protected:
    virtual engine::GameObject& CreateView();

    Ref<HomeFurniture> owner;
    Ref<engine::GameObject> _view;
};

class HomePlant final : public ProductOf<HomePlantCA, HomeCreature> {
public:
    void LoadRes() override;
};

}  // namespace rail::home
