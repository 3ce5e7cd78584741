#pragma once

#include <atomic>
#include <string>
#include <vector>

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

    // Becomes a fresh one, of this address's family, for another try to connect. It keeps its number.
    void Renew(const std::string& rawAddress);
    void Shut();  // whoever waits for it goes on at once
    bool IsShut() const { return _isShut; }

private:
    const int _number;
    std::atomic<bool> _isShut{false};
};

// What the name stands for, as the machine's own calls want it, the preferred address first; throws if there is none.
std::vector<std::string> FindRawAddresses(const std::string& host, int port);
inline std::string FindRawAddress(const std::string& host, int port) { return FindRawAddresses(host, port).front(); }
EndPoint EndPointOf(const std::string& rawAddress);

}  // namespace rail::engine
