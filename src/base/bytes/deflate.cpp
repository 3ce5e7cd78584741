/*
 * Compresses and inflates whole byte strings with zlib. Both directions initialise a stream for
 * the wanted form, attach a guard that frees it, and let Run move the data through in steps of up
 * to 16 KB of output. Run reports corrupt input and oversized results as exceptions, and the guard
 * releases the stream in that case too.
 */
#include "base/bytes/deflate.h"

#include <zlib.h>

#include <array>
#include <limits>
#include <memory>

#include "base/error/exception.h"

namespace rail {

namespace {

constexpr std::size_t maxSize = std::numeric_limits<std::int32_t>::max();  // the maximum input size

// zlib takes the form from the window size: a negative one means no header or checksum, and 16
// added means gzip.
int WindowOf(DeflateForm form) {
    switch (form) {
        case DeflateForm::Raw: return -MAX_WBITS;
        case DeflateForm::Zlib: return MAX_WBITS;
        case DeflateForm::Gzip: return MAX_WBITS + 16;
    }
    return 0;
}

// Feeds all bytes through zlib until the stream ends.
std::string Run(z_stream& stream, std::string_view bytes, int (*advance)(z_stream*, int), int flush,
                std::size_t maxBytes) {
    if (bytes.size() > maxSize) throw OverflowException("too many bytes to compress or inflate at once");
    // zlib doesn't modify its input.
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    std::string result;
    std::array<char, 1 << 14> part;  // NOLINT: filled before it is read
    int state = Z_OK;
    // Z_OK means that zlib made progress but isn't done, for instance because `part` is full.
    // Input that stops midway ends the loop with Z_BUF_ERROR instead.
    while (state == Z_OK) {
        stream.next_out = reinterpret_cast<Bytef*>(part.data());
        stream.avail_out = static_cast<uInt>(part.size());
        state = advance(&stream, flush);
        result.append(part.data(), part.size() - stream.avail_out);
        // Checked after each step, so the result exceeds the limit by at most 16384 bytes before
        // this throws.
        if (result.size() > maxBytes) throw OverflowException("the compressed data holds too many bytes");
    }
    if (state == Z_STREAM_END) return result;
    throw FormatException(std::string("the compressed data is corrupt: ") +
                          (stream.msg == nullptr ? "it ends too early" : stream.msg));
}

}  // namespace

std::string Deflate(std::string_view bytes, DeflateForm form) {
    z_stream stream{};
    constexpr int usualMemory = 8;
    if (::deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, WindowOf(form), usualMemory, Z_DEFAULT_STRATEGY) !=
        Z_OK) {
        throw Exception("out of memory while compressing");
    }
    // Created after the init has succeeded, so deflateEnd gets an initialised stream.
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, &::deflateEnd);
    return Run(stream, bytes, &::deflate, Z_FINISH, maxSize);
}

std::string Inflate(std::string_view bytes, DeflateForm form, std::size_t maxBytes) {
    z_stream stream{};
    if (::inflateInit2(&stream, WindowOf(form)) != Z_OK) throw Exception("out of memory while inflating");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, &::inflateEnd);
    std::string result = Run(stream, bytes, &::inflate, Z_NO_FLUSH, maxBytes);
    // A gzip file may be several members in a row. Other trailing bytes, such as padding, are ignored.
    while (form == DeflateForm::Gzip) {
        // avail_in counts what the finished member left unread, so this drops exactly the bytes
        // consumed so far.
        bytes.remove_prefix(bytes.size() - stream.avail_in);
        if (!bytes.starts_with("\x1f\x8b")) break;
        ::inflateReset(&stream);
        // The members share one limit: with maxBytes at 100 and 60 bytes so far, the next may add
        // 40. Run has kept the result within the limit, so the subtraction can't wrap.
        result += Run(stream, bytes, &::inflate, Z_NO_FLUSH, maxBytes - result.size());
    }
    return result;
}

}  // namespace rail
