#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "base/registry/convert.h"

// What all SDK classes share: their log, their patch points, JSON, and calls of vendor SDKs.
namespace rail::online {

// The game's own class on Android, and the engine's activity there.
inline constexpr std::string_view gameHelperClass = "com.tolvan.pirn.GameHelper";
inline constexpr std::string_view playerActivityClass = "rail.engine.PlayerActivity";

// Never pass these a token, password or signed order.
struct MSdkLog {
    static void Log(std::string_view log);
    static void LogPay(std::string_view log);

    static inline bool LogEnable = true;
    static inline std::int32_t PayLogLevel = 0;  // `LogPay` writes when it is positive
};

struct MSdkBreakHelper {
    // Returns whether a patch took the point over.
    static bool Break(std::string_view bdid, std::string_view label, Object* from, const Value& args = {});

    static inline bool UseBDBreak = true;
};

// An operation's pair of patch points:
//
//     const SdkPatchPoints points("SolarEngineReporter", "TrackLogin", this);
//     if (points.Before()) return;
//     …
//     points.After();
class SdkPatchPoints {
public:
    SdkPatchPoints(std::string_view bdid, std::string_view operation, Object* from, Value args = {})
        : _bdid(bdid), _operation(operation), _from(from), _args(std::move(args)) {}

    [[nodiscard]] bool Before() const {
        return MSdkBreakHelper::Break(_bdid, String("before", _operation), _from, _args);
    }
    void After() const { MSdkBreakHelper::Break(_bdid, String("after", _operation), _from, _args); }
    void Around(const std::function<void()>& body = {}) const;  // both, unless a patch takes the first over

private:
    std::string_view _bdid, _operation;
    Object* _from;
    Value _args;
};

// Takes a copy, because a callback may replace itself.
template <class F, class... A>
void CallIfSet(std::function<F> callback, const A&... arguments) {
    if (callback) callback(arguments...);
}

Value ListOf(std::vector<Value> items);
Value MapOf(std::initializer_list<std::pair<const char*, Value>> members);

template <class T>
Value ToValue(const T& value) {
    return Convert<T>::Box(value);
}

// Compact JSON of nested `MapOf` and `ListOf`.
std::string ToJson(const Value& tree);
// Indented JSON of a registered struct, one member per field.
std::string RecordJson(const Class& type, const void* record);
template <class T>
std::string RecordJson(const T& record) {
    return RecordJson(ClassIn(slotOf<T>), &record);
}

// A parsed JSON object. Reading a member of another type throws, as does a missing one without a fallback.
class JsonObject {
public:
    explicit JsonObject(std::string_view json);  // throws FormatException for anything but an object

    Value Member(std::string_view name) const;  // null if missing
    String Text(std::string_view name) const;
    String TextOr(std::string_view name, const String& fallback) const;
    std::int32_t Integer(std::string_view name) const;

private:
    Value _tree;
};

// Calls a vendor's SDK. Where it isn't installed, nothing happens and the result is null.
Value CallVendor(std::string_view sdk, std::string_view operation, std::vector<Value> arguments = {});
bool IsVendorInstalled(std::string_view sdk);  // check before waiting for its callback

}  // namespace rail::online
