/*
 * Registers the event classes and their dispatcher with the class registry, so that scripts can
 * construct them, use their fields and call their methods. The tables pair each constant's script
 * name with its string, and AddTypes publishes them as static fields of the class they belong to.
 * Two small adapters convert listeners before they reach the dispatcher. DescribeEvents ties this
 * together, adding each event class after the one it derives from.
 */
#include "script/events/event_classes.h"

#include "base/registry/class_builder.h"
#include "script/access/closures.h"
#include "script/events/event.h"
#include "script/events/event_dispatcher.h"

namespace rail::as3r {

namespace {

// An event type's constant name and its string value.
struct EventType {
    std::string_view constant;
    // A String object rather than a view, because AddTypes registers the address of this member as
    // the static field.
    String type;
};

template <class E, std::size_t N>
void AddTypes(ClassBuilder<E>& builder, const EventType (&types)[N]) {
    // The row must be a reference: a copy would hand StaticField the address of a local that dies
    // after each pass. The tables have static storage, so the addresses passed here stay valid
    // while the program runs.
    for (const EventType& row : types) builder.StaticField(row.constant, &row.type);
}

// Scripts read these as static fields, so Event.CLOSE gives "close". Entries that C++ code also
// names take their string from the Event constant, which keeps both sides equal. A call to
// DescribeEvents from another file's static initializer could come before these strings are built.
const EventType eventTypes[] = {
    {"ACTIVATE", "activate"},
    {"ADDED", "added"},
    {"ADDED_TO_STAGE", "addedToStage"},
    {"BROWSER_ZOOM_CHANGE", "browserZoomChange"},
    {"CANCEL", "cancel"},
    {"CHANGE", "change"},
    {"CHANNEL_MESSAGE", "channelMessage"},
    {"CHANNEL_STATE", "channelState"},
    {"CLEAR", "clear"},
    {"CLOSE", Event::CLOSE},
    {"CLOSING", "closing"},
    {"COMPLETE", "complete"},
    {"CONNECT", Event::CONNECT},
    {"CONTEXT3D_CREATE", "context3DCreate"},
    {"COPY", "copy"},
    {"CUT", "cut"},
    {"DEACTIVATE", "deactivate"},
    {"DISPLAYING", "displaying"},
    {"ENTER_FRAME", Event::ENTER_FRAME},
    {"EXIT_FRAME", "exitFrame"},
    {"EXITING", "exiting"},
    {"FRAME_CONSTRUCTED", "frameConstructed"},
    {"FRAME_LABEL", "frameLabel"},
    {"FULLSCREEN", "fullScreen"},
    {"HTML_BOUNDS_CHANGE", "htmlBoundsChange"},
    {"HTML_DOM_INITIALIZE", "htmlDOMInitialize"},
    {"HTML_RENDER", "htmlRender"},
    {"ID3", "id3"},
    {"INIT", "init"},
    {"LOCATION_CHANGE", "locationChange"},
    {"MOUSE_LEAVE", "mouseLeave"},
    {"NETWORK_CHANGE", "networkChange"},
    {"OPEN", "open"},
    {"PASTE", "paste"},
    {"PREPARING", "preparing"},
    {"REMOVED", "removed"},
    {"REMOVED_FROM_STAGE", "removedFromStage"},
    {"RENDER", "render"},
    {"RESIZE", "resize"},
    {"SCROLL", "scroll"},
    {"SELECT", "select"},
    {"SELECT_ALL", "selectAll"},
    {"SOUND_COMPLETE", "soundComplete"},
    {"STANDARD_ERROR_CLOSE", "standardErrorClose"},
    {"STANDARD_INPUT_CLOSE", "standardInputClose"},
    {"STANDARD_OUTPUT_CLOSE", "standardOutputClose"},
    {"SUSPEND", "suspend"},
    {"TAB_CHILDREN_CHANGE", "tabChildrenChange"},
    {"TAB_ENABLED_CHANGE", "tabEnabledChange"},
    {"TAB_INDEX_CHANGE", "tabIndexChange"},
    {"TEXT_INTERACTION_MODE_CHANGE", "textInteractionModeChange"},
    {"TEXTURE_READY", "textureReady"},
    {"UNLOAD", "unload"},
    {"USER_IDLE", "userIdle"},
    {"USER_PRESENT", "userPresent"},
    {"VIDEO_FRAME", "videoFrame"},
    {"WORKER_STATE", "workerState"},
};

const EventType textEventTypes[] = {{"LINK", "link"}, {"TEXT_INPUT", "textInput"}};

// STANDARD_OUTPUT_IO_ERROR isn't listed because IOErrorEvent holds it as an instance field.
// DescribeEvents registers it separately, so scripts reach it through an event object and not
// through the class.
const EventType ioErrorEventTypes[] = {
    {"IO_ERROR", IOErrorEvent::IO_ERROR},
    {"STANDARD_ERROR_IO_ERROR", "standardErrorIoError"},
    {"STANDARD_INPUT_IO_ERROR", "standardInputIoError"},
};

const EventType progressEventTypes[] = {
    {"PROGRESS", "progress"},
    {"SOCKET_DATA", ProgressEvent::SOCKET_DATA},
    {"STANDARD_ERROR_DATA", "standardErrorData"},
    {"STANDARD_INPUT_PROGRESS", "standardInputProgress"},
    {"STANDARD_OUTPUT_DATA", "standardOutputData"},
};

const EventType securityErrorEventTypes[] = {{"SECURITY_ERROR", "securityError"}};

// Accepts listeners from Lua as well as script closures.
void AddListener(EventDispatcher& dispatcher, const String& type, const Shared<Callable>& listener, bool useCapture,
                 std::int32_t priority, bool useWeakReference) {
    // A free function can be registered as a method, with the dispatcher as its first parameter.
    // That leaves room to convert the listener to the closure type that addEventListener takes.
    dispatcher.addEventListener(type, DelegateClosure::From(listener), useCapture, priority, useWeakReference);
}

void RemoveListener(EventDispatcher& dispatcher, const String& type, const Shared<Callable>& listener,
                    bool useCapture) {
    // Uses the same conversion as AddListener, so that the dispatcher gets the same kind of
    // closure to look for as it was given. Unlike adding, removal takes the closure by reference,
    // and the temporary lives until the call returns.
    dispatcher.removeEventListener(type, *DelegateClosure::From(listener), useCapture);
}

}  // namespace

void DescribeEvents(ClassRegistry& classes) {
    // The builder is kept in a variable because AddTypes needs it after the chain. The type
    // defaults to null, so scripts can construct an Event without arguments.
    auto event = classes.Add<Event>("as3R.flash.events.Event");
    event.Constructor<const String&>({nullptr})
        .Field("type", &Event::type)
        .Field("bubbles", &Event::bubbles)
        .Field("cancelable", &Event::cancelable)
        .Field("stopFlag", &Event::stopFlag)
        .Field("eventPhase", &Event::eventPhase)
        .Field("currentTarget", &Event::currentTarget)
        .Field("target", &Event::target)
        .Method("clone", &Event::clone)
        .Method("stopPropagation", &Event::stopPropagation)
        .Method("preventDefault", &Event::preventDefault)
        .Method("stopImmediatePropagation", &Event::stopImmediatePropagation);
    AddTypes(event, eventTypes);

    // Only the added field is described here; the base is named in the call to Add. There is no
    // default, so a script must pass the type.
    auto text = classes.Add<TextEvent, Event>("as3R.flash.events.TextEvent");
    text.Constructor<const String&>().Field("text", &TextEvent::text);
    AddTypes(text, textEventTypes);

    // Four defaults for five parameters cover the trailing ones and leave the type required. No
    // table belongs to this class, so the builder needs no variable.
    classes.Add<ErrorEvent, TextEvent>("as3R.flash.events.ErrorEvent")
        .Constructor<const String&, bool, bool, const String&, std::int32_t>({false, false, "", 0})
        .Field("errorID", &ErrorEvent::errorID);

    auto ioError = classes.Add<IOErrorEvent, ErrorEvent>("as3R.flash.events.IOErrorEvent");
    ioError.Constructor<const String&, bool, bool, const String&, std::int32_t>({false, false, "", 0})
        .Field("STANDARD_OUTPUT_IO_ERROR", &IOErrorEvent::STANDARD_OUTPUT_IO_ERROR);
    AddTypes(ioError, ioErrorEventTypes);

    auto progress = classes.Add<ProgressEvent, Event>("as3R.flash.events.ProgressEvent");
    // All five parameters have defaults, so the type may be left out here, unlike in the error
    // events. The two numbers are accepted but not stored: bytesLoaded and bytesTotal stay 0 until
    // they are set.
    progress.Constructor<const String&, bool, bool, double, double>({nullptr, false, false, 0.0, 0.0})
        .Field("bytesLoaded", &ProgressEvent::bytesLoaded)
        .Field("bytesTotal", &ProgressEvent::bytesTotal);
    AddTypes(progress, progressEventTypes);

    // Added without a base because the C++ class derives from Object, not Event. It has no type or
    // other event fields, and serves scripts through its one constant.
    auto security = classes.Add<SecurityErrorEvent>("as3R.flash.events.SecurityErrorEvent");
    security.Constructor<>();
    AddTypes(security, securityErrorEventTypes);

    // Adding and removing go through the adapters above; the other methods are bound directly. The
    // defaults fill the trailing parameters, so a script may pass just a type and a listener,
    // which means no capture, priority 0 and no weak reference. dispatchEvent is registered twice
    // under one name, for an event and for a bare type string, and the casts are needed to choose
    // between the C++ overloads.
    classes.Add<EventDispatcher, AirObject>("as3R.flash.events.EventDispatcher")
        .Constructor<>()
        .Method("addEventListener", AddListener, {false, 0, false})
        .Method("removeEventListener", RemoveListener, {false})
        .Method("removeEventListeners", &EventDispatcher::removeEventListeners)
        .Method("dispatchEvent", static_cast<void (EventDispatcher::*)(Event&)>(&EventDispatcher::dispatchEvent))
        .Method("dispatchEvent", static_cast<void (EventDispatcher::*)(const String&)>(&EventDispatcher::dispatchEvent))
        .Method("hasEventListener", &EventDispatcher::hasEventListener)
        .Method("willTrigger", &EventDispatcher::willTrigger);
}

}  // namespace rail::as3r
