#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "base/error/exception.h"

namespace rail {

// A ring buffer that overwrites its oldest item when full. Indices start at the write position, so in a full ring 0 is
// the oldest; otherwise the items occupy the last `length` indices.
template <class T>
class LoopQueue {
public:
    explicit LoopQueue(std::int32_t givenCapability)
        : capability(givenCapability), data(static_cast<std::size_t>(givenCapability)) {}

    void Push(T item) {
        data[At(ptr)] = std::move(item);
        Forward();
    }
    T Pop() {  // undoes the last push
        if (length == 0) throw InvalidOperationException("循环队列当前有效长度是0，无法执行Pop()操作");
        ptr = Before();
        --length;
        return data[At(ptr)];
    }
    void Forward() {  // advances like a push, without writing
        ptr = (ptr + 1) % capability;
        length = std::min(length + 1, capability);
    }

    const T& Next() const { return data[At(ptr)]; }  // the slot that the next push overwrites
    const T& Current() const { return data[At(Before())]; }
    T& operator[](std::int32_t index) { return data[Slot(index)]; }
    const T& operator[](std::int32_t index) const { return data[Slot(index)]; }

    const std::int32_t capability;
    std::vector<T> data;
    std::int32_t ptr = 0;  // the write position
    std::int32_t length = 0;

private:
    static std::size_t At(std::int32_t slot) { return static_cast<std::size_t>(slot); }
    std::int32_t Before() const { return (ptr == 0 ? capability : ptr) - 1; }
    std::size_t Slot(std::int32_t index) const {
        if (index < 0) throw OutOfRangeException("a ring has no item " + std::to_string(index));
        return (At(index) + At(ptr)) % At(capability);
    }
};

}  // namespace rail
