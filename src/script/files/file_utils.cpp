/*
 * Whole-file helpers for scripts, which may name a file by path text or by a File object; FileOf
 * turns both into a File. Reads go through GetPlatformByte, where failure is nullopt, and callers
 * choose with `allowNull` between a null result and an Error. Whole writes go through ReplaceFile,
 * and other modes through a FileStream. The folder helpers walk one level with EachFile and call
 * themselves for subfolders, passing the same result array down.
 */
#include "script/files/file_utils.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/url_escape.h"
#include "engine/platform/files.h"
#include "script/bytes/tzq_encoder.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/wide_cast.h"
#include "script/library/extern_string.h"

namespace rail::as3r {

namespace fs = std::filesystem;

namespace {

Shared<File> FileOf(const Value& urlOrFile, std::string_view refusal = "参数类型错误") {
    // Text makes a new File, so its kind is looked up now. A File object is used as it is, with
    // the kind it stored earlier. Null and other values are refused with an Error.
    if (urlOrFile.Kind() == ValueKind::Text) return MakeShared<File>(urlOrFile.TextView());
    auto* file = dynamic_cast<File*>(urlOrFile.GetObject());
    if (file == nullptr) throw Error(std::string(refusal) + TextOf(urlOrFile).Str());
    return Shared<File>(file);
}

// Returns nullopt only if `allowNull` is set.
std::optional<std::string> ContentOf(const Value& urlOrFile, bool allowNull) {
    std::optional<std::string> bytes = FileUtils::GetPlatformByte(FileOf(urlOrFile)->url.Str(), false);
    if (!bytes.has_value() && !allowNull) throw Error("未能读取到任何数据");
    return bytes;
}

// Keeps the old content if writing fails.
void ReplaceFile(const Value& urlOrFile, std::string_view bytes) {
    const std::string path = FileOf(urlOrFile)->url.Str();
    try {
        engine::Files::Write(path, bytes);
    } catch (const Exception& error) {
        throw Error("文件流打开失败：" + path + "\n" + error.Message());
    }
}

Shared<File> FolderOf(const Value& dir) {
    Shared<File> folder = FileOf(dir);
    if (!folder->isDirectory) throw Error("from和target必须是目录");
    return folder;
}

Shared<File> MadeFolderOf(const Value& dir) {
    const Shared<File> folder = FileOf(dir);
    // An existing file at this path isn't replaced; FolderOf then refuses it.
    if (!folder->exists()) folder->createDirectory();
    // Passes on the same File, in which createDirectory has set isDirectory. Files come through
    // here unchanged.
    return FolderOf(folder);
}

template <class Visit>
void EachFile(const File& folder, const Visit& visit) {
    // The listing is complete before the first visit, so a visit may delete or add entries. Files
    // are visited before folders.
    const Shared<AS3Array> listing = folder.getDirectoryListing(true);
    for (std::int32_t i = 0; i < listing->Length(); ++i) visit(listing->getElement<File>(i));
}

// An unset `wanted` accepts every extension, an array accepts its members, and anything else is
// compared as one extension. Nothing is lower-cased here, so callers that want to ignore case must
// do that first.
bool HasExtension(const String& extension, const Value& wanted) {
    if (!WideCast::ToBoolean(wanted)) return true;
    const auto* several = dynamic_cast<const AS3Array*>(wanted.GetObject());
    return several != nullptr ? several->indexOf(extension) != -1 : WideCast::CompareStringAndObject(extension, wanted);
}

// Text gives a new value, but an array is changed in place, so the caller's array is lower-cased
// too. Elements that aren't text stay as they are.
Value LowerCaseExtensions(const Value& extension) {
    if (extension.Kind() == ValueKind::Text) return ExternString::toLowerCase(extension.Text());
    if (auto* several = dynamic_cast<AS3Array*>(extension.GetObject())) {
        for (std::int32_t i = 0; i < several->Length(); ++i) {
            const Value each = (*several)[i];
            if (each.Kind() == ValueKind::Text) several->SetAt(i, ExternString::toLowerCase(each.Text()));
        }
    }
    return extension;
}

// Flattens nested arrays of folders. Throws for an array that contains itself.
void CollectRoots(const AS3Array& roots, std::vector<Value>& folders, int depth = 0) {
    constexpr int maxDepth = 64;
    // The outermost array has depth 0, so 64 levels pass and the next one throws. An array that
    // contains itself ends here instead of exhausting the stack.
    if (depth == maxDepth) throw Error("arrays of folders are nested more than " + std::to_string(maxDepth) + " deep");
    for (std::int32_t i = 0; i < roots.Length(); ++i) {
        const Value root = roots[i];
        if (const auto* nested = dynamic_cast<const AS3Array*>(root.GetObject())) {
            CollectRoots(*nested, folders, depth + 1);
        } else {
            // FileOf throws for an element that names no file, so a bad element is reported before
            // any folder is searched.
            folders.emplace_back(FileOf(root));
        }
    }
}

}  // namespace

std::optional<std::string> FileUtils::GetPlatformByte(const std::string& path, bool isOnlyRead) {
    constexpr std::string_view localAddress = "file://";
    const bool isAddress = isOnlyRead && path.starts_with(localAddress);
    try {
        return engine::Files::Read(isAddress ? UnescapeUrl(path.substr(localAddress.size())) : path);
    } catch (const Exception&) {
        return std::nullopt;
    }
}

Shared<ByteArray> FileUtils::readBytes(const Value& urlOrFile, bool allowNull) {
    std::optional<std::string> bytes = ContentOf(urlOrFile, allowNull);
    // The bytes are moved, not copied. Numbers in the result are read in big-endian order, unlike
    // those of a FileStream, which uses the native order.
    return bytes.has_value() ? MakeShared<ByteArray>(*std::move(bytes), Endian::bigEndian) : nullptr;
}

String FileUtils::readUTFBytes(const Value& urlOrFile, bool allowNull) {
    const std::optional<std::string> bytes = ContentOf(urlOrFile, allowNull);
    // Unlike File::readAllText, this doesn't remove a byte order mark.
    return bytes.has_value() ? String(*bytes) : String();
}

Value FileUtils::readObject(const Value& urlOrFile, bool allowNull) {
    const Shared<ByteArray> bytes = readBytes(urlOrFile, allowNull);
    return bytes == nullptr ? Value() : TZQEncoder::getInstance().decodeFromBa(*bytes);
}

Shared<AS3DynamicObject> FileUtils::tryReadObject(const Value& f) {
    try {
        // Content that decodes to another type gives null as well. The decoded Value lives until
        // the end of this expression, so Shared takes the object before it is released.
        return Shared<AS3DynamicObject>(dynamic_cast<AS3DynamicObject*>(readObject(f, true).GetObject()));
    } catch (const Exception&) {
        return nullptr;
    }
}

void FileUtils::writeBytes(const Value& urlOrFile, const Value& ba, std::uint32_t offset, std::uint32_t length,
                           std::string_view fileMode) {
    // The path and the byte array may come in either order; if the array is first, the call is
    // repeated with the two swapped.
    if (dynamic_cast<ByteArray*>(urlOrFile.GetObject()) != nullptr) {
        return writeBytes(ba, urlOrFile, offset, length, fileMode);
    }
    auto* bytes = dynamic_cast<ByteArray*>(ba.GetObject());
    if (bytes == nullptr) throw InvalidCastException(Describe(ba) + " is not a byte array");
    // Refused before the file is touched, so an empty array can't wipe existing content.
    if (bytes->Length() == 0) throw Error("length=0错误出现");
    if (fileMode == FileMode::WRITE) {
        // The wanted part is put together in memory first, so ReplaceFile gets finished bytes.
        // Opening a stream in this mode would truncate the old content at once.
        ByteArray part;
        part.writeBytes(bytes->Bytes(), offset, length);
        return ReplaceFile(urlOrFile, part.Bytes());
    }
    FileStream stream;
    stream.open(*FileOf(urlOrFile), fileMode);
    stream.writeBytes(*bytes, offset, length);
    // Closed explicitly because close() throws if written data may be lost.
    stream.close();
}

void FileUtils::writeObject(const Value& urlOrFile, const Value& obj) {
    writeBytes(urlOrFile, TZQEncoder::getInstance().encodeToBa(obj));
}

// Unlike writeBytes this has no length check, so empty text makes an empty file.
void FileUtils::writeUTFBytes(const Value& urlOrFile, const String& str) { ReplaceFile(urlOrFile, str); }

void FileUtils::writeMultiBytes(const Value&, const String&, const Value&) {
    throw Error("TODO FileStream::writeMultiByte");
}

void FileUtils::saveConfirmed(const Value&, const std::vector<Value>& args) {
    // `args` holds the target and then the data. With fewer than two, the data is null and ends in
    // the Error below, before args[0] is read.
    const Value data = args.size() > 1 ? args[1] : Value();
    if (data.Kind() == ValueKind::Text) {
        writeUTFBytes(args[0], data.Text());
    } else if (dynamic_cast<ByteArray*>(data.GetObject()) != nullptr) {
        writeBytes(args[0], data);
    } else {
        throw Error("未知的数据格式");
    }
}

// Deletes the files at every level but keeps the folders: "/a/x.txt" and "/a/b/y.txt" go, while
// "/a" and "/a/b" stay. A file or a missing path is ignored.
void FileUtils::clearDirectory(const Value& file) try {
    const Shared<File> folder = FileOf(file);
    if (!folder->isDirectory) return;
    EachFile(*folder, [](File* entry) {
        // Delete a symlink itself, not the folder it points to.
        if (entry->isDirectory && !fs::is_symlink(entry->url.View())) {
            clearDirectory(entry);
        } else {
            fs::remove(entry->url.View());
        }
    });
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

// Merges two folders. Without `output`, the entries of `from` are copied over those in `target`.
// With it, both go into `output` and `target` stays as it is. `from` must exist, while the other
// two are created if missing.
void FileUtils::joinDirectory(const Value& from, const Value& target, const Value& output) {
    const Shared<File> source = FolderOf(from);
    const Shared<File> first = MadeFolderOf(target);
    const bool hasOutput = WideCast::ToBoolean(output);
    const Shared<File> into = hasOutput ? MadeFolderOf(output) : first;
    const auto copy = [&](File* entry) { copyToDirectory(entry, into, true); };
    EachFile(*source, copy);
    // Copied second and with overwriting, so for a name in both folders the one from `target`
    // wins.
    if (hasOutput) EachFile(*first, copy);
}

Shared<File> FileUtils::copyToDirectory(const Value& og, const Value& dir, bool allowOverride, bool allowNull) {
    const Shared<File> source = FileOf(og, "FileUtils Args Error:");
    if (!source->exists()) {
        if (allowNull) return nullptr;
        throw Error("Target Folder Missing:" + source->url.Str());
    }
    const Shared<File> folder = FileOf(dir, "FileUtils DIR args Error");
    // Only an existing file is refused. A missing folder passes, since the steps below create it.
    if (!folder->isDirectory && folder->exists()) throw Error("第[1]参数不是一个文件夹");

    Shared<File> copy = folder->resolvePath(source->name());
    // Must come before copyTo, which puts a folder's contents into the target only if that exists,
    // and else into its parent. Copying "/a/b" to "/d" would then spill the contents of "b" into
    // "/d".
    if (source->isDirectory) copy->createDirectory();
    source->copyTo(*copy, allowOverride);
    // `copy` was looked up before anything was copied, so a new File is made from what is on disk
    // now.
    return MakeShared<File>(copy->url);
}

bool FileUtils::isDifferentFile(const Value& a, const Value& b) {
    const Shared<File> first = FileOf(a), second = FileOf(b);
    // A missing file counts as different, even if both are missing. Comparing sizes first avoids
    // reading files that can't be equal.
    if (!first->exists() || !second->exists() || first->size() != second->size()) return true;
    return engine::Files::Read(first->url.Str()) != engine::Files::Read(second->url.Str());
}

Shared<AS3Array> FileUtils::getListRecursive(const Value& root, const Value& extensionOrExtensions,
                                             const String& fileNameInclude, Shared<AS3Array> returnArr,
                                             std::int32_t maxDepth) {
    if (returnArr == nullptr) returnArr = MakeShared<AS3Array>();
    // A missing root makes the listing throw, whereas getFilesFromFolder returns its array
    // unchanged.
    EachFile(*FileOf(root), [&](File* entry) {
        if (entry->isDirectory) {
            // A depth of 1 takes only the root's own files, and 2 also those of its direct
            // subfolders.
            if (maxDepth < 2) return;
            getListRecursive(entry, extensionOrExtensions, fileNameInclude, returnArr, maxDepth - 1);
        } else if (HasExtension(entry->extension, extensionOrExtensions) &&
                   entry->name().View().find(fileNameInclude) != std::string_view::npos) {
            returnArr->Add(entry);
        }
    });
    return returnArr;
}

Shared<AS3Array> FileUtils::getFilesFromFolder(const Value& root, Shared<AS3Array> rt, const Value& extension,
                                               bool recursive, bool quickJudgeIsDirectory, const Value& exludeDic) {
    if (rt == nullptr) rt = MakeShared<AS3Array>();
    // Lower-casing both this and each file's extension makes "A.PNG" match "png".
    const Value wanted = LowerCaseExtensions(extension);
    if (const auto* roots = dynamic_cast<const AS3Array*>(root.GetObject())) {
        std::vector<Value> folders;
        // Nested arrays are flattened first, so the calls below get single folders and all add to
        // the same `rt`.
        CollectRoots(*roots, folders);
        for (const Value& folder : folders) {
            getFilesFromFolder(folder, rt, wanted, recursive, quickJudgeIsDirectory, exludeDic);
        }
        return rt;
    }
    const Shared<File> folder = FileOf(root);
    // isDirectory may be older than the disk, so exists() also catches a folder deleted since
    // then.
    if (!folder->isDirectory || !folder->exists()) return rt;

    const Collection* excluded = exludeDic.GetCollection();
    // A set value that is neither text nor an array matches no file at all.
    const bool isKnownKind = wanted.Kind() == ValueKind::Text || dynamic_cast<AS3Array*>(wanted.GetObject()) != nullptr;
    EachFile(*folder, [&](File* entry) {
        const String name = entry->name();
        // Applies to files and folders alike, so nothing below such a folder is visited.
        if (name == ".svn" || name == ".git") return;
        // Only a name whose stored value is true is skipped; a key with a false value excludes
        // nothing.
        if (excluded != nullptr && WideCast::ToBoolean(excluded->Find(name))) return;
        // The quick way goes by the name alone: a folder "v1.2" counts as a file and isn't
        // entered. A file "README" counts as a folder, and the recursive call returns at its
        // isDirectory check, so it isn't listed.
        const bool isFile =
            quickJudgeIsDirectory ? name.View().find('.') != std::string_view::npos : !entry->isDirectory;
        if (!isFile) {
            if (recursive) getFilesFromFolder(entry, rt, wanted, recursive, quickJudgeIsDirectory, exludeDic);
            return;
        }
        // A file without an extension is added only if no extension is wanted.
        const bool isWanted =
            !WideCast::ToBoolean(wanted) || (isKnownKind && !entry->extension.IsNullOrEmpty() &&
                                             HasExtension(ExternString::toLowerCase(entry->extension), wanted));
        if (isWanted) rt->Add(entry);
    });
    return rt;
}

String FileUtils::getAS3FullClassName(const File& file) {
    constexpr std::string_view root = "/src/";
    const std::string_view url = file.url;
    // Searches from the end, so with several "/src/" parts the last one is the root. Without one
    // the result is an empty String.
    const std::size_t start = url.rfind(root);
    if (start == std::string_view::npos) return {};
    constexpr std::size_t extensionSize = 3;  // including the dot
    const std::string_view path = url.substr(start + root.size());
    // "/p/src/com/a/Main.as" leaves the 13 characters "com/a/Main.as", of which 10 are kept, and
    // the result is "com.a.Main". The maximum keeps the subtraction from wrapping for paths
    // shorter than 3, which give an empty name.
    std::string name(path.substr(0, std::max(path.size(), extensionSize) - extensionSize));
    std::ranges::replace(name, '/', '.');
    return name;
}

}  // namespace rail::as3r
