#include "battle/view/screen/trail_creator.h"

#include "base/text/format.h"
#include "battle/buffs/buff_factory.h"
#include "battle/bullets/bullet_base.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/bullets/bullet_view.h"
#include "data/framework/find_record.h"
#include "records/battle_config_ca.h"
#include "records/bullet_uica.h"

namespace rail::battle {

BulletBase* BattleUITrailCreator::CreateTrail(std::int64_t startX_SN, std::int64_t startY_SN, std::int64_t startZ_SN,
                                              std::int64_t targetX_SN, std::int64_t targetY_SN,
                                              std::int64_t targetZ_SN) const {
    const std::int32_t id = Peers().config->cardUseEffectId.id;
    if (id < 1) return nullptr;
    FactoryBase& bullets = *Peers().bulletFactory;
    // The other kinds draw random numbers from the battle's stream, which a replay without a screen would not do.
    if (FindCA<BulletUICA>(bullets, id) == nullptr) {
        Peers().buffFactory->ReportMistake(Format("cardUseEffectId: {0} is no bullet of the interface", id));
        return nullptr;
    }
    BulletBase& trail = *bullets.Produce<BulletBase>(id);
    trail.isSkill = true;
    trail.SetOwner(nullptr);
    trail.SetPositionSN(startX_SN, startY_SN, startZ_SN);
    trail.SetTarget(nullptr, targetX_SN, targetY_SN, targetZ_SN, 0);
    // Its own step comes too late for this frame, and not at all during a pause.
    if (auto* view = dynamic_cast<BulletView*>(trail.View())) view->Update();
    return &trail;
}

}  // namespace rail::battle
