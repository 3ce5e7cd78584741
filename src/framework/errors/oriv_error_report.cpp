#include "framework/errors/oriv_error_report.h"

#include "framework/errors/cqr_encoder.h"
#include "framework/io/utils_base64.h"

namespace rail {

OrivErrorReport OrivErrorReport::Create(const String& iLog, const String& iDetail, const String& iExtension,
                                        LogType iType, ErrorKind iKind, bool iQrCompress) {
    OrivErrorReport made;
    made.desc = iLog;
    made.detail = iDetail;
    made.extension = iExtension;
    made.type = iType;
    made.kind = iKind;
    std::string bytes;
    made.QrTex = CQREncoder::EncodeByContent(made.ToString(), bytes, iQrCompress);
    if (made.QrTex) made.QrCode = UtilsBase64::Encode(bytes);
    return made;
}

std::string OrivErrorReport::TotalDesc() const {
    return extension.IsNullOrEmpty() ? desc.Str() : extension.Str() + "\n" + desc.Str();
}

void OrivErrorReport::Clear() {
    ZRErrorReport::Clear();
    extension = QrCode = nullptr;
    QrTex = nullptr;
}

}  // namespace rail
