/*
 * Runs the short-lived words and numbers that float over the battle. `Init` builds a container,
 * `InitParams` resets it for a use, and `Update` counts steps that trigger the growth, the rise
 * and finally the recycling. Three tweens share the container's transform, so whichever starts a
 * change of scale stops the other one first. The derived classes hang glyphs in the container: a
 * fixed word, a row of digits, or a running total that further hits extend.
 */
#include "battle/view/info/floating_infos.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <utility>

#include "base/text/number_text.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/point_sn.h"
#include "battle/flow/safe_math.h"
#include "battle/view/info/battle_info_manager.h"
#include "battle/view/info/battle_text.h"
#include "battle/view/product_assets.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "records/battle_info_combo_number_ca.h"
#include "records/battle_info_text_ca.h"
#include "records/enum_system.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

namespace {

// Fractions are cut off: 1.1 seconds at 0.25 per step gives 4. The upper limit stays one below the
// largest integer, so that a counter can still pass it without overflowing.
std::int32_t StepsOfSeconds(double seconds) {
    const double steps = seconds / GameSetting::Instance().frameTime;
    return static_cast<std::int32_t>(std::clamp<double>(steps, -1, std::numeric_limits<std::int32_t>::max() - 1));
}

// Maps a random draw linearly onto the range: between 20 and 40 pixels a draw of 0.5 gives 30,
// which is then turned into metres.
float RandomMetres(double leastPixels, double mostPixels) {
    return static_cast<float>(leastPixels + (mostPixels - leastPixels) * SafeMath::RandomUnsafe()) / pixelsPerMetre;
}

// The handle may no longer lead to a glyph, so it is asked first.
void RecycleGlyph(const ProductUse<BattleTextBase>& glyph) {
    if (BattleTextBase* shown = glyph.Get()) shown->Recycle();
}

}  // namespace

void BattleInfoBase::Init() {
    HOT_PATCH(BattleInfoBase, Init);
    Product::Init();
    RequireBattle(ca());
    _battleTextFactory = _cbus->GetFactory("BattleTextFactory");
    _container = &engine::GameObject::Create(ca().idCN);
    _container->layer = static_cast<int>(Enum_System::Layer::BattleInfo);
    _durationFrame = StepsOfSeconds(ca().duration);
    _scaleStartFrame = StepsOfSeconds(ca().scaleStartTime);
    _moveStartFrame = StepsOfSeconds(ca().moveStartTime);
    // `OutBack` runs past its end before it settles, so `ShowGrowth` also gets parts above 1 and
    // the text briefly exceeds its final scale.
    _growing.Init(Node(), static_cast<float>(ca().scaleDuration), engine::Ease::OutBack,
                  [this](float part) { ShowGrowth(part); });
    _rising.Init(Node(), static_cast<float>(ca().moveDuration), engine::Ease::InQuad,
                 [this](float part) { ShowRise(part); });
}

void BattleInfoBase::InitParams() {
    HOT_PATCH(BattleInfoBase, InitParams);
    Product::InitParams();
    OEF::Instance().AddCantPauseLink(*this, {"BattleInfo.Update", [this] { Update(); }});
    _container->SetActive(true);
    _durationIndex = 0;
    // Drawn before the position is set, because `SetPosition` adds it.
    _offset = DrawOffset();
    _isOffsetChosen = false;
    SetPosition(0, 0, 0);
    SetScale(static_cast<float>(ca().scaleStart), static_cast<float>(ca().scaleStart), 1);
}

void BattleInfoBase::RecyclePrivate() {
    HOT_PATCH(BattleInfoBase, RecyclePrivate);
    // A tween left running would go on moving or scaling the container in its next use.
    _growing.Stop();
    _swelling.Stop();
    _rising.Stop();
    if (_container) _container->SetActive(false);
    Product::RecyclePrivate();
}

void BattleInfoBase::Destroy() {
    HOT_PATCH(BattleInfoBase, Destroy);
    engine::GameObject::DestroyImmediate(_container.Get());
    Product::Destroy();
}

void BattleInfoBase::Update() {
    HOT_PATCH(BattleInfoBase, Update);
    // Counts before it compares: with a duration of 30 the info lives through steps 1 to 30 and is
    // recycled in step 31.
    if (++_durationIndex > _durationFrame) return Recycle();
    if (_durationIndex == _scaleStartFrame) ShowUp();
    if (_durationIndex == _moveStartFrame) StartMove();
}

