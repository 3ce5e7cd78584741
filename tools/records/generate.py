#!/usr/bin/env python3
"""generate.py <folder of descriptions> <output folder>: generates the C++ of all table records.

Run by CMake whenever a description changes. Files whose text stays the same are left alone, so that only what a change
touches is compiled again.
"""

import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))

from cpp_writer import CppWriter
from description import read_lines
from model import Model


def read_model(folder):
    model = Model()
    for path in sorted(folder.rglob('*.rec')):
        name = path.relative_to(folder).with_suffix('').as_posix()
        lines, errors = read_lines(path.read_text(encoding='utf-8'), f'{folder.name}/{name}.rec')
        model.errors += errors
        model.add_file(name, lines)
    if not model.errors:
        model.link()
    return model


def write_changed(files, folder):
    for path in folder.rglob('*.*'):
        if path.relative_to(folder).as_posix() not in files:
            path.unlink()
    for name, content in files.items():
        path = folder / name
        if path.exists() and path.read_text(encoding='utf-8') == content:
            continue
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(content, encoding='utf-8')


def main():
    folder, output = map(Path, sys.argv[1:])
    model = read_model(folder)
    for error in model.errors:
        print(error, file=sys.stderr)
    if model.errors:
        sys.exit(1)
    write_changed(CppWriter(model).write_all(), output)


if __name__ == '__main__':
    main()
