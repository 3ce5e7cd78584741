#pragma once

#include <atomic>
#include <string>
#include <vector>

namespace rail::engine {

struct EndPoint {
    bool IsLoopback() const;  // true for loopback addresses

    std::string address;
    int port = 0;
};

// An OS socket. Ownership is shared, so that the descriptor can't be reused while someone is waiting on it.
class Socket {
public:
    Socket();  // can't connect before `Renew`
    // Creates a socket of the address's family.
    explicit Socket(const std::string& rawAddress);
    explicit Socket(int number) : _number(number) {}
    ~Socket();
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    int Number() const { return _number; }
    EndPoint LocalEnd() const;
    EndPoint RemoteEnd() const;  // the address is empty if not connected

    // Replaces the socket with a fresh one of the address's family, keeping the descriptor, for another connection
    // attempt.
    void Renew(const std::string& rawAddress);
    void ShutDown();  // wakes anyone waiting on it
    bool IsShutDown() const { return _isShutDown; }

private:
    const int _number;
    std::atomic<bool> _isShutDown{false};
};

// Resolves a host to raw socket addresses, the preferred one first. Throws if there are none.
std::vector<std::string> FindRawAddresses(const std::string& host, int port);
inline std::string FindRawAddress(const std::string& host, int port) { return FindRawAddresses(host, port).front(); }
EndPoint EndPointOf(const std::string& rawAddress);

}  // namespace rail::engine
