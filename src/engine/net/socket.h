#pragma once

#include <atomic>
#include <string>

namespace rail::engine {

struct EndPoint {
    bool IsThisMachine() const;  // whether only programs of this machine can be there

    std::string address;
    int port = 0;
};

// A socket of the machine, shared by whoever uses it just now: its number isn't given to another one
// while somebody still waits for this.
class Socket {
public:
    // Of the address family that the raw address has.
    explicit Socket(const std::string& rawAddress);
    explicit Socket(int number) : _number(number) {}
    ~Socket();
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    int Number() const { return _number; }
    EndPoint LocalEnd() const;
    EndPoint RemoteEnd() const;  // without an address when nobody is there

    void Shut();  // whoever waits for it goes on at once
    bool IsShut() const { return _isShut; }

private:
    const int _number;
    std::atomic<bool> _isShut{false};
};

// The first address that the name stands for, as the machine's own calls want it; throws if there is none.
std::string FindRawAddress(const std::string& host, int port);
EndPoint EndPointOf(const std::string& rawAddress);

}  // namespace rail::engine
