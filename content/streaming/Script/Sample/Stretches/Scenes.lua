return function()
    print("-- Scenes")
    Tour.GoTo("Main")
    Tour.GoTo("Login")
end
