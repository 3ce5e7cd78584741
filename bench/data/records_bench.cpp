/*
 * Times three steps in the life of a record: building its table object, reading the record from
 * XML columns, and exporting it to Lua.
 */
#include <benchmark/benchmark.h>

#include "core/bus/cbus.h"
#include "engine/lua/environment.h"
#include "records/buff_dot_ca.h"
#include "tests/data/framework/tables.h"

// Reading one of the largest records, which startup does thousands of times.

namespace rail {
namespace {

constexpr const char* columns =
    "<baseEffect>NegativeEffect</baseEffect><durationFrame>90</durationFrame><baseValue_SN>25000</baseValue_SN>"
    "<maxLevelBuffId>10400007</maxLevelBuffId><dotEffectList><_item><buffId>10400001</buffId></_item></dotEffectList>";

void RegisterBuffTable(benchmark::State& state) {
    // The table is made and destroyed within the timed pass.
    for (auto _ : state) Table buffs(tables::BuffFactory);
}
BENCHMARK(RegisterBuffTable);

void ReadRecord(benchmark::State& state) {
    Table buffs(tables::BuffFactory);
    for (auto _ : state) buffs.Read<BuffDotCA>("周期效果", columns);
}
BENCHMARK(ReadRecord);

void ExportToScripts(benchmark::State& state) {
    Table buffs(tables::BuffFactory);
    const auto dot = buffs.Read<BuffDotCA>("周期效果", columns);
    // The record is read once before the loop, so that parsing doesn't count; repeated exports all
    // start from the same object.
    for (auto _ : state) dot->GenerateLuaTable(1, true);
}
BENCHMARK(ExportToScripts);

}  // namespace
}  // namespace rail
