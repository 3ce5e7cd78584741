#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/ref.h"
#include "battle/cards/card_tag.h"
#include "battle/cards/discard_way.h"
#include "data/framework/product.h"
#include "data/framework/product_use.h"
#include "records/enum_cards.h"
#include "records/enum_unit.h"

namespace rail {
class CardCA;
class FactoryOrder;
class Property;
class SkillActiveCA;
template <class T>
class RecordList;
namespace engine {
class Sprite;
}
}  // namespace rail

namespace rail::battle {

class ActionData;
class BuffBase;
class CardAIActionBase;
class CardAICondition;
class CardCharge;
class CardProperty;
class Snapshot;
class Unit;
class UnitAction;
struct CardTargeting;

// The public state of a card, as each use of a pooled one starts.
struct CardFields {
    // These three stay readable after recycling: a card's own buffs may replace it in the middle of a move.
    Unit* owner = nullptr;
    const SkillActiveCA* skillCA = nullptr;
    CardProperty* cardProperty = nullptr;

    bool isLeaderCard = false;   // made from a leader skill; only one such card per team is in the leader slot
    bool isShadowCard = false;   // a copy that is played at once and never lies in a pile
    bool isMixMaterial = false;  // reserved for a card mix, can't be played
    bool isDestroyAfterInHand = false;
    bool isTemporyDestroyAfterInHand = false;
    std::int32_t temporaryViewDestroyDelay = -1;  // in frames; -1 when not set
    std::int32_t temporaryViewHideDelay = -1;
    String RoleResPath;

    // Of the last use.
    ProductUse<Unit> target;
    std::int64_t targetXSN = 0;
    std::int64_t targetZSN = 0;
    String targetUniqueId = "";
};

// The rules behind a card instance (`CardProperty`): its type, tags, targeting and what happens when it is
// played or moved. An instance gets a new `Card` each time it turns into another card.
class Card : public ProductOf<CardCA>, public CardFields {
public:
    static constexpr std::int64_t costMin_SN = 0;
    static constexpr std::int64_t costMax_SN = 990000;
    static constexpr std::int64_t noTargetX_SN = -999999;  // for `HandleBuff`: there is no target point

    // One way for the card AI to play this card.
    struct AIActionUnit {
        std::int32_t weight = 0;
        Ref<CardAICondition> condition;  // null always holds
        Ref<CardAIActionBase> action;

        void Destroy();  // recycles both
    };

    // Where a card dropped on the field would strike. The units there are in `targetList`.
    struct TargetPosition {
        std::int64_t x_SN = 0;
        std::int64_t z_SN = 0;
        Enum_Unit::Direction direction = Enum_Unit::Direction::right;
    };

    Card();
    ~Card() override;
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void SetOwner(Unit& unit);
    void SetCardType(Enum_Cards::CardType iCardType) { _cardType = iCardType; }
    void SetTagList(std::span<const CardTag> tags, bool isAdd);  // adds or removes them, and tells the view
    void SetTagList(const RecordList<CardTagFVO>& fvo, bool isAdd);
    void AddTags(const auto& tags) { SetTagList(tags, true); }
    void RemoveTags(const auto& tags) { SetTagList(tags, false); }
    void CloneCardTag(const CardTags& tags) { _tagList = tags; }
    void SetDestroyEffectId(std::int32_t effectId) { _temporaryDestroyEffectId = effectId; }

    virtual CardCharge* AsCharge() { return nullptr; }
    std::int64_t Cost_SN() const;  // the record's, with the team's offset; `CardProperty` knows the price to pay
    bool IsReady() const;
    bool IsCanBeUsed() const;
    Enum_Cards::CardType cardType() const { return _cardType; }
    bool isDestroyAfterUse() const { return isDestroyOutHand() || _cardType == Enum_Cards::CardType::UseOnce; }
    bool isDestroyAfterDiscard() const {
        return isDestroyOutHand() || _cardType == Enum_Cards::CardType::SelfDestruction;
    }
    bool isDestroyOutHand() const { return _cardType == Enum_Cards::CardType::Derive; }
    const CardTags& TagList() const { return _tagList; }
    OrderedMap<String, String> GetTagDetail() const;  // explanations by tag name
    std::int32_t temporaryDestroyEffectId() const { return _temporaryDestroyEffectId; }
    std::int32_t GetDestroyEffectId() const;

