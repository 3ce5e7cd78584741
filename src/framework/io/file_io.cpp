#include "framework/io/file_io.h"

#include <filesystem>
#include <optional>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "framework/encryption/utils_encrypts.h"
#include "framework/encryption/utils_token.h"
#include "framework/io/utils_binary_file.h"
#include "framework/io/utils_json.h"

namespace rail {

using engine::Log;

namespace {

// Describes a file format: a binary record, a token, or optionally encrypted JSON.
struct FormRow {
    std::string_view name;
    std::string_view writer = "";  // its name in messages
    EncryptType cipher = EncryptType::None;
    std::optional<TokenAlgorithms> token = {};
    bool isBinary = false;
};
constexpr FormRow forms[] = {
    {.name = "JsonFileIO:Json"},
    {.name = "JsonAesFileIO:Json", .writer = "UtilsEncrypts.Encode() ", .cipher = EncryptType::Aes},
    {.name = "JsonDesFileIO:Json", .writer = "UtilsEncrypts.Encode() ", .cipher = EncryptType::Des},
    {.name = "TokenFileIO:Json", .writer = "UtilsIo.WriteTxtFile() ", .token = TokenAlgorithms::Hs256},
    {.name = "TokenFileIO:Json", .writer = "UtilsIo.WriteTxtFile() ", .token = TokenAlgorithms::Hs384},
    {.name = "TokenFileIO:Json", .writer = "UtilsIo.WriteTxtFile() ", .token = TokenAlgorithms::Hs512},
    {.name = "BinaryFileIO:Binary", .writer = "UtilsBinaryFile.WriteToFile() ", .isBinary = true},
};

const FormRow& RowOf(const DataFile& file) { return forms[static_cast<std::size_t>(file.form)]; }

// Returns null for an invalid record.
String ContentOf(const DataFile& file, const JsonData& record) {
    const FormRow& form = RowOf(file);
    if (form.isBinary) return record.Valid() ? UtilsBinaryFile::ToBytes(record, file.encoding) : String();
    if (form.token) return UtilsToken::Encode(record, file.secretKey, *form.token, file.encoding);
    if (form.cipher != EncryptType::None) {
        return UtilsEncrypts::EncodeContent(record, form.cipher, file.secretKey, file.encoding);
    }
    return record.ToString();
}

// Throws if the file is invalid.
void Read(const DataFile& file, JsonData& record) {
    const FormRow& form = RowOf(file);
    const std::string bytes = engine::Files::Read(file.path);
    if (form.isBinary) return UtilsBinaryFile::FromBytes(bytes, record, file.encoding);
    const String text = TextEncoding::ReadWhole(bytes);
    if (form.token) {
        const UtilsToken::Result result = UtilsToken::Decode(text, record, file.secretKey, true, file.encoding);
        if (result == UtilsToken::Result::Ok) return;
        throw FormatException(Format("the token is refused with code {0}", static_cast<int>(result)));
    }
    const bool isPlain = form.cipher == EncryptType::None;
    UtilsJson::Read(isPlain ? text : UtilsEncrypts::DecodeContent(text, form.cipher, file.secretKey, file.encoding),
                    record);
}

// Logs an error and returns null if the file isn't a valid record.
std::shared_ptr<JsonData> DoImport(const DataFile& file, std::shared_ptr<JsonData> record) {
    try {
        Read(file, *record);
        if (record->Valid()) return record;
        Log::Error(Format("DoImport():Failed!(Path:{0}) the {1} isn't valid", file.path, record->ClassName()));
    } catch (const std::exception& error) {
        Log::Error(Format("DoImport():Failed!(Path:{0}) {1}", file.path, error.what()));
    }
    return nullptr;
}

bool DoExport(const DataFile& file, const JsonData& record) {
    try {
        const String content = ContentOf(file, record);
        if (content.IsNull())
            throw InvalidOperationException("the " + std::string(record.ClassName()) + " isn't valid");
        engine::Files::Write(file.path, content);
        return true;
    } catch (const std::exception& error) {
        Log::Error(Format("DoExport():{0}Failed!(Path:{1}) {2}", RowOf(file).writer, file.path, error.what()));
        return false;
    }
}

}  // namespace

FileIO::FileIO(FileForm iForm, JsonData& iData, std::string iPath, std::string_view iSecretKey, bool iAsync,
               TextEncoding iEncoding)
    : _data(iData),
      _file{.form = iForm,
            .path = std::move(iPath),
            .secretKey = UtilsEncrypts::GetSecretKey(iSecretKey),
            .encoding = std::move(iEncoding)},
      _isAsync(iAsync) {}

std::string FileIO::Tag(std::string_view operation) const {
    return Format("{0}({1} Path:{2})", operation, RowOf(_file).name, _file.path);
}

bool FileIO::Import(const TaskCompleted& iOnCompleted) {
    _read = nullptr;
    const bool isThere = std::filesystem::is_regular_file(_file.path);
    if (!isThere)
        Log::Warning(_file.path.empty() ? "导入文件路径为null或空!" : Format("导入文件不存在!(Path:{0})", _file.path));
    if (isThere && _isAsync) {
        const auto read = [this, record = std::shared_ptr(_data.MakeNew())] {
            _read = DoImport(_file, record);
            return _read != nullptr;
        };
        return UtilsTask::RunTaskAsync(read, iOnCompleted, Tag("import")).Get();
    }
    if (isThere) _read = DoImport(_file, _data.MakeNew());
    const bool succeeded = !isThere || _read != nullptr;
    if (iOnCompleted) iOnCompleted(succeeded);
    return succeeded;
}

Task<bool> FileIO::Export(TaskCompleted iOnCompleted) {
    if (_file.path.empty()) Log::Error("DoExport():The path is null or empty!");
    if (!_file.path.empty() && _isAsync) {
        const auto write = [file = _file, record = std::shared_ptr(_data.Clone())] { return DoExport(file, *record); };
        return UtilsTask::RunTaskAsync(write, std::move(iOnCompleted), Tag("export"));
    }
    const bool succeeded = !_file.path.empty() && DoExport(_file, _data);
    if (iOnCompleted) iOnCompleted(succeeded);
    return Task<bool>(succeeded);
}

bool FileIO::Delete() const {
    std::error_code error;
    if (!_file.path.empty()) std::filesystem::remove(_file.path, error);
    if (error) Log::Error(Format("can't delete {0}: {1}", _file.path, error.message()));
    return !error;
}

bool FileIO::Clear(bool iForce) {
    if (iForce && !Delete()) return false;
    _data.Clear();
    return true;
}

}  // namespace rail
