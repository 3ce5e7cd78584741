#pragma once

#include "base/value/value.h"

namespace rail::as3r {

// A plain description of a request for scripts. Nothing sends it.
class URLRequest : public Object {
public:
    explicit URLRequest(const String& givenUrl) : url(givenUrl) {}

    String url;
    String route = "";
    bool authenticate = false;
    Value data;
    bool cacheResponse = false;
    String contentType;
    String method;
};

}  // namespace rail::as3r
