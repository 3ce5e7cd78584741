/*
 * Adds the processed product to an error report and renders the report's serialized text as a QR
 * code, either as a texture or as the Base64 of its bytes.
 */
#include "framework/errors/oriv_error_report.h"

#include "framework/errors/cqr_encoder.h"
#include "framework/io/utils_base64.h"

namespace rail {

OrivErrorReport OrivErrorReport::Create(const String& iLog, const String& iDetail, const String& iExtension,
                                        LogType iType, ErrorKind iKind, bool iQrCompress) {
    // The base constructor has already filled in device, versions and time.
    OrivErrorReport made;
    made.desc = iLog;
    made.detail = iDetail;
    made.extension = iExtension;
    made.type = iType;
    made.kind = iKind;
    made._isQrCompressed = iQrCompress;
    return made;
}

std::string OrivErrorReport::TotalDesc() const {
    // The extension gets its own line above the description.
    return extension.IsNullOrEmpty() ? desc.Str() : extension.Str() + "\n" + desc.Str();
}

void OrivErrorReport::Clear() {
    ZRErrorReport::Clear();
    extension = nullptr;
}

Shared<engine::Texture2D> OrivErrorReport::QrTex() const {
    std::string bytes;
    return CQREncoder::EncodeByContent(ToString(), bytes, _isQrCompressed);
}

String OrivErrorReport::QrCode() const {
    std::string bytes;
    // The texture serves only as a sign of success here; the result comes from the bytes filled in
    // along the way.
    return CQREncoder::EncodeByContent(ToString(), bytes, _isQrCompressed) ? UtilsBase64::Encode(bytes) : String();
}

}  // namespace rail
