"""Writes the C++ of a linked model: a light header for each class, and one source for each description."""

import re

KEYWORDS = frozenset('''
    alignas alignof and and_eq asm auto bitand bitor bool break case catch char class co_await co_return co_yield compl
    concept const consteval constexpr constinit const_cast continue decltype default delete do double dynamic_cast else
    enum explicit export extern false float for friend goto if inline int long mutable namespace new noexcept not not_eq
    nullptr operator or or_eq private protected public register reinterpret_cast requires return short signed sizeof
    static static_assert static_cast struct switch template this thread_local throw true try typedef typeid typename
    union unsigned using virtual void volatile wchar_t while xor xor_eq
'''.split())

# Field type -> C++ type and default initial value.
PLAIN_TYPES = {
    'Int': ('std::int32_t', '0'),
    'Long': ('std::int64_t', '0'),
    'Double': ('double', '0'),
    'Bool': ('bool', 'false'),
    'String': ('String', ''),
    'Factory': ('FactoryOrder', ''),
    'Float': ('float', '0'),
    'Color': ('engine::Color', ''),
    'Rotation': ('engine::Quaternion', ''),
    'Rectangle': ('engine::Rect', ''),
}
FIELD_HEADERS = {
    'Color': 'engine/math/color.h',
    'Rotation': 'engine/math/quaternion.h',
    'Rectangle': 'engine/math/rect.h',
}

BASE_HEADERS = {
    'CABase': 'data/framework/ca_base.h',
    'Product': 'data/framework/product.h',
    'TreeNodeBase': 'core/util/tree_node_base.h',
}
ROOTS = {'record': 'CABase', 'node': 'TreeNodeBase', 'item': 'Object', 'settings': 'Object'}


def identifier(name):
    return name + '_' if name in KEYWORDS else name


def snake_case(name):
    name = re.sub(r'(?<=[a-z0-9])(?=[A-Z])|(?<=[A-Z])(?=[A-Z][a-z])', '_', name)
    return re.sub(r'_+', '_', name).lower()


def header_of(class_name):
    return BASE_HEADERS.get(class_name) or f'records/{snake_case(class_name)}.h'


def text(value):
    """A C++ string literal, or nullptr for None."""
    if value is None:
        return 'nullptr'
    escaped = value.replace('\\', '\\\\').replace('"', '\\"').replace('\n', '\\n').replace('\t', '\\t')
    return f'"{escaped}"'


def cpp_type(field):
    if field.type == 'Array':
        return f'RecordList<{"ValueMap" if field.of == "map" else field.of}>'
    if field.type == 'Tree':
        return f'RecordTree<{field.of}>'
    if field.type == 'Enum':
        return f'Named<{field.of.replace(".", "::")}>'
    return PLAIN_TYPES[field.type][0]


def initial_value(field):
    if field.initial is None:
        value = PLAIN_TYPES.get(field.type, ('', ''))[1]
        return f' = {value}' if value else ''
    if field.type == 'String':
        return f' = {text(field.initial)}'
    if field.type == 'Enum':
        return f' = {field.of.replace(".", "::")}::{identifier(field.initial)}'
    if field.type == 'Color':
        return '{' + ', '.join(part + 'f' if '.' in part else part for part in field.initial.split()) + '}'
    if field.type == 'Float' and '.' in field.initial:
        return f' = {field.initial}f'
    return f' = {field.initial.lower() if field.type == "Bool" else field.initial}'


