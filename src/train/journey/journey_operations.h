/*
 * Holds one shared list of script operations, so that the journey and its facade offer the same
 * names with the same behaviour. The caller picks the class T being registered and supplies Reach,
 * which turns a journey method into a function callable for a T. For the journey that can be a
 * direct call, while a facade can first find its journey. A row added here therefore appears in
 * both classes at once.
 */
#pragma once

#include "base/registry/class_builder.h"
#include "train/journey/internal_train_manager.h"

namespace rail::train {

// Registers the operations that scripts can call both on the journey and on its facade. `Reach<method>::Call` is the
// function that calls `method` for an object of the class `T`.
template <template <auto> class Reach, class T>
void AddJourneyOperations(ClassBuilder<T>& rows) {
    using Journey = InternalTrainManager;
    // The strings are what scripts call, so changing one breaks its callers even though the C++
    // still compiles. That includes the spelling of SetAccerlationRatio. Each method is passed as
    // a template argument whose type is deduced, so a listed method can't be overloaded without a
    // cast in its row. Methods such as TrailerStart and GetBeforeInfo have no row in this list.
    // ChangeState alone carries an extra Value(), an empty value for its callback, and its code
    // stores a callback only if there is one.
    rows.Method("InitBasicEnv", Reach<&Journey::InitBasicEnv>::Call)
        .Method("SetAutoTrailerIds", Reach<&Journey::SetAutoTrailerIds>::Call)
        .Method("InitBasicDisplayTrainEnv", Reach<&Journey::InitBasicDisplayTrainEnv>::Call)
        .Method("NextPlayerDisplayTrainEnv", Reach<&Journey::NextPlayerDisplayTrainEnv>::Call)
        .Method("InitBasicTrailerTrain", Reach<&Journey::InitBasicTrailerTrain>::Call)
        .Method("SetPolluteData", Reach<&Journey::SetPolluteData>::Call)
        .Method("SetDungeonData", Reach<&Journey::SetDungeonData>::Call)
        .Method("SetResidentData", Reach<&Journey::SetResidentData>::Call)
        .Method("TravelOver", Reach<&Journey::TravelOver>::Call)
        .Method("TravelReset", Reach<&Journey::TravelReset>::Call)
        .Method("ChangeBasicState", Reach<&Journey::ChangeBasicState>::Call)
        .Method("ChangeState", Reach<&Journey::ChangeState>::Call, {Value()})
        .Method("SetData", Reach<&Journey::SetData>::Call)
        .Method("ChangeDisplayState", Reach<&Journey::ChangeDisplayState>::Call)
        .Method("ChangeStrikeState", Reach<&Journey::ChangeStrikeState>::Call)
        .Method("Drive", Reach<&Journey::Drive>::Call)
        .Method("Rush", Reach<&Journey::Rush>::Call)
        .Method("SetTargetSpeed", Reach<&Journey::SetTargetSpeed>::Call)
        .Method("SetSpeed", Reach<&Journey::SetSpeed>::Call)
        .Method("SetRushSpeed", Reach<&Journey::SetRushSpeed>::Call)
        .Method("SetServerSpeed", Reach<&Journey::SetServerSpeed>::Call)
        .Method("SetAccerlationRatio", Reach<&Journey::SetAccerlationRatio>::Call)
        .Method("UpdateTrainAcceleratedSpeed", Reach<&Journey::UpdateTrainAcceleratedSpeed>::Call)
        .Method("GetNextInfo", Reach<&Journey::GetNextInfo>::Call)
        .Method("MaskAllEvent", Reach<&Journey::MaskAllEvent>::Call)
        .Method("DeleteBoxByIndex", Reach<&Journey::DeleteBoxByIndex>::Call)
        .Method("InitTrainSkin", Reach<&Journey::InitTrainSkin>::Call)
        .Method("InitDisplayTrainSkin", Reach<&Journey::InitDisplayTrainSkin>::Call)
        .Method("InitPolluteSkin", Reach<&Journey::InitPolluteSkin>::Call)
        .Method("InitDungeonSkin", Reach<&Journey::InitDungeonSkin>::Call)
        .Method("InitAllSkin", Reach<&Journey::InitAllSkin>::Call)
        .Method("ClearTrainSkin", Reach<&Journey::ClearTrainSkin>::Call)
        .Method("ClearDisplayTrainSkin", Reach<&Journey::ClearDisplayTrainSkin>::Call)
        .Method("ClearAllSkin", Reach<&Journey::ClearAllSkin>::Call)
        .Method("SetLightingEffect", Reach<&Journey::SetLightingEffect>::Call)
        .Method("SetTrainMapDayTime", Reach<&Journey::SetTrainMapDayTime>::Call)
        .Method("SetCameraFar", Reach<&Journey::SetCameraFar>::Call)
        .Method("SetProfileIsBloom", Reach<&Journey::SetProfileIsBloom>::Call)
        .Method("SetProfileAntiAliasing", Reach<&Journey::SetProfileAntiAliasing>::Call);
}

}  // namespace rail::train
