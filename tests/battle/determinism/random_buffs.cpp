/*
 * Writes random rows into the battle tables from a seed, then casts the buffs among them in a
 * running battle. RandomRows keeps a pool of row ids for each factory, and Reference draws from
 * these pools. Write first makes bare rows and fills their columns afterwards, so a row can refer
 * to one made after it. BuffRain is given buff ids, registers with OEF in Start and casts them in
 * turn from TakeStep. Each class draws from one generator of its own, so an added, dropped or
 * reordered draw changes every later value.
 */
#include "tests/battle/determinism/random_buffs.h"

#include "base/text/number_text.h"
#include "base/text/split.h"
#include "base/value/collection.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/cards/card_property.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit_manager.h"
#include "battle/weather/weather_manager.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"

namespace rail::battle {

RandomRows::RandomRows(BattleRows& tables, std::uint32_t seed) : _tables(tables), _random(seed) {
    // These pools are read once, so they hold the ids that the tables have at construction.
    for (const char* name : {"UnitFactory", "UnitActionFactory", "ControllerFactory", "FrameEventFactory",
                             "BulletFactory", "LeaderCardConditionFactory", "LogicFactory"}) {
        for (const auto& [id, row] : CBus::Instance().GetFactory(name)->GetFactoryData()->dataDic)
            _pools[name].push_back(id);
    }
    _pools["TagFactory"] = {tables.Row("Tag", "tagName=A"), tables.Row("Tag", "tagName=B")};
    CBus::Instance().GetFactory("BuffTypeFactory")->SetData(MakeShared<FactoryData>());  // the sample has none
    // Half of the entries are -1, so many buffs get no type. A real id has to stand last, because
    // Reference derives its missing id from the last entry.
    _pools["BuffTypeFactory"] = {-1,
                                 -1,
                                 -1,
                                 tables.Row("BuffTypeNeutralize"),
                                 tables.Row("BuffTypeCoexist"),
                                 tables.Row("BuffTypeOverlay", "isAddValue=true overlayTimeType=Add")};
}

// Needs at least one kind, since WriteCards picks buffs with AnyOf, which takes a remainder by the
// pool's size. A kind given twice gets two rows.
void RandomRows::Write(const std::vector<std::string>& buffKinds) {
    std::vector<std::pair<std::int32_t, const ModVO*>> rows;
    // Makes a row with nothing but its kind and pools its id. The columns wait until all these
    // rows and the cards exist, so buffs can name each other, even in circles.
    const auto add = [&](const std::string& factory, const std::vector<std::string>& kinds) {
        _pools[factory].clear();
        for (const std::string& kind : kinds) {
            rows.emplace_back(_tables.Row(kind), CBus::Instance().GetFactory(factory)->GetMod(kind));
            _pools[factory].push_back(rows.back().first);
        }
    };
    add("BuffFactory", buffKinds);
    // The items of a braced list are evaluated from left to right, so these two draws keep their
    // order.
    add("WeatherFactory", {AnyOf<std::string>({"只加BUFF", "雪", "雨", "雾"}),
                           AnyOf<std::string>({"沙尘暴", "后处理", "特效天气"}), "基础环境", "基础环境"});
    WriteCards();
    for (const auto& [id, kind] : rows) Fill(id, *kind);
}

// With the pool cleared, every reference to a buff becomes -1. The new id is returned but not
// pooled, so Written("BuffFactory") is empty afterwards.
std::int32_t RandomRows::WriteAlone(const std::string& buffKind) {
    _pools["BuffFactory"].clear();
    const std::int32_t id = _tables.Row(buffKind);
    Fill(id, *CBus::Instance().GetFactory("BuffFactory")->GetMod(buffKind));
    return id;
}

void RandomRows::Fill(std::int32_t rowId, const ModVO& kind) {
    // A copy, because the erasing below must not change the kind's own list. The columns that
    // identify the row keep their values.
    std::vector<ModPropertyVO*> columns = kind.propertyList;
    std::erase_if(columns, [](const ModPropertyVO* column) {
        return !column->isPrimary || column->name == "id" || column->name == "idCN" || column->name == "mod";
    });
    _tables.Set(rowId, "{0}", Cells(columns));
}

// Half of them strike with a buff, so that buffs also run with an action and its targets.
void RandomRows::WriteCards() {
    _pools["SkillFactory"].clear();
    _pools["CardFactory"].clear();
    for (int i = 0; i < 6; ++i) {
        // A statement for each draw, so that a seed gives the same rows with every compiler.
        std::string columns = Format("cost_SN={0}", _random() % 4);
        columns += Format(" tagList=[{0}]", Reference("TagFactory"));
        columns +=
            " cardType=" + AnyOf<std::string>({"Normal", "Normal", "Normal", "UseOnce", "Derive", "SelfDestruction"});
        columns += ' ' + AnyOf<std::string>({"startBuffId", "startBuffId", "inhandBuffId", "inhandOverBuffId",
                                             "discardBuffId", "banishBuffId"});
        columns += '=' + Reference("BuffFactory");
        // Strikes with a buff written by this call, so the buff pool has to be filled before the
        // cards are made.
        const std::int32_t action =
            _tables.Strike(AnyOf(_pools["BuffFactory"]), "actionLevel=NormalSkill isSkill=true");
        // An odd card charges the skill of the card before it: card 1 takes the skill of card 0,
        // card 3 that of card 2. Starting with an even card ensures that back() has a skill to
        // return.
        const std::int32_t card = i % 2 == 0 ? _tables.Row("CardNoAction", "{0}", columns)
                                             : _tables.Row("CardCharge", "actionId={0} chargeSkillId={1} {2}", action,
                                                           _pools["SkillFactory"].back(), columns);
        _pools["CardFactory"].push_back(card);
        _pools["SkillFactory"].push_back(
            _tables.Row("SkillActive", "cardID={0} skillParamList=[skillRateA_SN=2]", card));
    }
}

std::string RandomRows::Cells(const std::vector<ModPropertyVO*>& columns) {
    std::string cells;
    for (const ModPropertyVO* column : columns) {
        // An empty cell is left out altogether, so the column keeps its default.
        if (const std::string cell = Cell(*column); !cell.empty()) cells += Format("{0}={1} ", column->name, cell);
    }
    return cells;
}

// Picks a value by the column's type, after two columns that are chosen by name. Repeated empty
// strings weigh the draw towards the default: two of four for Bool, three of nine for Int.
std::string RandomRows::Cell(const ModPropertyVO& column) {
    if (column.name == "durationFrame") return AnyOf<std::string>({"0", "1", "20", "100", "300"});
    if (column.name == "formulaStr") return "A/B+1";
    switch (column.type) {
        using enum Enum_System::PropertyType;
        case Array:
        case Tree: return Items(column);
        // The factory's name is the part of arg0 before the first "#", or all of it if there is
        // none.
        case Factory: return Reference(std::string(Split(column.arg0.Text().View(), "#").front()));
        case Bool: return AnyOf<std::string>({"", "", "true", "false"});
        case Int: return AnyOf<std::string>({"", "", "", "-1", "0", "1", "2", "3", "30"});
        case Double:
        case SafeNumber: return AnyOf<std::string>({"", "", "", "-1", "0", "0.5", "1", "2", "5"});
        case String: return AnyOf<std::string>({"", "", "A", "B"});
        case Enum: {
            const auto& options = dynamic_cast<const Collection&>(*column.arg0.GetObject());
            // One in three keeps the default. The options must not be empty, and the cast above
            // throws if arg0 holds no Collection.
            return _random() % 3 == 0 ? "" : options.At(_random() % options.Count()).Text().Str();
        }
        default: return "";
    }
}

// Writes up to three items, each ended by ";". In a tree each item also needs one "end;", either
// right after it or after all items. The first one's is put off, so the others nest within it:
// items a, b and c, with only b closed at once, give "[a;b;end;c;end;end;]".
std::string RandomRows::Items(const ModPropertyVO& list) {
    std::string items, ends;
    for (auto count = _random() % 4; count > 0; --count) {
        items += Cells(list.childVODic) + ';';
        if (list.type == PropertyType::Tree) (ends.empty() || _random() % 2 == 0 ? ends : items) += "end;";
    }
    return '[' + items + ends + ']';
}

std::string RandomRows::Reference(const std::string& factory) {
    const BattleRows::Ids& pool = _pools[factory];
    // Of 40 rolls, 0 to 5 give -1, 6 gives an id far behind the pool's last, and the other 33 give
    // a pooled one. The roll is drawn even when the pool is empty.
    const auto roll = _random() % 40;
    if (pool.empty() || roll < 6) return "-1";
    return ToText(roll == 6 ? pool.back() + 50000 : AnyOf(pool));
}

// Can be called again for another battle: the count and the generator start afresh, and removing
// before adding avoids a second registration. Only startedKinds is kept, so it gathers kinds over
// several battles.
void BuffRain::Start(const BattleRows::Ids& buffs, std::uint32_t seed) {
    _control = Peers().control;
    _buffs = buffs;
    _castCount = 0;
    _random.seed(seed);
    OEF::Instance().Remove(*this);
    OEF::Instance().Add(*this, {"TakeStep", [this] { TakeStep(); }});
}

void BuffRain::TakeStep() {
    // The comparison comes first, so that the control of an earlier battle is not asked for
    // anything. Leaving here draws nothing, so skipped steps do not shift the random sequence.
    if (_control.Get() != Peers().control || _control->IsStepSkipped() || Peers().levels->IsGameOver()) return;
    std::vector<Unit*> units;
    for (const UnitList* side : Peers().units->GetUnitListByHitMask(7))
        units.insert(units.end(), side->begin(), side->end());
    // Casts in about one step of three. The draws below take remainders by the number of units, so
    // there must be at least one.
    if (_random() % 3 != 0 || units.empty()) return;

    Unit& caster = *units[_random() % units.size()];
    BuffCarrier& carrier = AnyCarrier(units);
    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(caster.property().snapshot());
    snapshot.target = units[_random() % units.size()];
    if (const CardProperty* card = AnyCarrier(units).AsCard()) snapshot.SetTargetCard(card->card());
    // Designated initializers are evaluated in order, so the owner is drawn before the action. One
    // cast in 20 has no owner, and at least half have no action.
    const BuffOrigin origin{.owner = _random() % 20 == 0 ? nullptr : &caster,
                            .snapshot = &snapshot,
                            .action = _random() % 2 == 0 ? nullptr : caster.currentAction};
    // Takes the buffs in turn, not at random, so each gets its cast if the battle lasts long
    // enough. With 50 buffs, cast 51 is the first buff again.
    BuffBase& buff = *Peers().buffFactory->Produce(_buffs[_castCount++ % _buffs.size()], origin, &carrier);
    carrier.AddBuff(&buff);
    // The container ends an instant buff that it has started, and only recycles one that it refuses.
    if (buff.AsSustain() == nullptr ? buff.IsEnd() : buff.isStart()) startedKinds.insert(buff.ca().mod.Str());
    snapshot.Recycle();
    if (_random() % 16 == 0) AnyCarrier(units).Dispel();
}

// Of 16 rolls, 0 gives the weather, 1 and 2 a team, 3 to 7 a card, and the rest a unit. Team 1 is
// three times as likely as team 2, but units are drawn from the whole list given.
BuffCarrier& BuffRain::AnyCarrier(const std::vector<Unit*>& units) {
    TeamData& team = *_control->GetTeamData(_random() % 4 == 0 ? 2 : 1);
    const CardPile& pile = _random() % 3 == 0 ? team.cardSystem().deck : team.cardSystem().hand;
    const auto roll = _random() % 16;
    if (roll == 0) return *Peers().weather;
    if (roll < 3) return team;
    // Where the pile gives no card, the roll falls through to a unit.
    if (CardProperty* card = roll < 8 ? pile.At(static_cast<std::int32_t>(_random() % 4)) : nullptr) return *card;
    return *units[_random() % units.size()];
}

}  // namespace rail::battle
