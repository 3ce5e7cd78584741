#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/assets/asset.h"
#include "framework/io/file_io.h"
#include "framework/settings/sasset_header.h"
#include "framework/settings/sasset_operate_options.h"

namespace rail {

// Packaged settings that data files can override: "<class>.json", or "<class>.data" for the other formats. Importing
// updates the live values in place. A file that is corrupt, in another format or made with another key is ignored. Main
// thread only.
class SAsset : public engine::Asset {
public:
    using O = SAssetOperateOptions;

    virtual JsonData& Values() = 0;

    // The folder defaults to the asset's own. In each format group (JSON, tokens, binary), the first selected format is
    // read.
    void Import(std::int32_t iOptions, const std::string& iDataDir = {}, bool iAsync = false);
    void ImportJson(const std::string& iDataDir = {}, bool iAsync = false) { Import(O::ImportJson, iDataDir, iAsync); }
    void ImportBinary(const std::string& iDataDir = {}, bool iAsync = false) {
        Import(O::ImportBinary, iDataDir, iAsync);
    }
    // Writes every selected format. Where several share a file, the last one wins.
    void Export(std::int32_t iOptions, const std::string& iDataDir = {}, bool iAsync = false);
    // Resets the values to their defaults and deletes the selected formats' files. `O::Clear` keeps the files.
    void Clear(std::int32_t iOptions = O::Clear, const std::string& iDataDir = {});
    void Refresh() { header.Refresh(); }

    std::string Path() const;  // of the packaged asset
    // Both create the folder and its parents if needed, and return null on failure.
    String DataDir() const;
    String GetDataFilePath(FileForm iForm, const std::string& iDataDir = {}) const;
    // The key for encrypted files and tokens. If the asset was packaged without one, the generated key is persisted, or
    // its files would be unreadable after a restart.
    const String& CheckCode();
    String GenCheckCode();

    SAssetHeader header;
    String checkCode;
    String DataFilePath;  // from the last finished operation; null while one is running or after a failure

protected:
    explicit SAsset(bool iStatic, std::int64_t iCreateTime)
        : header(SAssetHeader::Create(iStatic, false, iCreateTime)) {}

    virtual bool LogsClearing() const { return true; }

private:
    struct Group;
    static const Group groups[3];

    void Operate(std::int32_t options, std::int32_t shift, std::string_view operation, const std::string& dir,
                 bool isAsync);
    void OperateGroup(const Group& group, std::int32_t options, const std::string& dir, bool isAsync);
    FileIO FileOf(FileForm form, const std::string& path, bool isAsync);
    void ImportFrom(FileForm form, const std::string& path, bool isAsync);
    void ExportTo(FileForm form, const std::string& path, bool isAsync);
    void ClearFile(FileForm form, const std::string& path);

    std::optional<Task<bool>> _writing;  // the next operation waits for it
};

}  // namespace rail
