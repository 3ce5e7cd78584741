/*
 * Keeps the wanted cursor lock and visibility as plain fields; setting them does nothing else
 * here.
 */
#pragma once

#include <cstdint>

#include "engine/time/service.h"

namespace rail::engine {

enum class CursorLock : std::uint8_t { None, Locked, Confined };

// The mouse cursor.
class Cursor : public Service<Cursor> {
public:
    CursorLock lock = CursorLock::None;
    bool isVisible = true;
};

}  // namespace rail::engine
