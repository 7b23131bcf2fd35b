// @vitest-environment jsdom
import { afterEach, expect, it, vi } from 'vitest';
import { prepareMarkdownEditor } from '../../../tests/support/markdown-editor.ts';
import { createMarkdownEditing } from './create-editing.ts';
import type { MarkdownEditing } from './editor-handle.ts';

let editing: MarkdownEditing | undefined;
const onProgress = vi.fn();

prepareMarkdownEditor();
afterEach(() => editing?.destroy());

async function edit(text: string): Promise<MarkdownEditing> {
  editing = await createMarkdownEditing(text, onProgress);
  document.body.replaceChildren(editing.element);
  return editing;
}

it.each([
  ['lists', '- one\n  - two\n- three\n\n1. first\n2. second\n\n- [ ] to do\n- [x] done'],
  ['lists with empty lines', '- one\n\n- two'],
  ['pictures and code', '![A plan](https://a.example/plan.png)\n\n```\ncode\n```\n\n`a_b`'],
  ['links into Zelu', '[Plan](zelu://topic/detail?id=1), *so* **on**'],
  ['signs that stand for themselves', 'Q&A of R&D, but \\&amp; and \\*one\\*'],
  ['bold text between Chinese letters', '**中文。**文字，~~删除。~~文字和**重要**'],
  ['tables, quotes and lines', '| a | b |\n| - | - |\n| 1 |   |\n\n> quote\n\n***'],
])('keeps %s when something else is changed', async (_, markdown) => {
  const { setBlockFormat, read } = await edit(`Title\n\n${markdown}`);
  setBlockFormat('heading', 0);
  expect(read()).toEqual({ markdown: `## Title\n\n${markdown}`, pristine: false });
});

it('takes another way of writing the same text for no change, and neither a change that was undone', async () => {
  const { setBlockFormat, read, undo, redo } = await edit('Title\n=====\n\n* [one](https://a.example?a=1&b=2)\n\n\n');
  expect(read().pristine).toBe(true);
  setBlockFormat('paragraph', 0);
  expect(read().pristine).toBe(false);
  expect(onProgress).toHaveBeenLastCalledWith({ canUndo: true, canRedo: false, isChanged: true });
  undo();
  expect(read().pristine).toBe(true);
  expect(onProgress).toHaveBeenLastCalledWith({ canUndo: false, canRedo: true, isChanged: false });
  redo();
  expect(read().markdown).toMatch(/^Title\n/);
});

it('leaves what is neither paragraph nor heading as it is', async () => {
  const { setBlockFormat, read } = await edit('- one\n\ntwo');
  for (const index of [0, 2]) setBlockFormat('heading', index);
  expect(read()).toEqual({ markdown: '- one\n\ntwo', pristine: true });
});

it('draws links so that a click only places the caret', async () => {
  const { element } = await edit('[Plan](zelu://topic/detail?id=1)');
  const link = element.querySelector('a');
  expect([link?.hasAttribute('href'), link?.dataset.href]).toEqual([false, 'zelu://topic/detail?id=1']);
});

it('shows the words of a picture that there isn’t, not the browser’s sign for a broken one', async () => {
  const { element, read } = await edit('![A plan](https://a.example/plan.png) ![](https://a.example/map.png)');
  await vi.waitFor(() => expect(element.textContent).toBe('A plan https://a.example/map.png'));
  expect(read().pristine).toBe(true);
});

it('takes what is written behind a link for no part of it', async () => {
  const { element, read } = await edit('[Plan](https://a.example)');
  element.querySelector('a')?.append('!');
  await vi.waitFor(() => expect(read().markdown).toBe('[Plan](https://a.example)!'));
});

const SECTIONS = '## Plan\n\nFirst\n\n### Costs\n\n- one\n- two\n\n## Open\n\n## People\n\nAnn';
it.each([
  ['Plan', true, SECTIONS.replace('- two', '- two!')],
  ['Open', true, SECTIONS.replace('## Open', '## Open\n\n!')],
  ['People', true, `${SECTIONS}!`],
  ['Costs ahead', false, SECTIONS],
])('goes on at the end of the section "%s"', async (title, isThere, typed) => {
  Element.prototype.scrollIntoView = vi.fn();
  const { placeCaretInSection, element, read, undo } = await edit(SECTIONS);
  expect(placeCaretInSection(title)).toBe(isThere);
  expect(read().pristine).toBe(true);
  undo();
  const caret = getSelection();
  if (isThere && caret?.anchorNode) {
    const node = caret.anchorNode;
    if (node instanceof Text) node.appendData('!');
    else (node as Element).prepend('!');
    // The editor reads what the browser has changed.
    await vi.waitFor(() => expect(read().markdown).toContain('!'));
  }
  expect(element.isConnected && read().markdown).toBe(typed);
});
