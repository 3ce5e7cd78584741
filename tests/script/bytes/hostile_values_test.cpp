/*
 * Feeds damaged TZQ data to the decoder under a memory limit and requires that it either decodes
 * or throws Error. ValueFuzzer builds a random value, the encoder turns it into bytes, and one to
 * four corruptions follow. The same bytes are then decoded in big-endian order, in little-endian
 * order and from a stream. Value and damage derive from the seed, which the trace reports, so a
 * failure can be replayed.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/bytes/byte_reader.h"
#include "script/bytes/tzq_encoder.h"
#include "script/containers/seq.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"
#include "tests/damage.h"
#include "tests/memory_limit.h"

namespace rail::as3r {
namespace {

// Generates TZQ values and corrupts them, deterministically for a seed.
class ValueFuzzer {
public:
    explicit ValueFuzzer(std::uint32_t seed) : _random(Damage::Seed(seed)) {}

    // The limit must not be zero, since it is a divisor.
    std::size_t Below(std::size_t limit) { return _random() % limit; }

    Value AnyValue(int levels) {
        // At level 0 just the six plain kinds can be drawn, which ends the recursion; containers
        // pass levels - 1 on.
        switch (Below(levels == 0 ? 6 : 11)) {
            case 0: return {};
            case 1: return Below(2) == 0;
            case 2: return static_cast<std::int32_t>(_random());
            case 3: return static_cast<float>(Below(1000)) / 8;
            case 4: return static_cast<double>(_random());
            case 5: return std::string(Below(20), 'x');
            case 6: {
                const auto array = MakeShared<AS3Array>();
                for (std::size_t left = Below(5); left > 0; --left) array->Add(AnyValue(levels - 1));
                return array;
            }
            case 7: {
                const auto values = MakeShared<Seq<Value>>();
                for (std::size_t left = Below(5); left > 0; --left) values->Add(AnyValue(levels - 1));
                return values;
            }
            case 8: return MakeShared<Seq<std::int32_t>>(5, static_cast<std::int32_t>(Below(5)));
            case 9: return MakeShared<ByteArray>(std::string(Below(9), 'b'), Endian::bigEndian);
            default: {
                const auto object = MakeShared<AS3DynamicObject>();
                for (std::size_t left = Below(5); left > 0; --left) object->Add(left, AnyValue(levels - 1));
                return object;
            }
        }
    }

    void Corrupt(std::string& bytes) {
        constexpr std::int32_t lies[] = {-1, 0, 1, 4, 0xFFFF, 0x10000, 0x00FF'FFFF, 0x7FFF'FFFF, -0x7FFF'FFFF - 1};
        // An earlier cut may have left nothing, and Below can't take a size of zero.
        if (bytes.empty()) return;
        const std::size_t place = Below(bytes.size());
        switch (Below(5)) {
            case 0: bytes[place] = static_cast<char>(_random()); return;
            case 1: bytes.resize(place); return;
            case 2: bytes.insert(place, bytes.substr(Below(bytes.size()), Below(40))); return;
            // Small values from 0 to 12 are likely to turn one type byte into another.
            case 3: bytes[place] = static_cast<char>(Below(13)); return;
            default:
                if (place + 4 <= bytes.size()) endian::Store(&bytes[place], lies[Below(std::size(lies))], true);
        }
    }

private:
    std::mt19937 _random;
};

// Returns whether the bytes decode. Anything that decodes must re-encode stably.
bool Read(const std::string& bytes, std::string_view endian) {
    const TZQEncoder& tzq = TZQEncoder::getInstance();
    ByteArray array(bytes, endian);
    Value value;
    try {
        value = tzq.decodeFromBa(array);
    } catch (const Error&) {
        return false;
    }
    // Encoding stands outside the try block, so an Error here fails the test. The reference is the
    // first encoding, not the input, because damaged input may decode to a value that is written
    // differently.
    const Shared<ByteArray> first = tzq.encodeToBa(value);
    first->SetPosition(0);
    EXPECT_EQ(tzq.encodeToBa(tzq.decodeFromBa(*first))->Bytes(), first->Bytes());
    return true;
}

bool ReadStream(const std::string& bytes) {
    ByteReader reader(std::as_bytes(std::span(bytes)));
    try {
        TZQEncoder::getInstance().DecodeFromStream(reader);
        return true;
    } catch (const Error&) {
        return false;
    }
}

TEST(TZQEncoderFuzz, RejectsHostileInput) {
    const MemoryLimit limit(64 << 20);
    int readable = 0, refused = 0;
    for (std::uint32_t seed = 0; seed < 20'000; ++seed) {
        SCOPED_TRACE(seed);
        ValueFuzzer vandal(seed);
        std::string bytes(TZQEncoder::getInstance().encodeToBa(vandal.AnyValue(5))->Bytes());
        for (std::size_t left = 1 + vandal.Below(4); left > 0; --left) vandal.Corrupt(bytes);
        for (const bool isRead :
             {Read(bytes, Endian::bigEndian), Read(bytes, Endian::littleEndian), ReadStream(bytes)}) {
            ++(isRead ? readable : refused);
        }
        // Stopping here keeps the output to the first failing seed.
        if (HasFailure()) break;
    }
    // The 60,000 reads must give a fair share of both outcomes; otherwise the damage would be too
    // harsh or too mild to exercise the decoder.
    EXPECT_GT(readable, 10'000);
    EXPECT_GT(refused, 10'000);
}

}  // namespace
}  // namespace rail::as3r
