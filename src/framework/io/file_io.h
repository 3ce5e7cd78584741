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

// A record, and the file that it goes to or comes from. What goes wrong is an error line with the path and the reason,
// and an answer of false; the record and the old file stay as they were.
class FileIO {
public:
    using TaskCompleted = UtilsTask::TaskCompleted;

    // The record must outlive this object. Encrypted forms and tokens without a key text take that of the settings.
    // The encoding is that of what is encrypted or signed, or of the texts in a binary record; JSON itself is UTF-8.
    FileIO(FileForm iForm, JsonData& iData, std::string iPath, std::string_view iSecretKey = {}, bool iAsync = false,
           TextEncoding iEncoding = {});

    // Reads the file into `Read()`; a file that isn't there gives none, and true. Waits for it in any case. The
    // callback comes before this returns, on the main thread if that is the caller's.
    bool Import(const TaskCompleted& iOnCompleted = {});
    // Writes the record as it is now. The path holds the old file or the whole new one, whatever happens.
    Task<bool> Export(TaskCompleted iOnCompleted = {});
    bool Delete() const;      // whether there is no file any more
    bool Clear(bool iForce);  // the record, by force the file too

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
