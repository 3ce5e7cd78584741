/*
 * Turns control points into a smooth curve that is read by the distance along it. SetPoints
 * samples the curve once into two parallel lists, the poses and the distance at each. LocalPoseAt
 * then searches the distances and blends the two poses around the one asked for. The distances
 * start at 0 and strictly increase, which the search and its division depend on.
 */
#include "engine/spline/spline.h"

#include <algorithm>
#include <cmath>

#include "base/error/exception.h"
#include "engine/scene/transform.h"

namespace rail::engine {
namespace {

constexpr int samplesPerBend = 16;

// The unit tangent at a control point: halfway between the directions of its two chords.
Vector3 DirectionAtPoint(const std::vector<Vector3>& points, std::size_t index) {
    const Vector3 in = index > 0 ? Normalize(points[index] - points[index - 1]) : Vector3{};
    const Vector3 out = index + 1 < points.size() ? Normalize(points[index + 1] - points[index]) : Vector3{};
    const Vector3 between = Normalize(in + out);
    // Where the path turns straight back the two directions cancel out, and the way out is used.
    return between == Vector3::zero ? out : between;
}

// A cubic Hermite curve. Its tangents are as long as its chord, so it doesn't overshoot where the control points are
// spaced unevenly.
Spline::Pose PoseBetween(const Spline::Pose& from, const Spline::Pose& to, float t) {
    const Vector3 chord = to.point - from.point;
    const Vector3 start = from.tangent * Length(chord), end = to.tangent * Length(chord);
    const Vector3 square = 3 * chord - 2 * start - end, cube = start + end - 2 * chord;
    // At t = 1 the three terms add up to the chord, so the curve ends at to.point. The tangent is
    // the derivative.
    return {.point = from.point + (start + (square + cube * t) * t) * t,
            .tangent = Normalize(start + (2 * square + 3 * t * cube) * t)};
}

}  // namespace

void Spline::SetPoints(std::vector<Vector3> points) {
    std::vector<Vector3> distinct = points;
    // Equal neighbours would have a chord without a direction. Only neighbours are compared, so a
    // path may return to an earlier point.
    distinct.erase(std::unique(distinct.begin(), distinct.end(), Approximately<Vector3>), distinct.end());
    std::vector<float> distances{0};
    std::vector<Pose> samples{{.point = distinct.empty() ? Vector3{} : distinct.front(),
                               .tangent = distinct.size() < 2 ? Vector3::forward : DirectionAtPoint(distinct, 0)}};
    double length = 0;
    for (std::size_t i = 1; i < distinct.size(); ++i) {
        const Pose from{distinct[i - 1], DirectionAtPoint(distinct, i - 1)};
        const Pose to{distinct[i], DirectionAtPoint(distinct, i)};
        const Vector3 along = Normalize(to.point - from.point);
        // A straight piece needs only its end, since reading between two samples is already
        // linear.
        const int count = Approximately(from.tangent, along) && Approximately(to.tangent, along) ? 1 : samplesPerBend;
        for (int k = 1; k <= count; ++k) {
            const Pose sample = k == count ? to : PoseBetween(from, to, static_cast<float>(k) / samplesPerBend);
            const double reached = length + Distance(samples.back().point, sample.point);
            if (!std::isfinite(static_cast<float>(reached)))
                throw ArgumentException("a spline's points must be finite");
            // A step too short to change the float distance is skipped, as it would make
            // LocalPoseAt divide by zero. The next step is measured from the last kept sample and
            // so covers it.
            if (static_cast<float>(reached) == distances.back()) continue;
            length = reached;
            distances.push_back(static_cast<float>(length));
            samples.push_back(sample);
        }
    }
    // Stored only now, so a throw above leaves the old curve whole.
    _points = std::move(points);
    _distances = std::move(distances);
    _samples = std::move(samples);
}

Spline::Pose Spline::LocalPoseAt(float distance) const {
    // With distances 0, 2 and 6, a distance of 3 finds index 2 and blends a quarter of the way
    // from sample 1 to sample 2. Before the start and past the end, the curve goes on straight
    // along the outermost tangent.
    const auto next = static_cast<std::size_t>(std::ranges::upper_bound(_distances, distance) - _distances.begin());
    if (next == 0 || next == _samples.size()) {
        const std::size_t end = next == 0 ? 0 : next - 1;
        const Pose& pose = _samples[end];
        return {.point = pose.point + pose.tangent * (distance - _distances[end]), .tangent = pose.tangent};
    }
    const Pose &from = _samples[next - 1], &to = _samples[next];
    const float part = (distance - _distances[next - 1]) / (_distances[next] - _distances[next - 1]);
    return {.point = LerpUnclamped(from.point, to.point, part),
            .tangent = LerpUnclamped(from.tangent, to.tangent, part)};
}

Vector3 Spline::PointAt(float distance) const { return GetTransform().TransformPoint(LocalPoseAt(distance).point); }

Vector3 Spline::TangentAt(float distance) const { return Normalize(LocalPoseAt(distance).tangent); }

}  // namespace rail::engine
