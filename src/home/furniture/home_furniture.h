#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "home/furniture/furniture_view.h"
#include "home/rooms/room.h"
#include "records/home_furniture_ca.h"
#include "records/home_furniture_op_pos_vo.h"
#include "records/home_furniture_skin_ca.h"

namespace rail {
class HomeInformationDeskCA;
class HomeSpecialFurnitureCA;
}  // namespace rail

namespace rail::home {

class FurnitureClickButton;

struct SpawnCreatureData {
    std::int32_t id = 0;
    std::int32_t index = -1;  // into the skin's creature positions
};

// A piece of furniture, from a fish tank to a wallpaper. Rooms create, place and remove it; when it is recycled it
// leaves its tiles, its room and its stack.
class HomeFurniture : public ProductOf<HomeFurnitureCA> {
public:
    // Type ids, which are tag records.
    static constexpr std::int32_t ReceptionID = 12600175, FloorID = 12600176, WallPaperID = 12600182, DoorID = 12600204;

    using TileAction = std::function<void(TileVO* tile)>;
    // Where to stand, and how to act there. In the skin's order, one entry per tile.
    using UsePositions = std::vector<std::pair<TileVO*, const HomeFurnitureOpPosVO*>>;

    void Init() override;  // throws if the record's default skin doesn't exist
    void RecyclePrivate() override;
    void Destroy() override;
    void Update();  // loads the models while the piece is in view, and unloads them otherwise

    std::int32_t TypeId() const { return ca().type.id; }
    bool IsFloor() const { return TypeId() == FloorID; }
    bool IsCovering() const { return IsFloor() || TypeId() == WallPaperID; }  // it claims no tiles
    bool IsShell() const { return IsCovering() || TypeId() == DoorID; }
    MapType OwnMap() const;  // the grid that it stands or hangs on
    TileType GetTileType() const { return OwnMap() == MapType::floor ? TileType::ground : TileType::wall; }
    bool CanMove() const { return !ca().isForbiddenMoveInDesign; }
    engine::Vector3 GetSize() const;
    // The size in cells: width, height and depth.
    std::int32_t GetCellX() const;
    std::int32_t GetCellY() const;
    std::int32_t GetCellZ() const;
    std::int32_t RowsOn(MapType map) const { return map == MapType::floor ? GetCellZ() : GetCellY(); }

    std::int32_t SkinId() const { return _skinId; }
    void SetSkinId(std::int32_t id);  // 0 is the default skin; throws for an unknown one
    HomeFurnitureSkinCA& skinCA() const { return *_skinCA; }
    void InitHoleInfo();  // claims its tiles again, around the holes of the current skin
    bool IsInHole(std::int32_t x, std::int32_t y) const;  // in cells from the piece's own

    // Tiles (furniture_tiles.cpp). A null room means the piece's own. Tiles outside the grid are skipped.
    void LoadBuild(std::int32_t posWidth, std::int32_t posHeight, std::int32_t index, RoomVO* room);
    void ReleaseContain(RoomVO* room = nullptr);  // leaves its tiles and the room's list; a door keeps its tiles
    void ReleaseTileVOContain();                  // only its tiles
    // With `isDesign`, also the part of the other grid that the piece hides or overhangs.
    void ForeachTiles(const TileAction& action, bool isDesign = false, RoomVO* room = nullptr) const;
    void ForeachSafeTiles(const TileAction& action, RoomVO* room = nullptr) const;  // the ring around it
    engine::Vector3 GetPos(std::int32_t posWidth, std::int32_t posHeight) const;    // of its centre, in the room
    bool isOnGround() const { return PosX != -1 || PosY != -1; }
    std::int32_t GetTileIdx() const;
    RoomVO& Room() const;  // throws if there is none
    bool MayStandIn(std::int32_t bayTypeId) const;
    // The range of columns in the allowed compartment nearest to `compareX`. False if no compartment is allowed.
    bool GetLeftRightClampByRoomCA(const CoachCA& coach, std::int32_t compareX, std::int32_t& leftClamp,
                                   std::int32_t& rightClamp) const;

