/*
 * Converts script values to and from a compact tagged byte format. Writing walks a value
 * recursively and collects the bytes in its own buffer; Reading does the reverse. A value is one
 * tag byte followed by its number, its text or, for containers, a byte size and the content. Both
 * count their nesting with Depth. The TZQEncoder methods create a fresh Writing or Reading per
 * call, so the shared instance carries nothing from one call to the next. Arrays use their own
 * byte order, while streams are read as little-endian.
 */
#include "script/bytes/tzq_encoder.h"

#include <array>

#include "base/bytes/byte_reader.h"
#include "base/bytes/byte_writer.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "engine/math/quaternion.h"
#include "script/containers/seq.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {

namespace {

using engine::Quaternion;
using engine::Vector2;
using engine::Vector3;

constexpr std::uint16_t longStringMarker = 0xFFFF;  // escape value: a 32-bit length follows

// Limits nesting to far more than real data needs, but well short of a stack overflow.
class Depth {
public:
    // Throws before it counts, because the destructor doesn't run for a failed constructor and the
    // count would stay too high. A thousand nested levels pass and the next one throws, which also
    // stops an object that contains itself.
    explicit Depth(int& levels) : _levels(levels) {
        if (_levels == 1000) throw Error("TZQEncoder: the values are nested too deeply");
        ++_levels;
    }
    Depth(const Depth&) = delete;
    Depth& operator=(const Depth&) = delete;
    ~Depth() { --_levels; }

private:
    int& _levels;
};

class Writing {
public:
    explicit Writing(bool isBigEndian) : _isBigEndian(isBigEndian) {}

    void Write(const Value& value) {
        switch (value.Kind()) {
            case ValueKind::Null: return Put(TZQEncoder::TYPE_NULL);
            // The explicit type makes this one byte.
            case ValueKind::Bool: return Put<std::uint8_t>(TZQEncoder::TYPE_BOOLEAN, value.Bool());
            // The casts fix T and so the number of bytes written, here 4.
            case ValueKind::Int32: return Put(TZQEncoder::TYPE_INT, static_cast<std::int32_t>(value.Integer()));
            case ValueKind::UInt32: return Put(TZQEncoder::TYPE_UINT, static_cast<std::uint32_t>(value.Integer()));
            case ValueKind::Double: return Put(TZQEncoder::TYPE_DOUBLE, value.Real());
            // There is no tag for 64-bit integers, so they become doubles, which are exact for
            // whole numbers up to 2^53.
            case ValueKind::Int64: return Put(TZQEncoder::TYPE_DOUBLE, static_cast<double>(value.Integer()));
            case ValueKind::Float: return Put(TZQEncoder::TYPE_FLOAT, static_cast<float>(value.Real()));
            case ValueKind::Text: Put(TZQEncoder::TYPE_STRING); return PutText(value.TextView());
            case ValueKind::Struct: return WriteStruct(value);
            case ValueKind::Object: return WriteObject(value);
            default: Refuse(value);
        }
    }

    // Points into the buffer, so it must be used while this object lives and before more is
    // written.
    std::string_view Bytes() const { return {reinterpret_cast<const char*>(_out.Bytes().data()), _out.Size()}; }

private:
    template <class T>
    void Put(T number) {
        _out.Write(endian::InOrder(number, _isBigEndian));
    }
    template <class T>
    void Put(std::uint8_t tag, T number) {
        // Makes room for the tag and the number at once. The number starts one byte in and so may
        // be unaligned, which Store can handle.
        std::byte* place = _out.Extend(sizeof tag + sizeof number);
        *place = std::byte{tag};
        endian::Store(reinterpret_cast<char*>(place + 1), number, _isBigEndian);
    }
    void PutText(std::string_view text) {
        // A text of exactly 65535 bytes must also take the long form, or its length would look
        // like the marker. So 65534 bytes get a 2-byte prefix, and 65535 bytes get the marker and
        // a 4-byte length, 6 bytes in all.
        const bool isLong = text.size() >= longStringMarker;
        Put(isLong ? longStringMarker : static_cast<std::uint16_t>(text.size()));
        if (isLong) Put(static_cast<std::uint32_t>(text.size()));
        _out.WriteText(text);
    }

    void WriteStruct(const Value& value) {
        // Stops at the first type that fits, so one tag at most is written.
        const bool isWritten = TryFloats<Vector2>(value, TZQEncoder::TYPE_VECOTR2) ||
                               TryFloats<Vector3>(value, TZQEncoder::TYPE_VECOTR3) ||
                               TryFloats<Quaternion>(value, TZQEncoder::TYPE_QUATERNION);
        if (!isWritten) Refuse(value);
    }

