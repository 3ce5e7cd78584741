/*
 * Constructs the I/O error event, which keeps only its type and logs each construction.
 */
#include "script/events/event.h"

#include "script/dynamic/framework_log.h"

namespace rail::as3r {

IOErrorEvent::IOErrorEvent(const String& givenType, bool, bool, const String&, std::int32_t) : ErrorEvent(givenType) {
    TZKRLogDebugger::CLog("IOErrorEvent::构造 TODO");
}

}  // namespace rail::as3r
