// How `PatchManager` reads lists and packages.
#include "base/bytes/base64.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/value/conversion.h"
#include "core/files/hotfix_setting.h"
#include "core/files/tool.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "engine/time/callback.h"
#include "framework/io/relative_path.h"
#include "online/hotpatch/patch_manager.h"
#include "online/hotpatch/patch_package.h"
#include "script/bytes/tzq_encoder.h"
#include "script/files/file.h"

namespace rail::online {

using as3r::ByteArray;
using as3r::Endian;
using engine::Files;
using engine::Log;

// Applies one list, taking what it names from the package or else from the folder.
class PatchManager::ListReader {
public:
    ListReader(PatchManager& manager, std::string address, bool overrides, const as3r::AS3DynamicObject* package)
        : _manager(manager), _address(std::move(address)), _overrides(overrides), _package(package) {}

    // Returns false if there is no list, or it is refused.
    bool Read() {
        const std::optional<std::string> text = FindList();
        if (!text) return false;
        if (_origin == Origin::Outside && IsForAnotherVersion(VersionOfPatchList(*text))) return false;
        const std::vector<PatchLine> lines = ParsePatchList(*text);
        if (IsFolder() && _origin == Origin::Outside && !ReadSignedFiles(lines)) return false;
        for (const PatchLine& line : lines) {
            if (_overrides || !HasBDID(line.id)) Apply(line, Parse<std::int32_t>(line.kind));
        }
        return true;
    }

private:
    bool IsFolder() const { return !_address.starts_with('['); }
    std::string PathOf(std::string_view name) const { return Format("{0}/{1}", _address, name); }

    // During an update, the patch may be for the version that it brings.
    bool IsForAnotherVersion(std::string_view wanted) const {
        if (wanted.empty()) return false;
        const HotfixSetting& versions = HotfixSetting::Instance();
        const bool isUpdating = Tool::CheckVersion(versions.serverPatchVersion, versions.clientPatchVersion);
        const String& current = isUpdating ? versions.serverPatchVersion : versions.clientPatchVersion;
        if (wanted == current) return false;
        Log::Error(Format("BDHU::{0} is skipped, because it is for {1} and not for {2}", _address, wanted, current));
        return true;
    }

    static bool Refuse(const std::string& path) {
        Log::Error(Format("BDHU::{0} has no valid signature, so its list is skipped", path));
        return false;
    }

    std::optional<std::string> FindList() const {
        if (const Value* entry = FindEntry(patchListName)) return BytesOf(*entry);
        if (!IsFolder()) {
            Log::Error(Format("TZQ嵌入文件{0}中找不到{1}！", _address, patchListName));
            return std::nullopt;
        }
        const std::string path = PathOf(patchListName);
        const std::optional<std::string> text = Files::Find(path);
        if (!text || (_origin == Origin::Outside && !IsSignedFile(path, *text) && !Refuse(path))) return std::nullopt;
        Log::Warning(Format("从{0}加载了{1}！", _address, patchListName));
        return text;
    }

    // Reads each file once, so that the bytes that are used are those that were verified.
    bool ReadSignedFiles(const std::vector<PatchLine>& lines) {
        for (const PatchLine& line : lines) {
            const int kind = TryParse<std::int32_t>(line.kind).value_or(0);
            const bool namesFile = (kind >= PATCH_FILE && kind <= PATCH_CMD_LOAD_DLL) ||
                                   (kind >= PATCH_TYPE_RAW_GS && kind <= PATCH_TYPE_LUA);
            std::optional<std::string> bytes = namesFile ? ReadFile(line.name) : std::nullopt;
            if (!bytes) continue;
            if (!IsSignedFile(PathOf(line.name), *bytes)) return Refuse(PathOf(line.name));
            _signedFiles[line.name] = std::move(*bytes);
        }
        return true;
    }

    std::optional<std::string> ReadFile(std::string_view name) const {
        return IsFolder() && StaysInFolder(name) ? Files::Find(PathOf(name)) : std::nullopt;
    }

    const Value* FindEntry(std::string_view name) const {
        return _package != nullptr && _package->ContainsKey(name) ? &(*_package)[name] : nullptr;
    }

    static std::string BytesOf(const Value& entry) {
        const auto* array = dynamic_cast<const ByteArray*>(entry.GetObject());
        return std::string(array != nullptr ? array->Bytes() : TextOf(entry).View());
    }

    std::optional<std::string> Find(std::string_view name) const {
        if (const Value* entry = FindEntry(name)) return BytesOf(*entry);
        if (_origin == Origin::Trusted) return ReadFile(name);
        const std::string* bytes = _signedFiles.Find(name);
        return bytes == nullptr ? std::nullopt : std::optional(*bytes);
    }

