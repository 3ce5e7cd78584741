/*
 * Carries a piece of furniture from its creation through its updates to its removal, and answers
 * for its size, skin and holes. Init sets up the default skin and the game objects and registers
 * Update, which loads or unloads the models as the piece comes into view or leaves it. Recycling
 * and destruction both go through Withdraw, which takes the piece out of its room and its stack
 * before the base class finishes.
 */
#include "home/furniture/home_furniture.h"

#include <algorithm>
#include <cmath>

#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "home/furniture/furniture_click_button.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_manager.h"
#include "home/rooms/home_records.h"
#include "records/furniture_hole.h"
#include "records/home_place_type.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

using engine::GameObject;

namespace {

// Rounds up, so that a partly covered cell counts as a whole one: a length of 5 with cells of 2
// gives 2.5 and so 3 cells. A negative length gives 0.
std::int32_t CellsCovering(std::int32_t length, float cellSize) {
    return std::max(WholeCells(std::ceil(static_cast<float>(length) / cellSize)), 0);
}

}  // namespace

void HomeFurniture::Init() {
    HOT_PATCH(HomeFurniture, Init);
    Product::Init();
    _homeManager = _cbus->Get<HomeManager>();
    _homeCreatureManager = _cbus->Find<CreatureKeeper>();
    _skinCA = GetRecord<HomeFurnitureSkinCA>("HomeFurnitureSkinFactory", ca().defaultSkin.id);
    container = GameObject::Create(ca().name);
    view = GameObject::Create("View", GetTran());
    OEF::Instance().Add(*this, {.name = "Update", .run = [this] { Update(); }});
}

void HomeFurniture::RecyclePrivate() {
    HOT_PATCH(HomeFurniture, RecyclePrivate);
    Withdraw();
    Product::RecyclePrivate();
}

void HomeFurniture::Destroy() {
    HOT_PATCH(HomeFurniture, Destroy);
    isRecycled = true;  // a bus that shuts down destroys its products without recycling them
    Withdraw();
    // Pairs with the Add in Init. The lambda registered there holds a bare `this`, so it mustn't
    // outlive the piece.
    OEF::Instance().Remove(*this);
    if (!CBus::Instance().IsClearing) ReleaseAllAssets(*this);
    viewPart.Destroy();
    GameObject::DestroyImmediate(container.Get());
    if (ClickButton) GameObject::DestroyImmediate(&ClickButton->Owner());
    Product::Destroy();
}

void HomeFurniture::Update() {
    HOT_PATCH(HomeFurniture, Update);
    if (!view || CheckHideInDesign() || !CheckInSafeArea()) return viewPart.UnloadRes();
    viewPart.Load(skinCA());
    // The path waits here until there are models to play it, and the exchange empties it, so it is
    // applied once and not on each update.
    if (!timelinePath.IsNullOrEmpty() && !viewPart.viewList.empty())
        viewPart.SetFurnitureTL(std::exchange(timelinePath, {}));
    // The wish is dropped only when the view part reports success; until then each update with the
    // piece in view tries again.
    if (_showsEffect && viewPart.SetFurnitureEffectVisible(*_showsEffect)) _showsEffect.reset();
    viewPart.Update();
}

MapType HomeFurniture::OwnMap() const { return ca().place == HomePlaceType::Floor ? MapType::floor : MapType::wall; }

engine::Vector3 HomeFurniture::GetSize() const {
    return {static_cast<float>(ca().x), static_cast<float>(ca().y), static_cast<float>(ca().z)};
}

std::int32_t HomeFurniture::GetCellX() const { return CellsCovering(ca().x, Manager().measures.CellX); }
std::int32_t HomeFurniture::GetCellY() const { return CellsCovering(ca().y, Manager().measures.CellY); }
std::int32_t HomeFurniture::GetCellZ() const { return CellsCovering(ca().z, Manager().measures.CellZ); }

void HomeFurniture::SetSkinId(std::int32_t id) {
    HOT_PATCH(HomeFurniture, SetSkinId, id);
    if (id == 0) id = ca().defaultSkin.id;
    if (id == _skinId) return;
    // An unknown id throws here, while the old skin and `_skinId` are still in place.
    _skinCA = GetRecord<HomeFurnitureSkinCA>("HomeFurnitureSkinFactory", id);
    _skinId = id;
    // Has to follow the change of `_skinCA`, whose holes the piece's tiles are claimed around.
    InitHoleInfo();
    if (viewPart.IsLoaded()) viewPart.ChangeSkin(skinCA());
}

void HomeFurniture::InitHoleInfo() {
    if (isOnGround() && _room && !isRecycled) ClaimTiles();
}

bool HomeFurniture::IsInHole(std::int32_t x, std::int32_t y) const {
    // The end of a hole is exclusive: a startX of 1 with an xLength of 2 covers the columns 1 and
    // 2 but not 3.
    return std::ranges::any_of(skinCA().furnitureHoleList, [&](const FurnitureHole& hole) {
        return x >= hole.startX && x < hole.startX + hole.xLength && y >= hole.startY && y < hole.startY + hole.yLength;
    });
}

HomeManager& HomeFurniture::Manager() const { return *_homeManager; }

// It keeps its ufid and its cell, which callers still read in the same step.
void HomeFurniture::Withdraw() {
    LeaveCreatureKeeper();
    LeaveStack();
    FreeTiles();
    if (_room) _room->Unlist(*this);
    if (ClickButton) ClickButton->SetActive(false);
}

}  // namespace rail::home
