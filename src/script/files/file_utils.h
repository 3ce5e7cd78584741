#pragma once

#include <optional>
#include <string>

#include "script/bytes/byte_array.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/files/file.h"
#include "script/files/file_stream.h"

namespace rail::as3r {

// Whole-file operations for scripts. A file argument is a `File` or a path; anything else throws `Error`, as does a
// missing file unless `allowNull` is set.
class FileUtils : public AirObject {
public:
    // Returns nullopt if the file can't be read. With `isOnlyRead`, the path is the URL of a packaged file.
    static std::optional<std::string> GetPlatformByte(const std::string& path, bool isOnlyRead);
    static Shared<ByteArray> readBytes(const Value& urlOrFile, bool allowNull = false);  // the result has a fixed size
    static String readUTFBytes(const Value& urlOrFile, bool allowNull = false);
    // These two use a file that holds one TZQ-encoded value.
    static Value readObject(const Value& urlOrFile, bool allowNull = false);
    static Shared<AS3DynamicObject> tryReadObject(const Value& f);  // null unless the file holds an object

    // The first two arguments may be swapped. An empty array is rejected.
    static void writeBytes(const Value& urlOrFile, const Value& ba, std::uint32_t offset = 0, std::uint32_t length = 0,
                           std::string_view fileMode = FileMode::WRITE);
    static void writeObject(const Value& urlOrFile, const Value& obj);
    static void writeUTFBytes(const Value& urlOrFile, const String& str);
    [[noreturn]] static void writeMultiBytes(const Value& urlOrFile, const String& str, const Value& encoding);
    static void saveConfirmed(const Value& target, const std::vector<Value>& args);  // a file, and a string or bytes
    static void confirmAndSave(const Value&, const Value&) {}
    static Value readBase64(const Value&) { return {}; }

    static void clearDirectory(const Value& file);  // deletes the files but keeps the folders
    // Copies the contents of `from` into `target`. If `output` is given, both are copied there instead, and `target`
    // wins.
    static void joinDirectory(const Value& from, const Value& target, const Value& output = {});
    // Keeps the name. Returns the new file.
    static Shared<File> copyToDirectory(const Value& og, const Value& dir, bool allowOverride = false,
                                        bool allowNull = false);
    static bool isDifferentFile(const Value& a, const Value& b);

    // Both append to the given array, or create one. The first matches extensions case-sensitively, the second ignores
    // case. A falsy filter matches everything.
    static Shared<AS3Array> getListRecursive(const Value& root, const Value& extensionOrExtensions = {},
                                             const String& fileNameInclude = {}, Shared<AS3Array> returnArr = {},
                                             std::int32_t maxDepth = std::numeric_limits<std::int32_t>::max());
    // `root` may be an array. With `quickJudgeIsDirectory`, any name with a dot is assumed to be a file.
    static Shared<AS3Array> getFilesFromFolder(const Value& root, Shared<AS3Array> rt = {}, const Value& extension = {},
                                               bool recursive = true, bool quickJudgeIsDirectory = false,
                                               const Value& exludeDic = {});
    static String getAS3FullClassName(const File& file);  // for a source file below "/src/"; else null
};

}  // namespace rail::as3r
