#!/usr/bin/env python3
"""Tiny descriptions through the generator: what it makes of good ones, what it says of broken ones."""

import subprocess
import sys
import tempfile
import unittest
from pathlib import Path

GENERATOR = Path(__file__).parents[2] / 'tools/records/generate.py'

FLEET = '''\
factory ShipFactory "ships" head=700 pool=2/9 record=ShipCA

record ShipCA
    preload sail sailors/hat

kind boat   Boat   BoatCA
kind "big galley" Galley GalleyCA base=BoatCA
kind raft   none   RaftCA

for all
    String name "Name|shown on the bow" = "no name"  # on the bow
    Path   sail
    Array  sailors of SailorFVO detail=hat
        Factory hat -> HatFactory
        Enum    rank Enum_Ship.Rank = Mate

for BoatCA
    Int oars = 4:2~8

for raft \\
    "big galley"
    Int default = 1

enum Enum_Ship.Rank Mate Captain=5 Admiral
'''

# A line to append to the fleet description, and the expected error.
BROKEN = [
    ('for boat\n    Int oars "Oars', "can't read '\"Oars'; is a quote missing?"),
    ('for boat\n    Number oars', 'Number is no column type'),
    ('for boat\n  Int oars', 'indent by 4 blanks'),
    ('for boat\n    Int oars = many', "oars = many isn't a whole number"),
    ('for boat\n    SafeNumber speed = 0.5', "speed = 0.5 isn't a whole number"),
    ('for boat\n    Bool fast = perhaps', "fast = perhaps isn't true or false"),
    ('for boat\n    Enum rank Enum_Ship.Rank = Cook', 'Cook is no option of rank'),
    ('for boat\n    Enum rank Enum_Ship.Grade', "takes its options from Enum_Ship.Grade, which isn't described"),
    ('for boat\n    Array masts of MastFVO', 'Array masts needs at least one column of its items'),
    ('for boat\n    Factory port', 'Factory port needs "->"'),
    ('for boat\n    Int oars colour=red', "a column line can't say 'colour=red'"),
    ('for boat\n    Double name', 'name is Double here, but String at records/fleet.rec:11'),
    ('for canoe\n    Int oars', 'ShipFactory has no kind, list or record class canoe'),
    ('kind boat Boat BoatCA', 'ShipFactory already has the kind boat'),
    ('factory PortFactory "ports" head=700', 'head 700 belongs to ShipFactory'),
    ('record BoatCA\n    preload oars', 'oars is Int; only references and paths can be preloaded'),
    ('record BoatCA\n    preload rudder', 'BoatCA has no field rudder to preload'),
    ('enum Enum_Ship.Sea Calm Calm', 'Enum_Ship.Sea has two members Calm'),
    ('ship boat', "'ship' starts no statement"),
]


class Generator(unittest.TestCase):
    def generate(self, description):
        self.folder = Path(self.enterContext(tempfile.TemporaryDirectory()))
        (self.folder / 'records').mkdir()
        (self.folder / 'records/fleet.rec').write_text(description, encoding='utf-8')
        return self.run_again()

    def run_again(self):
        command = [sys.executable, '-B', GENERATOR, self.folder / 'records', self.folder / 'out']
        return subprocess.run(command, capture_output=True, encoding='utf-8').stderr

    def made(self, name):
        return (self.folder / 'out/records' / name).read_text(encoding='utf-8')

    def test_fields_go_to_the_class_that_the_column_is_for(self):
        self.assertEqual(self.generate(FLEET), '')
        self.assertIn('String name;  // on the bow', self.made('ship_ca.h'))
        self.assertIn('RecordList<SailorFVO> sailors;', self.made('ship_ca.h'))
        self.assertIn('Named<Enum_Ship::Rank> rank;', self.made('sailor_fvo.h'))
        self.assertIn('class GalleyCA : public BoatCA', self.made('galley_ca.h'))
        self.assertIn('std::int32_t oars = 0;', self.made('boat_ca.h'))
        self.assertNotIn('oars', self.made('galley_ca.h'))
        self.assertIn('std::int32_t default_ = 0;', self.made('galley_ca.h'))
        self.assertIn('Admiral = 6,', self.made('enum_ship.h'))

    def test_the_example_for_newcomers_is_complete(self):
        example = (GENERATOR.parents[2] / 'records/README.md').read_text(encoding='utf-8').split('```')[1]
        self.assertEqual(self.generate(example), '')

    def test_faults_name_their_place(self):
        for addition, message in BROKEN:
            with self.subTest(addition):
                said = self.generate(FLEET + addition + '\n')
                first = FLEET.count('\n') + 1
                places = tuple(f'records/fleet.rec:{first + line}: ' for line in range(addition.count('\n') + 1))
                self.assertTrue(said.startswith(places), said)
                self.assertIn(message, said)

    def test_all_faults_are_told_at_once(self):
        self.assertEqual(self.generate(FLEET + 'for boat\n    Number a\n    Number b\n').count('no column type'), 2)

    def test_a_broken_factory_line_is_the_only_fault_of_its_kinds(self):
        said = self.generate(FLEET.replace('head=700', 'head=many'))
        self.assertEqual(said, "records/fleet.rec:1: head must be a whole number, not 'many'\n")

    def test_what_stays_the_same_is_left_alone(self):
        self.generate(FLEET)
        header = self.folder / 'out/records/boat_ca.h'
        before = header.stat().st_mtime_ns
        (self.folder / 'records/fleet.rec').write_text(FLEET + 'for raft\n    Int logs\n', encoding='utf-8')
        self.assertEqual(self.run_again(), '')
        self.assertEqual(header.stat().st_mtime_ns, before)
        self.assertIn('logs', self.made('raft_ca.h'))


if __name__ == '__main__':
    unittest.main()
