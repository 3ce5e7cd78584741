#pragma once

#include <string>

#include "core/frame/oef.h"
#include "core/lua/lua_manager.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"
#include "engine/lua/environment.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/tables.h"
#include "resources/loading/ab_unit.h"
#include "tests/resources/packed_game.h"

namespace rail::train {

// A bus with the assets, tables, managers and scripts that one test of the train's world asks for.
class TrainWorld : public PackedGame {
public:
    explicit TrainWorld(const Sources& sources = {}) : PackedGame("", sources) {
        Add<DataManager>();
        Add<LuaManager>();
        engine::GameObject::Create("Driver").AddComponent<Driver>();
    }

    template <class T>
    T& Add() {
        CBus::Instance().RegManager(Make<T>());
        T& manager = CBus::Instance().Get<T>();
        manager.InitParams();
        return manager;
    }
    FactoryBase& Table(const char* name, const TableRows& rows, const std::string& items) {
        CBus::Instance().RegFactory(name, Make<FactoryBase>(&rows));
        FactoryBase& factory = *CBus::Instance().GetFactory(name);
        factory.RegProperties();
        factory.SetData(FactoryData::FromXml("<root><items>" + items + "</items></root>", name));
        return factory;
    }
    // Runs the chunk, binds the functions that it defines, and returns its result as text.
    std::string Lua(const std::string& chunk) {
        const std::vector<Value> results = CBus::Instance().luaEnv().DoString(chunk);
        CBus::Instance().Get<LuaManager>().InitLuaDelegate();
        return results.empty() ? "" : results.front().Text().Str();
    }

    static engine::GameObject& Place(const char* name, engine::Vector3 position = {},
                                     engine::GameObject* parent = nullptr) {
        engine::GameObject& object = engine::GameObject::Create(name);
        if (parent != nullptr) object.GetTransform().SetParent(&parent->GetTransform());
        object.GetTransform().SetLocalPosition(position);
        return object;
    }
    // Whether a key still holds the bundle of that folder.
    bool Holds(const std::string& name) const {
        Collect();
        return IsLoaded(name + ".asset");
    }
    bool Said(std::string_view text) const { return said.find(text) != std::string::npos; }

private:
    class Driver final : public engine::Behaviour {
        void FixedUpdate() override { OEF::Instance().FixedUpdate(); }
    };
};

// A model that is a box of this size around its origin, with more children.
inline std::string BoxModel(const std::string& name, float x, float y, float z, const std::string& children = "") {
    const auto half = [](float size) { return std::to_string(size / 2); };
    return R"({"name": ")" + name + R"(", "components": [{"class": "Engine.MeshRenderer"},
        {"class": "Engine.MeshFilter", "sharedMesh": {"class": "Engine.Mesh", "vertices": [[-)" +
           half(x) + ", -" + half(y) + ", -" + half(z) + "], [" + half(x) + ", " + half(y) + ", " + half(z) +
           R"(]]}}], "children": [)" + children + "]}";
}

}  // namespace rail::train
