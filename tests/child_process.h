/*
 * Runs helper programs for tests and ends them with their owner. ChildProcess starts a program and
 * keeps its process id until the program has been waited for; an id of 0 means there is nothing
 * left to wait for or kill. ServerProcess picks a port, passes the address to such a child and
 * returns from its constructor once a connection succeeds, so callers can connect at once.
 */
#pragma once

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

#include "base/error/exception.h"
#include "engine/net/tcp_server.h"

namespace rail {

// Another program, without its output. It is killed with this object.
class ChildProcess {
public:
    explicit ChildProcess(std::vector<std::string> command) {
        // The pointers lead into the strings of `command`, which must stay unchanged until the
        // spawn. Both arrays end with a null pointer, as posix_spawnp requires.
        std::vector<char*> arguments;
        for (std::string& word : command) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        // A test program runs all tests that it is asked for, not its parent's share of them.
        std::vector<char*> environment;
        for (char** variable = environ; *variable != nullptr; ++variable) {
            if (!std::string_view(*variable).starts_with("GTEST_")) environment.push_back(*variable);
        }
        environment.push_back(nullptr);
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        for (const int output : {1, 2}) posix_spawn_file_actions_addopen(&files, output, "/dev/null", O_WRONLY, 0);
        const int error = posix_spawnp(&_id, arguments[0], &files, nullptr, arguments.data(), environment.data());
        posix_spawn_file_actions_destroy(&files);
        if (error != 0) throw Exception(command[0] + " can't be started");
    }
    ~ChildProcess() { Kill(); }
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    bool IsRunning() {
        // A finished process is reaped here and its id forgotten, since the system may give that
        // id to another process.
        if (_id != 0 && waitpid(_id, &_status, WNOHANG) == _id) _id = 0;
        return _id != 0;
    }
    bool Succeeds() {  // waits for it
        if (_id != 0) waitpid(std::exchange(_id, 0), &_status, 0);
        // A program killed by a signal hasn't exited by itself, so it counts as failed.
        return WIFEXITED(_status) && WEXITSTATUS(_status) == 0;
    }
    void Kill() {
        if (_id != 0) kill(_id, SIGKILL);
        // Reaps the killed process, which would otherwise remain as a zombie.
        Succeeds();
    }

private:
    pid_t _id = 0;
    int _status = 0;
};

// A server program on a free port of the loopback interface.
class ServerProcess {
public:
    // `command` gets "127.0.0.1:port" as its last argument.
    explicit ServerProcess(std::vector<std::string> command) : _process(WithAddress(std::move(command))) {
        while (!Accepts()) {
            // A server that has ended would never accept, so the loop has to stop.
            if (!_process.IsRunning()) throw Exception("the server has ended");
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    }
    static ServerProcess WebServer(const std::string& folder) {
        // The address is appended last and becomes the value of -p.
        return ServerProcess({"busybox", "httpd", "-f", "-h", folder, "-p"});
    }

    std::string Address() const { return "127.0.0.1:" + std::to_string(_port); }

private:
    static int FreePort() {
        engine::TcpServer probe;
        // Port 0 lets the system choose. The probe is gone on return, which frees the port for the
        // server.
        probe.Bind("127.0.0.1", 0);
        return probe.LocalEnd().port;
    }
    std::vector<std::string> WithAddress(std::vector<std::string> command) const {
        command.push_back(Address());
        return command;
    }
    bool Accepts() const {
        try {
            engine::TcpClient client;
            client.Connect("127.0.0.1", _port);
            client.Close();
            return true;
        } catch (const Exception&) {
            return false;
        }
    }

    // Declared before _process, because members are initialised in this order and WithAddress
    // reads the port.
    const int _port = FreePort();
    ChildProcess _process;
};

}  // namespace rail