    template <class T>
    bool TryFloats(const Value& value, std::uint8_t tag) {
        // Merely convertible values don't count, since they would come back as another type.
        if (Convert<T>::Matches(value) != Fit::Exact) return false;
        Put(tag);
        // Treats the struct as a plain row of floats, so a type of 12 bytes is written as 3 of
        // them. This needs a type that consists of floats only; ReadFrom's side puts them back in
        // the same order.
        const auto parts = std::bit_cast<std::array<float, sizeof(T) / sizeof(float)>>(Convert<T>::Unbox(value));
        for (const float part : parts) Put(part);
        return true;
    }

    void WriteObject(const Value& value) {
        const Depth depth(_levels);
        // Null for an object that is no collection. The casts to array and Seq then give null too,
        // and the value reaches the ByteArray test at the end.
        const Collection* collection = value.GetCollection();
        if (collection != nullptr && collection->IsMap()) {
            const auto* members = dynamic_cast<const AS3DynamicObject*>(collection);
            // Other kinds of map are refused, because reading would turn them into an
            // AS3DynamicObject.
            if (members == nullptr) Refuse(value);
            return WriteSized(TZQEncoder::TYPE_OBJECT, [&] {
                for (const auto& [key, member] : members->All()) {
                    PutText(key);
                    WriteMember(member);
                }
            });
        }
        if (const auto* array = dynamic_cast<const AS3Array*>(collection)) {
            array->CheckHoles();
            return WriteSized(TZQEncoder::TYPE_ARRAY, [&] {
                for (std::int32_t i = 0; i < array->Length(); ++i) WriteMember((*array)[i]);
            });
        }
        if (const auto* numbers = dynamic_cast<const Seq<std::int32_t>*>(collection)) {
            return WriteSized(TZQEncoder::TYPE_VECTOR_INT, [&] {
                // Reserves the whole block in one step. The pointer stays valid because nothing
                // else is added to _out during the loop.
                std::byte* place = _out.Extend(sizeof(std::int32_t) * numbers->Count());
                for (const std::int32_t number : *numbers) {
                    endian::Store(reinterpret_cast<char*>(place), number, _isBigEndian);
                    place += sizeof number;
                }
            });
        }
        if (const auto* values = dynamic_cast<const Seq<Value>*>(collection)) {
            return WriteSized(TZQEncoder::TYPE_VECTOR_OBJECT, [&] {
                // The count is part of the sized content: two nulls give a size of 4 + 2 = 6, then
                // the count 2, then two tags.
                Put(values->length());
                for (const Value& item : *values) Write(item);
            });
        }
        auto* bytes = dynamic_cast<ByteArray*>(value.GetObject());
        if (bytes == nullptr) Refuse(value);
        Put(TZQEncoder::TYPE_BYTE_ARRAY, bytes->Length());
        _out.WriteText(bytes->Bytes());
        bytes->SetPosition(0);
    }

    // The format has no undefined, so write null.
    void WriteMember(const Value& member) {
        if (member.IsUndefined()) return Put(TZQEncoder::TYPE_NULL);
        Write(member);
    }

    // Writes a size placeholder, then patches it after the content.
    template <class Content>
    void WriteSized(std::uint8_t tag, const Content& write) {
        Put(tag, std::int32_t{0});
        // An offset is kept rather than a pointer, since the content may make the buffer move. An
        // object with the key "a" and the value null has 2 + 1 + 1 content bytes, so 4 is patched
        // into the place just before start.
        const std::size_t start = _out.Size();
        write();
        const auto size = static_cast<std::int32_t>(_out.Size() - start);
        _out.WriteAt(start - sizeof size, endian::InOrder(size, _isBigEndian));
    }

    [[noreturn]] static void Refuse(const Value& value) {
        throw Error(Format("TZQEncoder::不支持的类型{0}", FlashCore::getQualifiedClassName(value)));
    }

    ByteWriter _out;
    const bool _isBigEndian;
    int _levels = 0;
};

// Never allocates based on a declared size, only for data that is really there.
class Reading {
public:
    // Decides two details. Keys from an array may use the long text form, while keys from a stream
    // always have a 16-bit length. Byte arrays from a stream that aren't empty are made
    // big-endian.
    enum class Source : std::uint8_t { Array, Stream };

