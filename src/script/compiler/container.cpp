#include "script/compiler/container.h"

#include <algorithm>

#include "base/bytes/byte_reader.h"
#include "base/bytes/deflate.h"
#include "base/error/exception.h"
#include "script/bytes/tzq_encoder.h"
#include "script/compiler/script_lists.h"

namespace rail::gs {

namespace {

constexpr std::uint8_t packedBodyFlags = ENCRYPT_OPTION_MASK_BA_XOR | ENCRYPT_OPTION_MASK_COMPRESS;

ByteReader ReaderOfBytes(std::string_view bytes) { return ByteReader(std::as_bytes(std::span(bytes))); }

// Its own inverse. Bytes after the last whole word stay as they are.
std::string ScrambleBody(std::string body, std::uint8_t flags, std::uint32_t seed) {
    const std::size_t words = body.size() / 4;
    const std::size_t scrambled = (flags & ENCRYPT_OPTION_MASK_BA_XOR) != 0 ? words : std::min<std::size_t>(words, 1);
    for (std::size_t i = 0; i < scrambled * 4; ++i) body[i] ^= static_cast<char>(seed >> (i % 4 * 8));
    return body;
}

Shared<Script> ReadBody(ByteReader& in, std::uint8_t flags, std::int32_t givenCommandSeed) {
    std::int32_t commandSeed = 0;
    if ((flags & ENCRYPT_OPTION_MASK_COMMAND_XOR) != 0) {
        const auto stored = in.Read<std::int32_t>();
        commandSeed = givenCommandSeed == -1 ? stored : givenCommandSeed;
    }
    if ((flags & ENCRYPT_OPTION_MASK_TZQ) == 0) throw Exception("未实现AMF3读取");
    as3r::ByteArray encoded(std::string(in.ReadText(in.Left())), as3r::Endian::littleEndian);
    const Value lists = as3r::TZQEncoder::getInstance().decodeFromBa(encoded);
    if (lists.IsNull()) return nullptr;
    Shared<Script> script = ScriptFromLists(lists, commandSeed);
    script->fromTZQ = true;
    return script;
}

}  // namespace

Shared<Script> ReadContainer(std::string_view bytes, const ContainerSeeds& seeds) {
    ByteReader in = ReaderOfBytes(bytes);
    const auto flags = in.Read<std::uint8_t>();
    if ((flags & packedBodyFlags) == 0) return ReadBody(in, flags, seeds.commandSeed);

    const auto stored = in.Read<std::uint32_t>();
    const std::uint32_t seed = seeds.zipSeed != 0 ? seeds.zipSeed : stored != 0 ? stored : seeds.defaultZipSeed;
    const std::string body = Inflate(ScrambleBody(std::string(in.ReadText(in.Left())), flags, seed), DeflateForm::Zlib);
    ByteReader unpacked = ReaderOfBytes(body);
    const auto innerFlags = unpacked.Read<std::uint8_t>();
    return ReadBody(unpacked, innerFlags, seeds.commandSeed);
}

std::string WriteContainer(const Script& script, const ContainerFormat& format) {
    const bool scramblesCommands = (format.flags & ENCRYPT_OPTION_MASK_COMMAND_XOR) != 0;
    as3r::ByteArray plain(as3r::Endian::littleEndian);
    plain.writeByte(format.flags);
    if (scramblesCommands) plain.writeInt(format.storesSeeds ? format.commandSeed : 0);
    as3r::TZQEncoder::getInstance().encodeToBa(ScriptToLists(script, scramblesCommands ? format.commandSeed : 0),
                                               plain);
    if ((format.flags & packedBodyFlags) == 0) return std::string(plain.Bytes());

    as3r::ByteArray packed(as3r::Endian::littleEndian);
    packed.writeByte(format.flags);
    packed.writeUnsignedInt(format.storesSeeds ? format.zipSeed : 0);
    packed.Put(ScrambleBody(Deflate(plain.Bytes(), DeflateForm::Zlib), format.flags, format.zipSeed));
    return std::string(packed.Bytes());
}

}  // namespace rail::gs
