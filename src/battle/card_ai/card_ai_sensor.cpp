/*
 * Counts steps down and runs the record's script when the count runs out.
 */
#include "battle/card_ai/card_ai_sensor.h"

#include "core/hotpatch/hot_patch.h"
#include "records/card_ai_sensor_ca.h"

namespace rail::battle {

void CardAISensor::InitParams() {
    Product::InitParams();
    _intervalIndex = ca().interval;
}

void CardAISensor::RecyclePrivate() {
    _script.Recycle();
    Product::RecyclePrivate();
}

void CardAISensor::Excute() {
    HOT_PATCH(CardAISensor, Excute);
    // An interval of 3 runs the script on the 3rd, 6th and 9th call; 1 or less runs it on every
    // call.
    if (--_intervalIndex > 0) return;
    _intervalIndex = ca().interval;
    if (ca().logicId.id > 0) _script.Run(ca().logicId, ca(), "logicId");
}

}  // namespace rail::battle
