#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/object/ref.h"
#include "base/text/string.h"

namespace rail {

class ResKey;

// A GC key, which keeps a bundle loaded: a string until it is released, or an object for as long as it lives. Hard keys
// survive scene changes.
struct GCKeyStruct {
    GCKeyStruct() = default;
    GCKeyStruct(const ResKey& target, bool isHard);
    static GCKeyStruct Hard(std::string_view name);

    bool IsText() const { return !name.IsNull(); }
    bool IsGone() const { return !IsText() && !wr; }
    bool isHardGCKey() const { return menualReleaseOnly; }
    std::string ToString() const;

    String name;  // null for an object key
    Ref<Object> wr;
    bool menualReleaseOnly = false;
    // String keys that don't start with "#" are reference-counted: each use needs its own release.
    std::int32_t uses = 1;
};

// A GC key as a parameter: a string, an object, a `GCKeyStruct` or null. Must not outlive the call.
class ResKey {
public:
    ResKey() = default;
    ResKey(std::nullptr_t) {}
    ResKey(std::string_view text) : _text(text) {}
    ResKey(const char* text) : _text(text) {}
    ResKey(const std::string& text) : _text(text) {}
    ResKey(const String& text) : _text(text) {}
    ResKey(const Object* object) : _object(const_cast<Object*>(object)) {}  // may be null
    ResKey(const Object& object) : ResKey(&object) {}
    ResKey(const GCKeyStruct& record) : _text(record.name), _object(record.wr), _record(&record) {}

    bool IsNone() const { return _text.empty() && !_object.WasSet(); }
    bool IsGone() const { return _text.empty() && !_object; }
    bool CountsUses() const { return !_text.empty() && _text.front() != '#'; }
    bool Fits(const GCKeyStruct& held) const {
        return _text.empty() ? !held.IsText() && held.wr == _object : held.name == _text;
    }

    GCKeyStruct ToRecord() const;  // an object's `IResGCKey` decides whether the key is hard
    GCKeyStruct ToSoftRecord() const { return {*this, _record != nullptr && _record->menualReleaseOnly}; }

private:
    friend struct GCKeyStruct;

    std::string_view _text;
    Ref<Object> _object;
    const GCKeyStruct* _record = nullptr;  // used unchanged
};

}  // namespace rail
