"""Parses the descriptions in records/ into statements, keeping each one's location for error messages."""

import re
from dataclasses import dataclass, field

INDENT = 4

# One token: a quoted string, or a word up to the next space. A word may end in a quoted value: key="a b".
TOKEN = re.compile(r'\s*(?:(?P<comment>#(?:\s.*)?$)|(?P<word>[^\s"#][^\s"]*)?(?P<quoted>"(?:[^"\\]|\\.)*")?)')
ESCAPES = {'n': '\n', 't': '\t', '"': '"', '\\': '\\'}


class DescriptionError(Exception):
    def __init__(self, place, message):
        super().__init__(f'{place}: {message}')


@dataclass(frozen=True)
class Place:
    file: str
    line: int

    def __str__(self):
        return f'{self.file}:{self.line}'


@dataclass(frozen=True)
class Word:
    text: str
    is_quoted: bool = False


@dataclass
class Line:
    """A line with its indented child lines."""

    place: Place
    words: list
    comment: str = ''
    children: list = field(default_factory=list)

    def error(self, message):
        return DescriptionError(self.place, message)


def unquote(quoted):
    return re.sub(r'\\(.)', lambda match: ESCAPES.get(match[1], match[0]), quoted[1:-1])


def split_words(text, place):
    """Splits a line into its words and its trailing comment."""
    words = []
    at = 0
    while at < len(text) and text[at:].strip():
        match = TOKEN.match(text, at)
        if match['comment'] is not None:
            return words, match['comment'][1:].strip()
        if match.end() == at or (match['word'] is None and match['quoted'] is None):
            raise DescriptionError(place, f'can\'t read {text[at:].strip()!r}; is a quote missing?')
        word, quoted = match['word'] or '', match['quoted']
        words.append(Word(word + (unquote(quoted) if quoted else ''), is_quoted=quoted is not None and not word))
        at = match.end()
    return words, ''


def whole_lines(text):
    """The numbered lines; a trailing backslash continues a line."""
    kept, first = '', 0
    for number, raw in enumerate(text.splitlines(), 1):
        first = first if kept else number
        if raw.endswith('\\'):
            kept += raw[:-1].rstrip() + ' '
            continue
        yield first, kept + (raw.lstrip() if kept else raw)
        kept = ''
    if kept:
        yield first, kept


def read_lines(text, file):
    """Returns the top-level lines with their children, and all syntax errors."""
    top = []
    open_lines = []  # the chain of parents of the line being read
    errors = []
    for number, raw in whole_lines(text):
        place = Place(file, number)
        try:
            words, comment = split_words(raw, place)
            if not words:
                continue
            depth, rest = divmod(len(raw) - len(raw.lstrip(' ')), INDENT)
            if rest or raw.lstrip(' ').startswith('\t') or depth > len(open_lines):
                raise DescriptionError(place, f'indent by {INDENT} blanks below the line that this belongs to')
        except DescriptionError as error:
            errors.append(error)
            continue
        line = Line(place, words, comment)
        del open_lines[depth:]
        (open_lines[-1].children if open_lines else top).append(line)
        open_lines.append(line)
    return top, errors
