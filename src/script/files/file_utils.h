#pragma once

#include <optional>
#include <string>

#include "script/bytes/byte_array.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/files/file.h"
#include "script/files/file_stream.h"

namespace rail::as3r {

// Whole files for scripts. Where a file is asked for, a path will do; anything else throws `Error`, as do
// missing files unless null is allowed.
class FileUtils : public AirObject {
public:
    // None if it can't be read. With `isOnlyRead` the path is the address of a file that came with the program.
    static std::optional<std::string> GetPlatformByte(const std::string& path, bool isOnlyRead);
    static Shared<ByteArray> readBytes(const Value& urlOrFile, bool allowNull = false);  // its size is fixed
    static String readUTFBytes(const Value& urlOrFile, bool allowNull = false);
    // These two hold one tagged value.
    static Value readObject(const Value& urlOrFile, bool allowNull = false);
    static Shared<AS3DynamicObject> tryReadObject(const Value& f);  // null for whatever holds no object

    // The first two may also come the other way round. An empty array is refused.
    static void writeBytes(const Value& urlOrFile, const Value& ba, std::uint32_t offset = 0, std::uint32_t length = 0,
                           std::string_view fileMode = FileMode::WRITE);
    static void writeObject(const Value& urlOrFile, const Value& obj);
    static void writeUTFBytes(const Value& urlOrFile, const String& str);
    [[noreturn]] static void writeMultiBytes(const Value& urlOrFile, const String& str, const Value& encoding);
    static void saveConfirmed(const Value& target, const std::vector<Value>& args);  // a file, and its text or bytes
    static void confirmAndSave(const Value&, const Value&) {}
    static Value readBase64(const Value&) { return {}; }

    static void clearDirectory(const Value& file);  // keeps all folders
    // Copies what `from` has into `target`; with an output both go there, and `target` wins.
    static void joinDirectory(const Value& from, const Value& target, const Value& output = {});
    // Under its own name. Answers the new one.
    static Shared<File> copyToDirectory(const Value& og, const Value& dir, bool allowOverride = false,
                                        bool allowNull = false);
    static bool isDifferentFile(const Value& a, const Value& b);

    // Both append to the given array, or else make one. The first takes extensions as they are written, the
    // second whatever their case. What is loosely false filters nothing.
    static Shared<AS3Array> getListRecursive(const Value& root, const Value& extensionOrExtensions = {},
                                             const String& fileNameInclude = {}, Shared<AS3Array> returnArr = {},
                                             std::int32_t maxDepth = std::numeric_limits<std::int32_t>::max());
    // `root` may be an array of them. With `quickJudgeIsDirectory` every name with a dot is a file's.
    static Shared<AS3Array> getFilesFromFolder(const Value& root, Shared<AS3Array> rt = {}, const Value& extension = {},
                                               bool recursive = true, bool quickJudgeIsDirectory = false,
                                               const Value& exludeDic = {});
    static String getAS3FullClassName(const File& file);  // of a source file below "/src/", else null
};

}  // namespace rail::as3r
