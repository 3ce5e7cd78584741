#pragma once

#include "engine/render/texture_2d.h"
#include "framework/errors/error_report.h"

namespace rail {

// A fatal error with what was going on, and all that as a QR code for the screen.
class OrivErrorReport final : public JsonDataOf<OrivErrorReport, ZRErrorReport> {
public:
    static OrivErrorReport Create(const String& iLog, const String& iDetail, const String& iExtension,
                                  LogType iType = LogType::Exception, ErrorKind iKind = ErrorKind::Client,
                                  bool iQrCompress = true);

    bool Valid() const override { return !desc.IsNullOrEmpty(); }
    std::string TotalDesc() const override;
    void Clear() override;

    String extension;  // the product that was being worked on

    // No file has these two: they hold the whole report. None when it is too long.
    Shared<engine::Texture2D> QrTex;
    String QrCode;  // the picture's bytes in Base64
};

}  // namespace rail
