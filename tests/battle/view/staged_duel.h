/*
 * Adds to a duel what its units need to be seen: resources, layers, and the factories for views,
 * texts and bars. The constructor sets these up before a test calls Dress, which gives a unit its
 * view. Frames then moves the battle and the engine together, while Step moves the battle alone.
 */
#pragma once

#include "battle/view/battle_screen.h"
#include "battle/view/info/battle_info_manager.h"
#include "battle/view/scenery/camera_manager.h"
#include "battle/view/units/unit_view_kinds.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "data/framework/record_rows.h"
#include "data/manager/factory_data.h"
#include "engine/time/loop.h"
#include "records/tables.h"
#include "resources/loading/res_manager.h"
#include "tests/battle/duel.h"

namespace rail::battle {

// A duel that can show unit views, numbers and scenery, with the sample game's assets.
class StagedDuel : public Duel {
public:
    StagedDuel() {
        CBus& bus = CBus::Instance();
        bus.RegManager(Make<ResManager>(), CBus::OperationType::None);
        bus.RegManager(Make<LayerManager>());
        for (const TableRows* table :
             {&tables::UnitViewFactory, &tables::BattleTextFactory, &tables::BattleInfoFactory}) {
            bus.RegFactory(table->factory, Make<FactoryBase>(table));
            FactoryBase& factory = *bus.GetFactory(table->factory);
            // The properties are registered before the data arrives, and the data starts empty
            // because Row adds what a test needs.
            factory.InitRegProperty();
            factory.SetData(MakeShared<FactoryData>());
        }
        peers().unitViewFactory = bus.GetFactory("UnitViewFactory");
        peers().infos = &Install<BattleInfoManager>();
        Config("hpBarPrefab=UI/Battle/Hpbar/HpBar");
    }

    // Peers() gives read access, but the stage has to put its own factory and managers in.
    static BattlePeers& peers() { return const_cast<BattlePeers&>(Peers()); }
    template <class Manager>
    static Manager& Install() {
        CBus::Instance().RegManager(Make<Manager>(), CBus::OperationType::Destroy);
        Manager& manager = CBus::Instance().Get<Manager>();
        manager.InitParams();
        return manager;
    }

    // The columns go after the default resDir, so a test can name another figure. The cast throws
    // if the row doesn't make a spine view.
    UnitViewSpine& Dress(Unit& unit, const std::string& columns = "") {
        return dynamic_cast<UnitViewSpine&>(
            *unit.ChangeView(Row("Spine", "resDir=Figures/Fighters/Guard {0}", columns)));
    }
    // Each is a step and a frame of the engine, which moves the tweens.
    void Frames(int count = 1) {
        for (int i = 0; i < count; ++i) {
            // The battle moves first, so the engine's frame and the OEF update after it work with
            // the new state.
            Step();
            engine::Loop::Get().Frame(1.0 / 60);
            OEF::Instance().Update();
        }
    }
    static void SetHp(Unit& unit, std::int64_t points) {
        // Attributes are kept as scaled whole numbers, so plain points are multiplied up first.
        unit.property().SetAttributeBase(points * SafeMath::safeNumberTime, Attribute::CurrentHp, NumType::Number);
    }

    template <class T = engine::Transform>
    static T& Part(const engine::Component& root, std::string_view path) {
        const engine::Transform* node = root.GetTransform().Find(path);
        T* part = node == nullptr ? nullptr : node->GetComponent<T>();
        // Throws for a missing node as well as a missing component, so a wrong path names itself
        // instead of ending in a null access.
        if (part == nullptr) throw MissingKeyException(Format("There is no such part at {0}", path));
        return *part;
    }
};

}  // namespace rail::battle
