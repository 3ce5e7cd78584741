local CardYard = {
    self = nil,
    Btn_Close = nil,
}
return CardYard
