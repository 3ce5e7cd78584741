/*
 * Wraps stream sockets and turns raw socket addresses into readable ones. FindRawAddresses
 * resolves a host into strings that hold the bytes of a sockaddr, from which a Socket takes its
 * family and EndPointOf makes text and a port. A Socket owns its file descriptor and keeps the
 * number for life, even when Renew puts a new socket behind it.
 */
#include "engine/net/socket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <memory>

#include "base/error/exception.h"

namespace rail::engine {

namespace {

// IPv4-mapped IPv6 addresses are reported as plain IPv4.
EndPoint EndPointOf(const sockaddr_storage& raw) {
    char text[INET6_ADDRSTRLEN] = "";
    if (raw.ss_family == AF_INET6) {
        const auto& address = reinterpret_cast<const sockaddr_in6&>(raw);
        const in6_addr& bytes = address.sin6_addr;
        // A mapped address holds the IPv4 one in the last 4 of its 16 bytes, from index 12.
        const bool isOld = IN6_IS_ADDR_V4MAPPED(&bytes);
        ::inet_ntop(isOld ? AF_INET : AF_INET6, isOld ? &bytes.s6_addr[12] : &bytes.s6_addr[0], text, sizeof text);
        return {.address = text, .port = ntohs(address.sin6_port)};
    }
    const auto& address = reinterpret_cast<const sockaddr_in&>(raw);
    ::inet_ntop(AF_INET, &address.sin_addr, text, sizeof text);
    return {.address = text, .port = ntohs(address.sin_port)};
}

// A machine without IPv6 may still resolve local names to IPv6 addresses.
bool HasFamily(int family) {
    const int number = ::socket(family, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (number >= 0) ::close(number);
    return number >= 0;
}

int MakeSocket(int family) {
    const int number = ::socket(family, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (number < 0) throw Exception(std::string("no socket: ") + std::strerror(errno));
    return number;
}

template <class Ask>
EndPoint EndOf(int number, const Ask& ask) {
    sockaddr_storage raw{};
    socklen_t size = sizeof raw;
    // The remote end of an unconnected socket can't be asked for, which gives an empty EndPoint.
    return ask(number, reinterpret_cast<sockaddr*>(&raw), &size) == 0 ? EndPointOf(raw) : EndPoint();
}

}  // namespace

bool EndPoint::IsLoopback() const { return address.starts_with("127.") || address == "::1"; }

Socket::Socket() : Socket(MakeSocket(AF_UNIX)) {}

// The string must hold the bytes of a sockaddr, as from FindRawAddresses, since the family is read
// from them.
Socket::Socket(const std::string& rawAddress)
    : Socket(MakeSocket(reinterpret_cast<const sockaddr*>(rawAddress.data())->sa_family)) {}

Socket::~Socket() { ::close(_number); }

EndPoint Socket::LocalEnd() const { return EndOf(_number, ::getsockname); }

EndPoint Socket::RemoteEnd() const { return EndOf(_number, ::getpeername); }

void Socket::Renew(const std::string& rawAddress) {
    const Socket fresh(rawAddress);
    // dup3 closes the old socket and puts the new one under the same number in one step, so the
    // number stays valid for its users. The destructor of fresh then closes only its own number.
    // Without the flag, programs started by exec would inherit the copy.
    if (::dup3(fresh.Number(), _number, O_CLOEXEC) < 0)
        throw Exception(std::string("no socket: ") + std::strerror(errno));
}

void Socket::ShutDown() {
    // Set first, so that a thread woken by the shutdown can see it. The number stays taken until
    // the destructor, so no other file can get it meanwhile.
    _isShutDown = true;
    ::shutdown(_number, SHUT_RDWR);
}

std::vector<std::string> FindRawAddresses(const std::string& host, int port) {
    addrinfo wanted{};
    // Without this, an address could come once per socket type.
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    const int failure = ::getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found);
    if (failure != 0) throw Exception("no address for " + host + ": " + ::gai_strerror(failure));
    const std::unique_ptr<addrinfo, decltype(&::freeaddrinfo)> owner(found, &::freeaddrinfo);
    std::vector<std::string> addresses;
    for (const addrinfo* each = found; each != nullptr; each = each->ai_next) {
        if (HasFamily(each->ai_family)) {
            addresses.emplace_back(reinterpret_cast<const char*>(each->ai_addr), each->ai_addrlen);
        }
    }
    if (addresses.empty()) throw Exception("no address for " + host + " that this machine can use");
    return addresses;
}

EndPoint EndPointOf(const std::string& rawAddress) {
    sockaddr_storage raw{};
    // Copying gives the bytes the alignment that a sockaddr needs; shorter input leaves the rest
    // zero.
    std::memcpy(&raw, rawAddress.data(), std::min(rawAddress.size(), sizeof raw));
    return EndPointOf(raw);
}

}  // namespace rail::engine
