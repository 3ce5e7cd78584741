local BagItem = {
    self = nil,
    Txt_Name = nil,
    Btn_Help = nil,
    Btn_Back = nil,
}
return BagItem