    void Apply(const PatchLine& line, int kind) {
        if (kind >= 1) _manager.AddPatch(line.id, kind, line.name);
        switch (kind) {
            case PATCH_TYPE_RAW_GS:
            case PATCH_TYPE_LUA:
                if (!_overrides && _manager._rawScripts.Contains(line.name)) return;
                if (const auto text = FindScript(line)) _manager.PushRawScript(line.name, *text);
                return;
            case PATCH_TYPE_COM_GS:
                if (auto bytes = FindScript(line)) {
                    _manager.TryPushEncComScript(line.name, ByteArray(std::move(*bytes), Endian::bigEndian));
                }
                return;
            case PATCH_TYPE_PH_BREAK:
            case PATCH_TYPE_PH_CONTINUE:
                return _manager.PushPlaceHolder(line.id, line.name, line.extra ? Value(*line.extra) : Value(true));
            case PATCH_CMD_LOAD_DLL: return LoadModule(line);
            case PATCH_ZIP_ENC_TZQ:
            case PATCH_ZIP_ENC_TZQ_B64: return LoadPackage(line, kind);
            case PATCH_FILE: return CopyFile(line);
            default: return;
        }
    }

    std::optional<std::string> FindScript(const PatchLine& line) const {
        std::optional<std::string> bytes = Find(line.name);
        if (!bytes) Log::Error("BDHU::找不到文件，跳过加载：" + line.name);
        return bytes;
    }

    void LoadModule(const PatchLine& line) {
        if (const Value* entry = FindEntry(line.name)) return _manager.UseModule(BytesOf(*entry), line.name);
        if (!IsFolder() || !StaysInFolder(line.name)) return Log::Error("BDHU::找不到文件，跳过加载：" + line.name);
        _manager.UseModuleFile(PathOf(line.name), line.extra ? String(PathOf(*line.extra)) : String(), _origin);
    }

    void LoadPackage(const PatchLine& line, int kind) {
        std::string bytes = Find(line.name).value_or("");
        if (kind == PATCH_ZIP_ENC_TZQ_B64) bytes = DecodeBase64(bytes);
        const Value* entry = FindEntry(line.name);
        const auto* nested = entry == nullptr ? nullptr : dynamic_cast<const ByteArray*>(entry->GetObject());
        const String endian = nested != nullptr ? nested->getEndian() : String(Endian::bigEndian);
        _manager.OpenPackage(line.id, bytes, endian, _origin);
    }

    void CopyFile(const PatchLine& line) const {
        if (!line.extra) throw FormatException(Format("the file {0} has no target", line.name));
        if (!StaysInFolder(*line.extra)) {
            return Log::Error(Format("BDHU::{0} isn't written: it is outside the application storage", *line.extra));
        }
        if (const auto bytes = Find(line.name)) Files::Write(as3r::File::app_storage_pre_path() + *line.extra, *bytes);
    }

    PatchManager& _manager;
    const std::string _address;
    const Origin _origin = _address == PackagedFolder() ? Origin::Trusted : Origin::Outside;
    const bool _overrides;
    const as3r::AS3DynamicObject* const _package;
    OrderedMap<std::string, std::string> _signedFiles;
};

void PatchManager::TryLoadFrom(const String& address, bool overrides, const as3r::AS3DynamicObject* package) {
    try {
        if (!ListReader(*this, address.IsNull() ? "[Embed]" : address.Str(), overrides, package).Read()) return;
    } catch (const Exception& error) {
        Log::Error(Format("加载BDHU发生致命错误，没有完整加载：\n{0}\n{1}", error.Message(), error.Trace()));
    }
    constexpr std::string_view afterLoad = "__afterBDHULoad";
    // Unregistered even if it throws, or it would run again after the next list.
    engine::Callback::Run([&] { BDBreak(afterLoad, afterLoad, this, {}); });
    RemovePatch(afterLoad);
}

void PatchManager::LoadEncTzq(std::string_view name, const ByteArray* package) {
    if (package != nullptr) OpenPackage(name, package->Bytes(), package->getEndian(), Origin::Outside);
}

void PatchManager::loadEncTzqB64(std::string_view name, std::string_view text) {
    OpenPackage(name, DecodeBase64(text), Endian::littleEndian, Origin::Outside);
}

void PatchManager::OpenPackage(std::string_view name, std::string_view bytes, std::string_view endian, Origin origin) {
    if (bytes.empty()) return;
    const std::optional<std::string_view> body =
        origin == Origin::Trusted ? WithoutSignature(bytes) : VerifiedPart(bytes);
    if (!body) return Log::Error(Format("BDHU::the package {0} has no valid signature and is refused", name));

    ByteArray encoded(InflatePatches(*body), endian);
    Value entries;
    try {
        entries = as3r::TZQEncoder::getInstance().decodeFromBa(encoded);
    } catch (const Exception& error) {
        return Log::Error("TZQ解压错误：" + error.Message());
    }
    const auto* package = dynamic_cast<const as3r::AS3DynamicObject*>(entries.GetObject());
    if (package == nullptr && !entries.IsNull()) {
        return Log::Error(Format("TZQ解压错误：{0} holds {1}, not an object", name, Describe(entries)));
    }
    TryLoadFrom(name.starts_with('[') ? std::string(name) : Format("[{0}]", name), true, package);
}

}  // namespace rail::online
