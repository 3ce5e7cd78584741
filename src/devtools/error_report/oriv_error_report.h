#pragma once

#include "framework/data/error_report.h"

namespace rail {

// A fatal error with what was going on.
class OrivErrorReport final : public JsonDataOf<OrivErrorReport, ZRErrorReport> {
public:
    static OrivErrorReport Create(const String& iLog, const String& iDetail, const String& iExtension,
                                  LogType iType = LogType::Exception, ErrorKind iKind = ErrorKind::Client);

    bool Valid() const override { return !desc.IsNullOrEmpty(); }
    std::string TotalDesc() const override;
    void Clear() override;

    String extension;  // the product that was being worked on
};

}  // namespace rail