void BattleInfoBase::SetPosition(float x, float y, float z) {
    // Remembers the height without any rise, from which `ShowRise` works out its goal.
    _y = y + _offset.y;
    Node().SetPosition({x + _offset.x, _y, z});
}

engine::Vector3 BattleInfoBase::DrawOffset() const {
    return {RandomMetres(ca().offsetXMin, ca().offsetXMax), RandomMetres(ca().offsetYMin, ca().offsetYMax), 0};
}

// Of a few offsets takes the one with the most room around it. A running total, which is placed at each hit, keeps it.
void BattleInfoBase::KeepClearAt(engine::Vector3 place) {
    auto* manager = dynamic_cast<BattleInfoManager*>(Peers().infos);
    // The manager is tested first, so the choice isn't marked as made when there is nothing to
    // choose with.
    if (manager == nullptr || std::exchange(_isOffsetChosen, true)) return;
    const float scale = std::max(static_cast<float>(ca().scaleStart), 1.0f);
    const auto roomFor = [&](engine::Vector3 offset) {
        return manager->places.RoomAt({place.x + offset.x, place.y + offset.y}, scale);
    };
    float room = roomFor(_offset);
    // A room of 1 or more ends the search, as do ten further draws. With 0.4 at first, a draw of
    // 0.2 is passed over and one of 0.7 is taken.
    for (int triesLeft = 10; room < 1 && triesLeft > 0; --triesLeft) {
        const engine::Vector3 other = DrawOffset();
        if (roomFor(other) <= room) continue;
        _offset = other;
        room = roomFor(other);
    }
    // Entered even if no clear spot turned up, so that later infos keep away from it for this
    // one's duration.
    manager->places.Add({place.x + _offset.x, place.y + _offset.y}, _durationFrame);
}

void BattleInfoBase::SetPositionSN(std::int64_t x_SN, std::int64_t y_SN, std::int64_t z_SN) {
    HOT_PATCH(BattleInfoBase, SetPositionSN, x_SN, y_SN, z_SN);
    const engine::Vector3 at = PointSN{x_SN, y_SN, 0}.ExchangeToVector3();
    // Has to come before `SetPosition`, as it may replace the offset. The given depth isn't used;
    // infos share a fixed one.
    KeepClearAt(at);
    SetPosition(at.x, at.y, infoDepth);
}

void BattleInfoBase::ShowUp() {
    HOT_PATCH(BattleInfoBase, ShowUp);
    // Starts from the scale of this moment, so an interrupted swell doesn't cause a jump.
    _growsFrom = Node().LocalScale();
    _swelling.Stop();
    _growing.Restart();
}

void BattleInfoBase::ShowGrowth(float part) {
    const auto scale = static_cast<float>(ca().scale);
    // From 0.5 to a scale of 1.5, a part of 0.5 gives 1 for width and height.
    Node().SetLocalScale(_growsFrom + (engine::Vector3{scale, scale, 1} - _growsFrom) * part);
}

void BattleInfoBase::StartMove() {
    _risesFrom = Node().Position().y;
    _rising.Restart();
}

void BattleInfoBase::ShowRise(float part) {
    // Measured from `_y` in each call, so a placement during the rise also moves the goal. From 2
    // with a distance of one metre, half the way is 2.5. The other two coordinates are read afresh
    // and kept.
    const float top = _y + static_cast<float>(ca().moveDistanceY) / pixelsPerMetre;
    const engine::Vector3 at = Node().Position();
    Node().SetPosition({at.x, _risesFrom + (top - _risesFrom) * part, at.z});
}

void BattleInfoBase::StartDoScale(float times, float durationTime) {
    HOT_PATCH(BattleInfoBase, StartDoScale, times, durationTime);
    const auto scaleTo = [&](float scale, engine::Ease ease) {
        return WithEase(engine::Scale(Node(), {scale, scale, scale}, durationTime), ease);
    };
    const auto rest = static_cast<float>(ca().scaleStart);
    const Shared<engine::Sequence> swell = engine::Sequence::Create();
    // `times` is added to the resting scale: 0.3 on 1 swells to 1.3 and returns to 1. Both halves
    // take the full duration, so the whole lasts twice as long.
    swell->Append(scaleTo(rest + times, engine::Ease::InQuad)).Append(scaleTo(rest, engine::Ease::OutQuad));
    _growing.Stop();
    _swelling.Start(swell);
}

