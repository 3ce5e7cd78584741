local Tips = {
    self = nil,
    Img_BG = nil,
    Txt_Hint = nil,
}
return Tips
