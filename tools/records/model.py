"""The resolved and validated model: factories with kinds and columns, classes with fields, enumerations."""

import re
from dataclasses import dataclass, field

from description import DescriptionError

# Column type -> the type of the field that holds its values.
COLUMN_TYPES = {
    'Int': 'Int',
    'Double': 'Double',
    'Float': 'Float',  # for fields only
    'SafeNumber': 'Long',
    'Bool': 'Bool',
    'String': 'String',
    'Enum': 'Enum',
    'Factory': 'Factory',
    'Array': 'Array',
    'Tree': 'Tree',
    'Png': 'String',
    'Rect': 'String',
    'Text': 'String',
    'StringT': 'String',
    'TextT': 'String',
    'Path': 'String',
    'Long': 'Long',
    'SysButton': None,
    'SysLine': None,
}
# Additional types that only settings use.
SETTING_TYPES = ('Float', 'Color', 'Rotation', 'Rectangle')
WHOLE_NUMBERS = ('Int', 'SafeNumber', 'Long')
CHECKED_DEFAULTS = {
    'Int': r'[+-]?\d+(:.*)?',
    'SafeNumber': r'[+-]?\d+(:.*)?',
    'Long': r'[+-]?\d+(:.*)?',
    'Double': r'[+-]?(\d+\.?\d*|\.\d+)([eE][+-]?\d+)?(:.*)?',
    'Bool': r'(?i:true|false)',
}
HOOKS = ('Init', 'GetBattleResPath')
EDITOR_OPTIONS = {'detail': 'detail', 'summary': 'summary', 'python': 'python_name', 'from': 'choices_from'}


@dataclass
class Field:
    """A member of a record or item class."""

    name: str
    type: str  # a key of COLUMN_TYPES' values
    of: str = ''  # the enumeration of an Enum, the class of an Array's items or of a Tree's nodes
    initial: str = None  # null and "" differ for strings
    comment: str = ''
    place: object = None

    def type_name(self):
        return f'{self.type} of {self.of}' if self.of else self.type

    def takes(self, other):
        """Whether this field can hold the values of a column with that field."""
        texts = ('String', 'Enum')
        if self.type in texts and other.type in texts:
            return self.type == 'String' or self.of == other.of
        if other.type == 'Int' and self.type in ('Long', 'Double'):
            return True
        return (self.type, self.of) == (other.type, other.of)


@dataclass
class RecordClass:
    """A record class (CA), the class of list items and tree nodes (FVO), or a group of settings."""

    name: str
    category: str  # 'record', 'item', 'node' or 'settings'
    place: object
    home: str  # the description file that defines the class
    base: str = ''
    fields: list = field(default_factory=list)
    hooks: list = field(default_factory=list)
    preloads: list = field(default_factory=list)  # fields, or list/field, whose records and paths a battle needs
    record_id: int = 0  # for a single record that code looks up by id


@dataclass
class Product:
    name: str
    base: str
    record: str
    place: object


@dataclass
class Kind:
    name: str
    product: str
    record: str
    place: object


@dataclass
class Column:
    type: str
    key: str
    place: object
    label: str = ''
    comment: str = ''
    default: object = None  # a Word
    targets: str = ''  # factories that a Factory column points to, joined by '#'
    of: str = ''  # class of items or nodes; 'map' for items without a class
    choices: list = field(default_factory=list)  # enumerations, or literal options
    options: list = field(default_factory=list)
    arg1: str = None
    detail: str = ''
    summary: str = ''
    python_name: str = ''
    choices_from: str = ''  # the factory function that returns row-dependent options
    flags: set = field(default_factory=set)
    items: list = field(default_factory=list)


@dataclass
class Group:
    """Columns shared by the same kinds."""

    kinds: list  # names; None for all
    classes: list  # record classes that get the fields
    columns: list
    place: object


