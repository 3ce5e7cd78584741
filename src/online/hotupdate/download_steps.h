#pragma once

#include <cstdint>
#include <string>

#include "online/hotupdate/process.h"

// The steps of a hot update that follow the comparison, in their order.
namespace rail::online {

// Asks the player according to the network, then downloads what the comparison has planned.
class ProcessDownloadPatch final : public ProcessBase {
public:
    using ProcessBase::ProcessBase;
    void Excute() override;
    void UpdateView() override;

    static bool HasDownloads();  // even if they are all empty files
    static std::int64_t TotalDownloadSize() { return GetPatchDownloadSize(true, true); }
    static std::int64_t GetPatchDownloadSize(bool countPatch, bool countPackage);
    static std::string GetSizeInfo(std::int64_t size);

    void CheckWifi();
    void StartDownloadPackage();
    void OnDownloadFailed() const;
};

// Checks what was downloaded, a few files in each frame.
class ProcessHotfixVerificationFile final : public ProcessBase {
public:
    using ProcessBase::ProcessBase;
    void Excute() override;
    void Update() override;
    void UpdateView() override;

private:
    bool _isPass = true;
    std::size_t _index = 0;  // of the first file not yet checked
};

// From here on the update counts as installed.
class ProcessWriteVersionCfg final : public ProcessBase {
public:
    using ProcessBase::ProcessBase;
    void Excute() override;
};

// Only shows its status text.
class ProcessDeletePatch final : public ProcessBase {
public:
    using ProcessBase::ProcessBase;
    void Excute() override;
};

class ProcessDeleteUnnecessaryAssets final : public ProcessBase {
public:
    using ProcessBase::ProcessBase;
    void Excute() override;
};

}  // namespace rail::online
