#!/usr/bin/env python3
"""Checks that no room includes what it must not know. The tables below are the allowed picture."""

import re
import sys
from pathlib import Path

GAME = ["core", "data", "framework", "resources", "battle", "ui", "script", "train", "home", "story", "online", "minigames", "devtools"]
GENERATED = "records"  # made from the folder of that name, for the game's rooms and the program

# What each folder of src/ may include besides itself.
ROOMS = {
    "base": [],
    "engine": ["base"],
    **{room: ["base", "engine", *GAME] for room in GAME},
    "app": ["base", "engine", *GAME],
}

# A folder of engine/ may include those that stand before it. "." are the files of engine/ itself.
ENGINE = [
    "log", "math", "object", "time", "platform", "net", "lua", "scene", "assets", "input", "tween", "render",
    "particles", "physics", "spline", "skeleton", "animation", "media", "ui", ".", "testing",
]  # fmt: skip

INCLUDE = re.compile(r'\s*#\s*include\s*([<"])([^>"]+)')
STANDARD = re.compile(r"[a-z_0-9]+")  # <vector>, but neither <zlib.h> nor <nlohmann/json.hpp>


def engine_folder(path):
    return path.parts[1] if len(path.parts) > 2 else "."


def place_fault(file):
    """A new folder needs its place in the tables above."""
    if file.parts[0] not in ROOMS:
        return f"{file.parts[0]}/ is new: give it a row in ROOMS of tests/layout/includes_test.py"
    if file.parts[0] == "engine" and engine_folder(file) not in ENGINE:
        return f"engine/{engine_folder(file)}/ is new: give it a place in ENGINE of tests/layout/includes_test.py"
    return None


def library_fault(file, header):
    if file.suffix == ".h" and not STANDARD.fullmatch(header):
        return "no library's header in ours: include it in the .cpp, forward-declare here what you need"
    return None


def project_fault(file, header):
    room, other = file.parts[0], header.parts[0]
    if other == GENERATED and room in (*GAME, "app"):
        return None
    if other not in ROOMS:
        return 'write the path from src/, like "base/text/string.h"'
    if other != room and other not in ROOMS[room]:
        return f"{room}/ must not know {other}/: move down what both need"
    if other != "engine":
        return None

    folder, target = engine_folder(file), engine_folder(header)
    if target == "testing" and (room, folder) != ("engine", "testing"):
        return "engine/testing/ is for tests only"
    if room == "engine" and target not in ENGINE[: ENGINE.index(folder) + 1]:
        return f"engine/{folder}/ may include only what stands before it in ENGINE of tests/layout/includes_test.py"
    return None


def faults(source):
    for path in sorted(source.rglob("*")):
        if path.suffix not in (".h", ".cpp"):
            continue
        file = path.relative_to(source)
        if fault := place_fault(file):
            yield f"src/{file}: {fault}"
            continue
        for number, line in enumerate(path.read_text().splitlines(), 1):
            if include := INCLUDE.match(line):
                mark, header = include.groups()
                fault = library_fault(file, header) if mark == "<" else project_fault(file, Path(header))
                if fault:
                    yield f"src/{file}:{number}: {header}: {fault}"


if __name__ == "__main__":
    found = list(faults(Path(__file__).resolve().parents[2] / "src"))
    print(*found, sep="\n")
    sys.exit(1 if found else 0)
