#pragma once

#include <map>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/color.h"
#include "engine/math/matrix.h"
#include "engine/render/shader.h"
#include "engine/render/texture.h"

namespace rail::engine {

// A property id. It also converts from a name, which is slower.
class ShaderProperty {
public:
    ShaderProperty(int given) : id(given) {}
    template <class Text>
        requires std::is_convertible_v<Text, std::string_view>
    ShaderProperty(const Text& name) : id(Shader::PropertyToID(name)) {}

    int id;
};

// Shader property values for a material, a renderer or the globals. Unset values read as 0 or null. Ints and floats are
// interchangeable, as are colours and vectors.
class ShaderValues {
public:
    using Stored = std::variant<float, int, Vector4, Matrix4x4, Shared<Texture>>;

    void Set(ShaderProperty property, Stored value);
    void SetFloat(ShaderProperty property, float value) { Set(property, value); }
    void SetInt(ShaderProperty property, int value) { Set(property, value); }
    void SetVector(ShaderProperty property, const Vector4& value) { Set(property, value); }
    void SetColor(ShaderProperty property, const Color& value) {
        Set(property, Vector4{value.r, value.g, value.b, value.a});
    }
    void SetMatrix(ShaderProperty property, const Matrix4x4& value) { Set(property, value); }
    void SetTexture(ShaderProperty property, Shared<Texture> value) { Set(property, std::move(value)); }

    // Sets every value that `other` has.
    void Override(const ShaderValues& other) {
        for (const auto& [id, value] : other._values) Set(id, value);
    }

    float GetFloat(ShaderProperty property) const;
    int GetInt(ShaderProperty property) const;
    Vector4 GetVector(ShaderProperty property) const;
    Color GetColor(ShaderProperty property) const;
    Shared<Texture> GetTexture(ShaderProperty property) const;

    bool Has(ShaderProperty property) const { return Find(property) != nullptr; }
    bool IsEmpty() const { return _values.empty(); }
    void Clear() { _values.clear(); }

    // All values of one type by property name, for serialization.
    template <class T>
    std::map<String, T> All() const {
        std::map<String, T> all;
        for (const auto& [id, stored] : _values) {
            if (const T* value = std::get_if<T>(&stored)) all.emplace(Shader::PropertyName(id), *value);
        }
        return all;
    }
    template <class T>
    void SetAll(const std::map<String, T>& values) {
        for (const auto& [name, value] : values) Set(name, value);
    }

private:
    const Stored* Find(ShaderProperty property) const;

    std::vector<std::pair<int, Stored>> _values;  // few entries, so searched linearly
};

// Per-renderer overrides of material values.
using PropertyBlock = ShaderValues;

}  // namespace rail::engine
