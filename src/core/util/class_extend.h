#pragma once

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <list>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "engine/math/rect.h"
#include "engine/math/vector.h"

namespace rail {

namespace engine {
class Animation;
}  // namespace engine

// Small helpers for containers, rectangles, vectors and scene objects.
class ClassExtend {
public:
    // Returns a default value (null, 0 or false) for a missing key.
    template <class Map>
    static typename Map::mapped_type Get(const Map& map, const typename Map::key_type& key) {
        const auto found = map.find(key);
        return found == map.end() ? typename Map::mapped_type() : found->second;
    }
    template <class T>
    static T Get(const std::vector<T>& list, std::ptrdiff_t index) {
        return index >= 0 && index < std::ssize(list) ? list[static_cast<std::size_t>(index)] : T();
    }

    // Returns the value for the key, inserting a new one if it is missing.
    template <class Map>
    static typename Map::mapped_type& GetNewIfNo(Map& map, const typename Map::key_type& key) {
        return map.try_emplace(key).first->second;
    }

    // Not deterministic: don't use it in battles.
    template <class T>
    static void Shuffle(std::vector<T>& list) {
        std::minstd_rand generator(std::random_device{}());
        for (std::size_t last = list.size(); last > 1; --last) {
            const auto picked = std::uniform_int_distribution<std::size_t>(0, last - 1)(generator);
            std::swap(list[picked], list[last - 1]);
        }
    }

    // A stable insertion sort; `comparison` returns <0, 0 or >0. Lists are short, and even an inconsistent comparison
    // must give the same order on every machine.
    template <class T, class Comparison>
    static void SortEx(std::vector<T>& list, const Comparison& comparison) {
        for (std::size_t i = 1; i < list.size(); ++i) {
            std::size_t place = i;
            while (place > 0 && comparison(std::as_const(list[place - 1]), std::as_const(list[i])) > 0) --place;
            const auto start = list.begin() + static_cast<std::ptrdiff_t>(place);
            const auto item = list.begin() + static_cast<std::ptrdiff_t>(i);
            std::rotate(start, item, item + 1);
        }
    }
    template <class T, class Comparison>
    static void SortEx(std::list<T>& list, const Comparison& comparison) {
        if (list.empty()) return;
        for (auto item = std::next(list.begin()); item != list.end();) {
            const auto next = std::next(item);
            auto place = item;
            while (place != list.begin() && comparison(std::as_const(*item), std::as_const(*std::prev(place))) < 0)
                --place;
            list.splice(place, list, item);
            item = next;
        }
    }

    static constexpr engine::Rect ScaleSizeBy(const engine::Rect& rect, float scale,
                                              const engine::Vector2& pivotPoint) {
        return engine::Rect::FromCorners((rect.Min() - pivotPoint) * scale + pivotPoint,
                                         (rect.Max() - pivotPoint) * scale + pivotPoint);
    }

    // Rotated 90 degrees in the ground plane.
    static constexpr engine::Vector3 HorizontalLeft(const engine::Vector3& v) { return {-v.z, 0, v.x}; }
    static constexpr engine::Vector3 HorizontalRight(const engine::Vector3& v) { return {v.z, 0, -v.x}; }

    // `owner` is a game object or any of its components.
    template <class T, class Owner>
    static T& AddComponentIfNoExist(Owner& owner) {
        if constexpr (requires { owner.Owner(); }) {
            return AddComponentIfNoExist<T>(owner.Owner());
        } else {
            T* found = owner.template GetComponent<T>();
            return found != nullptr ? *found : owner.template AddComponent<T>();
        }
    }

    static std::vector<std::string> GetNames(const engine::Animation* ani);  // the clip names, skipping unnamed clips
};

// A three-way comparer that never returns 0, so sorted containers keep duplicate keys. Usable with `SortEx`; a
// `std::multimap` doesn't need it.
template <class T>
struct RepeatableComparer {
    static int Compare(const T& a, const T& b) { return b < a ? 1 : -1; }
};

}  // namespace rail