@dataclass
class Factory:
    name: str
    display_name: str
    place: object
    home: str
    head: int = 0
    pool_each: int = 0
    pool_total: int = 0
    record: str = 'CABase'
    kinds: list = field(default_factory=list)
    groups: list = field(default_factory=list)
    lists: dict = field(default_factory=dict)

    def kind(self, name):
        return next((kind for kind in self.kinds if kind.name == name), None)


@dataclass
class Enumeration:
    name: str  # Holder.Name
    members: list  # (name, value)
    place: object
    home: str


class Options:
    """The rest of a line: words, and name=value pairs."""

    def __init__(self, line, words):
        self.line = line
        self.words = list(words)

    def __bool__(self):
        return bool(self.words)

    def next(self, what):
        if not self.words:
            raise self.line.error(f'{what} is missing')
        return self.words.pop(0)

    def name(self, what):
        word = self.next(what).text
        if not re.fullmatch(r'[^\W\d]\w*', word):
            raise self.line.error(f'{word!r} can\'t be {what}')
        return word


def with_children(rest):
    """The words of a long list, which may continue on indented lines."""
    return rest.words + [word for child in rest.line.children for word in child.words]


class Model:
    def __init__(self):
        self.factories = {}
        self.classes = {}
        self.enumerations = {}
        self.products = {}
        self.errors = []
        self._fields_to_place = []  # (class name, Field)
        self._preload_lines = []  # (line, class)

    def add_file(self, home, lines):
        """Adds one description; `home` is its path without the extension."""
        factory = None
        for line in lines:
            try:
                statement, rest = line.words[0].text, Options(line, line.words[1:])
                if statement == 'factory':
                    factory = self._add_factory(line, rest, home)
                elif statement in ('record', 'item', 'node', 'settings'):
                    self._add_class(statement, line, rest, home)
                elif statement == 'enum':
                    self._add_enumeration(line, rest, home)
                elif statement == 'product':
                    self._add_product(line, rest)
                elif statement in ('kind', 'for', 'list'):
                    if factory is None:
                        raise line.error(f'a factory line must come before the first {statement}')
                    getattr(self, f'_add_{statement}')(factory, line, rest)
                else:
                    raise line.error(f'{statement!r} starts no statement; '
                                     'known are factory, kind, list, for, record, item, node, settings, product and enum')
            except DescriptionError as error:
                self.errors.append(error)
                if line.words[0].text == 'factory':
                    return  # otherwise all its kinds would be reported, too

    def link(self):
        """Puts the columns' fields into their classes and checks references between files."""
        for factory in self.factories.values():
            for group in factory.groups:
                try:
                    self._link_group(factory, group)
                except DescriptionError as error:
                    self.errors.append(error)
        # Bases first, so that a class doesn't repeat what it inherits.
        for name, new in sorted(self._fields_to_place, key=lambda pair: len(self.bases(pair[0]))):
            self._place_field(name, new)
        for line, described in self._preload_lines:
            for path in with_children(Options(line, line.words[1:])):
                self._check_preload(line, described.name, path.text)
        for described in self.classes.values():
            if described.base and described.base not in self.classes and described.base not in BUILT_IN_CLASSES:
                self._fail(described, f'{described.name} derives from {described.base}, which isn\'t described')

    def field(self, class_name, name):
        for owner in [class_name] + self.bases(class_name):
            for known in self.classes[owner].fields if owner in self.classes else ():
                if known.name == name:
                    return known
        return None

    def _check_preload(self, line, class_name, path):
        name, _, rest = path.partition('/')
        found = self.field(class_name, name)
        if found is None:
            self.errors.append(line.error(f'{class_name} has no field {name} to preload'))
        elif (found.type == 'Array') != bool(rest):
            self.errors.append(line.error(f'{path}: a list is preloaded by a field of its items, as list/field'))
        elif found.type == 'Array':
            self._check_preload(line, found.of, rest)
        elif found.type not in ('Factory', 'String'):
            self.errors.append(line.error(f'{path} is {found.type}; only references and paths can be preloaded'))

    def bases(self, name):
        """The described bases of a class, nearest first."""
        found = []
        while name in self.classes and self.classes[name].base and self.classes[name].base not in found:
            name = self.classes[name].base
            found.append(name)
        return found

    def _fail(self, at, message):
        self.errors.append(DescriptionError(at.place, message))

    def _add_factory(self, line, rest, home):
        factory = Factory(rest.name('the name of the factory'), '', line.place, home)
        if rest and rest.words[0].is_quoted:
            factory.display_name = rest.next('').text
        for key, value in self._pairs(rest, ('head', 'pool', 'record')):
            if key == 'record':
                factory.record = value
            elif key == 'head':
                factory.head = self._whole(line, key, value)
            else:
                each, _, total = value.partition('/')
                factory.pool_each = self._whole(line, key, each)
                factory.pool_total = self._whole(line, key, total)
        if factory.name in self.factories:
            raise line.error(f'{factory.name} is already described at {self.factories[factory.name].place}')
        same_head = next((other for other in self.factories.values() if other.head == factory.head != 0), None)
        if same_head is not None:
            raise line.error(f'head {factory.head} belongs to {same_head.name}')
        self.factories[factory.name] = factory
        return factory

    def _add_kind(self, factory, line, rest):
        name = rest.next('the name of the kind').text
        product = rest.name('the product class') if rest else ''
        record = rest.name('the record class') if rest else factory.record
        if factory.kind(name) is not None:
            raise line.error(f'{factory.name} already has the kind {name}')
        options = dict(self._pairs(rest, ('base', 'id', 'plain')))
        factory.kinds.append(Kind(name, '' if product == 'none' else product, record, line.place))
        if record != factory.record and record not in self.classes:
            self.classes[record] = RecordClass(
                record, 'record', line.place, factory.home, base=options.get('base', factory.record))
        elif 'base' in options:
            raise line.error(f'{record} is already described at {self.classes[record].place}')
        if 'id' in options:
            self.classes[record].record_id = self._whole(line, 'id', options['id'])
        if 'plain' in options:
            self.products[product] = Product(product, options['plain'] or 'Product', record, line.place)

    def _add_list(self, factory, line, rest):
        name = rest.name('the name of the list')
        kinds = []
        for word in with_children(rest):
            if word.text not in factory.lists and factory.kind(word.text) is None:
                raise line.error(f'{factory.name} has neither a kind nor a list {word.text}')
            kinds += factory.lists.get(word.text, [word.text])
        factory.lists[name] = kinds

    def _add_for(self, factory, line, rest):
        group = Group([], [], [], line.place)
        factory.groups.append(group)
        group.targets = [word.text for word in rest.words]
        flags = {'unexported'} if group.targets[-1:] == ['unexported'] else set()
        if flags:
            group.targets.pop()
        for child in line.children:
            try:
                group.columns.append(self._read_column(factory, child, flags))
            except DescriptionError as error:
                self.errors.append(error)

    def _read_column(self, factory, line, flags, is_item=False):
        rest = Options(line, line.words)
        column = Column(rest.next('the type').text, '', line.place, comment=line.comment, flags=set(flags))
        known = [name for name in COLUMN_TYPES if name != 'Float']
        if column.type not in known:
            raise line.error(f'{column.type} is no column type; known are {", ".join(known)}')
        if not column.type.startswith('Sys') or (rest and not rest.words[0].is_quoted):
            column.key = rest.name('the key')
        if rest and rest.words[0].is_quoted:
            column.label = rest.next('').text
        while rest:
            self._read_column_option(factory, column, rest)
        self._check_column(column, line, is_item)
        column.items = []
        for child in line.children:
            column.items.append(self._read_column(factory, child, flags, is_item=True))
        return column

    def _read_column_option(self, factory, column, rest):
        word = rest.next('').text
        name, equals, value = word.partition('=')
        if word == '=':
            column.default = rest.next('the default')
        elif word == '->':
            column.targets = rest.next('the factory that the column points to').text
        elif word == 'of':
            column.of = rest.next('the class').text
        elif word in ('unexported', 'extra', 'dark'):
            column.flags.add(word)
        elif equals and name == 'kind':
            column.arg1 = '#'.join(factory.lists.get(value, [value]))
        elif equals and name == 'size':
            column.arg1 = value
        elif equals and name in EDITOR_OPTIONS:
            setattr(column, EDITOR_OPTIONS[name], value)
        elif column.type == 'Enum' and not equals:
            column.choices.append(word)
        else:
            raise rest.line.error(f'a column line can\'t say {word!r}')

    def _check_column(self, column, line, is_item):
        kind = column.type
        if kind in ('Array', 'Tree'):
            if is_item:
                raise line.error(f'{kind} {column.key} is inside another list; lists don\'t nest')
            if not column.of:
                raise line.error(f'{kind} {column.key} needs "of" and the class of its items')
            if not line.children:
                raise line.error(f'{kind} {column.key} needs at least one column of its items below it')
        elif line.children:
            raise line.error(f'{kind} {column.key} is no list, so no columns can stand below it')
        if kind == 'Factory' and not column.targets:
            raise line.error(f'Factory {column.key} needs "->" and the factory that it points to')
        if kind == 'Enum' and not (column.choices or column.choices_from):
            raise line.error(f'Enum {column.key} needs its enumeration or options')
        if column.key == 'end':
            raise line.error('"end" closes lists; no column can have that key')
        default = column.default
        # A quoted default isn't validated, although readers may parse it as 0.
        if default is not None and not default.is_quoted and kind in CHECKED_DEFAULTS:
            if not re.fullmatch(CHECKED_DEFAULTS[kind], default.text):
                what = 'a whole number' if kind in WHOLE_NUMBERS else 'a number' if kind == 'Double' else 'true or false'
                raise line.error(f'{column.key} = {default.text} isn\'t {what}, as the default of {kind} must be')

    def _add_class(self, category, line, rest, home):
        name = rest.name('the name of the class')
        described = self.classes.get(name)
        if described is None:
            described = self.classes[name] = RecordClass(name, category, line.place, home)
        elif described.category != category:
            raise line.error(f'{name} is already described as {described.category} at {described.place}')
        if rest and rest.words[0].text == ':':
            rest.next('')
            described.base = rest.name('the base class')
        if rest:
            raise line.error(f'can\'t read {rest.words[0].text!r} here')
        for child in line.children:
            self._add_member(described, child)

    def _add_member(self, described, line):
        rest = Options(line, line.words)
        word = rest.next('').text
        if word == 'code':
            described.hooks = [hook.text for hook in rest.words]
            unknown = [hook for hook in described.hooks if hook not in HOOKS]
            if unknown or described.category != 'record':
                raise line.error(f'code can be written for {" and ".join(HOOKS)} of records')
            return
        if word == 'preload':
            described.preloads += [path.text for path in with_children(rest)]
            self._preload_lines.append((line, described))
            return
        is_setting = described.category == 'settings' and word in SETTING_TYPES
        if COLUMN_TYPES.get(word) is None and not is_setting:
            raise line.error(f'{word} is no type of a field')
        field_type, of, initial = word if is_setting else COLUMN_TYPES[word], '', None
        names = [rest.name('the name of the field')]
        while rest:
            option = rest.next('')
            if option.text == 'of':
                of = rest.next('the class').text
            elif option.text == '=':
                initial = rest.next('the value').text
            else:
                names.append(option.text)
        if (field_type in ('Array', 'Tree', 'Enum')) != bool(of):
            raise line.error(f'{word} {names[0]} {"has no use for" if of else "needs"} "of" and a class')
        for name in names:
            described.fields.append(Field(name, field_type, of, initial, line.comment, line.place))

    def _add_product(self, line, rest):
        name = rest.name('the name of the class')
        record = rest.name('the record class')
        base = rest.name('the base class') if rest else 'Product'
        self.products[name] = Product(name, base, record, line.place)

    def _add_enumeration(self, line, rest, home):
        name = rest.next('the name of the enumeration').text
        if not re.fullmatch(r'(\w+\.)?\w+', name):
            raise line.error(f'{name!r} can\'t be the name of an enumeration; write Holder.Name')
        if name in self.enumerations:
            raise line.error(f'{name} is already described at {self.enumerations[name].place}')
        members = []
        for word in with_children(rest):
            member, equals, value = word.text.partition('=')
            if any(member == other for other, _ in members):
                raise line.error(f'{name} has two members {member}')
            members.append((member, self._whole(line, member, value) if equals else len(members) and members[-1][1] + 1))
        self.enumerations[name] = Enumeration(name, members, line.place, home)

    def _link_group(self, factory, group):
        kinds = []
        for target in group.targets:
            kind = factory.kind(target)
            if target == 'all':
                kinds = None
                # Use the factory's record class if the kind's record derives from it, else the kind's own.
                group.classes = [factory.record if factory.record in [kind.record] + self.bases(kind.record)
                                 and factory.record != 'CABase' else kind.record for kind in factory.kinds]
            elif kind is not None:
                kinds.append(target)
                group.classes.append(kind.record)
            elif target in factory.lists:
                kinds += factory.lists[target]
                group.classes += [factory.kind(name).record for name in factory.lists[target]]
            elif target in self.classes:
                found = [kind.name for kind in factory.kinds if target in [kind.record] + self.bases(kind.record)]
                kinds += [name for name in found if name not in kinds]
                group.classes.append(target)
            else:
                raise DescriptionError(group.place, f'{factory.name} has no kind, list or record class {target}')
        group.kinds = kinds
        for column in group.columns:
            self._link_column(column, group.classes, factory.home)

    def _link_column(self, column, classes, home):
        if column.of and column.of != 'map' and column.of not in self.classes:
            category = 'node' if column.type == 'Tree' else 'item'
            self.classes[column.of] = RecordClass(column.of, category, column.place, home)
        for choice in column.choices:
            if choice in self.enumerations:
                column.options += [name for name, _ in self.enumerations[choice].members]
            elif '.' not in choice:
                column.options.append(choice)
            else:
                self._fail(column, f'{column.key} takes its options from {choice}, which isn\'t described')
                return
        if column.type == 'Enum' and column.default is not None and column.options and \
                column.default.text not in column.options:
            self._fail(column, f'{column.default.text} is no option of {column.key}')
        for item in column.items:
            self._link_column(item, [column.of] if column.of != 'map' else [], home)
        field_type = COLUMN_TYPES[column.type]
        if field_type is None or 'extra' in column.flags:
            return
        of = column.of
        if field_type == 'Enum':
            # Literal options, or options from two enumerations, have no single C++ type.
            of = column.choices[0] if len(column.choices) == 1 and column.choices[0] in self.enumerations else ''
            field_type = 'Enum' if of else 'String'
        for name in dict.fromkeys(classes):
            self._fields_to_place.append(
                (name, Field(column.key, field_type, of, comment=column.comment, place=column.place)))

    def _place_field(self, name, new):
        known = self.field(name, new.name)
        if known is not None:
            if not known.takes(new):
                self._fail(new, f'{new.name} is {new.type_name()} here, but {known.type_name()} at {known.place}')
            return
        if name in self.classes:
            self.classes[name].fields.append(new)
        elif name not in BUILT_IN_CLASSES:
            self._fail(new, f'{name}, which should hold {new.name}, isn\'t described')

    def _pairs(self, rest, known):
        for word in rest.words:
            key, _, value = word.text.partition('=')
            if key not in known:
                raise rest.line.error(f'can\'t read {word.text!r} here; known are {", ".join(known)}')
            yield key, value
        rest.words = []

    @staticmethod
    def _whole(line, what, text):
        try:
            return int(text)
        except ValueError:
            raise line.error(f'{what} must be a whole number, not {text!r}') from None


BUILT_IN_CLASSES = ('CABase', 'DynamicCA', 'TreeNodeBase')
