#!/usr/bin/env python3
"""Checks that hot patches reach what scripts call: a command that a binding names begins with its HOT_PATCH line.

It looks at behaviours and at the classes that have such a line, of their own or inherited. Const, static and "Get…"
operations, and those of one or two lines, pass as accessors and helpers.
"""

import re
import sys
from pathlib import Path

# Commands that need no line, or whole classes, by reason.
EXCEPTIONS = {
    "each hit reads and writes snapshots": ["Snapshot"],
    "FactoryBase::Activate has the points of all productions": ["FactoryBase.Produce", "SnapshotFactory.Produce"],
    "runs in each step for each unit, bullet, effect or coach": [
        "BulletView.SetContainerRotation", "BulletView.SetRotation", "EffectBase.SetDirection",
        "EffectBase.SetLocalPosition", "EffectBase.SetPosition", "EffectBase.SetScale", "Train.SetDirectionView",
        "Unit.UpdateHitRect", "UnitManager.TargetSort", "UnitState.SetOffsetSN", "UnitView.SetPosition",
        "UnitView.SetScaleSN", "UnitView.SetSortOrder", "UnitView.UpdateShadowScale",
    ],
}  # fmt: skip

BELOW_PATCHES = ["base", "engine"]  # these rooms can't include the line
BINDING = re.compile(
    r'using (\w+) = ([\w:]+);|\bAdd<([\w:]+)(?:, ([\w:]+))?>|\.Method\(\s*"\w+",[^"]*?&(\w+)::(\w+)'
)
PATCH_LINE = re.compile(r"(HOT_PATCH(?:_UPPER)?)\w*\((\w+), ")
ANY_POINT = re.compile(r"HOT_PATCH|BreaksAt|BDBreak|PatchPoints|ByPatch")
COMMAND = re.compile(r"^\w[^;{}()]*?(\w+)::(?!Get)(\w+)\(([^;{}]*)\) \{\n(.*?)^\}", re.M | re.S)
CODE_LINE = re.compile(r"^ *(?!//)\S", re.M)


def read_bindings(texts):
    """Returns the base of each class that scripts know, and the (class, operation) pairs that they may call."""
    bases, bound = {}, set()
    for text in texts:
        aliases = {}

        def real(name):
            return aliases.get(name, name).split("::")[-1]

        for alias, meant, added, base, owner, operation in BINDING.findall(text):
            if alias:
                aliases[alias] = meant
            elif added:
                bases[real(added)] = real(base)
            else:
                bound.add((real(owner), operation))
    return bases, bound


def arguments_in(parameters):
    return re.findall(r"(\w+)(?:,|$)", re.sub(r"<.*?>", "", parameters))


def faults(source):
    texts = {path.relative_to(source): path.read_text() for path in sorted(source.rglob("*.cpp"))}
    bases, bound = read_bindings(text for file, text in texts.items() if file.stem.endswith("_classes"))
    macros = {owner: macro for text in texts.values() for macro, owner in PATCH_LINE.findall(text)}
    macros["Behaviour"] = "HOT_PATCH"
    for text in texts.values():  # the parts of the home manager, whose line names the part
        macros.update((owner, "HOT_PATCH_HOME") for owner, *_, body in COMMAND.findall(text) if "HOT_PATCH_HOME(" in body)
    excepted = {name for names in EXCEPTIONS.values() for name in names}

    def find_macro(owner, name):
        """Returns the macro that the command needs, or None if it needs none."""
        lineage = [owner]
        while base := bases.get(lineage[-1]):
            lineage.append(base)
        is_bound = any((each, name) in bound for each in lineage)
        if not is_bound or any(each in excepted or f"{each}.{name}" in excepted for each in lineage):
            return None
        return next((macros[each] for each in lineage if each in macros), None)

    for file, text in texts.items():
        if file.parts[0] in BELOW_PATCHES:
            continue
        for command in COMMAND.finditer(text):
            owner, name, parameters, body = command.groups()
            if ANY_POINT.search(body) or len(CODE_LINE.findall(body)) < 3:
                continue
            if macro := find_macro(owner, name):
                line = f"{macro}({', '.join([owner, name, *arguments_in(parameters)])});"
                number = text.count("\n", 0, command.start()) + 1
                yield f"src/{file}:{number}: scripts call this, but patches can't reach it: begin with {line}"


if __name__ == "__main__":
    found = [*faults(Path(__file__).resolve().parents[2] / "src")]
    print(*found, sep="\n")
    sys.exit(1 if found else 0)
