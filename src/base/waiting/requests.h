#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace rail {

// The requests of one owner that wait for an answer, oldest first. `T` is the callback, or a struct that contains it.
// A request is handed out once, so a second answer finds nothing:
//
//     const auto ticket = _requests.Add(std::move(callback));
//     peer.Ask([self = Ref(this), ticket](int answer) {
//         if (const auto callback = self ? self->_requests.Take(ticket) : nullptr) callback(answer);
//     });
template <class T>
class Requests {
public:
    using Ticket = std::uint64_t;  // never 0

    Ticket Add(T request) {
        _waiting.push_back({++_lastTicket, std::move(request)});
        return _lastTicket;
    }

    // All return an empty `T` if no such request waits any more.
    T Take(Ticket ticket) { return Remove(std::ranges::find(_waiting, ticket, &Entry::ticket)); }
    // For peers whose answers carry no ticket: the oldest request that fits.
    template <class Fits>
    T TakeFirst(const Fits& fits) {
        return Remove(std::ranges::find_if(_waiting, fits, &Entry::request));
    }
    T TakeFirst() { return Remove(_waiting.begin()); }

private:
    struct Entry {
        Ticket ticket;
        T request;
    };

    T Remove(typename std::vector<Entry>::iterator found) {
        if (found == _waiting.end()) return T{};
        T request = std::move(found->request);
        _waiting.erase(found);
        return request;
    }

    std::vector<Entry> _waiting;
    Ticket _lastTicket = 0;
};

}  // namespace rail