class CppWriter:
    def __init__(self, model):
        self.model = model
        self.files = {}  # path below the output folder -> text

    def write_all(self):
        holders = {}
        for enumeration in self.model.enumerations.values():
            holders.setdefault(enumeration.name.partition('.')[0], []).append(enumeration)
        for holder, enumerations in holders.items():
            self._write_enumeration_header(holder, enumerations)
        for described in self.model.classes.values():
            self._write_class_header(described)
        for product in self.model.products.values():
            self._write_product_header(product)
        homes = {}
        for thing in (list(self.model.factories.values()) + list(self.model.classes.values())
                      + list(self.model.enumerations.values())):
            homes.setdefault(thing.home, []).append(thing)
        for home in sorted(homes):
            self._write_source(home, homes[home])
        self._write_list(sorted(homes))
        self._write_tables_header()
        self._write_products()
        return self.files

    def _head(self, home):
        return f'// Made from records/{home}.rec: edit that.\n'

    def _write_enumeration_header(self, holder, enumerations):
        lines = [self._head(enumerations[0].home) + '#pragma once\n', '#include <cstdint>\n', 'namespace rail {\n']
        is_holder = '.' in enumerations[0].name
        if is_holder:
            lines.append(f'namespace {holder} {{\n')
        for enumeration in enumerations:
            lines.append(f'enum class {enumeration.name.rpartition(".")[2]} : std::int32_t {{')
            lines += [f'    {identifier(member)} = {value},' for member, value in enumeration.members]
            lines.append('};\n')
        if is_holder:
            lines.append(f'}}  // namespace {holder}\n')
        lines.append('}  // namespace rail')
        self.files[header_of(holder)] = '\n'.join(lines) + '\n'

    def _write_class_header(self, described):
        base = described.base or ROOTS[described.category]
        includes = {header_of(base) if base != 'Object' else 'data/framework/record_class.h'}
        if described.fields:
            includes.add('data/framework/record_fields.h')
        if any(field.type == 'Tree' for field in described.fields):
            includes.add('data/framework/record_tree.h')
        includes |= {FIELD_HEADERS[field.type] for field in described.fields if field.type in FIELD_HEADERS}
        enumerations, classes = {}, set()
        for field in described.fields:
            if field.type == 'Enum':
                holder, _, name = field.of.rpartition('.')
                enumerations.setdefault(holder, set()).add(name)
            elif field.type in ('Array', 'Tree') and field.of != 'map':
                classes.add(field.of)

        lines = [self._head(described.home) + '#pragma once\n']
        lines += [f'#include "{path}"' for path in sorted(includes)]
        lines.append('\nnamespace rail {\n')
        for holder, names in sorted(enumerations.items()):
            declared = '\n'.join(f'enum class {name} : std::int32_t;' for name in sorted(names))
            lines.append(f'namespace {holder} {{\n{declared}\n}}' if holder else declared)
        lines += [f'class {name};' for name in sorted(classes - {described.name})]
        if enumerations or classes:
            lines.append('')
        lines.append(f'class {described.name} : public {base} {{\npublic:')
        if described.record_id:
            lines.append(f'    static constexpr std::int32_t recordId = {described.record_id};')
        lines.append('    static const RecordClass recordClass;\n')
        for field in described.fields:
            comment = f'  // {field.comment}' if field.comment else ''
            lines.append(f'    {cpp_type(field)} {identifier(field.name)}{initial_value(field)};{comment}')
        if 'Init' in described.hooks:
            lines.append('\n    void Init() override;')
        if 'GetBattleResPath' in described.hooks:
            lines.append('\n    void GetBattleResPath(PreloadCollector& preload) override;')
        lines += ['};\n', '}  // namespace rail']
        self.files[header_of(described.name)] = '\n'.join(lines).replace(';\n\n};', ';\n};') + '\n'

    def _write_product_header(self, product):
        home = self.model.classes[product.record].home
        self.files[header_of(product.name)] = f'''{self._head(home)}#pragma once

#include "{header_of(product.base)}"
#include "{header_of(product.record)}"

namespace rail {{

class {product.name} : public ProductOf<{product.record}, {product.base}> {{}};

}}  // namespace rail
'''

    def _write_products(self):
        products = self.model.products

        def depth(product):
            return 1 + depth(products[product.base]) if product.base in products else 0

        bases_first = sorted(products.values(), key=lambda product: (depth(product), product.name))
        includes = '\n'.join(f'#include "{header_of(name)}"' for name in sorted(products))
        lines = ',\n'.join(f'        {product.name}' for product in bases_first)
        self.files['records/products.cpp'] = f'''// Made from the folder records/.
#include "data/framework/describe_records.h"
#include "data/framework/product_rows.h"
{includes}

namespace rail {{

void DescribePlainProducts(ClassRegistry& classes) {{
    AddProducts<
{lines}>(classes);
}}

}}  // namespace rail
'''

    def _write_source(self, home, things):
        classes = [thing for thing in things if hasattr(thing, 'category')]
        factories = [thing for thing in things if hasattr(thing, 'groups')]
        enumerations = [thing for thing in things if hasattr(thing, 'members')]
        body = []
        for enumeration in enumerations:
            body.append(self._enumeration_rows(enumeration))
        for described in classes:
            body.append(self._class_rows(described))
        for factory in factories:
            body.append(FactoryRows(self.model, factory).write())

        used = {header_of(described.name) for described in classes}
        used |= {header_of(enumeration.name.partition('.')[0]) for enumeration in enumerations}
        for described in classes:
            for field in described.fields:
                if field.type == 'Enum':
                    used.add(header_of(field.of.partition('.')[0]))
                elif field.type in ('Array', 'Tree') and field.of != 'map':
                    used.add(header_of(field.of))
        for factory in factories:
            used |= {header_of(kind.record) for kind in factory.kinds}
            used |= {header_of(column.of) for group in factory.groups for column in group.columns
                     if column.of and column.of != 'map'}
        stem = snake_case(home.replace('/', '_'))
        names = ', '.join(f'&{described.name}::recordClass' for described in classes)
        all_enumerations = ', '.join(f'&namesOf{enumeration.name.replace(".", "_")}' for enumeration in enumerations)
        all_factories = ', '.join(f'&tables::{factory.name}' for factory in factories)
        includes = '\n'.join(f'#include "{path}"' for path in sorted(used | {'data/framework/record_rows.h', 'records/tables.h'}))
        self.files[f'records/{stem}.cpp'] = f'''{self._head(home)}{includes}

// Classes with bases are laid out the same way by every compiler that builds this.
#pragma GCC diagnostic ignored "-Winvalid-offsetof"

namespace rail {{

{"".join(body)}namespace {{

constexpr const RecordClass* classesOf_{stem}[] = {{{names or 'nullptr'}}};
constexpr const EnumerationRows* enumerationsOf_{stem}[] = {{{all_enumerations or 'nullptr'}}};
constexpr const TableRows* tablesOf_{stem}[] = {{{all_factories or 'nullptr'}}};

}}  // namespace

extern const DescriptionRows rowsOf_{stem}{{
    .classes = {{classesOf_{stem}, {len(classes)}}},
    .enumerations = {{enumerationsOf_{stem}, {len(enumerations)}}},
    .tables = {{tablesOf_{stem}, {len(factories)}}},
}};

}}  // namespace rail
'''

    def _enumeration_rows(self, enumeration):
        name = enumeration.name.replace('.', '_')
        members = '\n'.join(f'    {{{text(member)}, {value}}},' for member, value in enumeration.members)
        return f'''static constexpr EnumerationRows::Member membersOf{name}[] = {{
{members}
}};
static constexpr EnumerationRows namesOf{name}{{
    .name = {text(enumeration.name)}, .slot = &slotOf<{enumeration.name.replace(".", "::")}>, .members = membersOf{name}}};

'''

    def _class_rows(self, described):
        name = described.name
        base = described.base or ROOTS[described.category]
        rows = ''
        if described.fields:
            fields = '\n'.join(
                f'    {{{text(field.name)}, &typeOf<{cpp_type(field)}>, offsetof({name}, {identifier(field.name)})}},'
                for field in described.fields)
            rows = f'static constexpr RecordField fieldsOf{name}[] = {{\n{fields}\n}};\n'
        if described.preloads:
            paths = ', '.join(text(path) for path in described.preloads)
            rows += f'static constexpr const char* preloadsOf{name}[] = {{{paths}}};\n'
        base_description = 'nullptr' if base in ('Object', 'TreeNodeBase') else f'&{base}::recordClass'
        return f'''{rows}constinit const RecordClass {name}::recordClass{{
    .name = {text(name)},
    .base = {base_description},
    .size = sizeof({name}),
    .make = MakeAt<{name}>,
    .type = &typeid({name}),
    .slot = &slotOf<{name}>,{f"""
    .fields = fieldsOf{name},""" if described.fields else ''}{f"""
    .preloads = preloadsOf{name},""" if described.preloads else ''}
}};

'''

    def _write_list(self, homes):
        stems = [snake_case(home.replace('/', '_')) for home in homes]
        declared = '\n'.join(f'extern const DescriptionRows rowsOf_{stem};' for stem in stems)
        listed = '\n'.join(f'    &rowsOf_{stem},' for stem in stems)
        self.files['records/all_descriptions.cpp'] = f'''// Made from the folder records/.
#include "data/framework/record_rows.h"

namespace rail {{

{declared}

static constexpr const DescriptionRows* listed[] = {{
{listed}
}};

std::span<const DescriptionRows* const> AllDescriptions() {{ return listed; }}

}}  // namespace rail
'''


    def _write_tables_header(self):
        declared = '\n'.join(f'extern const TableRows {name};' for name in sorted(self.model.factories))
        self.files['records/tables.h'] = f'''// Made from the folder records/.
#pragma once

namespace rail {{

struct TableRows;

// What each factory is made with.
namespace tables {{

{declared}

}}  // namespace tables

}}  // namespace rail
'''


