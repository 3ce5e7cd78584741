#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "home/characters/character_supervisor.h"
#include "home/managers/character_list.h"

namespace rail::home {

enum class enOrderRole : std::int32_t { normal, closest };

// Creates, finds, hides and recycles everyone who lives in the coaches. "id" is a record's id unless noted. A tile's
// number is x * `TileIdxParam` + y; where one is asked for, a negative one means any free tile.
class HomeCharacterManager final : public CharacterSupervisor {
public:
    struct CharacterInfo {
        bool isTrain = false;  // crew, which stands at the reception
        bool isReceptionist = false;
        bool isRandom = false;  // stands on any free tile, not at the offset
        float offsetX = 0, offsetZ = 0;
        String aiTree;  // replaces the record's, unless it is empty
    };

    void Clear() override;

    // Creating (character_creation.cpp). These return null if there is no free tile, or, with a logged error, no such
    // record. They throw for a room that doesn't exist.
    //
    // The lists have one JSON text per room. `CreateAll` does nothing if it has run since the last `RecycleAll`.
    //
    //     characters    {"<id>": [isTrain, isReceptionist]} or {"<id>": [{<the members of CharacterInfo>}]}
    //     pets          {"<unique id>": <id>}
    void CreateAll(const std::vector<String>& characterJson, const std::vector<String>& petJson);
    void CreateAllCharacter(const std::vector<String>& characterJson);
    void CreateAllPet(const std::vector<String>& petJson);
    HomeCharacter* CreateCharacter(std::int32_t id, std::int32_t index, const CharacterInfo& characterInfo);
    HomeCharacter* CreateCharacter(std::int32_t id, std::int32_t index, std::int32_t tileIdx);
    // Crew for the room of the coach record `bestCoach`, or else for the room nearest to `bestCoachIndex`.
    HomeCharacter* CreateSpeicalCharacter(std::int32_t id, std::int32_t bestCoach, std::int32_t bestCoachIndex,
                                          const String& uipanel, std::int32_t tileIdx);
    // Moves the pet if it exists already.
    HomePet* CreatePet(const String& u_pet, std::int32_t id, std::int32_t index, bool hide, std::int32_t tileIdx);
    // Also null if the passenger exists already. `layer` is ignored: characters take their room's.
    HomeCharacter* CreatePassengerCharacter(const String& uId, std::int32_t id, const String& opUfid,
                                            std::int32_t opIndex, std::int32_t index, const String& aiTree,
                                            std::int32_t layer, std::int32_t tileIdx);
    HomeCharacter* CreatePerformCharactor(std::int32_t id);  // for a staged scene; throws if it is performing already
    HomeCharacter* CreateCharactor(std::int32_t id);         // the caller places and recycles it
    HomeCharacter& RequireCharactor(std::int32_t id);        // the same, but throws instead of returning null
    HomeCharacter* Produce(std::int32_t id, CharacterList& list);  // the same, but logs, and adds it to the list
    void PlaceCrew(HomeCharacter& crew, std::int32_t bestCoach, std::int32_t bestCoachIndex,
                   const String& uipanel) const;

    // Removing.
    void RemoveCharacter(HomeCharacter& character);  // it is recycled at its next update
    void RecycleCharacterById(std::int32_t id);      // a performer, an ordinary and a special one
    void RecyclePet(const String& u_pet);
    void RecyclePassenger(const String& uId);
    void ClearPerformRoles();
    void RecycleAll() override;

    // Showing. Performers are left alone.
    void StopAll();
    void HideAll() override;
    // `isResetPos` gives them new tiles, and removes those that find none.
    void ReShowAll(bool isResetPos = false) override;
    void AddFilterHideId(std::int32_t id) { _filterHideIdList.push_back(id); }
    void ClearFilteHideIdList() { _filterHideIdList.clear(); }
    void RefreshRoleInCoachSkin(std::int32_t id, const String& resPath);
    void InitSceneCharacterSkin(std::int32_t id, const String& takeOnSkinJson);

    // Uses of furniture that scripts order, during which the character's tree rests (continuous_operations.cpp).
    void InitContinuousOp(HomeCharacter* owner, const String& ufid, std::int32_t opIndex, float time);  // in place
    // Walks there if it can be seen. Throws for a use position that doesn't exist.
    void StartOp(HomeCharacter* owner, const String& ufid, std::int32_t opIndex, float time);
    void StopOp(HomeCharacter* owner) override;
    void CancelOp(HomeCharacter& owner) override;
    void ChangeOpTime(HomeCharacter& owner, float time);  // still counted from the start
    void ChangeOpFurniture(std::int32_t characterId, const String& ufid, std::int32_t opIndex);
    void AddOrReduceSitNum(const HomeFurniture* furniture, bool add);  // for scripts: characters count themselves
    void SetSitNum(std::int32_t num) { passengerSitNum = num; }
    void ResetCurSitNum() { curPassengerSitNum = 0; }

    // Finding. `GetCloseRole` and `GetRoleByFlag` look only at ordinary characters that the player isn't holding.
    HomeCharacter* GetCharacterById(std::int32_t id) const;  // neither pets nor passengers
    Occupant* FindOccupant(std::int32_t recordId) const override { return GetCharacterById(recordId); }
    HomeCharacter* GetHomeCharactersByIdx(std::int32_t runningId) const;
    HomeCharacter* GetPassenger(const String& uid) const { return _passengers.FindByUid(uid); }
    std::int32_t GetRoleCountByRoomIdx(std::int32_t roomIdx) const override;
    // The nearest one on another tile of that room, with all of `checkTags` and none of `filterTags`. The one
    // created first wins a tie.
    HomeCharacter* GetCloseRole(const TileVO* vo, const std::vector<Ref<HomeCharacter>>& except,
                                const std::vector<String>& checkTags, const std::vector<String>& filterTags) const;
    // One whose flag is `n`; with -1, one whose flag isn't 0.
    HomeCharacter* GetRoleByFlag(const String& flag, std::int32_t n, const HomeCharacter* except,
                                 const HomeCharacter* source, enOrderRole orderType) const;
    float OrderRole(const HomeCharacter& source, const HomeCharacter& target, enOrderRole orderType) const;

    void OnRoomChanged(HomeCharacter& character, std::int32_t oldRoomIdx) override;

    bool bRecyleAll = true;  // `CreateAll` may run

private:
    HomeManager& Home() const;
    std::array<CharacterList*, 4> Residents() { return {&_roles, &_spRoles, &_passengers, &_pets}; }
    const CharacterList& RolesIn(std::int32_t roomIdx) const;
    void CreateRoomCharacters(RoomVO& room, const String& json);
    Cell CellOf(std::int32_t tileIdx) const;
    TileVO* TileOf(RoomVO& room, std::int32_t tileIdx) const;
    TileVO* TakeRandomTile(RoomVO& room, std::vector<std::int32_t>& freeTiles) const;  // null if there is none
    void ReturnToPost(HomeCharacter& crew);
    void Scatter(const std::vector<HomeCharacter*>& characters);

    CharacterList _roles, _spRoles, _pets, _passengers, _performRoles;
    std::map<std::int32_t, CharacterList> _rolesByRoom;  // `_roles` again, for the searches that trees make every tick
    CharacterList _hideRoles;
    std::vector<std::int32_t> _filterHideIdList;  // those that `HideAll` leaves visible
    std::int32_t _idCounter = 0;
};

}  // namespace rail::home
