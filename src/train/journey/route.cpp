/*
 * Reads segments from script tables and chains them into a route. Append notes where each segment
 * starts, so distances need no loop over the others. A segment's length must therefore not change
 * once it is appended.
 */
#include "train/journey/route.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/lua/value.h"

namespace rail::train {

Shared<PathInfo> PathInfo::Read(const engine::LuaTable& table) {
    auto segment = MakeShared<PathInfo>();
    const auto read = [&]<class T>(const char* key, T& field) { field = table.GetOr<T>(key, T()); };
    read("name", segment->name);
    read("isForward", segment->isForward);
    read("targetId", segment->targetId);
    read("beginId", segment->beginId);
    read("length", segment->length);
    read("events", segment->events);
    read("needleEvents", segment->needleEvents);
    read("box_events", segment->box_events);
    read("click_level_events", segment->click_level_events);
    read("lineId", segment->lineId);
    // A missing list and an empty one both read as empty above, so the difference is kept here.
    segment->hasEventList = !table.Get("events").IsNull();
    return segment;
}

void Route::Append(Shared<PathInfo> segment) {
    // Taken before the length is added: segments of 100 and 50 start at 0 and 100.
    segment->routeStart = _length;
    _length += segment->length;
    _segments.push_back(std::move(segment));
}

void Route::Clear() {
    _segments.clear();
    _length = 0;
}

PathInfo& Route::Get(int index) const {
    if (!Has(index)) throw OutOfRangeException(Format("a route of {0} segments has no segment {1}", Count(), index));
    return *_segments[index];
}

float Route::ToEnd(int index, float position) const {
    const PathInfo& segment = Get(index);
    // Forward at position 30 on the first of those, this gives 70 + 50 = 120.
    return RemainingAt(position, segment.length, segment.TravelDirection()) + AfterSegment(index);
}

float Route::ToStart(int index, float position) const {
    const PathInfo& segment = Get(index);
    return RemainingAt(position, segment.length, Opposite(segment.TravelDirection())) +
           static_cast<float>(segment.routeStart);
}

// Subtracts in double and only then narrows, which keeps long routes precise.
float Route::AfterSegment(int index) const { return static_cast<float>(_length - Get(index).RouteEnd()); }

}  // namespace rail::train
