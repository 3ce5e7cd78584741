/*
 * Compares the XML and binary forms of one generated table of 50,000 rows. Xml() builds the text
 * and Binary() converts that same text, so both forms start from the same rows. Opened selects a
 * form in the settings and loads it into a Table, on which the benchmarks open, make, find or
 * export records. Those that repeat opening or making clear the table's cache at the start of each
 * pass, so that it can't answer from the pass before.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <pugixml.hpp>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "data/manager/data_manager.h"
#include "data/manager/table_converter.h"
#include "engine/lua/environment.h"
#include "engine/testing/headless_app.h"
#include "records/buff_dot_ca.h"
#include "tests/data/framework/tables.h"

// Large tables: opening one for a single record, looking records up, and exporting all to Lua.

namespace rail {
namespace {

constexpr int firstId = 10400001;
constexpr int count = 50'000;

// Keep freed memory in the process, so that page faults don't dominate the measurement.
const bool keepsMemory = mallopt(M_MMAP_THRESHOLD, 32 << 20) + mallopt(M_TRIM_THRESHOLD, 1 << 30) == 2;

// Built on the first call and kept for the whole run. Callers that want it out of their timing
// must have called it before their loop, as the constructor of Opened does.
const std::string& Xml() {
    static const std::string text = [] {
        std::string made = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<root>\n<items>\n";
        for (int i = 0; i < count; ++i) {
            made += Format(
                "<item id=\"{0}\" idCN=\"燃烧{0}\"><mod>周期效果</mod><baseEffect>NegativeEffect</baseEffect>"
                "<durationFrame>{1}</durationFrame><baseValue_SN>25000</baseValue_SN><maxLevelBuffId>10400007</"
                "maxLevelBuffId>"
                "<dotEffectList><_item><buffId>{0}</buffId></_item></dotEffectList></item>\n",
                firstId + i, i % 600);
        }
        return made + "</items>\n</root>\n";
    }();
    return text;
}

// Converted once, on the first call, which also builds the XML text if nothing has asked for it
// yet.
const std::vector<std::byte>& Binary() {
    static const std::vector<std::byte> file = [] {
        Table table(tables::BuffFactory);
        return TableConverter::ToBinary(table, XmlDocument(Xml(), "buffs"));
    }();
    return file;
}

// A table loaded in one form, inside a running headless app. The form "xml" selects the text;
// anything else loads the binary file.
class Opened {
public:
    explicit Opened(const char* form) {
        // The setting is global and outlives this object, so each benchmark sets it again before
        // it loads data.
        GameSetting::Instance().SetFactoryDataType(form);
        table.SetData(form == std::string_view("xml") ? FactoryData::FromXml(Xml(), "buffs")
                                                      : FactoryData::FromBinary(Binary()));
    }
    engine::HeadlessApp app;
    Table table{tables::BuffFactory};
};

void ParseXmlWithTheLibraryAlone(benchmark::State& state) {
    const std::string& text = Xml();
    for (auto _ : state) {
        pugi::xml_document document;
        // load_buffer parses a copy, which leaves the shared text intact for the next pass. The
        // time includes that copy.
        document.load_buffer(text.data(), text.size());
        benchmark::DoNotOptimize(document.first_child());
    }
}
BENCHMARK(ParseXmlWithTheLibraryAlone)->Unit(benchmark::kMillisecond);

void OpenXmlTableForOneRecord(benchmark::State& state) {
    Opened opened("xml");
    for (auto _ : state) {
        opened.table.ClearCADicCache();
        opened.table.SetData(FactoryData::FromXml(Xml(), "buffs"));
        // Asks for the record in the middle, 10400001 + 25000 = 10425001, so that neither end of
        // the table is favoured.
        benchmark::DoNotOptimize(opened.table.GetCA(firstId + count / 2));
    }
}
BENCHMARK(OpenXmlTableForOneRecord)->Unit(benchmark::kMillisecond);

void OpenBinaryTableForOneRecord(benchmark::State& state) {
    Opened opened("bin");
    for (auto _ : state) {
        opened.table.ClearCADicCache();
        opened.table.SetData(FactoryData::FromBinary(Binary()));
        benchmark::DoNotOptimize(opened.table.GetCA(firstId + count / 2));
    }
}
BENCHMARK(OpenBinaryTableForOneRecord)->Unit(benchmark::kMillisecond);

void MakeAllRecords(benchmark::State& state, const char* form) {
    Opened opened(form);
    for (auto _ : state) {
        opened.table.ClearCADicCache();
        opened.table.PrepareAllCA();
    }
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK_CAPTURE(MakeAllRecords, xml, "xml")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MakeAllRecords, bin, "bin")->Unit(benchmark::kMillisecond);

void FindRecordsById(benchmark::State& state) {
    Opened opened("bin");
    opened.table.PrepareAllCA();
    for (auto _ : state) {
        // Jumps through the ids instead of walking them in order: i = 1 gives row 7919, i = 7
        // gives row 5433. As 7919 and 50,000 share no factor, the 100,000 lookups hit each row
        // exactly twice. The largest product, 99,999 * 7919, is about 792 million and still fits
        // an int.
        for (int i = 0; i < 100'000; ++i) benchmark::DoNotOptimize(opened.table.GetCA(firstId + i * 7919 % count));
    }
    state.SetItemsProcessed(state.iterations() * 100'000);
}
BENCHMARK(FindRecordsById)->Unit(benchmark::kMillisecond);

// The records are already read, so this measures only the Lua export.
void ExportTableToScripts(benchmark::State& state) {
    Opened opened("bin");
    CBus& bus = CBus::Instance();
    // A second factory, because the bus takes ownership of the one it registers, while Opened
    // keeps its table as a member. It must be filled before the move below, which gives the local
    // pointer away.
    auto factory = Make<FactoryBase>(&tables::BuffFactory);
    factory->InitRegProperty();
    factory->SetData(FactoryData::FromBinary(Binary()));
    factory->PrepareAllCA();
    bus.RegManager(Make<DataManager>());
    bus.RegFactory("BuffFactory", std::move(factory));
    // Creates the global table _dataCache in Lua before the first export runs.
    bus.luaEnv().DoString("_dataCache = {}", "bench");
    for (auto _ : state) bus.Get<DataManager>().CacheFactory("BuffFactory");
    state.SetItemsProcessed(state.iterations() * count);
    // The bus is a singleton, so what was registered here is taken down before the next benchmark
    // runs.
    bus.Destroy();
}
BENCHMARK(ExportTableToScripts)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail
