local View = require "UIPrompt/UIPromptView"
local function Answer(callback)
    View.self:CloseUI()
    callback()
end
local ViewFunction = {
    Prompt_Btn_No_Click = function(btn, str)
        Answer(View.self.callbackCancel)
    end,
    Prompt_Btn_Yes_Click = function(btn, str)
        Answer(View.self.callbackConfirm)
    end,
}
return ViewFunction
