#!/usr/bin/env python3
"""Checks that includes point downwards: between floors, between rooms, inside the engine and out of the simulation."""

import re
import sys
from pathlib import Path

# From the bottom up. A room may need those of lower floors, and those before it on its own. The platform's rooms may
# all need each other. "records" is generated from the folder of that name.
PLATFORM = ["core", "data", "framework", "resources", "script", "records"]
FLOORS = [
    ["base"],
    ["engine"],
    PLATFORM,
    ["ui"],
    ["battle", "train", "home"],
    ["story", "devtools", "online", "minigames"],
    ["app"],
]
ROOMS = [room for floor in FLOORS for room in floor]

# Includes that break a rule and can't be turned round: (file, header): reason.
EXCEPTIONS = {
    ("battle/flow/safe_math.cpp", "engine/math/random.h"): "RandomUnsafe belongs to SafeMath; only views call it",
}

# A folder of engine/ may include those listed before it. "." is engine/ itself.
ENGINE = [
    "log", "math", "object", "time", "platform", "net", "lua", "scene", "assets", "input", "tween", "render",
    "particles", "physics", "spline", "skeleton", "animation", "media", "ui", "paint", ".", "testing",
]  # fmt: skip

# All folders of battle/ but these are the simulation, which must give the same result on every machine.
BATTLE_SHELL = ["view", "scene", "lock_step", "."]
# What the simulation must not include, by regular expression. The first match decides; None allows.
SIMULATION = [
    (r"battle/view/[a-z_]+\.h", None),
    (r"battle/(view|scene)/.*", "views only through the narrow headers directly in battle/view/"),
    (r"engine/math/random\.h|script/.*random.*|random", "no unseeded random numbers: use SRandom"),
    (r"engine/time/clock\.h|base/time/.*|core/util/time_tool\.h|chrono|ctime", "no clock: count steps"),
    (r"engine/(log|math|lua)/.*", None),
    (r"engine/.*|ui/.*|resources/(effects|lod|scenes)/.*", "no scenes, widgets or rendering"),
]

INCLUDE = re.compile(r'\s*#\s*include\s*([<"])([^>"]+)')
STANDARD = re.compile(r"[a-z_0-9]+")  # <vector>, but neither <zlib.h> nor <nlohmann/json.hpp>
THIS_FILE = "tests/layout/includes_test.py"


def folder_of(path):
    return path.parts[1] if len(path.parts) > 2 else "."


def read_needs(source, room):
    listed = re.search(r"NEEDS(.*?)(LIBS|\))", (source / room / "CMakeLists.txt").read_text(), re.S)
    needs = set(listed[1].split()) if listed else set()
    return needs - {"platform"} | {"base", "engine", *PLATFORM} if "platform" in needs else needs


def may_need(room, other):
    return (room in PLATFORM and other in PLATFORM) or other in ROOMS[: ROOMS.index(room)]


def library_fault(file, header):
    if file.suffix == ".h" and not STANDARD.fullmatch(header):
        return "no library's header in ours: include it in the .cpp, forward-declare here what you need"
    return None


def project_fault(file, header, needs):
    room, other = file.parts[0], header.parts[0]
    if other not in ROOMS:
        return 'write the path from src/, like "base/text/string.h"'
    if other != room and other not in needs:
        if may_need(room, other):
            return f"add {other} to NEEDS in src/{room}/CMakeLists.txt"
        return f"{room}/ must not know {other}/: move down what both need, or declare an interface in {room}/"
    if other != "engine":
        return None

    folder, target = folder_of(file), folder_of(header)
    if target == "testing" and (room, folder) not in [("engine", "testing"), ("app", "sample")]:
        return "engine/testing/ is only for tests and the sample game's servers"
    if room == "engine" and target not in ENGINE[: ENGINE.index(folder) + 1]:
        return f"engine/{folder}/ may include only what stands before it in ENGINE of {THIS_FILE}"
    return None


def simulation_fault(file, header):
    if file.parts[0] != "battle" or folder_of(file) in BATTLE_SHELL:
        return None
    reason = next((reason for pattern, reason in SIMULATION if re.fullmatch(pattern, header)), None)
    return reason and f"the battle's simulation includes {reason}"


def includes_of(path):
    for number, line in enumerate(path.read_text().splitlines(), 1):
        if include := INCLUDE.match(line):
            yield number, *include.groups()


def room_faults(source, room):
    if room not in ROOMS:
        yield f"src/{room}/ is new: give it a place in FLOORS of {THIS_FILE}"
        return
    needs = read_needs(source, room)
    for other in sorted(needs - {room}):
        if not may_need(room, other):
            yield f"src/{room}/CMakeLists.txt: NEEDS {other}, which is not below it"
    for path in sorted((source / room).rglob("*")):
        if path.suffix not in (".h", ".cpp"):
            continue
        file = path.relative_to(source)
        if room == "engine" and folder_of(file) not in ENGINE:
            yield f"src/{file}: its folder is new: give it a place in ENGINE of {THIS_FILE}"
            continue
        for number, mark, header in includes_of(path):
            fault = library_fault(file, header) if mark == "<" else project_fault(file, Path(header), needs)
            fault = fault or simulation_fault(file, header)
            if fault and (str(file), header) not in EXCEPTIONS:
                yield f"src/{file}:{number}: {header}: {fault}"


def record_faults(folder):
    """The hand-written code of records belongs to the platform."""
    for path in sorted(folder.glob("*.cpp")):
        for number, mark, header in includes_of(path):
            if mark == '"' and not may_need("records", Path(header).parts[0]):
                yield f"records/{path.name}:{number}: {header}: records must not know the rooms above the platform"


if __name__ == "__main__":
    root = Path(__file__).resolve().parents[2]
    rooms = sorted(path.name for path in (root / "src").iterdir() if path.is_dir())
    found = [fault for room in rooms for fault in room_faults(root / "src", room)] + [*record_faults(root / "records")]
    print(*found, sep="\n")
    sys.exit(1 if found else 0)
