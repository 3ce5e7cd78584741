local BagItem = {
    self = nil,
    Img_BG = nil,
    Img_Card = nil,
    Img_Icon = nil,
    Txt_Name = nil,
    Btn_Help = nil,
    Btn_Back = nil,
}
return BagItem
