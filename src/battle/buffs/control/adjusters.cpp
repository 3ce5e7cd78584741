#include "battle/buffs/control/adjusters.h"

#include "battle/buffs/buff_kind.h"
#include "data/framework/product_rows.h"
#include "records/buff_adjust_sustain_time_by_buff_type_sustain_ca.h"
#include "records/buff_adjust_sustain_time_by_id_ca.h"
#include "records/buff_adjust_sustain_time_by_type_ca.h"
#include "records/buff_change_buff_ca.h"
#include "records/buff_exchange_invalid_buff_ca.h"

namespace rail::battle {

// Markers: the container swaps what arrives, the action data what the carrier's actions will produce.
class BuffChangeBuff : public LastingBuff<BuffChangeBuffCA, SpecialEffect::ExchangeBuff> {};
class BuffExchangeInvalidBuff : public LastingBuff<BuffExchangeInvalidBuffCA, SpecialEffect::ExchangeInvalidBuff> {};

// These only pick the buffs; `BuffSustain::AdjustFrame` applies their records.
template <class Record>
using DurationAdjuster = LastingBuff<Record, SpecialEffect::AdjustSustain>;

class BuffAdjustSustainTimeById : public DurationAdjuster<BuffAdjustSustainTimeByIdCA> {
    bool Compare(const BuffSustain& buff) const override { return buff.ca().id == ca().buff.id; }
};

class BuffAdjustSustainTimeByType : public DurationAdjuster<BuffAdjustSustainTimeByTypeCA> {
    bool Compare(const BuffSustain& buff) const override { return buff.effectType() == ca().buffType; }
};

class BuffAdjustSustainTimeByBuffTypeSustain : public DurationAdjuster<BuffAdjustSustainTimeByBuffTypeSustainCA> {
    bool Compare(const BuffSustain& buff) const override { return buff.ca().buffTypeFO == ca().buffType; }
};

void DescribeBuffAdjusters(ClassRegistry& classes) {
    AddProducts<BuffChangeBuff, BuffExchangeInvalidBuff, BuffAdjustSustainTimeById, BuffAdjustSustainTimeByType,
                BuffAdjustSustainTimeByBuffTypeSustain>(classes);
}

}  // namespace rail::battle
