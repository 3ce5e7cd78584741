return function()
    print("-- There and back")
    Tour.GoTo("Main")
    Tour.GoTo("Login")
end
