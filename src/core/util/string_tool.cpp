/*
 * Checks number and phone formats, fills placeholders and joins string lists. The three numeric
 * checks share `Fits` and differ only in the options they pass. The format checks convert to
 * UTF-16 first, where each digit of the table takes one unit; the placeholders are ASCII, so
 * filling them works on the UTF-8 bytes.
 */
#include "core/util/string_tool.h"

#include <algorithm>

#include "base/text/utf16.h"

namespace rail {

namespace {

// The digit zero of each Unicode script. The other nine digits follow it.
constexpr char16_t zeros[] = {
    0x0030, 0x0660, 0x06f0, 0x07c0, 0x0966, 0x09e6, 0x0a66, 0x0ae6, 0x0b66, 0x0be6, 0x0c66, 0x0ce6, 0x0d66,
    0x0de6, 0x0e50, 0x0ed0, 0x0f20, 0x1040, 0x1090, 0x17e0, 0x1810, 0x1946, 0x19d0, 0x1a80, 0x1a90, 0x1b50,
    0x1bb0, 0x1c40, 0x1c50, 0xa620, 0xa8d0, 0xa900, 0xa9d0, 0xa9f0, 0xaa50, 0xabf0, 0xff10,
};

bool IsDigit(char16_t c) {
    // Finds the last zero that isn't above `c`, which requires the table to stay in ascending
    // order. '7' (0x37) is 7 above 0x30 and passes; ':' (0x3a) is 10 above and fails. Characters
    // below '0' have no entry before them.
    const auto* next = std::ranges::upper_bound(zeros, c);
    return next != std::begin(zeros) && c - *(next - 1) < 10;
}

struct NumberForm {
    bool canHaveSign;
    bool canHavePoint;
};

// Consumes the allowed pieces from left to right and fits if nothing is left over. Digits may be
// absent on one side of the point, so "5." and ".5" fit.
bool Fits(std::string_view value, NumberForm form) {
    const std::u16string text = utf16::FromUtf8(value);
    auto c = text.begin();
    const auto skipDigits = [&] { c = std::find_if_not(c, text.end(), IsDigit); };
    if (form.canHaveSign && c != text.end() && (*c == u'+' || *c == u'-')) ++c;
    skipDigits();
    if (form.canHavePoint && c != text.end() && *c == u'.') ++c;
    skipDigits();
    return !text.empty() && c == text.end();
}

}  // namespace

bool StringTool::IsNumeric(std::string_view value) { return Fits(value, {.canHaveSign = true, .canHavePoint = true}); }

bool StringTool::IsInt(std::string_view value) { return Fits(value, {.canHaveSign = true, .canHavePoint = false}); }

bool StringTool::IsUnsign(std::string_view value) { return Fits(value, {.canHaveSign = false, .canHavePoint = true}); }

bool StringTool::isTel(std::string_view value) {
    const std::u16string text = utf16::FromUtf8(value);
    for (std::size_t hyphen = text.find(u'-'); hyphen != std::u16string::npos; hyphen = text.find(u'-', hyphen + 1)) {
        const auto middle = text.begin() + static_cast<std::ptrdiff_t>(hyphen);
        // Counts digits backwards from the hyphen; `base()` turns the result into a forward
        // iterator to the first digit of that run.
        const auto before = std::find_if_not(std::make_reverse_iterator(middle), text.rend(), IsDigit).base();
        const auto after = std::find_if_not(middle + 1, text.end(), IsDigit);
        const std::ptrdiff_t areaDigits = middle - before;
        const std::ptrdiff_t ownDigits = after - middle - 1;
        // "010-12345678" has 3 and 8 digits and "0571-1234567" has 4 and 7, but 3 and 7 aren't
        // enough. Longer runs match as well.
        if ((areaDigits >= 3 && ownDigits >= 8) || (areaDigits >= 4 && ownDigits >= 7)) return true;
    }
    return false;
}

std::string StringTool::Repleace(std::string_view text, std::span<const String> data) {
    std::string filled;
    filled.reserve(text.size() + 100);
    std::size_t used = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // At the last character this is only one long, so neither mark can match.
        const std::string_view mark = text.substr(i, 2);
        if (mark == "#r" && used < data.size()) {
            filled += data[used++].View();
            // Skips the mark's second character; the loop skips the first. Inserted text isn't
            // scanned again, so a "#r" inside an item stays.
            ++i;
        } else if (mark == "\\n") {
            filled += '\n';
            ++i;
        } else {
            filled += text[i];
        }
    }
    return filled;
}

std::vector<String> StringTool::CombineStringArray(std::vector<String> arr1, const std::vector<String>& arr2) {
    arr1.insert(arr1.end(), arr2.begin(), arr2.end());
    return arr1;
}

}  // namespace rail
