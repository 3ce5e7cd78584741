#pragma once

#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/math/vector.h"
#include "engine/render/sprite.h"

namespace rail::engine {

// An image attached to a slot's bone.
class Attachment final : public Object {
public:
    String name;
    String path;            // the image's name in the figure's source
    Shared<Sprite> sprite;  // the image; null for a plain box
    Vector2 position;
    float rotation = 0;
    Vector2 size{1, 1};
};

// Maps slot and name to an attachment. Skins of different skeletons may share attachments.
class Skin final : public Object {
public:
    struct Entry {
        int slot = 0;
        String name;
        Shared<Attachment> attachment;
    };

    Skin() = default;
    explicit Skin(std::string_view givenName) : name(givenName) {}

    void Set(int slot, std::string_view attachmentName, Shared<Attachment> attachment);
    void Remove(int slot, std::string_view attachmentName);
    Attachment* Find(int slot, std::string_view attachmentName) const;
    void CopyAll(const Skin& other);

    String name;
    std::vector<Entry> entries;  // in insertion order
};

}  // namespace rail::engine
