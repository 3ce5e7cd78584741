local bus = Game.CBus.Instance
local DataModel = {slotCount = 1000, title = "UI/Bag/Title"}

function DataModel.ItemIn(slot)
    return bus:GetCA(slot % 2 == 1 and 11400001 or 11400002)
end

function DataModel.IconOf(slot)
    return DataModel.ItemIn(slot).viewId:GetCA().iconUrl
end

function DataModel.NameOf(slot)
    return DataModel.ItemIn(slot).name .. "  #" .. slot
end

-- The tables are written in Chinese. Their English texts come with an update.
function DataModel.HasEnglish()
    local versions = Game.HotfixSetting.Instance
    return Game.FileTool.Read(versions:GetFilePath(Game.FileType.Translate, "en/Config/ConfigLanguage.bin")) ~= nil
end

function DataModel.SetLanguage(language)
    Game.GameSetting.Instance.currentTextLanguage = language
    bus:GetManager("TranslateManager"):SetTextLanguage(language)
    local data = bus:GetManager("DataManager")
    data:LoadLanguage()
    data:SetFactoryData()
    bus:GetFactory("ItemFactory"):ClearCADicCache() -- records are translated when they are read
    Game.Engine.PlayerPrefs.SetString("LanguageType", language) -- for the next start
end

return DataModel
