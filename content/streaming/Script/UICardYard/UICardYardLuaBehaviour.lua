local View = require "UICardYard/UICardYardView"
local ViewFunction = require "UICardYard/UICardYardViewFunction"
local Luabehaviour = {}
return {Luabehaviour, View, ViewFunction}
