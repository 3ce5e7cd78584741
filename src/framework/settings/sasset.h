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

// Settings that are packaged with the program and may be replaced by data files: "<class>.json", or "<class>.data" for
// all other forms. What is read changes the values that the game already uses; a file that is damaged, of another form
// or made with another key changes nothing. For the main thread.
class SAsset : public engine::Asset {
public:
    using O = SAssetOperateOptions;

    virtual JsonData& Values() = 0;

    // The folder is the asset's own unless one is given. Of each group of forms (JSON, tokens, binary) the first that
    // the options name is read.
    void Import(std::int32_t iOptions, const std::string& iDataDir = {}, bool iAsync = false);
    void ImportJson(const std::string& iDataDir = {}, bool iAsync = false) { Import(O::ImportJson, iDataDir, iAsync); }
    void ImportBinary(const std::string& iDataDir = {}, bool iAsync = false) {
        Import(O::ImportBinary, iDataDir, iAsync);
    }
    // Writes each form that the options name; the last one keeps the file that several share.
    void Export(std::int32_t iOptions, const std::string& iDataDir = {}, bool iAsync = false);
    // Deletes the files of the forms that the options name and gives the values their defaults. `O::Clear` leaves the
    // files.
    void Clear(std::int32_t iOptions = O::Clear, const std::string& iDataDir = {});
    void Refresh() { header.Refresh(); }

    std::string Path() const;  // of the packaged asset
    // With its missing parents; null when it can't be made.
    String DataDir() const;
    // The key text of encrypted files and tokens. An asset that was packaged without one keeps the one it makes here,
    // else its files couldn't be read after the next start.
    const String& CheckCode();
    String GenCheckCode();

    SAssetHeader header;
    String checkCode;
    String DataFilePath;  // of the last operation that is done, null while one is under way or when it failed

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
    std::optional<std::string> DataFileOf(FileForm form, const std::string& dir) const;
    FileIO FileOf(FileForm form, const std::string& path, bool isAsync);
    void ImportFrom(FileForm form, const std::string& path, bool isAsync);
    void ExportTo(FileForm form, const std::string& path, bool isAsync);
    void ClearFile(FileForm form, const std::string& path);

    std::optional<Task<bool>> _writing;  // the next operation waits for it
};

}  // namespace rail
