#pragma once

#include <cstdint>

#include "data/framework/product.h"

namespace rail {
class MapEventApplyProductShellCA;
class MapEventCA;
class MapEventMoveCameraCA;
class MapEventSetFlagCA;
class MapEventUICA;
}  // namespace rail

namespace rail::story {

// A small action that a session, a pin or a script triggers. Whoever applies it recycles it.
class MapEventBase : public ProductOf<MapEventCA> {
public:
    void RecyclePrivate() override;

    // If `Execute` throws, the error goes to `OnErrorShell` and its message is returned.
    Value OnApply(const Value& context, const Value& args, const OnEnd& onEnd, const OnCancel& onCancel,
                  const OnError& onError) override;
    virtual Value Execute(const Value& args);   // this version leaves the event to Lua
    void OnErrorShell(const Exception& error);  // throws it unless there is an error callback
    void ReleaseRes();                          // drops the callbacks

protected:
    // These return false if there is no such callback.
    bool ReportEnd(const Value& returnValue = {});
    bool ReportCancel();  // it shuts a waiting script

private:
    OnEnd _onEnd;
    OnCancel _onCancel;
    OnError _onError;
};

// Opens a panel, the one that the arguments name or else the record's, and waits for the player's decision.
class MapEventUI final : public ProductOf<MapEventUICA, MapEventBase> {
public:
    Value Execute(const Value& args) override;
    void OnUIConfirm();
    void OnUICancel();

    Value saveArgs;
};

class MapEventMoveCamera final : public ProductOf<MapEventMoveCameraCA, MapEventBase> {
public:
    Value Execute(const Value& args) override;
    void OnMoveCompleted() { ReportEnd(); }
};

// Applies another row with fixed arguments. It never reports an end.
class MapEventApplyProductShell final : public ProductOf<MapEventApplyProductShellCA, MapEventBase> {
public:
    Value Execute(const Value& args) override;
};

// Has Lua store flags on the server, and ends with the server's answer as a map.
class MapEventProtocol final : public ProductOf<MapEventSetFlagCA, MapEventBase> {
public:
    static inline std::int32_t auto_sid = 1;

    void InitParams() override;
    Value Execute(const Value& args) override;
    void Answer(const String& json);  // anything but a JSON object is an error

    std::int32_t sid = 0;  // pairs the answer with the request
    String group;
};

}  // namespace rail::story
