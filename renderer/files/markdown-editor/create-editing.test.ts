// @vitest-environment jsdom
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { createMarkdownEditing } from './create-editing.ts';
import type { MarkdownChange, MarkdownEditing } from './editor-handle.ts';

let editing: MarkdownEditing | undefined;
let last: MarkdownChange | undefined;
const onHistoryChange = vi.fn();

beforeAll(() => {
  // The engine of these tests draws nothing.
  Range.prototype.getClientRects = () => [] as unknown as DOMRectList;
  Range.prototype.getBoundingClientRect = () => document.body.getBoundingClientRect();
});
afterEach(() => editing?.destroy());

async function edit(defaultValue: string): Promise<MarkdownEditing> {
  const onChange = (change: MarkdownChange) => {
    last = change;
  };
  editing = await createMarkdownEditing({ defaultValue, onChange, onHistoryChange });
  document.body.replaceChildren(editing.element);
  return editing;
}

it.each([
  ['lists', '- one\n  - two\n- three\n\n1. first\n2. second\n\n- [ ] to do\n- [x] done'],
  ['lists with empty lines', '- one\n\n- two'],
  ['pictures and code', '![A plan](https://a.example/plan.png)\n\n```\ncode\n```\n\n`a_b`'],
  ['links into Zelu', '[Plan](zelu://topic/detail?id=1), *so* **on**'],
  ['tables, quotes and lines', '| a | b |\n| - | - |\n| 1 | 2 |\n\n> quote\n\n***'],
])('keeps %s when something else is changed', async (_, markdown) => {
  const { setBlockFormat, flush } = await edit(`Title\n\n${markdown}`);
  setBlockFormat('heading', 0);
  flush();
  expect(last).toEqual({ markdown: `## Title\n\n${markdown}\n`, pristine: false });
});

it('takes another way of writing the same text for no change, and neither a change that was undone', async () => {
  const { setBlockFormat, flush, undo, redo } = await edit('Title\n=====\n\n* [one](https://a.example?a=1&b=2)\n\n\n');
  flush();
  expect(last?.pristine).toBe(true);
  setBlockFormat('paragraph', 0);
  flush();
  expect([last?.pristine, onHistoryChange.mock.lastCall]).toEqual([false, [{ canUndo: true, canRedo: false }]]);
  undo();
  flush();
  expect([last?.pristine, onHistoryChange.mock.lastCall]).toEqual([true, [{ canUndo: false, canRedo: true }]]);
  redo();
  flush();
  expect(last?.markdown).toMatch(/^Title\n/);
});

it('leaves what is neither paragraph nor heading as it is', async () => {
  const { setBlockFormat, flush } = await edit('- one\n\ntwo');
  for (const index of [0, 2]) setBlockFormat('heading', index);
  flush();
  expect(last).toEqual({ markdown: '- one\n\ntwo\n', pristine: true });
});

it('draws links so that a click only places the caret', async () => {
  const { element } = await edit('[Plan](zelu://topic/detail?id=1)');
  const link = element.querySelector('a');
  expect([link?.hasAttribute('href'), link?.dataset.href]).toEqual([false, 'zelu://topic/detail?id=1']);
});
