/*
 * Times encoding and decoding apart, each in its own loop, with nlohmann JSON run on the same
 * records for comparison. The Capture arguments are evaluated when a benchmark function is called,
 * so Records() and Codes() build their values before the timed loop starts. Encode and Decode
 * share the TZQEncoder singleton and rewind one ByteArray between passes. Finish turns the size of
 * one encoding into a byte rate.
 */
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "script/bytes/tzq_encoder.h"
#include "script/containers/seq.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/sparse_array.h"

// A thousand records in TZQ and in JSON, and a compiled script's code list.
namespace rail::as3r {
namespace {

constexpr int count = 1000;

// Must keep the same fields as JsonRecords, or the two formats would no longer carry equal data.
// For i = 3 both give "train 3", 1.11, false, [3, 4, 5] and null.
Value Records() {
    const auto list = MakeShared<AS3Array>();
    for (int i = 0; i < count; ++i) {
        const Value stops = AS3Array::Of({i, i + 1, i + 2});
        // Names and values alternate in one flat list.
        const Value record[] = {
            "name", "train " + std::to_string(i), "speed", i * 0.37, "isMoving", i % 2 == 0, "stops", stops, "owner",
            nullptr};
        list->Add(FlashCore::createObject(record));
    }
    return list;
}

nlohmann::json JsonRecords() {
    nlohmann::json list;
    for (int i = 0; i < count; ++i) {
        list.push_back({{"name", "train " + std::to_string(i)},
                        {"speed", i * 0.37},
                        {"isMoving", i % 2 == 0},
                        {"stops", {i, i + 1, i + 2}},
                        {"owner", nullptr}});
    }
    return list;
}

Value Codes() { return MakeShared<Seq<std::int32_t>>(7, 100'000); }

void Finish(benchmark::State& state, std::size_t size) {
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(size));
    state.counters["size"] = static_cast<double>(size);
}

void Encode(benchmark::State& state, const Value& value) {
    ByteArray bytes;
    for (auto _ : state) {
        // Each pass starts at the front and overwrites the last one, so the size read after the
        // loop is that of one encoding.
        bytes.SetPosition(0);
        TZQEncoder::getInstance().encodeToBa(value, bytes);
    }
    Finish(state, bytes.Bytes().size());
}

void Decode(benchmark::State& state, const Value& value) {
    const Shared<ByteArray> bytes = TZQEncoder::getInstance().encodeToBa(value);
    for (auto _ : state) {
        // Decoding reads from the current position, which the previous pass left further on.
        bytes->SetPosition(0);
        benchmark::DoNotOptimize(TZQEncoder::getInstance().decodeFromBa(*bytes));
    }
    Finish(state, bytes->Bytes().size());
}

void EncodeJson(benchmark::State& state) {
    const nlohmann::json value = JsonRecords();
    std::string text;
    for (auto _ : state) text = value.dump();
    Finish(state, text.size());
}

void DecodeJson(benchmark::State& state) {
    const std::string text = JsonRecords().dump();
    for (auto _ : state) benchmark::DoNotOptimize(nlohmann::json::parse(text));
    Finish(state, text.size());
}

BENCHMARK_CAPTURE(Encode, records, Records());
BENCHMARK(EncodeJson);
BENCHMARK_CAPTURE(Decode, records, Records());
BENCHMARK(DecodeJson);
BENCHMARK_CAPTURE(Encode, codes, Codes());
BENCHMARK_CAPTURE(Decode, codes, Codes());

}  // namespace
}  // namespace rail::as3r
