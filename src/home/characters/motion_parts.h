#pragma once

#include "home/characters/character_part.h"
#include "home/rooms/tile.h"

// The parts that place and turn a character.
namespace rail::home {

class MoveState;

// Moves the view. Its height never changes.
class TranPart final : public CharacterPart {
public:
    explicit TranPart(HomeCharacter& owner) : CharacterPart(owner, enPart::tran) {}
    void OnUpdate() override { FixZ(); }

    void SetPos(engine::Vector3 pos);       // changes the character's tile once it is a whole cell from its centre
    void SetWorldPos(engine::Vector3 pos);  // leaves the tile as it is
    void FixZ();
    engine::Vector3 GetPos() const;
    engine::Vector3 GetWorldPos() const;

    std::int32_t curRoomIdx = -1;
};

// Walks to a tile through the move state, or along the train in the background, off the grid.
class MovePart final : public CharacterPart {
public:
    explicit MovePart(HomeCharacter& owner) : CharacterPart(owner, enPart::move) {}
    void OnUpdate() override;
    void OnDestroy() override;

    // These return true even if the current state refuses to be left.
    bool MovePos(TileVO* tile);
    bool MovePos();
    void Stop();
    bool IsMoving() const;  // false for the one step that it rests at each way point
    bool IsError() const;   // there is no path
    float MoveTime() const { return 0; }

    Ref<TileVO> target;  // of the last request

    // The background walk, which its tree node starts and ends.
    bool moveInBg = false;
    bool enter = false;  // towards negative x
    bool waitInBg = false;
    float moveInBgSpeed = 0;  // per second
    String moveInBgAnim;
    engine::Vector3 moveInBgTarget;
    std::int32_t animDelayFrameNum = 0;  // starts the walk once `framNum` exceeds it
    std::int32_t framNum = 0;            // never reset, so only a character's first start waits in full

private:
    MoveState& Walk() const;
};

class FlipPart final : public CharacterPart {
public:
    explicit FlipPart(HomeCharacter& owner) : CharacterPart(owner, enPart::flip) {}

    void SetFlip(bool isRight);
    void FlipBack() { SetFlip(!faceToRight); }
    void SetDir(float dirx) { SetFlip(dirx > 0); }

    bool faceToRight = true;
};

// Shows an expression for a while.
class FacePart final : public CharacterPart {
public:
    static constexpr float forever = -99;

    explicit FacePart(HomeCharacter& owner) : CharacterPart(owner, enPart::face) {}
    void OnUpdate() override;

    void ChangeFace(const String& name, float time);
    void ResetFace() { ChangeFace("", forever); }

    float curTime = forever;  // seconds left
};

}  // namespace rail::home