    // Models (furniture_models.cpp).
    engine::Transform& GetTran() const { return container->GetTransform(); }
    void SetActive(bool isActive);
    bool CheckInSafeArea() const;  // whether the camera can see it
    bool CheckHideInDesign() const;
    void SetSubViewNum(std::int32_t num) { viewPart.SetSubViewNum(num, skinCA()); }
    // These two take effect once the models are loaded.
    void SetFurnitureTL(const String& path) { timelinePath = path; }
    void SetFurnitureEffectVisible(bool isVisible) { _showsEffect = isVisible; }

    std::int32_t GetCurAnimState() const { return viewPart.animationState; }
    void PlayAnim(const String& name) { viewPart.PlayAnimation(name, 0); }
    void PlayAnimationByState(std::int32_t state, float time) { viewPart.PlayAnimationByState(state, time); }
    void PlayAnimationWithCallBackByState(std::int32_t state, float time, std::function<void()> callBack) {
        viewPart.PlayAnimationWithCallBackByState(state, time, std::move(callBack));
    }
    void RefreshFurPhotoFrame(std::int32_t index, bool state, const String& iconPath);
    void ChangeLight(engine::Color color);
    void ChangeMaterial(const String& path);
    engine::Bounds BoxBounds() const;  // of the colliders, ignoring rotation and scale; zero without any
    engine::Bounds BaseBoxBounds() const;
    engine::Bounds VisibleBounds() const;  // with the base, if that is showing
    void ShowCollider(bool setGroup = false) { EnableColliders(true, setGroup); }
    void HideCollider(bool setGroup = false) { EnableColliders(false, setGroup); }

    // Creatures (furniture_creatures.cpp). They are remembered while the models are unloaded.
    void AddCreature(std::int32_t id, std::int32_t index);
    void SpawnCreature(std::int32_t id, std::int32_t index);
    void ReSpawnAllCreature();
    void RemoveCreatureById(std::int32_t id);
    void RemoveCreatureByIndex(std::int32_t index);
    void RemoveAllCreatures();
    std::int32_t GetCreatureMaxIndex() const;
    void FastFishes(engine::Vector3 point);  // fish near this screen point dart away

    // Touches on its models (furniture_touch.cpp).
    void ClickDownAction();
    void ClickUpAction();
    void OnPointerEnterAction();
    void OnPointerExitAction();
    void ReportSelected() const;  // scripts then show their prompt beside the piece

    // Stacks (furniture_stack.cpp). All pieces of a stack share a cell, and `PosZ` counts from 0 at the bottom.
    bool IsPileUp() const { return !furGroup.empty(); }
    FurnitureList WholeStack();                            // this piece first
    bool IsStackedWith(const HomeFurniture& other) const;  // or is that piece
    std::int32_t GetCurFurPileUpLayer() const { return static_cast<std::int32_t>(furGroup.size()) + 1; }
    std::int32_t GetMaxPileUpLayer() const;
    HomeFurniture& GetHighestFurniture();
    HomeFurniture& GetLowestFurniture();
    bool MayStandOn(const HomeFurniture& support) const;  // by its record, whatever the height
    bool CanPileUp(HomeFurniture& target);
    // Puts this stack on the target's, without asking `CanPileUp`. Null takes this piece out of its stack.
    void SetPileUpLayer(HomeFurniture* target, bool withoutChangePosZ = false);
    static void JoinByLevel(FurnitureList pieces);    // makes one stack of pieces that know their levels
    void ClearFurGroup();                             // leaves the stack; no level changes
    void ReleaseFurniture(bool onlyRelease = false);  // ends a drag's preview; stacks the piece unless `onlyRelease`
    void SettleStack();                               // lifts each piece's view onto those below it
    float GetSelfHeight(bool containsBase = false) const;
    float GetBaseHeight() const;
    float GetHigherHeight() const;                          // of the pieces above
    float GetLowerHeight(bool containsBase = false) const;  // of the pieces below
    void HideBase();
    void ShowBase();
    void ResetPileUpPos() { SetViewHeight(0); }

