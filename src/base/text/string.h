#pragma once

#include <atomic>
#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

namespace rail {

// An immutable, reference-counted, nullable UTF-8 string: records, settings and scripts distinguish null from "".
// Pointer-sized, so that a table row with fifty strings stays small.
class String {
public:
    String() = default;
    String(std::nullptr_t) {}
    String(std::string_view text);
    String(const std::string& text) : String(std::string_view(text)) {}
    String(const char* text);                              // a null pointer gives a null string
    String(std::string_view text, std::string_view more);  // concatenates
    String(const String& other) : _body(other._body) { Keep(); }
    String(String&& other) noexcept : _body(std::exchange(other._body, nullptr)) {}
    String& operator=(String other) noexcept {
        std::swap(_body, other._body);
        return *this;
    }
    ~String() { Drop(); }

    bool IsNull() const { return _body == nullptr; }
    bool IsNullOrEmpty() const { return _body == nullptr || _body->size == 0; }
    std::size_t Size() const { return _body == nullptr ? 0 : _body->size; }  // in bytes
    std::string_view View() const {
        return _body == nullptr ? std::string_view() : std::string_view(_body->text, _body->size);
    }
    const char* CStr() const { return _body == nullptr ? "" : _body->text; }
    std::string Str() const { return std::string(View()); }
    operator std::string_view() const { return View(); }

    // Compares identity, not content, as scripts do for boxed strings.
    bool IsSameAs(const String& other) const { return _body == other._body; }

    // Lets `AttributeName` look a string up only once: all copies share the number, which is 0 at first and for null.
    // No other class may use it.
    std::uint16_t CachedNameNumber() const {
        return _body == nullptr ? 0 : _body->nameNumber.load(std::memory_order_relaxed);
    }
    void CacheNameNumber(std::uint16_t number) const {
        if (_body != nullptr) _body->nameNumber.store(number, std::memory_order_relaxed);
    }

    friend bool operator==(const String& a, const String& b) {
        return a._body == b._body || (a._body != nullptr && b._body != nullptr && a.View() == b.View());
    }
    friend bool operator==(const String& a, std::string_view b) { return a._body != nullptr && a.View() == b; }
    friend bool operator==(const String& a, const char* b) { return a == std::string_view(b); }
    friend bool operator==(const String& a, const std::string& b) { return a == std::string_view(b); }
    friend bool operator==(const String& a, std::nullptr_t) { return a._body == nullptr; }
    // Byte order, which is also code point order. Null sorts first.
    friend std::strong_ordering operator<=>(const String& a, const String& b) {
        if (a.IsNull() || b.IsNull()) return !a.IsNull() <=> !b.IsNull();
        return a.View() <=> b.View();
    }

private:
    friend class Value;

    struct Body {
        std::atomic<std::uint32_t> owners;
        std::uint32_t size;
        std::uint32_t localOwners;  // `Value`s of the main thread; together they are one of `owners`
        std::atomic<std::uint16_t> nameNumber;
        char text[1];  // `size` bytes plus a terminating zero
    };

    explicit String(Body* kept) : _body(kept) {}
    void Keep() const {
        if (_body != nullptr) _body->owners.fetch_add(1, std::memory_order_relaxed);
    }
    void Drop() {
        if (_body == nullptr) return;
        // A sole owner skips the atomic decrement.
        const bool isLast = _body->owners.load(std::memory_order_acquire) == 1 ||
                            _body->owners.fetch_sub(1, std::memory_order_acq_rel) == 1;
        if (isLast) Free(_body);
    }
    static void Free(Body* body);

    Body* _body = nullptr;
};

}  // namespace rail

template <>
struct std::hash<rail::String> {
    std::size_t operator()(const rail::String& text) const noexcept {
        return std::hash<std::string_view>()(text.View());
    }
};
