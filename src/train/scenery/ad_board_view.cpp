/*
 * Shows a list of pictures on the object's own material, changing to the next one whenever a
 * countdown runs out. The list comes from AddImg or, given a `caId`, from a record that OnStart
 * loads once. Start shows the first picture unless the mesh is still to come, in which case
 * OnVJMLoaded does it. Update cycles just while `_isLoad` is set, which OnVJMLoaded does after
 * showing the first picture.
 */
#include "train/scenery/ad_board_view.h"

#include <algorithm>
#include <limits>

#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "engine/particles/particle_system.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/ad_board_fvo.h"
#include "records/ad_board_list_ca.h"
#include "resources/loading/held_assets.h"

namespace rail::train {

namespace {

Shared<engine::Material> OwnMaterialOf(const engine::GameObject& object) {
    auto* renderer = object.GetComponent<engine::Renderer>();
    return renderer == nullptr ? nullptr : renderer->OwnMaterial();
}

}  // namespace

void AdBoardView::Start() {
    // Without a mesh renderer there is no surface to show a picture on yet, so the start is left
    // to OnVJMLoaded.
    const bool waitsForMesh =
        GetComponent<engine::MeshRenderer>() == nullptr && GameSetting::Instance().useMeshLoader();
    if (!waitsForMesh) OnStart();
}

void AdBoardView::OnVJMLoaded() {
    OnStart();
    _isLoad = true;
}

void AdBoardView::AddImg(std::string_view url, std::int32_t idx) {
    // With three pictures, an index of 7 becomes 3 and appends, and -1 becomes 0 and inserts at
    // the front.
    const auto place = std::clamp<std::ptrdiff_t>(idx, 0, std::ssize(imgList));
    // Without one that can't be loaded, the board is never blank.
    if (auto picture = LoadAsset<engine::Texture2D>(url, *this)) imgList.insert(imgList.begin() + place, picture);
}

void AdBoardView::ResetImgList() {
    // Makes OnStart read the record again.
    _isCaTextureLoaded = false;
    OnStart();
}

void AdBoardView::OnStart() {
    if (caId > 0 && !_isCaTextureLoaded) LoadRecordPictures();
    if (imgList.empty()) return;
    curIndex = 0;
    durationTime = intervalTime;
    if (const auto board = OwnMaterialOf(Owner())) board->SetMainTexture(imgList.front());
    if (engine::GameObject* transition = Transition()) transition->SetActive(useEffect);
}

void AdBoardView::LoadRecordPictures() {
    const auto* record = FindCA<AdBoardListCA>(*CBus::Instance().GetFactory("ListFactory"), caId);
    // Returns before the list is cleared, so the old pictures stay. The flag stays unset too, and
    // the next OnStart tries again.
    if (record == nullptr || record->adList.empty()) return;
    imgList.clear();
    // AddImg clamps the huge index to the end, which keeps the record's order.
    for (const AdBoardFVO& ad : record->adList) AddImg(ad.imageURL, std::numeric_limits<std::int32_t>::max());
    _isCaTextureLoaded = true;
}

void AdBoardView::Update() {
    if (!_isLoad || imgList.empty()) return;
    durationTime -= GameSetting::Instance().frameTime;
    if (durationTime > 0) return;
    // Starts a full interval and drops the time by which the change came late.
    durationTime = intervalTime;
    ShowNext();
}

void AdBoardView::ShowNext() {
    const auto board = OwnMaterialOf(Owner());
    if (!board) return;
    // `imgList` is public and may have shrunk since the last change. An index of 4 in a list of
    // three is read as 1, and the next picture is 2.
    const auto& before = imgList[curIndex % imgList.size()];
    curIndex = (curIndex + 1) % imgList.size();
    board->SetMainTexture(imgList[curIndex]);

    const engine::GameObject* transition = useEffect ? Transition() : nullptr;
    if (transition == nullptr) return;
    if (const auto blend = OwnMaterialOf(*transition)) {
        blend->SetTexture("_TexA", before);
        blend->SetTexture("_TexB", imgList[curIndex]);
    }
    if (auto* particles = transition->GetComponent<engine::ParticleSystem>()) {
        particles->Clear();
        particles->Play();
    }
}

engine::GameObject* AdBoardView::Transition() const {
    // Null for a board without children, which then changes its picture without a transition.
    return GetTransform().ChildCount() == 0 ? nullptr : &GetTransform().GetChild(0).Owner();
}

}  // namespace rail::train
