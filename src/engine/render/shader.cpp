/*
 * Interns shader property names as integer ids and stores property values under those ids. The
 * names live in one mutex-guarded table for the whole process, while each ShaderValues keeps its
 * own small list without a lock. The typed getters go through Find and fall back to zero or null
 * when nothing fitting is stored.
 */
#include "engine/render/shader.h"

#include <deque>
#include <mutex>
#include <string>
#include <unordered_map>

#include "engine/assets/resources.h"
#include "engine/render/shader_values.h"

namespace rail::engine {

namespace {

// The ids are stored in static tables, so they must outlive any engine.
struct PropertyNames {
    std::mutex lock;
    // A deque doesn't move its strings when it grows, so the views used as map keys and returned
    // to callers stay valid.
    std::deque<std::string> names;
    std::unordered_map<std::string_view, int> ids;
};

PropertyNames& Names() {
    static PropertyNames names;
    return names;
}

}  // namespace

Shader* Shader::Find(std::string_view name) { return Resources::Load<Shader>("Shaders/" + std::string(name)); }

int Shader::PropertyToID(std::string_view name) {
    PropertyNames& names = Names();
    const std::lock_guard guard(names.lock);
    const auto found = names.ids.find(name);
    if (found != names.ids.end()) return found->second;
    // Ids start at 1, one above the name's index.
    const int id = static_cast<int>(names.names.size()) + 1;
    names.ids.emplace(names.names.emplace_back(name), id);
    return id;
}

std::string_view Shader::PropertyName(int id) {
    PropertyNames& names = Names();
    const std::lock_guard guard(names.lock);
    // Id 0 wraps round to the largest index, so the range check below turns it into an empty name.
    const auto index = static_cast<std::size_t>(id) - 1;
    return index < names.names.size() ? std::string_view(names.names[index]) : "";
}

void ShaderValues::Set(ShaderProperty property, Stored value) {
    for (auto& [id, stored] : _values) {
        if (id != property.id) continue;
        // The new value may have another type than the old one; an id keeps a single entry.
        stored = std::move(value);
        return;
    }
    _values.emplace_back(property.id, std::move(value));
}

const ShaderValues::Stored* ShaderValues::Find(ShaderProperty property) const {
    for (const auto& [id, stored] : _values) {
        if (id == property.id) return &stored;
    }
    return nullptr;
}

float ShaderValues::GetFloat(ShaderProperty property) const {
    const Stored* stored = Find(property);
    // For a null pointer get_if returns null, so an unset property needs no separate check.
    const int* whole = std::get_if<int>(stored);
    const float* value = std::get_if<float>(stored);
    return value != nullptr ? *value : whole != nullptr ? static_cast<float>(*whole) : 0;
}

int ShaderValues::GetInt(ShaderProperty property) const {
    const int* whole = std::get_if<int>(Find(property));
    // A stored float is cut towards zero: 2.7 reads as 2.
    return whole != nullptr ? *whole : static_cast<int>(GetFloat(property));
}

Vector4 ShaderValues::GetVector(ShaderProperty property) const {
    const Vector4* value = std::get_if<Vector4>(Find(property));
    return value != nullptr ? *value : Vector4{};
}

Color ShaderValues::GetColor(ShaderProperty property) const {
    const Vector4 value = GetVector(property);
    return {value.x, value.y, value.z, value.w};
}

Shared<Texture> ShaderValues::GetTexture(ShaderProperty property) const {
    const Shared<Texture>* value = std::get_if<Shared<Texture>>(Find(property));
    return value != nullptr ? *value : nullptr;
}

}  // namespace rail::engine
