#pragma once

#include <string>

#include "script/dynamic/script_date.h"
#include "script/events/event_dispatcher.h"

namespace rail::as3r {

// A path to a file or folder, which need not exist. Everything else is read from the file system.
class FileReference : public EventDispatcher {
public:
    bool exists() const;
    String name() const;  // the last part of the path
    String nativePath() const { return url; }
    double size() const;                    // in bytes; 0 for a folder or a missing file
    Shared<Date> modificationDate() const;  // null if missing
    std::string ToText() const override { return url.Str(); }

    virtual void cancel() {}  // these three do nothing
    void load() {}
    void requestPermission() {}

    String url = "";  // separated by "/", without a trailing one
    bool isDirectory = false;
    String extension = "";  // without the dot; files only

    // Scripts may read these, but nothing sets them.
    Value creationDate, creator, data, permissionStatus, type;
};

}  // namespace rail::as3r