class FactoryRows:
    """The rows of one factory: kinds, and columns in the order of their registration."""

    def __init__(self, model, factory):
        self.model = model
        self.factory = factory
        self.kind_numbers = {kind.name: number for number, kind in enumerate(factory.kinds)}
        self.kind_lists = []  # all lists, concatenated
        self.kind_list_places = {}

    def write(self):
        name = self.factory.name
        rows = [row for group in self.factory.groups for column in group.columns
                for row in self._column(column, self._kinds(group.kinds))]
        kinds = '\n'.join(
            f'    {{.name = {text(kind.name)}, .product = {text(kind.product or None)}, .record = &{kind.record}::recordClass}},'
            for kind in self.factory.kinds)
        columns = '\n'.join(rows)
        numbers = ', '.join(map(str, self.kind_lists))
        arrays = [('KindRow', 'kinds', kinds), ('std::uint16_t', 'kindLists', numbers), ('ColumnRow', 'columns', columns)]
        filled = [(element, member, rows) for element, member, rows in arrays if rows]
        written = ''.join(f'static constexpr {element} {member}Of{name}[] = {{\n{rows}\n}};\n'
                          for element, member, rows in filled)
        members = '\n'.join(f'    .{member} = {member}Of{name},' for element, member, rows in filled)
        return f'''{written}constinit const TableRows tables::{name}{{
    .factory = {text(name)},
    .displayName = {text(self.factory.display_name)},
    .idHead = {self.factory.head},
    .poolEach = {self.factory.pool_each},
    .poolTotal = {self.factory.pool_total},
{members}
}};

'''

    def _kinds(self, names):
        if names is None:
            return ''
        key = tuple(names)
        if key not in self.kind_list_places:
            self.kind_list_places[key] = len(self.kind_lists)
            self.kind_lists += [self.kind_numbers[name] for name in names]
        return f', .firstKind = {self.kind_list_places[key]}, .kindCount = {len(names)}'

    def _column(self, column, kinds):
        parts = [f'.name = {text(column.key)}', f'.type = PropertyType::{column.type}']
        if column.label:
            parts.append(f'.description = {text(column.label)}')
        if column.targets:
            parts.append(f'.arg0 = {text(column.targets)}')
        elif column.type == 'Enum':
            if column.options:
                parts.append(f'.arg0 = {text("#".join(column.options))}')
            if column.default is not None:
                parts.append(f'.arg1 = {text(column.default.text)}')
        elif column.default is not None:
            parts.append(f'.arg0 = {text(column.default.text)}')
        if column.arg1 is not None:
            parts.append(f'.arg1 = {text(column.arg1)}')
        if column.of and column.of != 'map':
            parts.append(f'.item = &{column.of}::recordClass')
        for member, value in (('detail', column.detail), ('summary', column.summary),
                              ('pythonName', column.python_name), ('enumOption', column.choices_from)):
            if value:
                parts.append(f'.{member} = {text(value)}')
        parts += [f'.{member} = true' for flag, member in (('dark', 'isDarken'), ('unexported', 'isUnexported'))
                  if flag in column.flags]
        rows = [f'    {{{", ".join(parts)}{kinds}}},']
        if column.items:
            for item in column.items:
                rows += self._column(item, kinds)
            rows.append(f'    {{.name = "end", .type = PropertyType::String{kinds}}},')
        return rows
