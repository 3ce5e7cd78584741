#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/bytes/byte_reader.h"
#include "resources/archives/jab_records.h"

namespace rail {

// Reads the tables of archives, one after the other, from wherever they were copied to: a header, then as many
// files as it says.
class JABProcessor {
public:
    using VO_JABFileItemInfo = JabChildFile;
    using OnError = std::function<void(const std::string& error)>;
    static constexpr std::uint8_t MIN_VERSION = 1, MAX_VERSION = 4;
    static inline bool echoOn = false;  // says what it unpacks

    explicit JABProcessor(OnError onError = {});  // else errors go to the log

    void LoadHeader(ByteReader& reader, const String& name);
    // A path whose ending isn't known has none, and is an error by itself. Throws for a table that is cut off.
    VO_JABFileItemInfo ReadSingleFileItemInfo(ByteReader& reader);
    const JabHeader& Header() const { return _header; }

    // Into a folder, as `UtilsJab` does. Each failure is one error.
    void ExpendBytes(std::string_view bytes, const String& name, const std::string& targetFolderPath);
    void ExpendFile(const std::string& fromFileAddress, const std::string& targetFolderPath);

private:
    OnError _onError;
    String _jabName = "default";
    String _lastPath = "";  // of the file read last, without the prefix
    JabHeader _header;
};

}  // namespace rail
