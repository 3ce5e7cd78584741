// The instant buffs that remove levels of lasting buffs. Each adds the number of levels to the action's "DispelLevel".

#include "battle/buffs/control/dispels.h"

#include "battle/buffs/buff_kind.h"
#include "battle/cards/compare_tool.h"
#include "battle/flow/safe_math.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_dispel_all_buff_ca.h"
#include "records/buff_dispel_by_base_effect_ca.h"
#include "records/buff_dispel_by_buff_type_ca.h"
#include "records/buff_dispel_by_id_ca.h"
#include "records/buff_dispel_by_tag_ca.h"
#include "records/buff_dispel_by_type_ca.h"
#include "records/buff_sustain_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

namespace {

// Every matching buff loses up to the record's `dispelTime` levels.
template <class Record, class Matches>
std::int32_t DispelEach(BuffCarrier& target, const Record& ca, bool withUndispellable, const Matches& matches) {
    // The carrier keeps dispellable and undispellable buffs in separate links, so leaving out the
    // second kind is a matter of skipping one walk.
    const auto [dispellable, undispellable] = target.buffSystem().BothLinks();
    std::int32_t levels = 0;
    const auto dispelIn = [&](const BuffLink<>& link) {
        for (BuffSustain& held : link.WithEnded()) {
            // The limit applies to each buff anew. With a `dispelTime` of 2, two matching buffs
            // with 3 and 1 levels lose 2 and 1, and the result is 3 levels, not 2 buffs.
            if (matches(held)) levels += held.Dispel(ca.dispelTime, ca.isTriggerDispelEffect);
        }
    };
    dispelIn(dispellable);
    if (withUndispellable) dispelIn(undispellable);
    return levels;
}

std::int32_t RemoveLevels(const BuffDispelAllBuffCA&, BuffCarrier& target) { return target.Dispel(); }

// `dispelTime` is one budget for all buffs of the effect.
std::int32_t RemoveLevels(const BuffDispelByTypeCA& ca, BuffCarrier& target) {
    return target.Dispel(ca.targetSpecialType, ca.dispelTime);
}

// Passing `true` includes undispellable buffs without asking the record: naming an id is enough to
// reach them.
std::int32_t RemoveLevels(const BuffDispelByIdCA& ca, BuffCarrier& target) {
    return DispelEach(target, ca, true, [&](const BuffSustain& held) { return held.ca().id == ca.targetBuffId.id; });
}

// The carrier does the search and the counting for this kind, so `DispelEach` isn't involved.
std::int32_t RemoveLevels(const BuffDispelByBuffTypeCA& ca, BuffCarrier& target) {
    return target.DispelByBuffType(ca.targetBuffTypeId.id, ca.dispelTime, ca.isTriggerDispelEffect);
}

// This kind passes no `dispelTime`, so the record sets no limit on levels here. It does choose
// whether undispellable buffs are included.
std::int32_t RemoveLevels(const BuffDispelByBaseEffectCA& ca, BuffCarrier& target) {
    return target.DispelByBaseEffect(ca.targetEffect, ca.isIncludeCantDispel, ca.isTriggerDispelEffect);
}

std::int32_t RemoveLevels(const BuffDispelByTagCA& ca, BuffCarrier& target) {
    // An empty tag list dispels nothing, whatever `judgeType` says, because the comparison is
    // never asked.
    if (ca.targetTagIds.empty()) return 0;
    // Undispellable buffs are walked only if the record asks for them.
    return DispelEach(target, ca, ca.isDispelCantDispel, [&](const BuffSustain& held) {
        return CompareTool::CardTagCompare(held.ca().typeTagList, ca.targetTagIds, ca.judgeType);
    });
}

}  // namespace

// A macro, because the hot-patch line needs the kind's own name.
#define RAIL_DISPEL(KIND)                                                                                \
    class KIND : public InstantBuff<KIND##CA> {                                                          \
        std::int32_t OnStart(BuffCarrier& target) override {                                             \
            HOT_PATCH_UPPER(KIND, OnStart, target);                                                      \
            BuffBase::OnStart(target);                                                                   \
            const std::int32_t levels = RemoveLevels(ca(), target);                                      \
            AddSnapshotValueSN(SafeMath::IntToSafeNumber(levels), Enum_Buff::DamageSource::DispelLevel); \
            return branch::all;                                                                          \
        }                                                                                                \
    }

// The macro adds "CA" to the name, so this line uses `BuffDispelAllBuffCA`, and the type of that
// record picks the `RemoveLevels` overload. A new kind therefore needs its overload above its line
// here. The level count is added to the snapshot even when it is 0.
RAIL_DISPEL(BuffDispelAllBuff);
RAIL_DISPEL(BuffDispelByType);
RAIL_DISPEL(BuffDispelById);
RAIL_DISPEL(BuffDispelByBuffType);
RAIL_DISPEL(BuffDispelByBaseEffect);
RAIL_DISPEL(BuffDispelByTag);

// The classes exist only in this source file, so other code reaches them through the registry. A
// kind added above has to be listed here too.
void DescribeDispels(ClassRegistry& classes) {
    AddProducts<BuffDispelAllBuff, BuffDispelByType, BuffDispelById, BuffDispelByBuffType, BuffDispelByBaseEffect,
                BuffDispelByTag>(classes);
}

}  // namespace rail::battle
