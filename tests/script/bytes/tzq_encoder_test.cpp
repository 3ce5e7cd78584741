/*
 * Pins the TZQ byte format in both directions, and the errors for values and data that are
 * refused. Values go through Encoded into a ByteArray whose hex text is compared; then the cursor
 * is set back to 0 and the same bytes are decoded. Decoded and FailureOf start from hand-written
 * big-endian bytes instead. A value begins with a type byte, and in containers a length in bytes
 * follows it.
 */
#include "script/bytes/tzq_encoder.h"

#include <gtest/gtest.h>

#include "base/bytes/byte_reader.h"
#include "base/registry/class.h"
#include "base/registry/convert.h"
#include "engine/math/quaternion.h"
#include "script/containers/seq.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {
namespace {

const TZQEncoder& tzq = TZQEncoder::getInstance();

Shared<ByteArray> Encoded(const Value& value) { return tzq.encodeToBa(value); }

Value Decoded(std::string bytes) {
    ByteArray array(std::move(bytes), Endian::bigEndian);
    return tzq.decodeFromBa(array);
}

// Returns the message of the Error, or "none" if the bytes decode. Exceptions of other kinds pass
// through and fail the test.
std::string FailureOf(std::string bytes) {
    try {
        Decoded(std::move(bytes));
    } catch (const Error& error) {
        return error.Message();
    }
    return "none";
}

template <class T>
Value SeqOf(std::initializer_list<T> items) {
    auto seq = MakeShared<Seq<T>>();
    for (const T& item : items) seq->Add(item);
    return seq;
}

Value ObjectOf(std::initializer_list<Value> keysAndValues) { return FlashCore::createObject(keysAndValues); }

TEST(TZQEncoder, EveryKindRoundTripsInItsWireFormat) {
    const Value undefined = Value::Undefined();
    // The expected result is separate because a kind may not survive: a 64-bit integer is written
    // as a double and returns as one.
    struct Case {
        Value value;
        const char* bytes;
        Value back;
    };
    const Case cases[] = {
        {nullptr, "08", nullptr},
        {true, "01-01", true},
        {1, "02-00-00-00-01", 1},
        {1u, "03-00-00-00-01", 1u},
        {1.0, "04-3F-F0-00-00-00-00-00-00", 1.0},
        {std::int64_t{1}, "04-3F-F0-00-00-00-00-00-00", 1.0},
        {1.0f, "65-3F-80-00-00", 1.0f},
        {"é", "05-00-02-C3-A9", "é"},
        {Convert<engine::Vector2>::Box({1, 2}), "CA-3F-80-00-00-40-00-00-00", Convert<engine::Vector2>::Box({1, 2})},
        {Convert<engine::Vector3>::Box({0, 1, 2}), "CB-00-00-00-00-3F-80-00-00-40-00-00-00",
         Convert<engine::Vector3>::Box({0, 1, 2})},
        {Convert<engine::Quaternion>::Box({1, 0, 0, 2}), "CC-3F-80-00-00-00-00-00-00-00-00-00-00-40-00-00-00",
         Convert<engine::Quaternion>::Box({1, 0, 0, 2})},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.bytes);
        const Shared<ByteArray> bytes = Encoded(c.value);
        EXPECT_EQ(bytes->ToText(), c.bytes);
        bytes->SetPosition(0);
        const Value back = tzq.decodeFromBa(*bytes);
        EXPECT_EQ(back.Kind(), c.back.Kind());
        EXPECT_EQ(back, c.back);
        EXPECT_EQ(bytes->getBytesAvailable(), 0u);
    }

