#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/hotpatch/bdhu_manager.h"
#include "script/access/closures.h"
#include "script/bytes/byte_array.h"
#include "script/compiler/script.h"
#include "script/dynamic/dynamic_object.h"
#include "script/vm/virtual_machine.h"

namespace rail::online {

// A loaded code module, whose classes patches can call.
class PatchModule final : public Object {
public:
    const Class* FindClass(std::string_view fullName) const;

    String name;
    std::vector<const Class*> classes;
};

// The game's hot-patch manager. It adds the kinds of patch that are scripts, closures or modules, and loads patches
// from lists and packages (see patch_package.h). Main thread only: on other threads, scripts and closures don't run.
//
// Whatever doesn't ship with the app must be signed with the key that `./dev sign` packages.
class PatchManager final : public BDHUManager {
public:
    static constexpr int PATCH_CMD_LOAD_DLL = -2;
    static constexpr int PATCH_ZIP_ENC_TZQ = -3;
    static constexpr int PATCH_ZIP_ENC_TZQ_B64 = -4;
    static constexpr int PATCH_FILE = -5;

    // Compiled scripts must be written with these seeds.
    static inline std::int32_t COMMAND_SEED = 0x2B7;
    static inline std::uint32_t ZIP_SEED = 0x51A3C96D;
    static inline bool WIP_USE_GSVM_SAFE_STACK = false;

    static PatchManager& Get();
    static BDHUManager& Provide();  // for `provideInstance`

    // Stores
    void PushRawScript(const String& name, const String& text);  // an empty text removes the script
    void TryPushEncComScript(const String& name, const as3r::ByteArray& container);
    void PushClosure(std::string_view key, const Shared<Callable>& closure);
    void RemovePatch(std::string_view bdid) override;
    void Clear() override;
    void ClearDataBase(int type) override;

    // Objects that patches keep between calls, by weak reference. Other values are copied.
    Value GetWValue(std::string_view key);
    void SetWValue(std::string_view key, const Value& value);
    void ClearWDic() { _scratch.Clear(); }

    // These return undefined if there is nothing to call or the call fails.
    Value TryRunGS(const Shared<gs::Script>& script, std::string_view bdid, std::string_view label, Object* from,
                   const Value& args, bool asFunction);
    Value TryCreateInstance(const Class& type, Object* from, const Value& args);
    Value TryCallStaticFunc(const Class& type, std::string_view label, Object* from, const Value& args);

    // The script machine
    void InitGSVM();
    void ClearGSVM();
    void GC(bool destroyScripts, bool recreateMachine) override;
    void StepTick();  // calls `GC` every `gcInterval` calls

    // Lists and packages (patch_loading.cpp). The address is a folder, or a package's name in square brackets.
    void LoadFolder(const String& folder) { TryLoadFrom(folder, false, nullptr); }  // skips ids that have a patch
    void TryLoadFrom(const String& address, bool overrides, const as3r::AS3DynamicObject* package);
    void LoadEncTzq(std::string_view name, const as3r::ByteArray* package);  // throws if it doesn't inflate
    void loadEncTzqB64(std::string_view name, std::string_view text);

    // Modules (patch_modules.cpp). A file's signature is beside it, that of bytes is at their end.
    Shared<PatchModule> LoadDll(const std::string& path, const String& symbolPath);
    Shared<PatchModule> LoadDllBytes(const as3r::ByteArray& bytes, const as3r::ByteArray* symbols);
    // These take a path, a file or bytes. They register the module's classes, but keep `dll`.
    bool TrySetDll(const Value& source);
    void SetDLL(const Value& source);

    // Start-up (patch_start.cpp). The last four are console commands.
    void ShowStartUpConsole();
    Value StartGame();
    Value ShowHUConsoleHelp();
    Value BanBDHU();
    Value DeleteBDHU();

    Shared<PatchModule> dll;
    bool loadFromStreaming = false;
    bool optimizeGS = true;  // a raw script is compiled only once
    bool echoOn = true;      // logs failing scripts
    std::int32_t gcInterval = 18000;

private:
    class ListReader;
    enum class Origin : std::uint8_t { Outside, Trusted };  // trusted: ships with the app, or was verified already

    struct Scratch {
        Ref<Object> object;
        Value plain;
    };

    static std::string PersistentFolder();
    static std::string PackagedFolder();

    void Init() override;
    void EndRun();
    Value Run(const BDPatch& patch, std::string_view label, Object* from, const Value& args) override;
    Shared<gs::Script> Compile(const BDPatch& patch);
    void RunLua(const BDPatch& patch);
    void RunClosure(const BDPatch& patch, std::string_view label, Object* from, const Value& args);
    void OpenPackage(std::string_view name, std::string_view bytes, std::string_view endian, Origin origin);
    void UseModule(std::string_view bytes, std::string_view name);
    void UseModuleFile(const std::string& path, const String& symbolPath, Origin origin);

    OrderedMap<String, String> _rawScripts;
    OrderedMap<String, Shared<gs::Script>> _compiledScripts;
    OrderedMap<std::string, Shared<as3r::MethodClosure>> _closures;
    OrderedMap<std::string, Scratch> _scratch;
    Shared<gs::GSVirtualMachine> _machine;  // created on first use
    std::int32_t _gcCounter = 0;
    bool _isInited = false;
    bool _isDeleteConfirmed = false;
};

}  // namespace rail::online
