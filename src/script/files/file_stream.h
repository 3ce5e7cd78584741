#pragma once

#include <memory>
#include <string>

#include "engine/platform/open_file.h"
#include "script/bytes/data_input.h"
#include "script/bytes/data_output.h"
#include "script/files/file_reference.h"

namespace rail::as3r {

struct FileMode {
    static constexpr std::string_view READ = "read";
    static constexpr std::string_view WRITE = "write";  // truncates
    static constexpr std::string_view APPEND = "append";
    static constexpr std::string_view UPDATE = "update";  // truncates, and also allows reading
};

// A file stream in native byte order. Writes are sequential; `position` affects only reads.
class FileStream : public EventDispatcher, public IDataInput, public IDataOutput {
public:
    // Creates missing folders unless reading. Throws `Error` with the OS message. An unknown mode opens an existing
    // file for reading and writing.
    void open(const FileReference& file, std::string_view fileMode);
    void openAsync(const FileReference& file, std::string_view fileMode) { open(file, fileMode); }
    void close();
    static std::int32_t A2CFileMode(std::string_view mode);  // the mode's numeric code

    std::uint32_t getBytesAvailable() const override;
    String readUTF() override { return IDataInput::readUTF(); }

    // No length prefix.
    void writeUTF(const String& value) override { Put(value); }
    void writeMemoryStream(ByteArray& stream, std::uint32_t offset = 0, std::uint32_t length = 0) {
        writeBytes(stream, offset, length);
    }
    void writeMultiByte(const String& value, const String& charSet) override;  // unsupported; throws
    void writeObject(const Value& obj) override;                               // these two are unsupported and only log
    void truncate();
    void Put(std::string_view bytes) override;

    // These always throw NotImplementedException.
    String getEndian() const override;
    void setEndian(const String& name) override;

    std::uint32_t Length = 0;  // the size when opened
    double position = 0;
    double readAhead = 0;  // stored but unused

protected:
    std::string_view Take(std::size_t count) override;
    bool IsBigEndian() const override { return false; }

private:
    engine::OpenFile& Stream() const;

    std::unique_ptr<engine::OpenFile> _stream;
    std::string _taken;
};

}  // namespace rail::as3r
