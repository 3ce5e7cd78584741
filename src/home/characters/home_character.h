#pragma once

#include <array>
#include <cstdint>

#include "home/characters/activity_parts.h"
#include "home/characters/ai_part.h"
#include "home/characters/anime_part.h"
#include "home/characters/effect_part.h"
#include "home/characters/motion_parts.h"
#include "home/characters/state_machine.h"
#include "home/characters/talk_part.h"
#include "records/home_character_ca.h"

namespace rail {
class HomePetCA;
}

namespace rail::home {

class HomeManager;
class RoomVO;

// The tag of a character that carries out an order.
inline constexpr const char* uninterruptibleTag = "不能打断";

enum class enHomeProType : std::int32_t {
    normal,
    trainman,  // crew
    speical,   // a passenger
};

// Someone who lives in the coaches or visits the station store. It holds its identity and its place; its parts do the
// rest. When it is recycled it leaves its tile, its furniture and its group. Its parts stay readable after that, but
// what needs its view throws.
class HomeCharacter : public ProductOf<HomeCharacterCA, Occupant> {
public:
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;
    void Update();

    void SetCurTile(TileVO* tile);                       // only registers it there; null unregisters it
    void SetTile(TileVO* vo);                            // also moves its view; ignores null
    void SetRoom(std::int32_t index, bool autoSetTile);  // and starts its tree; crew always gets a new tile
    void SetRoom(const RoomVO& room);                    // takes only that room's layer
    void ResetRandomTile();                              // crew goes to the reception
    void ResetAIPart();
    void ResumeTree();  // after an order, whose tag it removes
    void SetLayer(std::int32_t idx);
    void SetLocalPositionNoY(engine::Vector3 pos);
    void ChangeBoxColiider(float centerX, float centerY, float centerZ, float sizeX, float sizeY);
    void ResetBoxCollider() { ChangeBoxColiider(0, 1.5f, 0, 2, 3); }
    void AddFlag(const String& flag, std::int32_t n) { _flag.AddFlag(flag, n); }

    TileVO* GetTile(float x, float y) const;  // of its room's floor; null outside the grid
    engine::Vector2 GetPos() const { return {static_cast<float>(x_SN), static_cast<float>(y_SN)}; }
    float DistanceSq(const HomeCharacter& other) const { return SquaredLength(GetPos() - other.GetPos()); }
    float DistanceSq(const TileVO& tile) const;
    std::int32_t GetFlag(const String& flag) const { return _flag.GetFlag(flag); }
    bool CheckSleepRemainTimeShow() const { return IsWorking(); }
    String DefaultTree() const;
    const HomeFurnitureOpPosVO* UsePositionAt(const HomeFurniture& piece) const;  // on its tile; may be null
    HomeManager& Home() const;

    TileVO* curTile() const override { return _curTile.Get(); }
    TileVO* GoalTile() const override;
    bool IsCrew() const override { return pro == enHomeProType::trainman; }
    bool IsWorking() const override { return _stateMachine.IsIn(enCharacterStates::work); }
    bool IsVisible() const override { return view && view->IsActiveSelf(); }
    String OrderedUfid() const override { return _work.opUfId; }
    bool CanReach(TileVO& tile) override;
    std::vector<HomeFurniture*> CarriedFurniture() const override { return _pick.Furniture(); }
    bool StandsInView() const;                                          // of the home's camera
    bool FollowsTap() const { return inClickNav && !_ai.IsPlaying(); }  // until its tree takes over again
    void StandOn(TileVO& tile) override { SetTile(&tile); }
    void WalkToTap(TileVO& tile) override;

    AIPart& aiPart() { return _ai; }
    FlagPart& flagPart() { return _flag; }
    AnimePart& animePart() { return _anime; }
    TranPart& tranPart() { return _tran; }
    MovePart& movePart() { return _move; }
    StateMachine& stateMachine() { return _stateMachine; }
    PickPart& pickPart() { return _pick; }
    FlipPart& flipPart() { return _flip; }
    GroupPart& groupPart() { return _group; }
    FacePart& facePart() { return _face; }
    TalkPart& talkPart() { return _talk; }
    TagPart& tagPart() { return _tag; }
    WorkPart& workPart() { return _work; }
    EffectPart& effectPart() { return _effect; }
    CharacterPart* GetPart(enPart type) const;  // null for a kind without a part, and once it is recycled

    std::int32_t id = 0;  // a running number from its manager; the record's id is `ca().id`
    String uId = "";      // of a passenger or pet
    String aiTree;        // replaces the record's, unless it is empty
    enHomeProType pro = enHomeProType::normal;
    bool isReceptionist = false;
    Ref<engine::GameObject> view;

    std::int32_t RoomIdx = 0;                   // read-only: its manager indexes characters by room
    std::int64_t x_SN = 0, y_SN = 0, z_SN = 0;  // its tile, in plain cells despite the names
    Ref<HomeCharacter> targetCharacter;
    bool IsChatClick = false;  // the player has tapped its talk button
    bool IsChat = false;
    bool inClickNav = false;   // it walks to a tile that the player tapped
    bool isStop = false;       // its parts aren't updated
    bool needRecycle = false;  // at its next update

private:
    void EndWalk();
    void EnterRoom(std::int32_t index);
    void TakeLayerOf(const RoomVO& room);
    void StandAtReception(const RoomVO& room);

    Ref<HomeManager> _homeManager;
    Ref<TileVO> _curTile;

    AIPart _ai{*this};
    FlagPart _flag{*this};
    AnimePart _anime{*this};
    TranPart _tran{*this};
    MovePart _move{*this};
    StateMachine _stateMachine{*this};
    PickPart _pick{*this};
    FlipPart _flip{*this};
    GroupPart _group{*this};
    FacePart _face{*this};
    TalkPart _talk{*this};
    TagPart _tag{*this};
    WorkPart _work{*this};
    EffectPart _effect{*this};
    // By kind.
    const std::array<CharacterPart*, 14> _parts{&_ai,   &_flag,  &_anime, &_tran, &_move, &_stateMachine, &_pick,
                                                &_flip, &_group, &_face,  &_talk, &_tag,  &_work,         &_effect};
};

class HomePet final : public ProductOf<HomePetCA, HomeCharacter> {};

// Where the figure of a character that works at this position is, relative to its tile.
engine::Vector3 WorkOffset(const HomeFurnitureOpPosVO& position);

}  // namespace rail::home
