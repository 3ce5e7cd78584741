#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/bytes/byte_reader.h"
#include "resources/archives/jab_records.h"

namespace rail {

// Reads archive tables sequentially from any buffer: a header, then the file entries it announces.
class JABProcessor {
public:
    using VO_JABFileItemInfo = JabChildFile;
    using OnError = std::function<void(const std::string& error)>;
    static constexpr std::uint8_t MIN_VERSION = 1, MAX_VERSION = 4;
    static inline bool echoOn = false;  // logs what it extracts

    explicit JABProcessor(OnError onError = {});  // without a callback, errors are logged

    void LoadHeader(ByteReader& reader, const String& name);
    // An unknown suffix code is reported as an error and leaves the path without a suffix. Throws if the table is
    // truncated.
    VO_JABFileItemInfo ReadSingleFileItemInfo(ByteReader& reader);
    const JabHeader& Header() const { return _header; }

    // Extract into a folder, like `UtilsJab`. Each failure is reported as one error.
    void ExpendBytes(std::string_view bytes, const String& name, const std::string& targetFolderPath);
    void ExpendFile(const std::string& fromFileAddress, const std::string& targetFolderPath);

private:
    OnError _onError;
    String _jabName = "default";
    String _lastPath = "";  // the previous entry's path, without the prefix
    JabHeader _header;
};

}  // namespace rail
