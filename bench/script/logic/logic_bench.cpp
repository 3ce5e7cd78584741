/*
 * Makes one logic node from an XML table row and times running it as a root, with the same
 * LogicCpu reused throughout. The row without a program shows the bare cost, against which the
 * expression and the script can be read.
 */
#include <benchmark/benchmark.h>

#include "script/logic/logic_base.h"
#include "script/logic/logic_cpu.h"
#include "script/logic/logic_manager.h"
#include "tests/data/sample_tables.h"

namespace rail::logic {
namespace {

// What a condition of the card AI costs each time that it is asked.
void LogicRootRun(benchmark::State& state, const char* kind, const char* program) {
    SampleTables tables;
    CBus::Instance().RegManager(Make<LogicManager>());
    const std::string row = Format("<a id='60000001' idCN='row'><mod>{0}</mod>{1}</a>", kind, program);
    LogicBase& node = *tables.Register("LogicFactory", tables::LogicFactory, row).Produce<LogicBase>(60000001);
    const auto cpu = MakeShared<LogicCpu>();
    for (auto _ : state) benchmark::DoNotOptimize(node.ExecuteAsRootLogic(cpu));
}
BENCHMARK_CAPTURE(LogicRootRun, Nothing, "基础逻辑", "");
// CDATA lets && stand unescaped in XML. If isDebug is false, the product decides: 21 > 20 holds,
// so the right-hand test is needed too.
BENCHMARK_CAPTURE(LogicRootRun, Expression, "表达式",
                  "<pattern><![CDATA[($this.isDebug || 3*7 > 20) && 'unit' in 'all units']]></pattern>");
BENCHMARK_CAPTURE(LogicRootRun, Script, "执行GS脚本", "<script><![CDATA[main:\n ret 3*7]]></script>");

}  // namespace
}  // namespace rail::logic
