// The gzip streams of ZipTool.

#include <zlib.h>

#include <array>

#include "base/error/exception.h"
#include "core/files/zip_tool.h"
#include "online/hotpatch/bdhu_manager.h"

namespace rail {

namespace {

constexpr int gzipWindow = 16 + MAX_WBITS;

// A patch may do the work instead; its result is then in `SaveRt`.
bool IsPatched(const char* point, std::string_view bytes) {
    return BDHUManager::HasBDID("GZip") && BDHUManager::Instance()->BDBreak("GZip", point, nullptr, Value(bytes));
}

template <class Step>
std::string Run(z_stream& stream, std::string_view bytes, const Step& step) {
    // The library doesn't write to its input.
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    std::string result;
    std::array<char, 1 << 14> part;  // NOLINT: filled before it is read
    int state = Z_OK;
    while (state == Z_OK) {
        stream.next_out = reinterpret_cast<Bytef*>(part.data());
        stream.avail_out = static_cast<uInt>(part.size());
        state = step(stream);
        result.append(part.data(), part.size() - stream.avail_out);
    }
    if (state != Z_STREAM_END) throw FormatException("no whole gzip stream, or a damaged one");
    return result;
}

struct EndPacking {
    void operator()(z_stream* stream) const { deflateEnd(stream); }
};
struct EndUnpacking {
    void operator()(z_stream* stream) const { inflateEnd(stream); }
};

}  // namespace

std::string ZipTool::Compress(std::string_view bytes) {
    if (IsPatched("beforeCompress", bytes)) return std::string(BDHUManager::SaveRt().TextView());
    z_stream stream{};
    deflateInit2(&stream, 6, Z_DEFLATED, gzipWindow, 8, Z_DEFAULT_STRATEGY);
    const std::unique_ptr<z_stream, EndPacking> end(&stream);
    return Run(stream, bytes, [](z_stream& packing) { return deflate(&packing, Z_FINISH); });
}

std::string ZipTool::Decompress(std::string_view bytes) {
    if (IsPatched("beforeDecompress", bytes)) return std::string(BDHUManager::SaveRt().TextView());
    z_stream stream{};
    inflateInit2(&stream, gzipWindow);
    const std::unique_ptr<z_stream, EndUnpacking> end(&stream);
    return Run(stream, bytes, [](z_stream& unpacking) { return inflate(&unpacking, Z_NO_FLUSH); });
}

}  // namespace rail
