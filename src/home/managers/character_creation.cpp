/*
 * Creates the characters, crew, pets and passengers of the home and puts them in rooms and on
 * tiles. CreateAll goes through one JSON text per room and hands the entries to the same methods
 * that serve single requests. Those that need an empty tile look for it first, so that a full room
 * costs no character; then they produce the character, add it to the list of its kind and settle
 * it. A tile travels as one number, which CellOf splits into a column and a row, and a negative
 * number asks for an empty tile.
 */
#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/json_reader.h"
#include "base/text/number_text.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "home/managers/home_character_manager.h"
#include "home/rooms/home_manager.h"
#include "home/rooms/home_records.h"
#include "records/coach_ca.h"
#include "records/home_pet_ca.h"
#include "script/containers/random.h"

namespace rail::home {

namespace {

using CharacterInfo = HomeCharacterManager::CharacterInfo;

constexpr std::string_view characterTable = "HomeCharacterFactory";
constexpr std::string_view noSuchCharacter = "没有家园人物,id:{0}";

// The members of a room's text, in order.
std::vector<std::pair<Value, Value>> RoomEntries(const String& json) {
    // An empty text means a room without characters, while a text that parses to something other
    // than an object throws below.
    if (json.IsNullOrEmpty()) return {};
    const Value parsed = ReadJson(json);
    const auto* entries = dynamic_cast<const ValueMap*>(parsed.GetCollection());
    if (entries == nullptr) throw FormatException(Format("A room's characters must be a JSON object: {0}", json));
    return entries->items;
}

// The short form of an entry is a list of two flags, so [false, true] is a receptionist who isn't
// crew, and its place is random. The long form is a list whose first item is an object with named
// members.
CharacterInfo ReadCharacterInfo(const Value& id, const Value& entry, bool isLongForm) {
    const Collection* items = entry.GetCollection();
    const Value first = items == nullptr ? Value() : items->At(0);
    const Collection* members = first.GetCollection();
    // The long form needs an object as its first item, the short form two items. In the short form
    // the test of `first` has to come before the count, because an entry that isn't a collection
    // has no `items` to ask.
    if (isLongForm ? members == nullptr : first.IsNull() || items->Count() < 2) {
        throw OutOfRangeException(Format("The entry of the character {0} is incomplete", id));
    }
    if (!isLongForm) return {.isTrain = ToBool(first), .isReceptionist = ToBool(items->At(1)), .isRandom = true};
    return {.isTrain = ConvertTo<bool>(members->FindMember("isTrain")),
            .isReceptionist = ConvertTo<bool>(members->FindMember("isReceptionist")),
            .isRandom = ConvertTo<bool>(members->FindMember("isRandom")),
            .offsetX = ConvertTo<float>(members->FindMember("offsetX")),
            .offsetZ = ConvertTo<float>(members->FindMember("offsetZ")),
            .aiTree = TextOf(members->FindMember("aiTree"))};
}

// The tile comes first, so that a character whose tree can't be loaded still has a place.
void SettleCharacter(HomeCharacter& character, const RoomVO& room, TileVO* tile) {
    character.SetTile(tile);
    character.SetRoom(room.index, false);
}

}  // namespace

void HomeCharacterManager::CreateAll(const std::vector<String>& characterJson, const std::vector<String>& petJson) {
    HOT_PATCH(HomeCharacterManager, CreateAll, characterJson, petJson);
    // The flag is lowered before anything is created, so a second call does nothing until the flag
    // has been raised again.
    if (!std::exchange(bRecyleAll, false)) return;
    CreateAllCharacter(characterJson);
    CreateAllPet(petJson);
}

void HomeCharacterManager::CreateAllCharacter(const std::vector<String>& characterJson) {
    HOT_PATCH(HomeCharacterManager, CreateAllCharacter, characterJson);
    // Stops at the shorter of the two, so rooms without a text stay as they are and texts without
    // a room are ignored.
    for (std::int32_t index = 0; index < Home().RoomCount() && index < std::ssize(characterJson); ++index) {
        CreateRoomCharacters(Home().RoomAt(index), characterJson[static_cast<std::size_t>(index)]);
    }
}

void HomeCharacterManager::CreateRoomCharacters(RoomVO& room, const String& json) {
    // A single mention of this name makes the whole text long form, so one room's text can't mix
    // the two forms.
    const bool isLongForm = json.View().find("isRandom") != std::string_view::npos;
    // Listed once for the whole text. TakeRandomTile removes what it draws, so two random
    // characters of this text don't draw the same tile.
    std::vector<std::int32_t> freeTiles = room.floorMap().GetEmptyTiles();
    for (const auto& [id, entry] : RoomEntries(json)) {
        CharacterInfo info = ReadCharacterInfo(id, entry, isLongForm);
        if (!info.isTrain && info.isRandom) {
            const TileVO* tile = TakeRandomTile(room, freeTiles);
            // In a full room the short form gives up the rest of the text, crew included. The long
            // form skips just this character, since later entries may be crew or have a place of
            // their own.
            if (tile == nullptr && !isLongForm) return;
            if (tile == nullptr) continue;
            // The drawn tile becomes a fixed place, or else CreateCharacter would look for an
            // empty tile again and ignore this one.
            info.isRandom = false;
            info.offsetX = static_cast<float>(tile->x);
            info.offsetZ = static_cast<float>(tile->y);
        }
        CreateCharacter(Parse<std::int32_t>(id.TextView()), room.index, info);
    }
}

void HomeCharacterManager::CreateAllPet(const std::vector<String>& petJson) {
    HOT_PATCH(HomeCharacterManager, CreateAllPet, petJson);
    for (std::int32_t index = 0; index < Home().RoomCount() && index < std::ssize(petJson); ++index) {
        RoomVO& room = Home().RoomAt(index);
        std::vector<std::int32_t> freeTiles = room.floorMap().GetEmptyTiles();
        for (const auto& [uid, id] : RoomEntries(petJson[static_cast<std::size_t>(index)])) {
            const TileVO* tile = TakeRandomTile(room, freeTiles);
            if (tile == nullptr) break;
            // Packs the cell the way CellOf unpacks it: with a TileIdxParam of 100, the cell (3,
            // 7) becomes 307, and 307 / 100 and 307 % 100 give 3 and 7 again.
            CreatePet(uid.Text(), ToNumber<std::int32_t>(id), index, false, tile->x * Home().TileIdxParam + tile->y);
        }
    }
}

HomeCharacter* HomeCharacterManager::CreateCharacter(std::int32_t id, std::int32_t index,
                                                     const CharacterInfo& characterInfo) {
    HOT_PATCH(HomeCharacterManager, CreateCharacter, id, index, characterInfo);
    RoomVO& room = Home().RoomAt(index);
    TileVO* tile = nullptr;
    // Crew gets no tile here, so `tile` stays null for it all the way to SettleCharacter.
    if (!characterInfo.isTrain) {
        tile = characterInfo.isRandom
                   ? room.floorMap().GetEmptyTile()
                   : room.floorMap().GetTileVOFromVector2({characterInfo.offsetX, characterInfo.offsetZ});
        // Only a failed search for an empty tile ends the call. A fixed place is not checked, and
        // its tile is passed on even if it is null.
        if (tile == nullptr && characterInfo.isRandom) return nullptr;
    }
    HomeCharacter* character = Produce(id, _roles);
    if (character == nullptr) return nullptr;
    character->id = ++_idCounter;
    _rolesByRoom[character->RoomIdx].Add(*character);
    character->pro = characterInfo.isTrain ? enHomeProType::trainman : enHomeProType::normal;
    character->isReceptionist = characterInfo.isReceptionist;
    character->aiTree = characterInfo.aiTree;
    character->effectPart().SetCharacterTouchEvent();
    SettleCharacter(*character, room, tile);
    return character;
}

HomeCharacter* HomeCharacterManager::CreateCharacter(std::int32_t id, std::int32_t index, std::int32_t tileIdx) {
    HOT_PATCH(HomeCharacterManager, CreateCharacter, id, index, tileIdx);
    const Cell cell = CellOf(tileIdx);
    // With a negative index the cell is meaningless, but isRandom is then set and the offsets
    // aren't read for the place.
    return CreateCharacter(
        id, index,
        {.isRandom = tileIdx < 0, .offsetX = static_cast<float>(cell.x), .offsetZ = static_cast<float>(cell.y)});
}

HomeCharacter* HomeCharacterManager::CreateSpeicalCharacter(std::int32_t id, std::int32_t bestCoach,
                                                            std::int32_t bestCoachIndex, const String& uipanel,
                                                            std::int32_t tileIdx) {
    HOT_PATCH(HomeCharacterManager, CreateSpeicalCharacter, id, bestCoach, bestCoachIndex, uipanel, tileIdx);
    HomeCharacter* crew = Produce(id, _spRoles);
    if (crew == nullptr) return nullptr;
    crew->id = ++_idCounter;
    // Has to come before the tile is set, because it chooses the room and the tile is then looked
    // up by the crew member's RoomIdx.
    PlaceCrew(*crew, bestCoach, bestCoachIndex, uipanel);
    if (tileIdx > 0) crew->SetTile(TileOf(Home().RoomAt(crew->RoomIdx), tileIdx));
    return crew;
}

void HomeCharacterManager::PlaceCrew(HomeCharacter& crew, std::int32_t bestCoach, std::int32_t bestCoachIndex,
                                     const String& uipanel) const {
    const std::vector<Shared<RoomVO>>& rooms = Home().rooms;
    // The first room with the wanted record wins. Without one, the given index is clamped to the
    // rooms there are: with 4 rooms, 9 becomes 3 and -2 becomes 0.
    const auto best = std::ranges::find_if(rooms, [&](const auto& room) { return room->ca().id == bestCoach; });
    const std::int32_t index = best != rooms.end() ? static_cast<std::int32_t>(best - rooms.begin())
                                                   : std::max(std::min(bestCoachIndex, Home().RoomCount() - 1), 0);
    crew.pro = enHomeProType::trainman;
    // Without a panel, the touch event is left as it is.
    if (!uipanel.IsNullOrEmpty()) crew.effectPart().SetTouchEvent(uipanel, uipanel);
    crew.SetRoom(index, true);
}

HomePet* HomeCharacterManager::CreatePet(const String& u_pet, std::int32_t id, std::int32_t index, bool hide,
                                         std::int32_t tileIdx) {
    HOT_PATCH(HomeCharacterManager, CreatePet, u_pet, id, index, hide, tileIdx);
    RoomVO& room = Home().RoomAt(index);
    TileVO* tile = TileOf(room, tileIdx);
    // Null ends the call only when an empty tile was asked for; a tile given by its index isn't
    // checked.
    if (tile == nullptr && tileIdx < 0) return nullptr;
    // A pet that already exists under this uid is moved instead of created twice. It keeps its
    // record, and `id` is then not looked at.
    HomeCharacter* pet = _pets.FindByUid(u_pet);
    // Checked here so that a missing record is logged and gives null, before RequireCharactor
    // could throw for it.
    if (pet == nullptr && FindRecord<HomePetCA>(characterTable, id) == nullptr) {
        engine::Log::Error(Format("没有家园宠物,id:{0}", id));
        return nullptr;
    }
    if (pet == nullptr) {
        pet = &_pets.Add(RequireCharactor(id));
    } else {  // it starts anew at its new place
        pet->aiPart().Stop();
        pet->workPart().WorkOver();
        pet->stateMachine().ForceIdle();
    }
    pet->uId = u_pet;
    pet->effectPart().SetPetTouchEvent(u_pet);
    SettleCharacter(*pet, room, tile);
    if (hide) pet->view->SetActive(false);
    // A pet that is used again may be hidden already, so this keeps it from being listed twice.
    if (hide && !_hideRoles.Contains(*pet)) _hideRoles.Add(*pet);
    return dynamic_cast<HomePet*>(pet);
}

HomeCharacter* HomeCharacterManager::CreatePassengerCharacter(const String& uId, std::int32_t id, const String& opUfid,
                                                              std::int32_t opIndex, std::int32_t index,
                                                              const String& aiTree, std::int32_t layer,
                                                              std::int32_t tileIdx) {
    HOT_PATCH(HomeCharacterManager, CreatePassengerCharacter, uId, id, opUfid, opIndex, index, aiTree, layer, tileIdx);
    // A passenger's uId is unique, and a repeated request gives null instead of the passenger who
    // is there.
    if (GetPassenger(uId) != nullptr) return nullptr;
    RoomVO& room = Home().RoomAt(index);
    TileVO* tile = TileOf(room, tileIdx);
    // When no empty tile is left, Produce isn't called, so nothing is created, listed or logged.
    HomeCharacter* passenger = tile == nullptr && tileIdx < 0 ? nullptr : Produce(id, _passengers);
    if (passenger == nullptr) return nullptr;
    passenger->uId = uId;
    passenger->pro = enHomeProType::speical;
    passenger->aiTree = aiTree;
    passenger->animePart().SetLocalScale(engine::Vector3::one);
    passenger->tagPart().Add("乘客", 1);
    passenger->effectPart().SetPassengerTouchEvent(uId);
    passenger->workPart().opIndex = opIndex;
    passenger->workPart().opUfId = opUfid;
    SettleCharacter(*passenger, room, tile);
    return passenger;
}

HomeCharacter* HomeCharacterManager::CreatePerformCharactor(std::int32_t id) {
    HOT_PATCH(HomeCharacterManager, CreatePerformCharactor, id);
    // One performer per record. The check comes before the creation, so a refused request leaves
    // no character behind that is in no list.
    if (_performRoles.FindByRecord(id) != nullptr) {
        throw DuplicateKeyException(Format("The character {0} is performing already", id));
    }
    HomeCharacter* performer = CreateCharactor(id);
    return performer == nullptr ? nullptr : &_performRoles.Add(*performer);
}

HomeCharacter* HomeCharacterManager::CreateCharactor(std::int32_t id) {
    HOT_PATCH(HomeCharacterManager, CreateCharactor, id);
    // Looks for the record before asking the factory, so an unknown id gives a quiet null. The
    // callers decide what that means: Produce logs it, RequireCharactor throws, and
    // CreatePerformCharactor passes it on.
    if (FindRecord<HomeCharacterCA>(characterTable, id) == nullptr) return nullptr;
    return CBus::Instance().GetFactory(characterTable)->Produce<HomeCharacter>(id);
}

HomeCharacter& HomeCharacterManager::RequireCharactor(std::int32_t id) {
    if (HomeCharacter* character = CreateCharactor(id)) return *character;
    throw MissingKeyException(Format(noSuchCharacter, id));
}

HomeCharacter* HomeCharacterManager::Produce(std::int32_t id, CharacterList& list) {
    if (HomeCharacter* character = CreateCharactor(id)) return &list.Add(*character);
    engine::Log::Error(Format(noSuchCharacter, id));
    return nullptr;
}

Cell HomeCharacterManager::CellOf(std::int32_t tileIdx) const {
    // At least 1, so that a TileIdxParam of 0 doesn't lead to a division by zero.
    const std::int32_t perColumn = std::max(Home().TileIdxParam, 1);
    return {tileIdx / perColumn, tileIdx % perColumn};
}

TileVO* HomeCharacterManager::TileOf(RoomVO& room, std::int32_t tileIdx) const {
    const Cell cell = CellOf(tileIdx);
    // The cell of a negative index is computed but not used.
    return tileIdx < 0 ? room.floorMap().GetEmptyTile() : room.floorMap().GetTileVO(cell.x, cell.y);
}

TileVO* HomeCharacterManager::TakeRandomTile(RoomVO& room, std::vector<std::int32_t>& freeTiles) const {
    if (freeTiles.empty()) return nullptr;
    const auto drawn = freeTiles.begin() + vj::Random::Range(0, static_cast<std::int32_t>(freeTiles.size()));
    // Fills the gap with the last entry instead of shifting the rest, as the order doesn't matter
    // for random draws. Drawing 11 from 10, 11, 12, 13 leaves 10, 13, 12. If the last entry itself
    // is drawn, it replaces itself and is then removed.
    const std::int32_t tileIdx = std::exchange(*drawn, freeTiles.back());
    freeTiles.pop_back();
    return TileOf(room, tileIdx);
}

}  // namespace rail::home
