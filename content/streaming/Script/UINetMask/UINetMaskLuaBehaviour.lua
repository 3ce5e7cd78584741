return {{}, require "UINetMask/UINetMaskView"}
