#pragma once

#include <cmath>
#include <cstdint>
#include <map>
#include <vector>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/spline/spline_follower.h"

// A position is a distance from the start of a segment's spline. A remaining distance is what is left to the segment's
// end in the direction of travel. Scripts and route events use remaining distances.
namespace rail::engine {
class LuaTable;
}

namespace rail::train {

using Direction = engine::SplineDirection;

// Converts a position to a remaining distance, and back.
constexpr float RemainingAt(float position, float length, Direction direction) {
    return direction == Direction::Backward ? position : length - position;
}

// One event on a segment.
struct PathEvent {
    std::int32_t id = 0;  // in the route event table
    std::int32_t areaId = 0;
    float distance = 0;  // remaining
    std::int32_t lv = 0;

    friend bool operator==(const PathEvent& a, const PathEvent& b) {
        return a.id == b.id && std::abs(a.distance - b.distance) < 0.1f;
    }
};

// One segment of a route. Events leave its lists as they are finished.
class PathInfo : public Object {
public:
    static Shared<PathInfo> Read(const engine::LuaTable& table);  // throws for a field of the wrong type

    Direction TravelDirection() const { return isForward ? Direction::Forward : Direction::Backward; }
    double RouteEnd() const { return routeStart + length; }
    float EndTowards(Direction direction) const { return direction == Direction::Forward ? length : 0; }

    String name;  // of its spline
    bool isForward = false;
    std::int32_t targetId = 0;  // the stations at its ends
    std::int32_t beginId = 0;
    float length = 0;
    std::vector<PathEvent> events;        // encounters, in travel order
    std::vector<PathEvent> needleEvents;  // stop points, in travel order
    std::vector<PathEvent> box_events;
    std::map<String, String> click_level_events;
    std::int32_t lineId = 0;

    bool hasEventList = false;  // the script gave `events`, even if empty
    double routeStart = 0;      // the total length of the segments before it
};

// The segments of a journey, in travel order. Distances along it cost the same however long it is.
class Route {
public:
    void Append(Shared<PathInfo> segment);
    void Clear();

    const std::vector<Shared<PathInfo>>& Segments() const { return _segments; }
    int Count() const { return static_cast<int>(_segments.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    PathInfo& Get(int index) const;  // throws OutOfRangeException

    // The distances from a position on a segment to the two ends of the route.
    float ToEnd(int index, float position) const;
    float ToStart(int index, float position) const;
    float AfterSegment(int index) const;  // the total length of the later segments

private:
    std::vector<Shared<PathInfo>> _segments;
    double _length = 0;
};

}  // namespace rail::train
