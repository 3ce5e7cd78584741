#pragma once

#include "base/text/string.h"
#include "records/enum_event.h"

namespace rail {

// An event id together with the types of its arguments. Objects are passed as pointers.
template <class... A>
struct EventOf {
    constexpr EventOf() = default;  // for a field that is set later
    constexpr explicit EventOf(Enum_Event eventType) : id(eventType) {}
    friend constexpr bool operator==(EventOf, EventOf) = default;

    Enum_Event id = static_cast<Enum_Event>(-1);
};

// Each event is declared once: here, or in battle/events.h.
namespace Events {

inline constexpr EventOf<String> OpenPanel{Enum_Event::OpenPanel};  // the panel's url
inline constexpr EventOf<> OrderPlotStatus{Enum_Event::OrderPlotStatus};
inline constexpr EventOf<> VideoStop{Enum_Event::VideoStop};
inline constexpr EventOf<> CloseLoading{Enum_Event::CloseLoading};
inline constexpr EventOf<> OnPerSecond{Enum_Event::OnPerSecond};
inline constexpr EventOf<> FurnitureFurGroupChange{Enum_Event::FurnitureFurGroupChange};

}  // namespace Events

}  // namespace rail
