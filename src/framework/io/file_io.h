#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "framework/data/json_data.h"
#include "framework/io/text_encoding.h"
#include "framework/threading/utils_task.h"

namespace rail {

enum class FileForm : std::uint8_t { Json, JsonAes, JsonDes, TokenHs256, TokenHs384, TokenHs512, Binary };

struct DataFile {
    FileForm form;
    std::string path;
    String secretKey;
    TextEncoding encoding;
};

// Reads and writes one record in one file. On failure it logs the path and reason, returns false, and leaves the record
// and the file unchanged.
class FileIO {
public:
    using TaskCompleted = UtilsTask::TaskCompleted;

    // The record must outlive this object. An empty key means the one from the settings. The encoding applies to
    // encrypted or signed content and to strings in binary records; plain JSON is always UTF-8.
    FileIO(FileForm iForm, JsonData& iData, std::string iPath, std::string_view iSecretKey = {}, bool iAsync = false,
           TextEncoding iEncoding = {});

    // Reads the file into `Read()`. A missing file leaves that null and returns true. Always blocks; the callback runs
    // before it returns, on the main thread if called from there.
    bool Import(const TaskCompleted& iOnCompleted = {});
    // Writes a snapshot of the record, replacing the file atomically.
    Task<bool> Export(TaskCompleted iOnCompleted = {});
    bool Delete() const;      // true if the file no longer exists
    bool Clear(bool iForce);  // clears the record; `iForce` also deletes the file

    const JsonData* Read() const { return _read.get(); }
    const std::string& Path() const { return _file.path; }

private:
    std::string Tag(std::string_view operation) const;

    JsonData& _data;
    DataFile _file;
    bool _isAsync;
    std::shared_ptr<JsonData> _read;
};

}  // namespace rail
