CharacterUtil = {}

-- A real game dresses the figure in the clothes that the player chose.
function CharacterUtil.InitCharacterSpineSkin() end
