// ZipTool's gzip streams.

#include "base/bytes/deflate.h"
#include "core/files/zip_tool.h"
#include "core/hotpatch/bdhu_manager.h"

namespace rail {

namespace {

// A small response could otherwise fill the memory. Replies are unpacked on the main thread.
constexpr std::size_t largestText = 16 << 20;

// Returns true if a patch did the work instead. Its result is in `SaveRt`.
bool IsPatched(const char* point, std::string_view bytes) {
    return BDHUManager::HasBDID("GZip") && BDHUManager::Instance()->BDBreak("GZip", point, nullptr, Value(bytes));
}

}  // namespace

std::string ZipTool::Compress(std::string_view bytes) {
    if (IsPatched("beforeCompress", bytes)) return std::string(BDHUManager::SaveRt().TextView());
    return Deflate(bytes, DeflateForm::Gzip);
}

std::string ZipTool::Decompress(std::string_view bytes) {
    if (IsPatched("beforeDecompress", bytes)) return std::string(BDHUManager::SaveRt().TextView());
    return Inflate(bytes, DeflateForm::Gzip, largestText);
}

}  // namespace rail
