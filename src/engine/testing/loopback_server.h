#pragma once

#include <chrono>
#include <condition_variable>
#include <cstddef>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "engine/net/tcp_server.h"

namespace rail::engine {

// A web server within the test, which serves what it is told as well or as badly as it is told.
class LoopbackServer {
public:
    struct Page {
        int status = 200;
        std::string body;
        std::vector<std::pair<std::string, std::string>> headers;
        bool saysLength = true;                    // else the end of the connection ends the body
        bool knowsRanges = true;                   // else a request for a part gets the whole
        std::size_t cutAfter = std::string::npos;  // bytes of the body, then the connection is cut
        std::chrono::milliseconds delay{0};        // before the answer
        std::chrono::milliseconds pause{0};        // in the middle of the body
    };
    struct Request {
        std::string method;
        std::string path;  // with what follows "?"
        std::string head;  // all lines with their ends
        std::string body;
        int connection = 0;  // which one it came by, from 1
    };

    LoopbackServer();
    ~LoopbackServer();

    void Serve(std::string path, Page page);  // others are not found (404)
    std::string Url(const std::string& path) const;
    std::vector<Request> Requests() const;  // so far, in the order they came

private:
    void AcceptClients();
    void ServeClient(TcpClient client, int connection);
    bool Answer(TcpClient& client, const Request& request);
    void Sleep(std::chrono::milliseconds time);  // shorter when the server ends

    TcpServer _server;
    mutable std::mutex _lock;  // guards what follows
    std::map<std::string, Page> _pages;
    std::vector<Request> _requests;
    std::condition_variable _end;
    bool _isEnding = false;
    std::vector<TcpClient> _clients;
    std::vector<std::thread> _clientThreads;
    std::thread _thread;
};

}  // namespace rail::engine
