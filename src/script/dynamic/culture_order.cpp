/*
 * Orders UTF-8 strings with a single ICU collator, which is created on first use and then shared
 * by direct comparison and key building. An ICU failure in creating the collator or comparing
 * becomes an exception in `Check`.
 */
#include "script/dynamic/culture_order.h"

#include <unicode/coll.h>
#include <unicode/unistr.h>

#include <memory>

#include "base/error/exception.h"

namespace rail::as3r {

namespace {

void Check(UErrorCode status) {
    if (U_FAILURE(status))
        throw InvalidOperationException(std::string("string collation failed: ") + u_errorName(status));
}

const icu::Collator& GetCollator() {
    static const std::unique_ptr<icu::Collator> collator = [] {
        // ICU functions do nothing if the status passed in is already a failure, so it must start
        // out as success.
        UErrorCode status = U_ZERO_ERROR;
        std::unique_ptr<icu::Collator> made(icu::Collator::createInstance(icu::Locale("zh"), status));
        Check(status);
        // Chinese sorts by pronunciation, but after Latin letters, where players expect it.
        constexpr std::int32_t latinFirst[] = {USCRIPT_LATIN, USCRIPT_HAN};
        made->setReorderCodes(latinFirst, 2, status);
        Check(status);
        return made;
    }();
    return *collator;
}

}  // namespace

int CompareCulture(std::string_view one, std::string_view two) {
    UErrorCode status = U_ZERO_ERROR;
    const UCollationResult order = GetCollator().compareUTF8(one, two, status);
    Check(status);
    return order;
}

std::string CultureKey(std::string_view text) {
    const icu::UnicodeString units = icu::UnicodeString::fromUTF8(text);
    const icu::Collator& collator = GetCollator();
    // The first call has no buffer and just returns the length needed, including the terminating
    // zero byte. The second fills a string of that size.
    std::string key(collator.getSortKey(units, nullptr, 0), '\0');
    collator.getSortKey(units, reinterpret_cast<std::uint8_t*>(key.data()), static_cast<std::int32_t>(key.size()));
    return key;
}

}  // namespace rail::as3r
