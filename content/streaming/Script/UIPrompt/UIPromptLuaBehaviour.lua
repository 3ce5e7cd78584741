local View = require "UIPrompt/UIPromptView"
local ViewFunction = require "UIPrompt/UIPromptViewFunction"
local Luabehaviour = {
    deserialize = function(initParams)
        local content, yesText, noText = initParams:match("(.*)\n(.*)\n(.*)")
        View.Txt_Content:SetText(content)
        View.Txt_Yes:SetText(yesText)
        View.Txt_No:SetText(noText)
        View.self.CurrOrder = 20000 -- above the mask that stops all taps during a request
    end,
}
return {Luabehaviour, View, ViewFunction}
