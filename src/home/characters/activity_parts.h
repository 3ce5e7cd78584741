#pragma once

#include <map>
#include <vector>

#include "base/object/shared.h"
#include "home/characters/character_part.h"
#include "home/characters/home_group.h"
#include "home/rooms/tile.h"

// The parts that hold what a character does and carries, and what trees know about it.
namespace rail::home {

// The furniture that the character uses or walks to. That piece counts it as a user meanwhile. Times are in seconds of
// game time.
class WorkPart final : public CharacterPart {
public:
    explicit WorkPart(HomeCharacter& owner) : CharacterPart(owner, enPart::work) {}
    void OnUpdate() override;  // starts and ends an ordered use
    void OnDestroy() override { SetWork(nullptr); }

    void SetWork(HomeFurniture* newWork);
    void SetWorkTime(float time);
    void SetLastWork(HomeFurniture* furniture);
    void WorkOver();  // after an order, the character's tree runs again

    // A use that the scripts ordered. A negative time never ends.
    void SetOpData(HomeFurniture* newWork, double startTime, float duringTime, TileVO* tile, std::int32_t index);
    void SetOpTime(float time);
    void ResetOpData();
    bool HasOrder() const { return static_cast<bool>(opTile); }
    void GoToOpTile();  // walks if the player can see it, and otherwise is there at once

    Ref<HomeFurniture> curWork, lastWork;
    float workTime = 0;
    bool workPause = false;  // keeps it at the piece

    String opUfId;
    std::int32_t opIndex = -1;  // of the use position
    Ref<TileVO> opTile;
    double opStartTime = 0;
    float opTime = 0;

private:
    void EndUse();
    bool HasLeftForElsewhere() const;
};

// Furniture in the hands, and the dish and drink of an order in the station store.
class PickPart final : public CharacterPart {
public:
    explicit PickPart(HomeCharacter& owner) : CharacterPart(owner, enPart::pick) {}
    void OnUpdate() override;
    void OnDestroy() override;

    bool SetPick(HomeFurniture& furniture);  // the left hand first; false if both are full
    std::vector<HomeFurniture*> Furniture() const;
    void ReleasePick(TileVO*) {}  // a no-op: the node that sets a piece down empties the hand
    // These ignore an empty path, and throw for a missing template.
    void SetOrderFood(const String& path);
    void SetOrderDrink(const String& path);
    void SetOrderFoodFollowBone(bool state) { followBone = state; }
    void ReleaseOrderFood();
    void ReleaseOrderDrink();

    Ref<HomeFurniture> leftPick, rightPick;
    Ref<engine::Transform> leftPickTF, rightPickTF;  // other things that follow the hands
    Ref<engine::GameObject> foodObj, dirnkObj;
    String orderFoodPath, orderDrinkPath;
    bool followBone = false;                      // the dish follows the left hand
    String afterTakeOrderWalkAnim = "dorm_walk";  // while it carries an order

private:
    void PutDown(Ref<HomeFurniture>& hand);
    engine::GameObject& SpawnOrder(const String& path) const;
    engine::Vector3 HandPlace(bool isLeft, float depth) const;
    void Carry(engine::Transform& thing, bool isLeft, float depth) const;
    void HoldOrder(engine::Transform& order) const;
};

class GroupPart final : public CharacterPart {
public:
    explicit GroupPart(HomeCharacter& owner) : CharacterPart(owner, enPart::group) {}
    void OnDestroy() override;

    void MakeGroup();
    void JoinGroup(HomeGroup& grd);
    void LeaveGroup();  // keeps `group`
    void BreakUpGroup();
    bool CheckExist() const { return static_cast<bool>(group); }
    bool CheckIsLeader() const { return group && group->leader() == &master; }

    Shared<HomeGroup> group;

private:
    void GiveUpGroup();
};

// Counters by name. A missing one reads as 0.
class FlagPart final : public CharacterPart {
public:
    explicit FlagPart(HomeCharacter& owner) : CharacterPart(owner, enPart::flag) {}
    void OnDestroy() override { _flags.clear(); }

    void SetFlag(const String& flag, std::int32_t n, bool /*levelTemp*/ = false) { _flags[flag] = n; }
    void AddFlag(const String& flag, std::int32_t n) { _flags[flag] += n; }
    std::int32_t GetFlag(const String& flag) const;

private:
    std::map<String, std::int32_t> _flags;
};

// Numbers by name. A missing one reads as 0.
class TagPart final : public CharacterPart {
public:
    explicit TagPart(HomeCharacter& owner) : CharacterPart(owner, enPart::tag) {}
    void OnDestroy() override { tagsDic.clear(); }

    void Add(const String& key, std::int32_t value) { tagsDic[key] = value; }
    void Delete(const String& key);  // sets it to 0, so `IsHaveTag` stays true
    std::int32_t Find(const String& key) const;
    bool IsHaveTag(const String& key) const { return tagsDic.contains(key); }

    std::map<String, std::int32_t> tagsDic;
};

}  // namespace rail::home
