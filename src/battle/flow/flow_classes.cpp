#include "battle/flow/flow_classes.h"

#include "base/registry/class_builder.h"
#include "battle/flow/point_sn.h"
#include "battle/flow/safe_math.h"

namespace rail {

void DescribeBattleFlow(ClassRegistry& classes) {
    using RandomType = SRandom::RandomType;
    using Division = std::int64_t (*)(std::int64_t, std::int64_t);
    classes.AddEnumeration<RandomType>("SRandom.RandomType", {{"battle", RandomType::battle}, {"ai", RandomType::ai}});
    classes.Add<SRandom>("SRandom")
        .Static("Init", SRandom::Init)
        .Static("Next", SRandom::Next)
        .Static("GetRandSeed", SRandom::GetRandSeed);
    classes.Add<PointSN>("PointSN")
        .Constructor<std::int64_t, std::int64_t, std::int64_t>()
        .Field("x_SN", &PointSN::x_SN)
        .Field("y_SN", &PointSN::y_SN)
        .Field("z_SN", &PointSN::z_SN)
        .Method("ExchangeToVector3", &PointSN::ExchangeToVector3);
    classes.Add<SafeMath>("SafeMath")
        .StaticField("safeNumberTime", &SafeMath::safeNumberTime)
        .Static("Multiplication", SafeMath::Multiplication)
        .Static("Division", static_cast<Division>(SafeMath::Division))
        .Static("Division", SafeMath::DivisionByCount)
        .Static("Floor", SafeMath::Floor)
        .Static("IntToSafeNumber", SafeMath::IntToSafeNumber)
        .Static("FloatToSafeNumber", SafeMath::FloatToSafeNumber)
        .Static("DoubleToSafeNumber", SafeMath::DoubleToSafeNumber)
        .Static("SafeNumberToInt", SafeMath::SafeNumberToInt)
        .Static("SafeNumberToLongInt", SafeMath::SafeNumberToLongInt)
        .Static("SafeNumberToFloat", SafeMath::SafeNumberToFloat)
        .Static("SafeNumberToDouble", SafeMath::SafeNumberToDouble)
        .Static("DecimalPlaceHandler", SafeMath::DecimalPlaceHandler)
        .Static("GetSinSN", SafeMath::GetSinSN)
        .Static("GetCos_SN", SafeMath::GetCos_SN)
        .Static("GetRotationSNByXZ", SafeMath::GetRotationSNByXZ)
        .Static("GetRotationSN", SafeMath::GetRotationSN)
        .Static("SetRandomSeed", SafeMath::SetRandomSeed)
        .Static("RandomSN", SafeMath::RandomSN)
        .Static("CountProbability", SafeMath::CountProbability)
        .Static("RandomUnsafe", SafeMath::RandomUnsafe);
}

}  // namespace rail
