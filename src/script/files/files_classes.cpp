/*
 * Makes the file classes callable from scripts by entering them in a ClassRegistry under their
 * script names. DescribeFiles is the way in and runs three local helpers in turn: one for file
 * references and files, one for open modes and streams, one for the whole-file utilities. Each
 * entry pairs a script name with a C++ field or function, or with a small adapter where the
 * signatures differ. Braces after an entry hold the values for trailing arguments that a script
 * leaves out.
 */
#include "script/files/files_classes.h"

#include "script/bytes/data_classes.h"
#include "script/files/file_utils.h"

namespace rail::as3r {

namespace {

void DescribeFile(ClassRegistry& classes) {
    // The quoted name is what scripts see, and it can differ from the C++ one: ToString is served
    // by ToText. A C++ member can be renamed without affecting scripts as long as its string
    // stays.
    classes.Add<FileReference, EventDispatcher>("as3R.flash.net.FileReference")
        .Constructor<>()
        .Field("url", &FileReference::url)
        .Field("isDirectory", &FileReference::isDirectory)
        .Field("extension", &FileReference::extension)
        .Field("creationDate", &FileReference::creationDate)
        .Field("creator", &FileReference::creator)
        .Field("data", &FileReference::data)
        .Field("permissionStatus", &FileReference::permissionStatus)
        .Field("type", &FileReference::type)
        .Property("exists", &FileReference::exists)
        .Property("name", &FileReference::name)
        .Property("nativePath", &FileReference::nativePath)
        .Property("size", &FileReference::size)
        .Property("modificationDate", &FileReference::modificationDate)
        .Method("cancel", &FileReference::cancel)
        .Method("load", &FileReference::load)
        .Method("requestPermission", &FileReference::requestPermission)
        .Method("ToString", &FileReference::ToText);

    // getRelativePath has two entries. The second takes a file reference and a flag, passes on
    // only the reference's url and ignores the flag.
    classes.Add<File, FileReference>("as3R.flash.filesystem.File")
        .Constructor(+[](const Value& anyInfo) {
            // Only a text value is taken as a path. Null, a number or an object doesn't throw here
            // but gives a default-constructed File.
            return anyInfo.Kind() == ValueKind::Text ? MakeShared<File>(anyInfo.TextView()) : MakeShared<File>();
        })
        .StaticProperty("app_pre_path", &File::app_pre_path)
        .StaticProperty("app_storage_pre_path", &File::app_storage_pre_path)
        .StaticProperty("applicationDirectory", &File::applicationDirectory)
        .StaticProperty("applicationStorageDirectory", &File::applicationStorageDirectory)
        .StaticProperty("cacheDirectory", &File::cacheDirectory)
        .StaticProperty("documentsDirectory", &File::documentsDirectory)
        .StaticProperty("desktopDirectory", &File::desktopDirectory)
        .Field("downloaded", &File::downloaded)
        .Field("isHidden", &File::isHidden)
        .Field("isPackage", &File::isPackage)
        .Field("isSymbolicLink", &File::isSymbolicLink)
        .Field("lineEnding", &File::lineEnding)
        .Property("parent", &File::parent)
        .Method("resolvePath", &File::resolvePath)
        .Method("getRelativePath", &File::getRelativePath)
        .Method("getRelativePath",
                +[](File& file, const FileReference& ref, bool) { return file.getRelativePath(ref.url); }, {false})
        .Method("readAllText", &File::readAllText)
        .Method("getDirectoryListing", &File::getDirectoryListing, {true})
        .Method("createDirectory", &File::createDirectory)
        .Method("copyTo", &File::copyTo, {false})
        .Method("copyToAsync", &File::copyToAsync, {false})
        .Static("CopyFolder", &File::CopyFolder)
        .Method("deleteFile", &File::deleteFile)
        .Method("deleteDirectory", &File::deleteDirectory, {false})
        .Method("openWithDefaultApplication", &File::openWithDefaultApplication)
        .Method("browseForDirectory", &File::browseForDirectory)
        .Method("browseForOpen", &File::browseForOpen, {nullptr});
}

void DescribeStream(ClassRegistry& classes) {
    // Static because StaticField gets the address of each text, which stays valid after the
    // function returns only if the table does.
    static const std::pair<std::string_view, String> modes[] = {
        {"READ", FileMode::READ},
        {"WRITE", FileMode::WRITE},
        {"APPEND", FileMode::APPEND},
        {"UPDATE", FileMode::UPDATE},
    };
    auto mode = classes.Add<FileMode>("as3R.flash.filesystem.FileMode");
    // Binding by reference matters: a copy would hand over the address of a loop variable that is
    // gone after each round.
    for (const auto& [name, text] : modes) mode.StaticField(name, &text);

    auto stream = classes.Add<FileStream, EventDispatcher>("as3R.flash.filesystem.FileStream");
    stream.Constructor<>();
    // DescribeData needs the entry itself, so it is kept in a variable instead of being built in
    // one chain.
    DescribeData(stream);
    stream.Field("Length", &FileStream::Length)
        .Field("position", &FileStream::position)
        .Field("readAhead", &FileStream::readAhead)
        .Method("open", &FileStream::open)
        .Method("openAsync", &FileStream::openAsync)
        .Method("close", &FileStream::close)
        .Method("writeMemoryStream", &FileStream::writeMemoryStream, {0u, 0u})
        .Method("truncate", &FileStream::truncate)
        .Static("A2CFileMode", &FileStream::A2CFileMode);
}

// Some parameters are ignored and exist only because scripts pass them.
void DescribeUtils(ClassRegistry& classes) {
    using Bytes = std::vector<std::uint8_t>;
    // Function pointers don't carry default arguments, so the defaults from the header are
    // repeated in the braces below. Change both together. This one matches the default maxDepth of
    // getListRecursive.
    constexpr std::int32_t allLevels = std::numeric_limits<std::int32_t>::max();
    classes.Add<FileUtils, AirObject>("as3R.tarnwick.file.FileUtils")
        .Static("GetPlatformByte",
                +[](const std::string& path, bool isOnlyRead) {
                    const std::optional<std::string> bytes = FileUtils::GetPlatformByte(path, isOnlyRead);
                    // The test is for a value, not for content: an unreadable file gives an empty
                    // Value, while the contents of a zero-byte file are still boxed as a byte
                    // vector.
                    return bytes.has_value() ? Convert<Bytes>::Box(Bytes(bytes->begin(), bytes->end())) : Value();
                },
                {false})
        .Static("readBytes",
                +[](const Value& urlOrFile, const Value&, const Value&, const Value&, bool allowNull, const Value&) {
                    // The five defaults fill parameters two to six, so the false among them is
                    // allowNull. A script that wants to set it must pass the three ignored
                    // arguments before it.
                    return FileUtils::readBytes(urlOrFile, allowNull);
                },
                {0, 0, nullptr, false, 0})
        .Static("readUTFBytes",
                +[](const Value& urlOrFile, const Value&, bool allowNull) {
                    // allowNull comes third here, not fifth as in readBytes, with one ignored
                    // argument before it.
                    return FileUtils::readUTFBytes(urlOrFile, allowNull);
                },
                {0, false})
        .Static("readObject",
                +[](const Value& urlOrFile, const Value&, bool allowNull) {
                    return FileUtils::readObject(urlOrFile, allowNull);
                },
                {nullptr, false})
        .Static("tryReadObject", &FileUtils::tryReadObject)
        .Static("writeBytes", &FileUtils::writeBytes, {0u, 0u, FileMode::WRITE})
        .Static("writeObject",
                +[](const Value& urlOrFile, const Value& obj, const Value&) { FileUtils::writeObject(urlOrFile, obj); },
                {nullptr})
        .Static("writeUTFBytes", &FileUtils::writeUTFBytes)
        .Static("writeMultiBytes", &FileUtils::writeMultiBytes, {nullptr})
        .Static("saveConfirmed", &FileUtils::saveConfirmed)
        .Static("confirmAndSave", &FileUtils::confirmAndSave)
        .Static("readBase64", &FileUtils::readBase64)
        .Static("clearDirectory", &FileUtils::clearDirectory)
        .Static("joinDirectory", &FileUtils::joinDirectory, {nullptr})
        .Static("copyToDirectory", &FileUtils::copyToDirectory, {false, false})
        .Static("isDifferentFile", &FileUtils::isDifferentFile)
        .Static("getListRecursive", &FileUtils::getListRecursive, {nullptr, nullptr, nullptr, allLevels})
        .Static("getFilesFromFolder", &FileUtils::getFilesFromFolder, {nullptr, nullptr, true, false, nullptr})
        .Static("getAS3FullClassName", &FileUtils::getAS3FullClassName);
}

}  // namespace

// The helpers above are local, so a new class described here reaches scripts only through one of
// them or a further call in this function.
void DescribeFiles(ClassRegistry& classes) {
    DescribeFile(classes);
    DescribeStream(classes);
    DescribeUtils(classes);
}

}  // namespace rail::as3r
