local Prompt = {
    self = nil,
    Img_Shade = nil,
    Img_BG = nil,
    Txt_Content = nil,
    Btn_No = nil,
    Btn_Yes = nil,
    Txt_No = nil,
    Txt_Yes = nil,
}
return Prompt
