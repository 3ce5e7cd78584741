local Loading = {
    self = nil,
    Txt_Percent = nil,
}
return Loading