// An id without a row is logged and gives null, so callers have to cope with a missing glyph.
BattleTextBase* BattleInfoBase::ProduceGlyph(std::int32_t id, engine::Transform& parent) {
    BattleTextBase* glyph = HasRow(*_battleTextFactory, id) ? _battleTextFactory->Produce<BattleTextBase>(id) : nullptr;
    if (glyph == nullptr) {
        LogMissingAsset(*this, "glyph", rail::ToText(id));
        return nullptr;
    }
    glyph->SetParent(&parent);
    glyph->SetLocalPosition(0, 0, 0);
    return glyph;
}

void BattleInfoText::Init() {
    HOT_PATCH(BattleInfoText, Init);
    BattleInfoBase::Init();
    // Made once and kept from use to use, unlike the digits of a number; that is why it is handed
    // back in `Destroy`.
    _battleText = ProduceGlyph(ca().textId.id, Node());
}

void BattleInfoText::Destroy() {
    HOT_PATCH(BattleInfoText, Destroy);
    // Done before the base destroys the container that the glyph hangs in.
    RecycleGlyph(_battleText);
    BattleInfoBase::Destroy();
}

// Without a layout object the label and the digits start at the same point.
void BattleInfoNumber::Init() {
    HOT_PATCH(BattleInfoNumber, Init);
    BattleInfoBase::Init();
    Node().Owner().name = "DamageNumber";
    const engine::GameObject* layout = InstantiateTemplate(*this, "prefab", ca().prefab, &Node());
    _numArea = layout == nullptr ? &Node() : &RequireNode(layout->GetTransform(), "Num");
    _tagArea = layout == nullptr ? &Node() : &RequireNode(layout->GetTransform(), "Tag");
}

void BattleInfoNumber::InitParams() {
    HOT_PATCH(BattleInfoNumber, InitParams);
    BattleInfoBase::InitParams();
    // Made anew for each use, since `RecyclePrivate` hands it back. An id below 1 means no label.
    _tag = ca().tagId.id < 1 ? nullptr : ProduceGlyph(ca().tagId.id, *_tagArea);
}

void BattleInfoNumber::RecyclePrivate() {
    HOT_PATCH(BattleInfoNumber, RecyclePrivate);
    RecycleGlyph(_tag);
    ClearNumber();
    BattleInfoBase::RecyclePrivate();
}

void BattleInfoNumber::Destroy() {
    HOT_PATCH(BattleInfoNumber, Destroy);
    ReleaseTemplate(ca().prefab, *this);
    BattleInfoBase::Destroy();
}

void BattleInfoNumber::SetNumber(std::int64_t number) {
    HOT_PATCH(BattleInfoNumber, SetNumber, number);
    ClearNumber();
    // A late call on a recycled info gets no digits, which would otherwise still be there at its
    // next use.
    if (isRecycled) return;
    // The longest 64-bit value takes 20 characters with its sign. No terminator is needed, as the
    // loop stops at `end`.
    char text[24];
    const char* const end = std::to_chars(std::begin(text), std::end(text), number).ptr;
    float edge = 0;  // where the next glyph begins
    for (const char* digit = text; digit != end; ++digit) {
        BattleTextBase* glyph = ProduceGlyph(GlyphOf(*digit), *_numArea);
        // `edge` stays as it was, so a missing glyph leaves no gap.
        if (glyph == nullptr) continue;
        // The first digit is centred on the origin, and the others extend to the right. With
        // widths of 0.4 and an interval of 0.1 metres the centres lie at 0, 0.5 and 1.
        const float x = _numList.empty() ? 0 : edge + glyph->width / 2;
        glyph->SetLocalPosition(x, 0, 0);
        edge = x + glyph->width / 2 + static_cast<float>(ca().interval) / pixelsPerMetre;
        _numList.emplace_back(glyph);
    }
}

