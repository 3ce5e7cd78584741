local BagHint = {
    self = nil,
    Img_Shade = nil,
    Img_BG = nil,
    Txt_Hint = nil,
    Btn_Close = nil,
}
return BagHint
