local Battle_tutorial = {
    self = nil,
    Img_Page = nil,
    Btn_Next = nil,
}
return Battle_tutorial
