/*
 * Measures how Property reads, changes and copies attribute values. Each benchmark starts from a
 * Property that FillAttributes has filled, and the two reads differ only in naming the attribute
 * by enumerator or by text.
 */
#include <benchmark/benchmark.h>

#include "battle/units/property.h"

namespace rail {
namespace {

using Unit = Enum_Unit::AttributeType;
using Layer = Enum_Unit::AttributeNumType;

void FillAttributes(Property& property) {
    property.InitParams();
    // The casts rely on the enumerators running from 0 to OriginalHp; attribute i gets 10,000 + i,
    // so each base value is different.
    for (int i = 0; i <= static_cast<int>(Unit::OriginalHp); ++i) {
        property.SetAttributeBase(10000 + i, static_cast<Unit>(i), Layer::Number);
    }
}

void AttributeRead(benchmark::State& state) {
    Property property;
    FillAttributes(property);
    for (auto _ : state) benchmark::DoNotOptimize(property.GetValueSN(Unit::Atk));
}
BENCHMARK(AttributeRead);

void AttributeReadByText(benchmark::State& state) {
    Property property;
    FillAttributes(property);
    for (auto _ : state) benchmark::DoNotOptimize(property.GetValueSN("Atk"));
}
BENCHMARK(AttributeReadByText);

void AttributeBuffOnAndOff(benchmark::State& state) {
    Property property;
    FillAttributes(property);
    for (auto _ : state) {
        property.AddAttributeBase(500, Unit::Def, Layer::Percent, false);
        benchmark::DoNotOptimize(property.GetValueSN(Unit::Def));
        // Takes back the 500 added above, so the value doesn't drift over the iterations.
        property.AddAttributeBase(-500, Unit::Def, Layer::Percent, false);
    }
}
BENCHMARK(AttributeBuffOnAndOff);

void AttributesCopied(benchmark::State& state) {
    Property property;
    FillAttributes(property);
    Property copy;
    for (auto _ : state) {
        copy.Clone(property);
        // Nothing reads the copy, so this makes the compiler treat the writes to it as needed.
        benchmark::ClobberMemory();
    }
}
BENCHMARK(AttributesCopied);

}  // namespace
}  // namespace rail
