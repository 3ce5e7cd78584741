/*
 * Connects an owner on the main thread to a `TcpClient` whose callbacks come on network threads.
 * Both sides share a `State`: `Gather` appends received bytes under its lock, and `Notify` posts
 * the owner's calls to the main queue. The owner fetches the bytes with `TakeInto` and calls
 * `Receive` again to go on once the buffer was full.
 */
#include "engine/net/tcp_link.h"

#include <mutex>
#include <utility>

#include "base/error/exception.h"
#include "engine/time/main_queue.h"

namespace rail::engine {

struct TcpLink::State : std::enable_shared_from_this<TcpLink::State> {
    explicit State(Owner& given) : owner(&given) {}

    // Posts a call of the owner to the main thread.
    template <class Call>
    void Notify(Call call) {
        MainQueue::Get().Post([state = shared_from_this(), call = std::move(call)] {
            // Checked when the call runs, not when it is posted, so calls still queued when the
            // link is destroyed are dropped. No lock is needed, as both happen on the main thread.
            if (state->owner != nullptr) call(*state->owner);
        });
    }
    void WaitForMore();  // call with the lock held
    void Gather();

    TcpClient client;
    Owner* owner;  // main thread only; null after the link is destroyed

    std::mutex lock;  // guards the members below
    std::string received;
    std::size_t room = 0;
    bool isWaiting = false;   // a receive is pending
    bool isNotified = false;  // `OnReceived` was posted since the last take
};

TcpLink::TcpLink(Owner& owner, const std::string& host, int port) : _state(std::make_shared<State>(owner)) {
    // Captures the state rather than the link, which may be destroyed before the connect finishes.
    _state->client.ConnectAsync(host, port, [state = _state](const std::string& error) {
        state->Notify([error](Owner& told) { error.empty() ? told.OnConnected() : told.OnEnded(error); });
    });
}

TcpLink::TcpLink(Owner& owner, TcpClient connected) : _state(std::make_shared<State>(owner)) {
    _state->client = std::move(connected);
}

TcpLink::~TcpLink() {
    _state->owner = nullptr;
    _state->client.CloseAfterSending();
}

void TcpLink::Send(std::string_view bytes) { _state->client.SendAsync(bytes); }

void TcpLink::Receive(std::size_t room) {
    const std::lock_guard guard(_state->lock);
    _state->room = room;
    // A pending wait reads the new room itself when it is done, and a second one would start two
    // receives at once.
    if (!_state->isWaiting) _state->WaitForMore();
}

void TcpLink::TakeInto(std::string& bytes) {
    const std::lock_guard guard(_state->lock);
    _state->isNotified = false;
    if (bytes.empty()) {
        bytes.swap(_state->received);  // swapping the buffers avoids an allocation
    } else {
        bytes += _state->received;
        _state->received.clear();
    }
}

TcpClient& TcpLink::Client() { return _state->client; }

void TcpLink::State::WaitForMore() {
    // With a room of 100, 60 buffered bytes lead to another wait; 70 more make 130, and receiving
    // stops until `Receive` is called again. One read may thus exceed the room.
    isWaiting = received.size() < room;
    if (isWaiting) client.WhenReceived([state = shared_from_this()] { state->Gather(); });
}

void TcpLink::State::Gather() {
    char buffer[65536];
    std::size_t count = 0;
    std::string reason;
    try {
        count = client.Receive(buffer);
    } catch (const Exception& error) {
        reason = error.Message();
    }
    // Leaves `isWaiting` true, so no further receive starts and the end is reported once.
    if (count == 0) return Notify([reason](Owner& told) { told.OnEnded(reason); });

    const std::lock_guard guard(lock);
    received.append(buffer, count);
    // One notice covers all chunks that arrive before the next `TakeInto`, which resets the flag
    // under the same lock.
    if (!std::exchange(isNotified, true)) Notify([](Owner& told) { told.OnReceived(); });
    WaitForMore();
}

}  // namespace rail::engine
