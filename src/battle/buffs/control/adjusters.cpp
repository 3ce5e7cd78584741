#include "battle/buffs/control/adjusters.h"

#include "battle/buffs/buff_kind.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_add_dot_level_ca.h"
#include "records/buff_adjust_sustain_time_by_buff_type_ca.h"
#include "records/buff_adjust_sustain_time_by_buff_type_sustain_ca.h"
#include "records/buff_adjust_sustain_time_by_id_ca.h"
#include "records/buff_adjust_sustain_time_by_type_ca.h"
#include "records/buff_change_buff_ca.h"
#include "records/buff_exchange_invalid_buff_ca.h"
#include "records/buff_refresh_time_ca.h"

namespace rail::battle {

// Markers: the container swaps what arrives, the action data what the carrier's actions will produce.
class BuffChangeBuff : public LastingBuff<BuffChangeBuffCA, SpecialEffect::ExchangeBuff> {};
class BuffExchangeInvalidBuff : public LastingBuff<BuffExchangeInvalidBuffCA, SpecialEffect::ExchangeInvalidBuff> {};

// These only pick the buffs; `BuffSustain::AdjustFrame` applies their records.
class BuffAdjustSustainBase : public LastingBuff<BuffAdjustSustainBaseCA, SpecialEffect::AdjustSustain> {};

template <class Record>
using DurationAdjuster = ProductOf<Record, BuffAdjustSustainBase>;

class BuffAdjustSustainTimeById : public DurationAdjuster<BuffAdjustSustainTimeByIdCA> {
    bool Compare(const BuffSustain& buff) const override { return buff.ca().id == ca().buff.id; }
};

class BuffAdjustSustainTimeByType : public DurationAdjuster<BuffAdjustSustainTimeByTypeCA> {
    bool Compare(const BuffSustain& buff) const override { return buff.effectType() == ca().buffType; }
};

class BuffAdjustSustainTimeByBuffTypeSustain : public DurationAdjuster<BuffAdjustSustainTimeByBuffTypeSustainCA> {
    bool Compare(const BuffSustain& buff) const override { return buff.ca().buffTypeFO == ca().buffType; }
};

// Shifts the remaining time of the dispellable buffs of one type.
class BuffAdjustSustainTimeByBuffType : public InstantBuff<BuffAdjustSustainTimeByBuffTypeCA> {
    void CountSkillParam() override {
        HOT_PATCH_UPPER(BuffAdjustSustainTimeByBuffType, CountSkillParam);
        _shift = SafeMath::SafeNumberToInt(ParamOr(ca().customTag, SafeMath::IntToSafeNumber(ca().frame)));
    }
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffAdjustSustainTimeByBuffType, OnStart, target);
        BuffBase::OnStart(target);
        for (BuffSustain& buff : target.buffSystem().GetBuffLink().WithEnded()) {
            if (buff.ca().buffTypeFO == ca().buffType) buff.CurrentFrame += ca().isAddTime ? _shift : -_shift;
        }
        return branch::all;
    }

    std::int32_t _shift = 0;
};

class BuffRefreshTime : public InstantBuff<BuffRefreshTimeCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffRefreshTime, OnStart, target);
        BuffBase::OnStart(target);
        for (const BuffLink<> link : target.buffSystem().BothLinks()) {
            for (BuffSustain& buff : link.WithEnded()) {
                if (buff.ca().id == ca().targetBuffId.id) Refresh(buff);
            }
        }
        return branch::all;
    }
    void Refresh(BuffSustain& buff) const {
        if (ca().overlayTimeType == Enum_Buff::OverlayTimeType::Add) buff.CurrentFrame += ca().frame;
        if (ca().overlayTimeType == Enum_Buff::OverlayTimeType::Reset) buff.CurrentFrame = buff.lastingFrame;
    }
};

// The buff table has no kind for it; scripts may register one.
class BuffAddBuffLevel : public InstantBuff<BuffAddDotLevelCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffAddBuffLevel, OnStart, target);
        BuffBase::OnStart(target);
        BuffSustain* buff = target.AsUnit() == nullptr ? nullptr : target.buffSystem().GetSpecifiedBuff(ca().buffId);
        if (buff != nullptr && !buff->ca().cantBeDispelled && !buff->IsEnd()) buff->AddLevel(ca().level);
        return branch::all;
    }
};

void DescribeBuffAdjusters(ClassRegistry& classes) {
    AddProducts<BuffChangeBuff, BuffExchangeInvalidBuff, BuffAdjustSustainBase, BuffAdjustSustainTimeById,
                BuffAdjustSustainTimeByType, BuffAdjustSustainTimeByBuffTypeSustain, BuffAdjustSustainTimeByBuffType,
                BuffRefreshTime, BuffAddBuffLevel>(classes);
}

}  // namespace rail::battle
