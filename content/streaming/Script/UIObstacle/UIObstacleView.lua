local Obstacle = {
    self = nil,
    Img_Shade = nil,
    Img_BG = nil,
    Txt_Title = nil,
    Txt_Hint = nil,
    Btn_Back = nil,
    Btn_Fight = nil,
}
return Obstacle