    Reading(Source source, bool isBigEndian) : _source(source), _isBigEndian(isBigEndian) {}

    Value Read(ByteReader& in) {
        // No tag can be -1, so the message tells missing data from an unknown tag.
        if (in.Left() == 0) Refuse(-1);
        const auto tag = in.Read<std::uint8_t>();
        Count(tag);
        switch (tag) {
            case TZQEncoder::TYPE_BOOLEAN: return in.Read<std::uint8_t>() != 0;
            case TZQEncoder::TYPE_INT: return Number<std::int32_t>(in);
            case TZQEncoder::TYPE_UINT: return Number<std::uint32_t>(in);
            case TZQEncoder::TYPE_DOUBLE: return Number<double>(in);
            case TZQEncoder::TYPE_STRING: return ReadText(in);
            case TZQEncoder::TYPE_ARRAY: return ReadArray(in);
            case TZQEncoder::TYPE_OBJECT: return ReadObject(in);
            case TZQEncoder::TYPE_NULL: return {};
            case TZQEncoder::TYPE_BYTE_ARRAY: return ReadBytes(in);
            case TZQEncoder::TYPE_VECTOR_OBJECT: return ReadValues(in);
            case TZQEncoder::TYPE_VECTOR_INT: return ReadNumbers(in);
            case TZQEncoder::TYPE_FLOAT: return Number<float>(in);
            case TZQEncoder::TYPE_VECOTR2: return Floats<Vector2>(in);
            case TZQEncoder::TYPE_VECOTR3: return Floats<Vector3>(in);
            case TZQEncoder::TYPE_QUATERNION: return Floats<Quaternion>(in);
            default: Refuse(tag);
        }
    }

private:
    // A five-byte object takes 200 bytes in memory, so the input's size alone is no useful limit.
    void Count(std::uint8_t tag) {
        // The counts run over the whole top-level value, as nested reads use the same Reading. The
        // numbers in a TYPE_VECTOR_INT aren't counted one by one; the bytes present already bound
        // them.
        constexpr std::size_t mostValues = 4'000'000, mostContainers = 400'000;
        const bool isContainer = tag == TZQEncoder::TYPE_ARRAY || tag == TZQEncoder::TYPE_OBJECT ||
                                 tag == TZQEncoder::TYPE_BYTE_ARRAY || tag == TZQEncoder::TYPE_VECTOR_OBJECT ||
                                 tag == TZQEncoder::TYPE_VECTOR_INT;
        // The second count advances only for containers, because && skips it otherwise.
        if (++_valueCount > mostValues || (isContainer && ++_containerCount > mostContainers)) {
            throw Error(Format("TZQEncoder: more than {0} values or {1} containers", mostValues, mostContainers));
        }
    }

    template <class T>
    T Number(ByteReader& in) const {
        return endian::InOrder(in.Read<T>(), _isBigEndian);
    }

    std::size_t Size(ByteReader& in) const {
        const auto size = Number<std::int32_t>(in);
        // Checked before the cast, which would turn -1 into an enormous size.
        if (size < 0) throw Error(Format("TZQEncoder: a value of {0} bytes", size));
        return static_cast<std::size_t>(size);
    }

    template <class T>
    Value Floats(ByteReader& in) const {
        std::array<float, sizeof(T) / sizeof(float)> parts;
        for (float& part : parts) part = Number<float>(in);
        return Convert<T>::Box(std::bit_cast<T>(parts));
    }

    std::string_view ReadText(ByteReader& in) const {
        const auto size = Number<std::uint16_t>(in);
        // The 32-bit length is read only after the marker.
        return in.ReadText(size == longStringMarker ? Number<std::uint32_t>(in) : size);
    }
    // Interns keys, since the objects of a list usually share them.
    const Value& ReadKey(ByteReader& in) {
        const std::string_view key = _source == Source::Array ? ReadText(in) : in.ReadText(Number<std::uint16_t>(in));
        // The hash picks one of 64 slots. Keys that share a slot merely replace each other, so the
        // table never grows, and a collision costs only a new text.
        Value& known = _keys[std::hash<std::string_view>()(key) % _keys.size()];
        if (known.IsNull() || known.TextView() != key) known = key;
        return known;
    }