std::int32_t BattleInfoNumber::GlyphOf(char digit) const {
    using CA = BattleInfoNumberCA;
    static constexpr FactoryOrder CA::*columns[] = {&CA::num0Id, &CA::num1Id, &CA::num2Id, &CA::num3Id, &CA::num4Id,
                                                    &CA::num5Id, &CA::num6Id, &CA::num7Id, &CA::num8Id, &CA::num9Id};
    // '7' - '0' is 7 and picks `num7Id`. A minus sign would give -3, outside the table, so it
    // takes column 0.
    return (ca().*columns[digit == '-' ? 0 : digit - '0']).id;
}

void BattleInfoNumber::ClearNumber() {
    for (; !_numList.empty(); _numList.pop_back()) RecycleGlyph(_numList.back());
}

void BattleInfoComboNumber::InitParams() {
    HOT_PATCH(BattleInfoComboNumber, InitParams);
    RequireBattle(ca());
    BattleInfoNumber::InitParams();
    _number = 0;
    _nextHop = 0;
    _isHopping = false;
}

void BattleInfoComboNumber::RecyclePrivate() {
    HOT_PATCH(BattleInfoComboNumber, RecyclePrivate);
    // The manager has to forget this total before it is recycled, or the next hit would be added
    // to a finished one.
    LeaveManager();
    BattleInfoNumber::RecyclePrivate();
}

// Until it starts to rise, only logical steps count, so that it also waits for further hits in bullet time.
void BattleInfoComboNumber::Update() {
    HOT_PATCH(BattleInfoComboNumber, Update);
    if (Peers().control == nullptr) return Recycle();  // a script has started it while its battle was being left
    const BattleControlManager& control = *Peers().control;
    const bool isWaiting = control.isBulletTime() && !control.isLogicalFrame() && _durationIndex < _moveStartFrame;
    // While it waits the counter stands still, but the digits below go on hopping. Unlike the
    // base, this version doesn't call `ShowUp`; the scale changes with each hit instead.
    if (!isWaiting && ++_durationIndex > _durationFrame) return Recycle();
    if (_durationIndex == _moveStartFrame) StartDisappear();
    ChangeNumEffect();
}

void BattleInfoComboNumber::AddNum(std::int32_t num) {
    HOT_PATCH(BattleInfoComboNumber, AddNum, num);
    _number += num;
    SetNumber(_number);
    // `SetNumber` has replaced the digits, so the hops begin again at the first one. The flag
    // belonged to a digit that has been handed back.
    _nextHop = 0;
    _isHopping = false;
    StartDoScale(static_cast<float>(ca().scaleTimes), static_cast<float>(ca().scaleOnceDuration));
    // Each hit gives the total its full time again.
    _durationIndex = 0;
}

void BattleInfoComboNumber::ChangeNumEffect() {
    HOT_PATCH(BattleInfoComboNumber, ChangeNumEffect);
    constexpr float hopHeight = 50 / pixelsPerMetre;
    // One digit hops at a time, from left to right. The next starts in the first update after the
    // landing, and after the last one nothing more happens until a new hit.
    BattleTextBase* digit = _isHopping || _nextHop >= digits().size() ? nullptr : digits()[_nextHop].Get();
    if (digit == nullptr) return;
    _isHopping = true;
    const auto onLanded = [this] {
        _isHopping = false;
        ++_nextHop;
    };
    digit->SetLocalMove(static_cast<float>(ca().moveUpDuration), static_cast<float>(ca().moveDownDuration), onLanded,
                        hopHeight);
}

void BattleInfoComboNumber::StartDisappear() {
    HOT_PATCH(BattleInfoComboNumber, StartDisappear);
    // A call from outside `Update` jumps ahead to this step. The next count then passes it, so the
    // rise isn't started twice.
    _durationIndex = _moveStartFrame;
    LeaveManager();
    StartMove();
}

// The next hit starts a new total.
void BattleInfoComboNumber::LeaveManager() {
    // Taking the key out makes a second call harmless: after `StartDisappear`, `RecyclePrivate`
    // comes here again, when a new total may already be registered under the same key.
    const String key = std::exchange(comboId, {});
    auto* manager = key.IsNullOrEmpty() ? nullptr : dynamic_cast<BattleInfoManager*>(Peers().infos);
    if (manager != nullptr) manager->UnregComboNum(key);
}

}  // namespace rail::battle
