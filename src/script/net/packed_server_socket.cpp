#include "script/net/packed_server_socket.h"

#include "base/text/format.h"
#include "script/access/typed_closures.h"
#include "script/dynamic/flash_core.h"
#include "script/net/socket.h"

namespace rail::as3r {

PackedServerSocket::PackedServerSocket(Settings settings)
    : _settings(std::move(settings)), _serverSocket(MakeShared<ServerSocket>()) {
    _serverSocket->addEventListener(Event::CONNECT, MakeClosure(*this, "onConnect", &PackedServerSocket::onConnect));
    relisten();
}

void PackedServerSocket::relisten() {
    echo(Format("尝试监听{0}:{1}，重试={2}", _settings.localIp, _settings.localPort, _retry));
    _serverSocket->bind(_settings.localPort, _settings.localIp);
    _serverSocket->listen(0);
    if (_serverSocket->listening()) return echo("监听成功");

    ++_retry;
    echo(
        "ip无效或端口被占用，可能原因：IP配置错误、上次应用异常关闭、多开或关闭后立刻重启应用。关闭窗口等待20秒通常可解"
        "决。"
        "如无法解决可重启电脑");
    const Shared<MethodClosure> callback = _settings.bindFailCallback;
    if (!callback) return echo("放弃监听");
    const Value self = this;
    callback->call({}, {&self, callback->Length() == 1 ? 1u : 0u});
}

void PackedServerSocket::destroy() {
    _serverSocket->close();
    _settings.onConnectCallback = _settings.echoCallback = _settings.bindFailCallback = nullptr;
}

void PackedServerSocket::onConnect(ServerSocketConnectEvent& event) {
    const Value socket = event.socket;
    const Shared<MethodClosure> callback = _settings.onConnectCallback;
    if (callback) callback->call({}, {&socket, 1});
}

void PackedServerSocket::echo(const std::string& data) {
    Write(_settings.echoCallback, _settings.echoCallback ? data : "PackedServerSocket::" + data);
}

void PackedServerSocket::Write(Shared<MethodClosure> echoCallback, const Value& line) {
    if (echoCallback) {
        echoCallback->call({}, {&line, 1});
    } else {
        FlashCore::trace({&line, 1});
    }
}

}  // namespace rail::as3r
