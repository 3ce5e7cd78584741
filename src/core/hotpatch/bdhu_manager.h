#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/object/object.h"
#include "base/text/string.h"
#include "base/value/value.h"

namespace rail {

// Runs hot patches before and after the game's operations, or in their place. Each class id has at most one patch,
// which handles all of the class's patch points.
class BDHUManager : public Object {
public:
    static constexpr int PATCH_TYPE_FUNC = 6;
    static constexpr int PATCH_TYPE_REGISTERED_ACTIONS = 8;
    static constexpr int PATCH_TYPE_PH_BREAK = 10;     // skips the operation and returns the stored value
    static constexpr int PATCH_TYPE_PH_CONTINUE = 11;  // sets the stored value but runs the operation

    using Function =
        std::function<void(std::string_view bdid, std::string_view label, Object* from, const Value& args)>;
    using Action = std::function<void(Object* from, const Value& args)>;

    static BDHUManager* Instance() { return _instance; }
    static void InitInstance();

    // Returns true if the caller must skip the operation and return `SaveRt` instead.
    bool BDBreak(std::string_view bdid, std::string_view label, Object* from, const Value& args);
    static bool HasBDID(std::string_view bdid);
    // The result of the last patch that ran on this thread. Read it right after `BDBreak`.
    static const Value& SaveRt();
    static void SetSaveRt(const Value& value);
    void SetBreakFlag();

    void AddPatch(const String& bdid, int type, const String& name);
    void RemovePatch(std::string_view bdid);
    void PushFunc(std::string_view key, Function function);
    void PushPlaceHolder(std::string_view bdid, std::string_view label, const Value& value);
    void RegisterCSharpPatchs(std::string_view bdid, std::string_view label, Action action);
    void Clear();
    void GC(bool, bool) {}  // called between scenes to free the patch scripts' memory

private:
    struct Patch {
        int type;
        String name;  // for kind 6, the function's key
    };
    template <class T>
    using ByText = std::unordered_map<std::string, T>;

    Value RunPatch(std::string_view bdid, std::string_view label, Object* from, const Value& args);

    static inline BDHUManager* _instance = nullptr;

    std::recursive_mutex _lock;  // a patch may call patched operations
    ByText<Patch> _patches;
    ByText<Function> _functions;
    ByText<std::vector<Action>> _actions;  // keyed by "<class id>_<point>"
    ByText<ByText<Value>> _placeHolders;   // keyed by class id, then point
};

}  // namespace rail