    Value ReadArray(ByteReader& in) {
        const Depth depth(_levels);
        // The children read from their own part, so they can't run past the end of this container.
        // The loop ends when the part is used up, as no count is stored.
        ByteReader content = in.TakePart(Size(in));
        const auto array = MakeShared<AS3Array>();
        while (content.Left() > 0) array->Add(Read(content));
        return array;
    }

    Value ReadObject(ByteReader& in) {
        const Depth depth(_levels);
        ByteReader content = in.TakePart(Size(in));
        const auto object = MakeShared<AS3DynamicObject>();
        while (content.Left() > 0) {
            // Copied, because reading the member may reach nested objects whose keys replace the
            // slot behind the returned reference.
            const Value key = ReadKey(content);
            object->Add(key, Read(content));
        }
        return object;
    }

    Value ReadBytes(ByteReader& in) const {
        const std::string_view bytes = in.ReadText(Size(in));
        if (_source == Source::Stream && !bytes.empty()) {
            return MakeShared<ByteArray>(std::string(bytes), Endian::bigEndian);
        }
        const auto array = MakeShared<ByteArray>();
        array->writeBytes(bytes);
        return array;
    }

    Value ReadValues(ByteReader& in) {
        const Depth depth(_levels);
        // Must be read even though it is unused, to reach the count behind it.
        Number<std::int32_t>(in);  // the size, only needed for skipping
        const auto values = MakeShared<Seq<Value>>();
        // A large count reserves nothing. Each item needs at least its tag byte, so a count of a
        // million with 5 bytes left fails at the sixth item at the latest.
        for (std::size_t left = Size(in); left > 0; --left) values->Add(Read(in));
        return values;
    }

    Value ReadNumbers(ByteReader& in) const {
        // The number of elements follows from the byte size: 12 bytes give 3 numbers.
        ByteReader content = in.TakePart(Size(in));
        const auto numbers = MakeShared<Seq<std::int32_t>>();
        while (content.Left() >= sizeof(std::int32_t)) numbers->Add(Number<std::int32_t>(content));
        return numbers;
    }

    [[noreturn]] static void Refuse(int tag) { throw Error(Format("TZQEncoder::不支持的序列化类型：{0}", tag)); }

    const Source _source;
    const bool _isBigEndian;
    int _levels = 0;
    std::size_t _valueCount = 0, _containerCount = 0;
    // Lives as long as one top-level read, so keys are shared within that value only.
    std::array<Value, 64> _keys;
};

// Gives callers one kind of error for data that stops early. Errors thrown by Reading itself pass
// through unchanged.
Value ReadFrom(ByteReader& in, Reading reading) {
    try {
        return reading.Read(in);
    } catch (const EndOfDataException& error) {
        throw Error(Format("TZQEncoder: the data ends inside a value: {0}", error.Message()));
    }
}

}  // namespace

TZQEncoder& TZQEncoder::getInstance() {
    // Created on the first call; C++ guarantees that this happens once, even with several threads.
    static TZQEncoder instance;
    return instance;
}

void TZQEncoder::encodeToBa(const Value& root, ByteArray& ba) const {
    Writing writing(ba.getEndian() == Endian::bigEndian);
    // The value is encoded completely before anything is put into the array. If a part of it is
    // refused, the array's bytes stay as they were.
    writing.Write(root);
    ba.Put(writing.Bytes());
}

Shared<ByteArray> TZQEncoder::encodeToBa(const Value& root) const {
    auto ba = MakeShared<ByteArray>();
    encodeToBa(root, *ba);
    return ba;
}

Value TZQEncoder::decodeFromBa(ByteArray& ba) const {
    // Limits the start to the length, since substr throws beyond it. A position at or past the end
    // thus gives empty input, which Read refuses.
    const std::string_view rest = ba.Bytes().substr(std::min(ba.Length(), ba.Position()));
    ByteReader reader(std::as_bytes(std::span(rest)));
    const bool isBigEndian = ba.getEndian() == Endian::bigEndian;
    Value value = ReadFrom(reader, {Reading::Source::Array, isBigEndian});
    // The reader counts from the old position, so the two are added: an integer value of 5 bytes
    // at position 10 leaves 15. If decoding throws, this line isn't reached and the position
    // stays.
    ba.SetPosition(ba.Position() + static_cast<std::int32_t>(reader.Position()));
    return value;
}

// The caller's reader is used directly and ends up behind the value, so several values can be read
// in a row.
Value TZQEncoder::DecodeFromStream(ByteReader& reader) const {
    return ReadFrom(reader, {Reading::Source::Stream, false});
}

}  // namespace rail::as3r
