#include "devtools/error_report/oriv_error_report.h"

namespace rail {

OrivErrorReport OrivErrorReport::Create(const String& iLog, const String& iDetail, const String& iExtension,
                                        LogType iType, ErrorKind iKind) {
    OrivErrorReport made;
    made.desc = iLog;
    made.detail = iDetail;
    made.extension = iExtension;
    made.type = iType;
    made.kind = iKind;
    return made;
}

std::string OrivErrorReport::TotalDesc() const {
    return extension.IsNullOrEmpty() ? desc.Str() : extension.Str() + "\n" + desc.Str();
}

void OrivErrorReport::Clear() {
    ZRErrorReport::Clear();
    extension = nullptr;
}

}  // namespace rail
