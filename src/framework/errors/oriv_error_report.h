#pragma once

#include "engine/render/texture_2d.h"
#include "framework/errors/error_report.h"

namespace rail {

// A fatal error report with its context, and a QR code of it for the error screen.
class OrivErrorReport final : public JsonDataOf<OrivErrorReport, ZRErrorReport> {
public:
    static OrivErrorReport Create(const String& iLog, const String& iDetail, const String& iExtension,
                                  LogType iType = LogType::Exception, ErrorKind iKind = ErrorKind::Client,
                                  bool iQrCompress = true);

    bool Valid() const override { return !desc.IsNullOrEmpty(); }
    std::string TotalDesc() const override;
    void Clear() override;

    String extension;  // the product that was being processed

    // These two encode the whole report. Null if it is too long. They take a millisecond, and of many errors in a row
    // only the first is shown.
    Shared<engine::Texture2D> QrTex() const;
    String QrCode() const;  // the image's bytes in Base64

private:
    bool _isQrCompressed = true;
};

}  // namespace rail
