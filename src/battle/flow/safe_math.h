#pragma once

#include <array>
#include <cstdint>

#include "battle/flow/s_random.h"

namespace rail {

// Fixed-point arithmetic. A "safe number" is a 64-bit integer holding the value times 10000, so battles give the same
// result on every device. Names of such values end in _SN or SN. Angles are in degrees and percentages are fractions of
// 1. Every operation truncates toward zero.
class SafeMath {
public:
    static constexpr std::int32_t safeNumberTime = 10000;  // the scale
    static constexpr double safeNumberFix = 0.000001;  // 0.29 is slightly less than 0.29 in binary, but must give 2900

    static constexpr std::int64_t Multiplication(std::int64_t a_SN, std::int64_t b_SN) {
        return a_SN * b_SN / safeNumberTime;
    }
    static constexpr std::int64_t Division(std::int64_t a_SN, std::int64_t b_SN) {
        return Quotient(a_SN * safeNumberTime, b_SN);
    }
    // A 32-bit divisor is most likely a count, and the result would be 10000 times too large.
    static std::int64_t Division(std::int64_t a_SN, std::int32_t count) = delete;
    static constexpr std::int64_t DivisionByCount(std::int64_t a_SN, std::int32_t count) {
        return Quotient(a_SN, count);
    }
    static constexpr std::int64_t Floor(std::int64_t a) { return a / safeNumberTime * safeNumberTime; }

    static constexpr std::int64_t IntToSafeNumber(std::int32_t value) {
        return static_cast<std::int64_t>(value) * safeNumberTime;
    }
    static std::int64_t FloatToSafeNumber(float value) { return DoubleToSafeNumber(value); }
    static std::int64_t DoubleToSafeNumber(double value);

    static constexpr std::int32_t SafeNumberToInt(std::int64_t valueSN) {
        return static_cast<std::int32_t>(valueSN / safeNumberTime);
    }
    static constexpr std::int64_t SafeNumberToLongInt(std::int64_t valueSN) { return valueSN / safeNumberTime; }
    static constexpr float SafeNumberToFloat(double valueSN) { return static_cast<float>(valueSN / safeNumberTime); }
    // Deliberately only float precision: tables and scripts rely on these digits.
    static constexpr double SafeNumberToDouble(std::int64_t valueSN) {
        return static_cast<float>(valueSN) / static_cast<float>(safeNumberTime);
    }
    static double DecimalPlaceHandler(double value);  // truncates to four decimals

    // The resolution is a tenth of a degree.
    static std::int64_t GetSinSN(float angle);
    static std::int64_t GetCos_SN(float angle) { return GetSinSN(angle + 90.0f); }
    // The ground direction of (x, z) in whole degrees, -180 to 180, rounded away from the x axis.
    static std::int64_t GetRotationSNByXZ(std::int64_t xSN, std::int64_t zSN);
    // The angle between two directions, from 0 to 180.
    static std::int64_t GetRotationSN(std::int64_t fromX_SN, std::int64_t fromZ_SN, std::int64_t toX_SN,
                                      std::int64_t toZ_SN);

    static void SetRandomSeed(std::int32_t seed) { SRandom::Init(seed); }
    static std::int64_t RandomSN(SRandom::RandomType type) { return SRandom::Next(type); }
    // From 0 to `count` - 1; 0 for an empty range. Always takes one draw.
    static std::size_t RandomIndex(std::size_t count, SRandom::RandomType type = SRandom::RandomType::battle) {
        return static_cast<std::size_t>(RandomSN(type)) * count / safeNumberTime;
    }
    static bool CountProbability(std::int64_t chance_SN, std::int64_t chanceMax_SN) {
        return Multiplication(chanceMax_SN, RandomSN(SRandom::RandomType::battle)) < chance_SN;
    }
    static double RandomUnsafe();  // 0.00 to 0.99; not deterministic, so for visuals only

    static const std::array<std::int32_t, 101> prd;       // for `PrdRolls`, indexed by percent
    static const std::array<std::int32_t, 901> sinArray;  // indexed by tenths of a degree
    static const std::array<std::int32_t, 900> tanArray;  // likewise

private:
    static constexpr std::int64_t Quotient(std::int64_t a, std::int64_t b) {
        // Dividing the minimum integer by -1 traps, and the operands may come from the network.
        if (b == 0 || b == -1) [[unlikely]]
            return b * a;
        return a / b;
    }
};

}  // namespace rail
