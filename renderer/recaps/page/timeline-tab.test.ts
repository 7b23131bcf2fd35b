// @vitest-environment jsdom
import { expect, it } from 'vitest';
import type { TimelineRow } from '../../timeline/timeline-rows.ts';
import { splitAtEnd } from './timeline-tab.tsx';

const END = 60_000;

it.each([
  ['what came in the last second', true, { kind: 'routine', createdAt: END + 999 }],
  ['what a routine made afterwards', false, { kind: 'routine', createdAt: END + 1000 }],
  ['a chapter that was found afterwards', true, { kind: 'chapter', startedAt: END - 5000, createdAt: END + 5000 }],
])('places %s before the end: %s', (_, isBefore, row) => {
  const { before, after } = splitAtEnd([row as TimelineRow], { kind: 'session', endMs: END });
  expect([before.length, after.length]).toEqual(isBefore ? [1, 0] : [0, 1]);
});
