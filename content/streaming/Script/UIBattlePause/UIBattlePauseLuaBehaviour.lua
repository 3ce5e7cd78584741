local View = require "UIBattlePause/UIBattlePauseView"
local ViewFunction = require "UIBattlePause/UIBattlePauseViewFunction"
local Luabehaviour = {}
return {Luabehaviour, View, ViewFunction}