    // Inside a container undefined is written as null, byte 08, although it is refused as a value
    // of its own.
    const auto holder = MakeShared<AS3DynamicObject>();
    holder->Add("a", undefined);
    struct Container {
        Value value;
        const char* bytes;
        const char* back;
    };
    // The length counts bytes, not elements: the array of 1 and undefined takes 5 + 1 = 6. A
    // Seq<Value> also stores its element count, so 1 and "a" take 4 + 5 + 4 = 13, or 0D. A Seq of
    // integers has no count; 8 bytes mean two numbers.
    const Container containers[] = {
        {AS3Array::Of({}), "06-00-00-00-00", ""},
        {AS3Array::Of({1, undefined}), "06-00-00-00-06-02-00-00-00-01-08", "1,"},
        {ObjectOf({"a", true}), "07-00-00-00-05-00-01-61-01-01", "(a, True)"},
        {holder, "07-00-00-00-04-00-01-61-08", "(a, null)"},
        {SeqOf<std::int32_t>({}), "0C-00-00-00-00", ""},
        {SeqOf<std::int32_t>({5, -1}), "0C-00-00-00-08-00-00-00-05-FF-FF-FF-FF", "5,-1"},
        {SeqOf<Value>({}), "0B-00-00-00-04-00-00-00-00", ""},
        {SeqOf<Value>({1, "a"}), "0B-00-00-00-0D-00-00-00-02-02-00-00-00-01-05-00-01-61", "1,a"},
        {MakeShared<ByteArray>("ab", Endian::littleEndian), "0A-00-00-00-02-61-62", "61-62"},
    };
    for (const Container& c : containers) {
        SCOPED_TRACE(c.bytes);
        const Shared<ByteArray> bytes = Encoded(c.value);
        EXPECT_EQ(bytes->ToText(), c.bytes);
        bytes->SetPosition(0);
        const Value back = tzq.decodeFromBa(*bytes);
        // The joined text alone wouldn't show that a list of numbers came back as a list of
        // values.
        EXPECT_EQ(&back.GetObject()->GetClass(), &c.value.GetObject()->GetClass());
        const auto* values = dynamic_cast<Seq<Value>*>(back.GetObject());
        const auto* numbers = dynamic_cast<Seq<std::int32_t>*>(back.GetObject());
        EXPECT_EQ(values ? values->join(",") : numbers ? numbers->join(",") : back.GetObject()->ToText(), c.back);
    }
}

