#include "online/hotupdate/language_download.h"

#include "engine/scene/behaviour.h"
#include "online/hotupdate/hotfix_controller.h"

namespace rail::online {

namespace {

class LanguageDownload final : public ui::ResourceUpdate {
public:
    explicit LanguageDownload(engine::Behaviour& host) : _host(host) {}

    void Start(std::function<void()> onFinished) override { _controller->InitParams(*_host, std::move(onFinished)); }

    Progress Poll() override {
        const auto progress = _controller->UpdateProcess();
        return progress ? Progress{.status = progress->info, .percent = progress->percent} : Progress();
    }

    void Cancel() override { _controller->Cancel(); }

private:
    const Ref<engine::Behaviour> _host;
    const Shared<HotfixController> _controller = MakeShared<HotfixController>();
};

}  // namespace

std::unique_ptr<ui::ResourceUpdate> CreateLanguageDownload(engine::Behaviour& host) {
    return std::make_unique<LanguageDownload>(host);
}

}  // namespace rail::online
