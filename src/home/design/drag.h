#pragma once

#include <cstdint>

#include "home/rooms/room.h"

namespace rail::home {

class HomeManager;

// The piece or character in the player's hand, and where its drag began.
class Drag {
public:
    explicit Drag(HomeManager& home) : _home(home) {}
    void Clear();

    HomeFurniture* moveFurniture() const;
    void SetMoveFurniture(HomeFurniture* fur);  // starts a drag, and selects the piece
    void ReleaseMoveFurniture() { SetMoveFurniture(nullptr); }
    Occupant* moveCharacter() const { return _moveCharacter.Get(); }
    void SetMoveCharacter(Occupant* character);

    // `offset` is how far the pointer has moved in the world since the drag began.
    void SetFurniturePosOffset(HomeFurniture& fur, engine::Vector3 offset);
    void SetCharacterPosOffset(Occupant& character, engine::Vector3 offset, float originY);
    void ResetSelectFurniturePos(std::int32_t roomIdx);
    void InstantiateTempPileUpObj(HomeFurniture& fur, HomeFurniture& toFur);  // previews one stack on another
    void DestoryTempPileUpObj();

    engine::Vector3 LastFurniturePos, LastFurnitureScreenPos, recordMouseDownFurPos;
    engine::Vector3 LastCharacterPos, LastCharacterScreenPos;
    float LastMousePositionY = 0;
    Cell lastSelectFurniturePos;
    bool isPressedOn = false;        // the player pressed on the dragged piece; false if a script handed it over
    bool isFloor = false;            // the dragged piece is a floor piece
    FurnitureList exitFurnitureLst;  // the pieces that the pointer has left since the last frame
    Ref<engine::GameObject> tempPileUpObj;

private:
    HomeManager& _home;
    Ref<HomeFurniture> _moveFurniture;
    Ref<Occupant> _moveCharacter;
    Cell _lastSelectCharacterPos;
};

}  // namespace rail::home
