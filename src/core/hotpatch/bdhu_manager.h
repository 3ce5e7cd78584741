#pragma once

#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/object.h"
#include "base/text/string.h"
#include "base/value/value.h"

namespace rail {

struct BDPatch {
    int type = 0;
    String bdid;
    String name;  // of the script, type, function or closure that it runs
};

// Runs hot patches before and after the game's operations, or in their place. Each class id has at most one patch,
// which handles all of the class's patch points. Thread-safe.
//
// This class runs native functions and placeholders. The game uses `online::PatchManager`, which adds scripts and
// modules and loads patches from files.
class BDHUManager : public Object {
public:
    static constexpr int PATCH_TYPE_LOCAL_REFLECT = 1;  // these two call a class of the patch module
    static constexpr int PATCH_TYPE_DLL = 2;
    static constexpr int PATCH_TYPE_RAW_GS = 3;
    static constexpr int PATCH_TYPE_COM_GS = 4;
    static constexpr int PATCH_TYPE_LUA = 5;
    static constexpr int PATCH_TYPE_FUNC = 6;
    static constexpr int PATCH_TYPE_CLOSURE = 7;
    static constexpr int PATCH_TYPE_REGISTERED_ACTIONS = 8;
    static constexpr int PATCH_TYPE_PH_BREAK = 10;     // skips the operation and returns the stored value
    static constexpr int PATCH_TYPE_PH_CONTINUE = 11;  // sets the stored value but runs the operation

    using Function =
        std::function<void(std::string_view bdid, std::string_view label, Object* from, const Value& args)>;
    using Action = std::function<void(Object* from, const Value& args)>;

    static BDHUManager* Instance() { return _instance; }
    static void InitInstance();
    static bool enabled() { return _instance != nullptr; }
    static inline BDHUManager& (*provideInstance)() = nullptr;  // set this before first use to get a derived class

    // Returns true if the caller must skip the operation and return `SaveRt` instead.
    bool BDBreak(std::string_view bdid, std::string_view label, Object* from, const Value& args);
    static bool HasBDID(std::string_view bdid);
    // Returns undefined if nothing ran or the patch has no result.
    Value RunPatch(std::string_view bdid, std::string_view label, Object* from, const Value& args);

    // The result of the last patch that ran on this thread. Read it right after `BDBreak`.
    static const Value& SaveRt();
    static void SetSaveRt(const Value& value);
    void SetBreakFlag();

    void AddPatch(const String& bdid, int type, const String& name);
    virtual void RemovePatch(std::string_view bdid);  // also deletes the function and values stored for this class id
    void PushFunc(std::string_view key, Function function);
    void PushPlaceHolder(std::string_view bdid, std::string_view label, const Value& value);
    void RegisterCSharpPatchs(std::string_view bdid, std::string_view label, Action action);

    virtual void Clear();                  // keeps the registered actions
    virtual void ClearDataBase(int type);  // empties the store of that kind of patch; 0 or less means all
    virtual void GC(bool /*destroyScripts*/, bool /*recreateMachine*/) {}

protected:
    virtual void Init() {}  // called by every `InitInstance`
    virtual Value Run(const BDPatch& patch, std::string_view label, Object* from, const Value& args);

    std::optional<BDPatch> FindPatch(std::string_view bdid) const;
    std::vector<BDPatch> Patches() const;
    bool Unregister(std::string_view bdid);  // leaves the stores alone
    void ClearActions();

private:
    template <class T>
    using ByText = OrderedMap<std::string, T>;

    template <class T>
    T CopyOf(const ByText<T>& store, std::string_view key) const;

    static inline BDHUManager* _instance = nullptr;

    // Not held while a patch runs, so that a patch may wait for a thread that passes a patch point. Recursive, because
    // destroying a stored value may run one.
    mutable std::recursive_mutex _lock;
    ByText<BDPatch> _patches;
    ByText<Function> _functions;
    ByText<std::vector<Action>> _actions;  // keyed by "<class id>_<point>"
    ByText<ByText<Value>> _placeHolders;   // keyed by class id, then point
};

}  // namespace rail
