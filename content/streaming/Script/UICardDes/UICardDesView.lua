local CardDes = {
    self = nil,
    Txt_Des = nil,
}
return CardDes