    // Users (furniture_users.cpp). Crew and others have separate lists and positions.
    bool AddUser(Occupant& character);  // false if it is a user already
    void RemoveUser(const Occupant& character);
    bool CanAddUser(const Occupant& character) const;
    bool CheckInteractive(const Occupant& character) const;
    bool CheckUserFull() const { return CheckFull(false); }
    bool CheckTrainmanFull() const { return CheckFull(true); }
    bool CheckFull(bool isTrainman) const;
    bool IsUsing() const;  // crew doesn't count
    // Positions outside the grid are left out of the first list, and null in the other two.
    std::vector<TileVO*> GetOpTileVoAry() const;
    std::vector<TileVO*> GetTrainManOpTileVoAry() const;
    std::vector<TileVO*> GetQueueLineTileVoArry(bool isNext) const;
    UsePositions GetOpTileVoAndActionDic() const { return GetUsePositions(false); }
    UsePositions GetTrainManOpTileVoAndActionDic() const { return GetUsePositions(true); }
    UsePositions GetUsePositions(bool isTrainman) const;
    bool IsUsedFrom(const TileVO* tile) const;  // whether it has an ordinary use position there
    // `wished` if the character can use the piece from there, or else a place that nobody has taken. Null if there is
    // none left.
    TileVO* ShareOut(const Occupant& character, TileVO& wished) const;
    TileVO* GetRangeEmptyTile(bool isTrainman, RoomVO* room = nullptr) const;  // where nobody is or is going
    TileVO* GetCanReachToOpTile(Occupant& character) const;

    HomeManager& Manager() const;

    String ufid = "";                   // unique in the player's home
    std::int32_t PosX = -1, PosY = -1;  // both -1 while it isn't placed
    std::int32_t PosZ = 0;
    std::int32_t roomIdx = 0;
    bool isBlock = false;               // in conflict with another piece
    Ref<engine::GameObject> container;  // at the centre of its footprint
    Ref<engine::GameObject> view;       // the models' parent; lifted by a base or a stack
    HomeFurnitureViewPart viewPart{*this};
    Ref<FurnitureClickButton> ClickButton;  // set by scripts; destroyed with the piece
    FurnitureList furGroup;                 // the other pieces of its stack
    Ref<HomeFurniture> tempPileUpFur;       // what it is being dragged over
    std::vector<Ref<Occupant>> user, trainman;
    std::vector<SpawnCreatureData> lstSpawnCreaturesData;
    String timelinePath;

private:
    void Withdraw();
    void ClaimTiles();
    void FreeTiles();
    void LeaveStack();
    float ViewHeight() const { return view->GetTransform().LocalPosition().y; }
    void SetViewHeight(float height);
    void EnableColliders(bool isEnabled, bool setGroup);
    bool RemoveLastSpawn(std::int32_t SpawnCreatureData::*key, std::int32_t value);
    void LeaveCreatureKeeper();
    bool TurnCameraToPlace() const;

    Ref<HomeManager> _homeManager;
    Ref<CreatureKeeper> _homeCreatureManager;
    Ref<HomeFurnitureSkinCA> _skinCA;
    std::int32_t _skinId = 0;
    Ref<RoomVO> _room;
    std::vector<Ref<TileVO>> _claimedTiles;
    std::optional<bool> _showsEffect;
};

// The other kinds differ only in what scripts do with them.
class HomeInformationDesk final : public ProductOf<HomeInformationDeskCA, HomeFurniture> {};
class HomeSpecialFurniture final : public ProductOf<HomeSpecialFurnitureCA, HomeFurniture> {};

}  // namespace rail::home
