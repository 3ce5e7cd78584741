#pragma once

#include <string>

#include "base/value/value.h"
#include "engine/time/routine.h"

namespace rail::online {

class GameSdkHelper {
public:
    static inline bool IosSdkInitMustAttAgree = false;

    static String GetDeviceId();                                 // the analytics SDK's; null without one
    static String Identifier();                                  // the application's package
    static bool TryUseSdkForceUpdatePackage() { return false; }  // no SDK takes over a forced update
    static bool IsIOSATTOk() { return true; }                    // tracking consent never blocks the start
    static bool IsZumazumaSelfTest();

    static void CallCoroutine(engine::Routine enumerator);  // on the facade, which survives scene changes
    // Writes a PNG to `ScreenshotPath` at the end of the frame.
    static engine::Routine TakeScreenshot(std::string pictureName);
    static std::string ScreenshotPath(const std::string& pictureName);  // throws for a name with folders

    static bool IsString(const Value& obj) { return obj.Kind() == ValueKind::Text; }
    static bool IsIntSeries(const Value& obj) { return obj.IsInteger(); }
    static bool IsFloatSeries(const Value& obj) { return obj.IsNumber() && !obj.IsInteger(); }
    static bool IsNumeric(const Value& obj) { return obj.IsNumber(); }
};

}  // namespace rail::online
