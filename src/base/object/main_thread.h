#pragma once

namespace rail {

namespace detail {
constinit inline thread_local bool isMainThread = false;  // set while the program starts; see object.cpp
}

inline bool IsMainThread() { return detail::isMainThread; }

}  // namespace rail
