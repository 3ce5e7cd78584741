#include "devtools/error_report/error_display.h"

#include <algorithm>
#include <string_view>

#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "data/framework/product.h"
#include "framework/errors/utils_error_report.h"

namespace rail {

namespace {

constexpr std::string_view harmless[] = {"ZeltAirManagerSimulator", "Assertion failed on expression"};

}  // namespace

void ErrorDisplay::Start() {
    _subscription = engine::Log::Subscribe([this](const engine::LogLine& line) { OnLine(line); });
}

void ErrorDisplay::OnLine(const engine::LogLine& line) {
    const bool isFatal = line.level == engine::LogLevel::Exception || line.level == engine::LogLevel::Assert;
    if (!isFatal || UtilsErrorReport::ErrorExist()) return;
    const auto isIn = [&](std::string_view text) { return line.text.find(text) != std::string::npos; };
    if (std::ranges::any_of(harmless, isIn)) return;
    const auto* product = dynamic_cast<const Product*>(OEF::Instance().GetCurrentTarget());
    if (product == nullptr) product = OEF::Instance().debuggingObject;
    const String context = product == nullptr ? String() : String(product->ToString());
    UtilsErrorReport::PushError(OrivErrorReport::Create(line.text, line.trace, context, line.level));
    CBus::Instance().ShowErrorReport();
}

}  // namespace rail
