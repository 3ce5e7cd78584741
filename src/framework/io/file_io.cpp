#include "framework/io/file_io.h"

#include <filesystem>
#include <optional>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/assets/text_asset.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "framework/encryption/utils_encrypts.h"
#include "framework/encryption/utils_token.h"
#include "framework/io/utils_binary_file.h"
#include "framework/io/utils_json.h"

namespace rail {

using engine::Log;

namespace {

// What the files of each form hold: a binary record, a token, or JSON, which may be encrypted.
struct FormRow {
    std::string_view name;
    std::string_view writer = "";  // as messages name it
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

const FormRow& RowOf(FileForm form) { return forms[static_cast<std::size_t>(form)]; }

// Null for a record that isn't valid.
String ContentOf(const FormRow& form, const JsonData& record, std::string_view key) {
    if (form.isBinary) return record.Valid() ? UtilsBinaryFile::ToBytes(record) : String();
    if (form.token) return UtilsToken::Encode(record, key, *form.token);
    if (form.cipher != EncryptType::None) return UtilsEncrypts::EncodeContent(record, form.cipher, key);
    return UtilsJson::ConvertToJsonString(record, true);
}

// Throws what is wrong with the file.
void Read(const FormRow& form, const engine::TextAsset& file, JsonData& record, std::string_view key) {
    if (form.isBinary) return UtilsBinaryFile::FromBytes(file.bytes, record);
    if (form.token) {
        const UtilsToken::Result result = UtilsToken::Decode(file.Text(), record, key);
        if (result == UtilsToken::Result::Ok) return;
        throw FormatException(Format("the token is refused with code {0}", static_cast<int>(result)));
    }
    const bool isEncrypted = form.cipher != EncryptType::None;
    const String text = isEncrypted ? UtilsEncrypts::DecodeContent(file.Text(), form.cipher, key) : String(file.Text());
    UtilsJson::Read(text, record);
}

// Null, and an error line, for what is no such record.
std::shared_ptr<JsonData> DoImport(const FormRow& form, std::shared_ptr<JsonData> record, const std::string& path,
                                   std::string_view key) {
    try {
        Read(form, engine::TextAsset(engine::Files::Read(path)), *record, key);
        if (record->Valid()) return record;
        Log::Error(Format("DoImport():Failed!(Path:{0}) the {1} isn't valid", path, record->ClassName()));
    } catch (const std::exception& error) {
        Log::Error(Format("DoImport():Failed!(Path:{0}) {1}", path, error.what()));
    }
    return nullptr;
}

bool DoExport(const FormRow& form, const JsonData& record, const std::string& path, std::string_view key) {
    try {
        const String content = ContentOf(form, record, key);
        if (content.IsNull())
            throw InvalidOperationException("the " + std::string(record.ClassName()) + " isn't valid");
        engine::Files::Write(path, content);
        return true;
    } catch (const std::exception& error) {
        Log::Error(Format("DoExport():{0}Failed!(Path:{1}) {2}", form.writer, path, error.what()));
        return false;
    }
}

}  // namespace

FileIO::FileIO(FileForm iForm, JsonData& iData, std::string iPath, std::string_view iSecretKey, bool iAsync)
    : _form(iForm),
      _data(iData),
      _path(std::move(iPath)),
      _secretKey(UtilsEncrypts::GetSecretKey(iSecretKey)),
      _isAsync(iAsync) {}

std::string FileIO::Tag(std::string_view operation) const {
    return Format("{0}({1} Path:{2})", operation, RowOf(_form).name, _path);
}

bool FileIO::Import(const TaskCompleted& iOnCompleted) {
    _read = nullptr;
    const bool isThere = std::filesystem::is_regular_file(_path);
    if (!isThere) Log::Warning(_path.empty() ? "导入文件路径为null或空!" : Format("导入文件不存在!(Path:{0})", _path));
    if (isThere && _isAsync) {
        const auto read = [this, record = std::shared_ptr(_data.MakeNew())] {
            _read = DoImport(RowOf(_form), record, _path, _secretKey);
            return _read != nullptr;
        };
        return UtilsTask::RunTaskAsync(read, iOnCompleted, Tag("import")).Get();
    }
    if (isThere) _read = DoImport(RowOf(_form), _data.MakeNew(), _path, _secretKey);
    const bool succeeded = !isThere || _read != nullptr;
    if (iOnCompleted) iOnCompleted(succeeded);
    return succeeded;
}

Task<bool> FileIO::Export(TaskCompleted iOnCompleted) {
    if (_path.empty()) Log::Error("DoExport():The path is null or empty!");
    if (!_path.empty() && _isAsync) {
        const auto write = [form = _form, record = std::shared_ptr(_data.Clone()), path = _path, key = _secretKey] {
            return DoExport(RowOf(form), *record, path, key);
        };
        return UtilsTask::RunTaskAsync(write, std::move(iOnCompleted), Tag("export"));
    }
    const bool succeeded = !_path.empty() && DoExport(RowOf(_form), _data, _path, _secretKey);
    if (iOnCompleted) iOnCompleted(succeeded);
    return Task<bool>(succeeded);
}

bool FileIO::Delete() const {
    std::error_code error;
    if (!_path.empty()) std::filesystem::remove(_path, error);
    if (error) Log::Error(Format("can't delete {0}: {1}", _path, error.message()));
    return !error;
}

bool FileIO::Clear(bool iForce) {
    if (iForce && !Delete()) return false;
    _data.Clear();
    return true;
}

}  // namespace rail