    // Playing, see card_use.cpp. `Use` refuses nothing: callers check readiness and cost.
    UnitAction* GetAction();  // of the coming use, made on the first call; null for a card without one
    void Use(Unit* iTarget, std::int64_t iTargetX_SN, std::int64_t iTargetZ_SN, const String& iTargetUniqueId,
             bool isHand);
    void HandleBuff(std::int32_t buffId, std::int32_t skillLv, std::int64_t cardCostSN, std::int64_t xSN,
                    std::int64_t zSN, const Snapshot* cardPropertySnapshot);
    static void AddSnapshotPropertyDic(const Snapshot* sSnapshot, Snapshot& tSnapShot);
    void SaveCardViewPos(ActionData& actionData) const;
    void ShowCutIn() const;
    Property& SkillParamSource() const;  // the owner's attributes; for a system unit its team's

    // Moves between piles, see card_moves.cpp. Each may recycle the card and its instance.
    void InHand();
    void HandleBuffInHandOver();
    void MoveOutOfHand(bool isDestroy, bool isToGraveyard);
    void DeckToGrave(bool isTriggerEvent);
    void Discard(const DiscardWay& way, BuffBase* buff = nullptr) {
        Discard(way.isToGraveyard, way.isSkill, way.isDiscardBtn, buff);
    }
    void Discard(bool isToGraveyard, bool isSkill, bool isDiscardBtn, BuffBase* buff);  // for scripts and patches
    void Banished(bool isInhand, bool isTempory);
    void CreateToDestroy();

    // Targeting, see card_targeting.cpp. Aiming changes nothing in the battle, as replays don't repeat it.
    std::int64_t attackArea_SN() const;  // the width
    bool IsTargetRelative() const;       // whether a use's x is an offset from the owner
    std::int32_t GetTargetMask() const;
    std::int32_t GetTargetMask(Enum_Unit::TargetType targetType) const;
    void GetTargetList(std::vector<Unit*>& units, Enum_Unit::TargetType targetType, std::int64_t x_SN,
                       std::int64_t damageAreaSN) const;
    TargetPosition GetTargetPositionSN(float x, float z);  // fills `targetList`
    // Fills `targetList` from the values that an operation carries, so that it is the same live and in a replay.
    void RestoreTargetList(std::int64_t xSN, const String& iTargetUniqueId);
    void SetTargetList(Unit* unit);  // null empties it
    void SetTargetList(std::span<Unit* const> list);
    const std::vector<Unit*>& targetList() const { return _targetList; }

    // Pictures, loaded on first use, see view/card_pictures.cpp. Null when there is none.
    engine::Sprite* roleSp();
    engine::Sprite* skillIcon();
    engine::Sprite* cardTypeSp();
    engine::Sprite* backSp();
    const String& IconResPath() const;
    const String& CardTypePath() const;
    const String& backPath() const;

    std::vector<AIActionUnit> aiActionList;  // by ascending weight

protected:
    virtual std::int32_t ChooseActionId();  // below 1 for none
    virtual CardTargeting ReadTargeting() const;

private:
    void BuildAIActionList();
    void ClearAIActionList();
    std::int64_t QueueAction(UnitAction& action, std::int32_t skillLv, std::int64_t costSN, Unit* aimedAt);
    void LeaveAfterUse(bool isHand);
    void AttachActionData(Snapshot& snapshot, UnitAction* action);
    void HandleHook(const FactoryOrder& buff);
    void ForgetAction();
    void RestartLeaderCard(bool isDestroy);
    TargetPosition Aim(std::int64_t x_SN, float x, float z);
    void FilterTargets(std::int64_t x_SN);
    String ChooseRolePath() const;
    engine::Sprite* LoadOnce(Ref<engine::Sprite>& picture, const String& path);
    void ReleasePictures();

    Enum_Cards::CardType _cardType = Enum_Cards::CardType::Normal;
    CardTags _tagList;
    std::int32_t _temporaryDestroyEffectId = -1;
    std::int32_t _actionId = 0;  // chosen for the coming use; 0 before that
    ProductUse<UnitAction> _action;
    std::unique_ptr<const CardTargeting> _targeting;
    std::vector<Unit*> _targetList;
    std::vector<Unit*> _candidates;  // scratch
    std::int32_t _aiRevision = -1;   // of the AI's replacement actions that `aiActionList` was built from

    Ref<engine::Sprite> _roleSp, _skillIcon, _cardTypeSp, _backSp;
};

}  // namespace rail::battle
