#pragma once

#include <cstdint>
#include <vector>

#include "engine/render/camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_peers.h"

namespace rail::home {

class HomeManager;

// Puts creatures into furniture for scripts, and steps those whose furniture is in view.
class HomeCreatureManager : public CreatureKeeper {
public:
    static inline bool useOldCamCheck = false;

    void InitParams() override;
    void Clear() override;

    void Start();
    void FixedStep();
    void ClearInfo() override;
    void RemoveFurniture(HomeFurniture* fur) override;

    // An unknown ufid changes nothing. New creatures take the indices after the highest one in use.
    void AddFurCreature(const String& ufid, std::int32_t creatureId) { AddFurCreatureNum(ufid, creatureId, 1); }
    void AddFurCreatureNum(const String& ufid, std::int32_t creatureId, std::int32_t num);
    void AddFurCreatures(const String& ufid, const std::vector<std::int32_t>& creatureIds);  // 0 skips an index
    void AddFurIndexCreature(const String& ufid, std::int32_t creatureId, std::int32_t index);
    // Of several with the same id, the last added is removed first.
    void RemoveFurCreatureById(const String& ufid, std::int32_t creatureId) {
        RemoveFurCreatureNum(ufid, creatureId, 1);
    }
    void RemoveFurCreatureNum(const String& ufid, std::int32_t creatureId, std::int32_t num);
    void RemoveFurCreatures(const String& ufid, const std::vector<std::int32_t>& creatureIds);
    void RemoveFurCreatureByIndex(const String& ufid, std::int32_t index);
    void RemoveFurAllCreatures(const String& ufid);

    bool IsInCamera(const HomeFurniture& fur) const override;
    // Whether a piece is in view, by one of the two tests below. False without a camera.
    bool IsFurInCamera(const engine::Camera* cam, const HomeFurniture& fur) const;
    bool IsFurInCameraOptimize(const engine::Camera* cam, const HomeFurniture& fur) const;  // only left and right count
    // Whether a corner of the side that faces the camera is visible, or the piece spans the view's left edge.
    bool IsFurInCameraOld(const engine::Camera* cam, const HomeFurniture& fur) const;
    bool IsPointInCamera(const engine::Camera& cam, engine::Vector3 pos) const;
    // 1 to the left of the view's left edge, 2 to the right of it and 0 on it.
    std::int32_t GetPointInCameraSide(const engine::Camera& cam, engine::Vector3 pos) const;

    std::vector<Ref<HomeFurniture>> lstCreatureFurs;  // the furniture that has creatures

private:
    void Add(HomeFurniture& fur, std::int32_t creatureId, std::int32_t index);

    Ref<HomeManager> _homeManager;
};

}  // namespace rail::home
