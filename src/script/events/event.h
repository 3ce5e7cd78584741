#pragma once

#include <cstdint>
#include <string_view>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/text/string.h"

namespace rail::as3r {

// The event passed to listeners. Apart from the type, only `stopFlag` matters: setting it stops the dispatch.
class Event : public Object {
public:
    static constexpr std::string_view ENTER_FRAME = "enterFrame";
    static constexpr std::string_view CONNECT = "connect";
    static constexpr std::string_view CLOSE = "close";

    explicit Event(const String& givenType = {}) : type(givenType) {}
    virtual Shared<Event> clone() const { return MakeShared<Event>(type); }  // copies only the type

    // No-ops that scripts may call.
    void stopPropagation() {}
    void preventDefault() {}
    void stopImmediatePropagation() {}

    String type;
    bool bubbles = false;
    bool cancelable = false;
    bool stopFlag = false;
    std::uint32_t eventPhase = 0;
    Ref<Object> currentTarget;
    Ref<Object> target;
};

// The events below ignore constructor arguments that they have no field for.

class TextEvent : public Event {
public:
    using Event::Event;

    String text;
};

class ErrorEvent : public TextEvent {
public:
    using TextEvent::TextEvent;
    ErrorEvent(const String& givenType, bool, bool, const String&, std::int32_t) : TextEvent(givenType) {}

    std::int32_t errorID = 0;
};

class IOErrorEvent : public ErrorEvent {
public:
    static constexpr std::string_view IO_ERROR = "ioError";

    IOErrorEvent(const String& givenType, bool bubbles, bool cancelable, const String& text, std::int32_t id);

    String STANDARD_OUTPUT_IO_ERROR = "standardOutputIoError";
};

class ProgressEvent : public Event {
public:
    static constexpr std::string_view SOCKET_DATA = "socketData";

    using Event::Event;
    ProgressEvent(const String& givenType, bool, bool, double, double) : Event(givenType) {}

    double bytesLoaded = 0;
    double bytesTotal = 0;
};

class SecurityErrorEvent : public Object {};

}  // namespace rail::as3r
