import { expect, it } from 'vitest';
import { type FishboneGroupBox, fishbonePaths } from './fishbone-connectors.ts';
import { fishbonePointCopy } from './fishbone-tree.tsx';

const group = (top: number, ...middles: number[]): FishboneGroupBox => ({
  chip: { left: 0, bottom: top + 28 },
  bottom: top + 100,
  points: middles.map((middle) => ({ left: 48, middle })),
});

it('leads each trunk on to the next group, and ends the last one at its lowest branch', () => {
  expect(fishbonePaths([group(100, 180, 150.04), group(0, 50)])).toEqual([
    'M 20 42 Q 20 50 28 50 H 40',
    'M 20 26 V 100',
    'M 20 142 Q 20 150 28 150 H 40',
    'M 20 172 Q 20 180 28 180 H 40',
    'M 20 126 V 172',
  ]);
});

it.each([
  ['a group without points', group(0), []],
  ['points beside the chip', group(0, 20), []],
  ['a point at the trunk', { ...group(0), points: [{ left: 10, middle: 60 }] }, ['M 20 60 H 20', 'M 20 26 V 60']],
])('draws for %s', (_, last, expected) => expect(fishbonePaths([last])).toEqual(expected));

it('leaves out the colon between a point’s title and its text', () => {
  expect(fishbonePointCopy({ title: ' Budget ：', body: ': : next week ' })).toEqual({ title: 'Budget', body: 'next week' });
});
