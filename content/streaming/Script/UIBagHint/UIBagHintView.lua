local BagHint = {
    self = nil,
    Txt_Hint = nil,
    Btn_Close = nil,
}
return BagHint
