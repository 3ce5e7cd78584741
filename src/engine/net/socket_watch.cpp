/*
 * Waits for many sockets with a single poll call on one thread. `Wait` queues a one-shot request
 * under the lock and rings an eventfd, so that `Run` rebuilds its poll list. `Run` then takes out
 * the requests whose sockets have events and calls them back.
 */
#include "engine/net/socket_watch.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <iterator>

#include "engine/net/socket.h"
#include "engine/time/callback.h"

namespace rail::engine {

SocketWatch::SocketWatch() : _wakeDescriptor(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

// The flag is set before the wake, so the woken thread finds it. The descriptor is closed only
// after the join, since the thread polls it until then.
SocketWatch::~SocketWatch() {
    {
        const std::lock_guard lock(_lock);
        _isEnding = true;
    }
    Wake();
    if (_thread.joinable()) _thread.join();
    ::close(_wakeDescriptor);
}

void SocketWatch::Wait(std::shared_ptr<Socket> socket, For what, std::function<void()> onReady) {
    {
        const std::lock_guard lock(_lock);
        _waiting.push_back({.socket = std::move(socket), .what = what, .onReady = std::move(onReady)});
        if (!_thread.joinable()) _thread = std::thread([this] { Run(); });
        if (_thread.get_id() == std::this_thread::get_id()) return;  // it rechecks before sleeping
    }
    Wake();
}

void SocketWatch::Wake() { ::eventfd_write(_wakeDescriptor, 1); }

void SocketWatch::Run() {
    while (true) {
        std::vector<pollfd> polled{{.fd = _wakeDescriptor, .events = POLLIN, .revents = 0}};
        {
            const std::lock_guard lock(_lock);
            if (_isEnding) return;
            for (const Waiting& waiting : _waiting) {
                const short events = waiting.what == For::Reading ? POLLIN : POLLOUT;
                polled.push_back({.fd = waiting.socket->Number(), .events = events, .revents = 0});
            }
        }
        ::poll(polled.data(), polled.size(), -1);
        eventfd_t rung = 0;
        ::eventfd_read(_wakeDescriptor, &rung);

        std::vector<Waiting> ready;
        {
            // New waits were only appended after the polled ones.
            const std::lock_guard lock(_lock);
            std::vector<Waiting> left;
            for (std::size_t i = 0; i < _waiting.size(); ++i) {
                // Entry 0 is the eventfd, so wait i has entry i + 1. If two waits were polled,
                // there are three entries; a third wait added meanwhile has i = 2, and 3 < 3
                // fails, so it stays for the next round. Errors and hang-ups count as ready too,
                // since poll reports them unasked.
                const bool isReady = i + 1 < polled.size() && polled[i + 1].revents != 0;
                (isReady ? ready : left).push_back(std::move(_waiting[i]));
            }
            _waiting = std::move(left);
        }
        // The lock is released by now, because a callback may call `Wait`, which takes it.
        for (const Waiting& waiting : ready) Callback::Run(waiting.onReady);
    }
}

}  // namespace rail::engine
