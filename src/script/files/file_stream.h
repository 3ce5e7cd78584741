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
    static constexpr std::string_view WRITE = "write";    // a new file, whatever was there
    static constexpr std::string_view APPEND = "append";  // behind what is there
    static constexpr std::string_view UPDATE = "update";  // a new file too, which can be read as well
};

// Reads and writes an open file in the machine's own byte order. What is written goes behind what was
// written before; `position` is only the place of the next read.
class FileStream : public EventDispatcher, public IDataInput, public IDataOutput {
public:
    // Makes missing folders, but for reading. Throws `Error` with the machine's reason; a mode that isn't
    // named above opens a file that is there for reading and writing.
    void open(const FileReference& file, std::string_view fileMode);
    void openAsync(const FileReference& file, std::string_view fileMode) { open(file, fileMode); }
    void close();
    static std::int32_t A2CFileMode(std::string_view mode);  // the platform's own number for it

    std::uint32_t getBytesAvailable() const override;
    String readUTF() override { return IDataInput::readUTF(); }

    // Without a size before it.
    void writeUTF(const String& value) override { Put(value); }
    void writeMemoryStream(ByteArray& stream, std::uint32_t offset = 0, std::uint32_t length = 0) {
        writeBytes(stream, offset, length);
    }
    void writeMultiByte(const String& value, const String& charSet) override;  // throws: not provided
    void writeObject(const Value& obj) override;                               // these two only say so in the log
    void truncate();
    void Put(std::string_view bytes) override;

    // Always throw NotImplemented.
    String getEndian() const override;
    void setEndian(const String& name) override;

    std::uint32_t Length = 0;  // when the file was opened
    double position = 0;
    double readAhead = 0;  // only kept

protected:
    std::string_view Take(std::size_t count) override;
    bool IsBigEndian() const override { return false; }

private:
    engine::OpenFile& Stream() const;

    std::unique_ptr<engine::OpenFile> _stream;
    std::string _taken;
};

}  // namespace rail::as3r
