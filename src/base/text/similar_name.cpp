#include "base/text/similar_name.h"

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

#include "base/text/format.h"
#include "base/text/lower_case.h"

namespace rail {

namespace {

// How many letters must be added, removed or exchanged to turn one text into the other.
std::size_t EditDistance(std::string_view from, std::string_view to) {
    std::vector<std::size_t> row(to.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 0; i < from.size(); ++i) {
        std::size_t diagonal = std::exchange(row[0], i + 1);
        for (std::size_t k = 0; k < to.size(); ++k) {
            const std::size_t exchanged = diagonal + (from[i] == to[k] ? 0 : 1);
            diagonal = std::exchange(row[k + 1], std::min({exchanged, row[k] + 1, row[k + 1] + 1}));
        }
    }
    return row.back();
}

}  // namespace

std::string DidYouMean(std::string_view name, std::span<const std::string_view> candidates) {
    const std::string wanted = ToLowerAscii(name);
    std::size_t least = name.size() / 3 + 1;  // a misspelt name keeps most of its letters
    std::string_view nearest;
    for (const std::string_view candidate : candidates) {
        const std::size_t distance = EditDistance(wanted, ToLowerAscii(candidate));
        if (distance >= least && (distance > least || !nearest.empty())) continue;
        least = distance;
        nearest = candidate;
    }
    return nearest.empty() ? "" : Format("; did you mean \"{0}\"?", nearest);
}

}  // namespace rail
