-- Tips that the C++ side shows through Lua.
CommonTips = {}

function CommonTips.OpenLoadingCB(done)
    print("The loading screen opens, and is done")
    done()
end

function CommonTips.OnPromptConfirmOnly(content, yesText, yes)
    print("Prompt: " .. content)
    yes()
end
