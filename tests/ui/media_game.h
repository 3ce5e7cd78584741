#pragma once

#include <string>

#include "base/text/format.h"
#include "core/frame/oef.h"
#include "data/manager/factory_data.h"
#include "engine/scene/game_object.h"
#include "records/tables.h"
#include "tests/resources/packed_game.h"
#include "ui/audio/sound_factory.h"
#include "ui/audio/sound_manager.h"

namespace rail::ui {

// A packed game with a running frame driver, a sound manager and a sound table.
class MediaGame : public PackedGame {
public:
    MediaGame(const Sources& sources, std::string_view soundRows) : PackedGame("", sources) {
        CBus& bus = CBus::Instance();
        bus.mainGO = engine::GameObject::Create("Main");
        bus.mainGO->AddComponent<Driver>();
        bus.RegManager(Make<SoundManager>(), CBus::OperationType::None);
        AddTable("SoundFactory", Make<SoundFactory>(&tables::SoundFactory), soundRows);
        bus.InitParams();
    }

    static void AddTable(std::string_view name, std::unique_ptr<FactoryBase> table, std::string_view rows) {
        table->InitRegProperty();
        table->SetData(FactoryData::FromXml(Format("<root><items>{0}</items></root>", rows), name));
        CBus::Instance().RegFactory(name, std::move(table), CBus::OperationType::None);
    }
    static std::string Row(int id, std::string_view kind, std::string_view columns) {
        return Format(R"(<item id="{0}" idCN="row {0}"><mod>{1}</mod>{2}</item>)", id, kind, columns);
    }
    // A clip and a template that plays it, both at the address `name`.
    static void AddSound(Sources& sources, const std::string& name, float seconds, const std::string& settings = {}) {
        sources[name + ".asset"] = R"({"class": "Engine.AudioClip", "length": )" + Format("{0}", seconds) + "}";
        sources[name + ".prefab"] =
            R"({"name": "Sound", "components": [{"class": "Engine.AudioSource", )" + settings +
            R"("clip": {"asset": ")" + name +
            R"(.asset"}}, {"class": "SoundRandomValue", "volumeMin": 1, "volumeMax": 1, "pitchMin": 1, "pitchMax": 1}]})";
    }

    SoundManager& sounds() const { return CBus::Instance().Get<SoundManager>(); }
    bool Said(std::string_view text) const { return said.find(text) != std::string::npos; }

private:
    class Driver final : public engine::Behaviour {
        void FixedUpdate() override { OEF::Instance().FixedUpdate(); }
    };
};

}  // namespace rail::ui
