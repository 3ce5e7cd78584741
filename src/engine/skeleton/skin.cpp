/*
 * Stores attachments in a plain list that is searched from the front by slot and name together.
 * Set replaces a matching entry in place and otherwise appends, so it adds no second entry for the
 * same pair. CopyAll goes through Set and follows the same rule.
 */
#include "engine/skeleton/skin.h"

#include <algorithm>
#include <utility>

namespace rail::engine {

namespace {

// The predicate holds only a view of the name, so it must not outlive the text.
auto IsAt(int slot, std::string_view name) {
    return [slot, name](const Skin::Entry& entry) { return entry.slot == slot && entry.name == name; };
}

}  // namespace

void Skin::Set(int slot, std::string_view attachmentName, Shared<Attachment> attachment) {
    const auto place = std::ranges::find_if(entries, IsAt(slot, attachmentName));
    if (place != entries.end()) {
        place->attachment = std::move(attachment);
    } else {
        entries.push_back({.slot = slot, .name = attachmentName, .attachment = std::move(attachment)});
    }
}

void Skin::Remove(int slot, std::string_view attachmentName) { std::erase_if(entries, IsAt(slot, attachmentName)); }

Attachment* Skin::Find(int slot, std::string_view attachmentName) const {
    const auto place = std::ranges::find_if(entries, IsAt(slot, attachmentName));
    return place == entries.end() ? nullptr : place->attachment.Get();
}

// Entries with the same slot and name are replaced; this skin's other entries stay.
void Skin::CopyAll(const Skin& other) {
    const std::vector<Entry> copied = other.entries;  // a copy, since `other` may be this skin
    for (const Entry& entry : copied) Set(entry.slot, entry.name, entry.attachment);
}

}  // namespace rail::engine
