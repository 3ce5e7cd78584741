/*
 * Compresses and decompresses whole byte strings with zlib. Deflate and Inflate set up a stream
 * for the chosen form and share Run, which pumps the input through in one go while the result
 * grows. The stream's memory is released when either function is left, also by an exception.
 */
#include "script/bytes/deflate.h"

#include <zlib.h>

#include <limits>

#include "base/error/exception.h"

namespace rail::as3r {

namespace {

// The least amount by which the result grows in a round.
constexpr std::size_t step = 1 << 16;

// In zlib, a negative window size selects raw data without head and checksum.
int WindowOf(DeflateForm form) { return form == DeflateForm::Raw ? -MAX_WBITS : MAX_WBITS; }

// Feeds all bytes through, and ends when the stream says that it is complete.
std::string Run(z_stream& stream, std::string_view bytes, int (*advance)(z_stream*, int)) {
    // zlib counts its input in a uInt, so a larger size would be cut off by the cast below.
    if (bytes.size() > std::numeric_limits<uInt>::max()) throw OverflowException("too many bytes to compress at once");
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    std::string result;
    int state = Z_OK;
    while (state == Z_OK) {
        const std::size_t size = result.size();
        // Grows by 65536 bytes until half the result is more: at 196608 bytes the next step is
        // 98304. Growing in proportion keeps the copying low for large results.
        result.resize(size + std::max(step, size / 2));
        stream.next_out = reinterpret_cast<Bytef*>(result.data() + size);
        stream.avail_out = static_cast<uInt>(result.size() - size);
        state = advance(&stream, Z_FINISH);
        // Drops the unused room, so the next round continues directly behind the written bytes. If
        // room is left but the stream isn't complete, the input ran out, and the loop ends with an
        // error.
        result.resize(result.size() - stream.avail_out);
        // It stops so whenever the room for the result is full.
        if (state == Z_BUF_ERROR && stream.avail_out == 0) state = Z_OK;
    }
    if (state == Z_STREAM_END) return result;
    throw FormatException(std::string("the compressed data is broken: ") +
                          (stream.msg == nullptr ? "it ends too early" : stream.msg));
}

}  // namespace

std::string Deflate(std::string_view bytes, DeflateForm form) {
    z_stream stream{};
    constexpr int usualMemory = 8;
    if (::deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, WindowOf(form), usualMemory, Z_DEFAULT_STRATEGY) !=
        Z_OK) {
        throw Exception("there is no memory to compress in");
    }
    // Created only after the setup has succeeded, so deflateEnd never sees a stream that wasn't
    // initialized.
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, &::deflateEnd);
    return Run(stream, bytes, &::deflate);
}

std::string Inflate(std::string_view bytes, DeflateForm form) {
    z_stream stream{};
    if (::inflateInit2(&stream, WindowOf(form)) != Z_OK) throw Exception("there is no memory to inflate in");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, &::inflateEnd);
    return Run(stream, bytes, &::inflate);
}

}  // namespace rail::as3r
