local CardDes = {
    self = nil,
    Txt_Name = nil,
    Txt_Des = nil,
}
return CardDes
