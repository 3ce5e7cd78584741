#pragma once

#include <chrono>
#include <condition_variable>
#include <cstddef>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "engine/net/tcp_server.h"

namespace rail::engine {

// An in-process HTTP server for tests, which can simulate faults.
class LoopbackServer {
public:
    struct Page {
        int status = 200;
        std::string body;
        std::vector<std::pair<std::string, std::string>> headers;
        bool saysLength = true;                    // otherwise closing the connection ends the body
        bool knowsRanges = true;                   // otherwise range requests get the whole body
        std::size_t cutAfter = std::string::npos;  // drop the connection after this many body bytes
        std::chrono::milliseconds delay{0};        // before the response
        std::chrono::milliseconds pause{0};        // in the middle of the body
        std::chrono::milliseconds pausePerByte{0};
    };
    struct Request {
        std::string method;
        std::string path;  // including the query string
        std::string head;  // the raw header lines
        std::string body;
        int connection = 0;  // the connection's number, from 1
    };

    LoopbackServer();
    ~LoopbackServer();

    void Serve(std::string path, Page page);  // other paths return 404
    // The handler runs on the connection's thread, one call at a time, and must not call the server.
    using Handler = std::function<Page(const Request& request)>;
    void Handle(std::string path, Handler handler);
    std::string Url(const std::string& path) const;
    void AnswerFor(const std::string& host);  // until it is destroyed, all requests for the host come here
    std::vector<Request> Requests() const;    // in arrival order

private:
    struct Connection {
        TcpClient client;
        std::thread thread;
    };

    void AcceptClients();
    void ServeClient(TcpClient client, int number);
    bool Answer(TcpClient& client, const Request& request);
    void Sleep(std::chrono::milliseconds time);  // returns early on shutdown

    TcpServer _server;
    std::vector<std::string> _hosts;
    mutable std::mutex _lock;  // guards the members below
    std::map<std::string, Page> _pages;
    std::map<std::string, Handler> _handlers;
    std::vector<Request> _requests;
    std::condition_variable _end;
    bool _isEnding = false;
    std::vector<Connection> _connections;  // closed ones go when the next client comes
    std::thread _thread;
};

}  // namespace rail::engine
