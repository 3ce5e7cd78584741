#pragma once

#include <string>

#include "script/dynamic/script_date.h"
#include "script/events/event_dispatcher.h"

namespace rail::as3r {

// A file or folder by its path, whether it is there or not. All but the path is asked of the machine.
class FileReference : public EventDispatcher {
public:
    bool exists() const;
    String name() const;  // the last part of the path
    String nativePath() const { return url; }
    double size() const;                    // in bytes; 0 for a folder and for what isn't there
    Shared<Date> modificationDate() const;  // null if it isn't there
    std::string ToText() const override { return url.Str(); }

    virtual void cancel() {}  // these three do nothing
    void load() {}
    void requestPermission() {}

    String url = "";  // with "/" between its parts and none at its end
    bool isDirectory = false;
    String extension = "";  // of a file, without the dot

    // Scripts may ask for these. Nothing sets them.
    Value creationDate, creator, data, permissionStatus, type;
};

}  // namespace rail::as3r