TEST(TZQEncoder, UsesTheArraysByteOrderAndPosition) {
    ByteArray bytes(Endian::littleEndian);
    bytes.writeByte(9);
    // The object holds 2 + 3 bytes of key, a type byte, a 6-byte extended length and 70,000 of
    // text. That makes 70,012, or 7C-11-01-00 in little-endian order.
    tzq.encodeToBa(ObjectOf({"key", std::string(70'000, 'x')}), bytes);
    tzq.encodeToBa(7, bytes);
    EXPECT_EQ(bytes.Bytes().substr(0, 11), std::string_view("\x09\x07\x7C\x11\x01\0\x03\0key", 11));
    // Decoding starts at the cursor, behind the leading 9, and stops right behind the object, so
    // the 7 can follow.
    bytes.SetPosition(1);
    EXPECT_EQ(dynamic_cast<AS3DynamicObject*>(tzq.decodeFromBa(bytes).GetObject())->getString("key").Size(), 70'000u);
    EXPECT_EQ(tzq.decodeFromBa(bytes), Value(7));

    // Byte arrays decoded from a stream are positioned at their start and can't grow.
    const std::string_view content = bytes.Bytes().substr(1);
    ByteReader reader(std::as_bytes(std::span(content)));
    tzq.DecodeFromStream(reader);
    EXPECT_EQ(tzq.DecodeFromStream(reader), Value(7));
    EXPECT_EQ(reader.Left(), 0u);
    constexpr char array[] = {10, 1, 0, 0, 0, 'a'};
    ByteReader small(std::as_bytes(std::span(array)));
    const Value read = tzq.DecodeFromStream(small);
    EXPECT_EQ(dynamic_cast<ByteArray*>(read.GetObject())->readByte(), 'a');
    // From decodeFromBa the inner array comes with its cursor at the end, so the first read gives
    // -1.
    EXPECT_EQ(dynamic_cast<ByteArray*>(Decoded({10, 0, 0, 0, 1, 'a'}).GetObject())->readByte(), -1);
}

TEST(TZQEncoder, RejectsUnsupportedValues) {
    const Shared<AS3Array> knot = AS3Array::Of({1});
    // An array that contains itself has no bottom; the encoder must stop with an Error instead of
    // recursing on.
    knot->Add(knot);
    const std::pair<Value, const char*> cases[] = {
        {std::int16_t{1}, "TZQEncoder::不支持的类型System.Int16"},
        {Value::Undefined(), "TZQEncoder::不支持的类型as3R.Undefined"},
        {MakeShared<AS3Dictionary>(), "TZQEncoder::不支持的类型as3R.flash.utils.AS3Dictionary"},
        {AS3Array::Of({SeqOf<String>({"a"})}), "TZQEncoder::不支持的类型as3R.Seq<String>"},
        {knot, "TZQEncoder: the values are nested too deeply"},
    };
    for (const auto& [value, message] : cases) {
        SCOPED_TRACE(message);
        try {
            Encoded(value);
            ADD_FAILURE();
        } catch (const Error& error) {
            EXPECT_EQ(error.Message(), message);
        }
    }
    // Breaks the cycle, so that the array doesn't keep itself alive.
    knot->Clear();
}

TEST(TZQEncoder, RefusesDamagedData) {
    // The -1 is what readByte gives at the end of the data.
    EXPECT_EQ(FailureOf(""), "TZQEncoder::不支持的序列化类型：-1");
    EXPECT_EQ(FailureOf("\x09"), "TZQEncoder::不支持的序列化类型：9");
    // The bytes 7F-FF-FF-FF announce about two billion bytes or elements where a few follow, and
    // four times FF reads as -1. The message doesn't matter here, as long as it is an Error.
    const std::pair<const char*, std::string> cases[] = {
        {"a cut number", {2, 0, 0}},
        {"a text longer than the data", {5, 0, 9, 'a'}},
        {"an array longer than the data", {6, 0x7F, -1, -1, -1, 8}},
        {"an array of less than nothing", {6, -1, -1, -1, -1, 8}},
        {"an array that ends inside its element", {6, 0, 0, 0, 2, 2, 0, 0, 0, 1}},
        {"more elements than the data has", {11, 0, 0, 0, 0, 0x7F, -1, -1, -1, 8}},
        {"less elements than none", {11, 0, 0, 0, 0, -1, -1, -1, -1}},
        {"more numbers than the data has", {12, 0x7F, -1, -1, -1, 0, 0, 0, 1}},
        {"a key without a value", {7, 0, 0, 0, 3, 0, 1, 'a'}},
    };
    for (const auto& [name, bytes] : cases) {
        SCOPED_TRACE(name);
        EXPECT_NE(FailureOf(bytes), "none");
    }
    std::string nested;  // a million nested arrays
    // Each round opens a Seq<Value> that announces one element, which is the next round. The
    // decoder must give up with an Error before the call stack runs out.
    for (int i = 0; i < 1'000'000; ++i) nested += {11, 0, 0, 0, 0, 0, 0, 0, 1};
    EXPECT_NE(FailureOf(nested), "none");
}

TEST(TzqLimits, AMillionTinyObjectsAreRefused) {
    const auto list = MakeShared<AS3Array>();
    const Value empty = MakeShared<AS3DynamicObject>();
    // The list holds one object a million times, so it is cheap to build and takes 5 bytes per
    // element. Decoding is refused although the data is well formed, because so little input would
    // ask for so many objects.
    for (int i = 0; i < 1'000'000; ++i) list->Add(empty);
    const Shared<ByteArray> bytes = TZQEncoder::getInstance().encodeToBa(list);
    bytes->SetPosition(0);
    EXPECT_THROW(TZQEncoder::getInstance().decodeFromBa(*bytes), Error);
}

}  // namespace
}  // namespace rail::as3r
