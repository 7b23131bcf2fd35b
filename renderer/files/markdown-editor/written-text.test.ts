// @vitest-environment jsdom
import { afterEach, expect, it, vi } from 'vitest';
import { prepareMarkdownEditor } from '../../../tests/support/markdown-editor.ts';
import { createMarkdownEditing } from './create-editing.ts';
import type { MarkdownEditing } from './editor-handle.ts';

let editing: MarkdownEditing | undefined;

prepareMarkdownEditor();
afterEach(() => editing?.destroy());

async function edit(text: string, change: (body: Element) => void): Promise<string> {
  editing = await createMarkdownEditing(text, () => {});
  document.body.replaceChildren(editing.element);
  const { read } = editing;
  change(editing.element.querySelector('[data-markdown-editor]') as Element);
  // The editor reads what the browser has changed.
  await vi.waitFor(() => expect(read().pristine).toBe(false));
  return read().markdown;
}

/** Writes something behind the first text that ends so. */
const type = (end: string, typed: string) => (body: Element) => {
  const texts = document.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (text.data.endsWith(end)) return text.appendData(typed);
  }
  throw new Error(`Nothing ends with "${end}"`);
};
const remove = (block: string) => (body: Element) => body.querySelector(block)?.remove();

const TEXT = `
Costs
=====
The sum is $C_{total}$, see [[Ferry times]]
and [the plan][plan].


  * one
  * two

[plan]: https://a.example/plan "Plan"

\`\`\`js title="a.js"
const a = 1;
\`\`\`
> [!WARNING]
> It is __wet__

|a|b|
|-|-|
|1|2|

1) first[^1]
1) second

<!-- end -->

[^1]: A note`;

it.each([
  ['Costs', 'Costs\n=====', '# Costs?'],
  ['and ', 'and ', 'and ?'],
  ['one', 'one', 'one?'],
  ['const a = 1;', 'const a = 1;', 'const a = 1;?'],
  ['It is ', 'It is ', 'It is ?'],
  ['1', '|1|2|', '| 1? | 2 |'],
  ['second', 'second', 'second?'],
  ['A note', 'A note', 'A note?'],
])('changes nothing else when somebody types behind "%s"', async (end, before, after) => {
  expect(await edit(TEXT, type(end, '?'))).toBe(TEXT.replace(before, after));
});

it.each([
  ['a link into other notes', 'See [[Ferry_times]]', type('times]]', '.'), 'See [[Ferry_times]].'],
  ['a formula', 'It is $C_{total}*2$ of [it]', type('it]', '!'), 'It is $C_{total}*2$ of [it]!'],
])('keeps the signs of %s at which somebody types', async (_, text, change, expected) => {
  expect(await edit(text, change)).toBe(expected);
});

it.each([
  ['a block', 'a_b\n\n## Two\ntext\n\n\n***', remove('h2'), 'a_b\n\ntext\n\n\n***'],
  ['the first block', '\n  ***\n\nb  \n', remove('hr'), '\nb  \n'],
  ['the last block', 'a\n\n***', remove('hr'), 'a'],
  ['what stood between two lists', '* a\n\nb\n\n* c\n', remove('p:not(li *)'), '* a\n\n- c\n'],
  [
    'what stood beside the address of a link',
    '[a]\n\nb\n\n[a]: https://a.example\n\nc',
    remove('p + p'),
    '[a]\n\n[a]: https://a.example\n\nc',
  ],
  ['a note that is still named', '[[a]] b[^1]\n\n* c_d\n\n[^1]: x', remove('dl'), '[[a]] b[^1]\n\n* c_d'],
])('deletes %s, and nothing else', async (_, text, change, expected) => {
  expect(await edit(text, change)).toBe(expected);
});

it('keeps what was moved as it was written', async () => {
  const move = (body: Element) => body.prepend(body.lastElementChild as Element);
  expect(await edit('a\n\n***\n\n[[b]]  \n* c_d', move)).toBe('* c_d\n\na\n\n***\n\n[[b]]  ');
});

it('lets code without an end not take in what is written behind it', async () => {
  const add = (body: Element) => body.append(Object.assign(document.createElement('p'), { textContent: 'b' }));
  expect(await edit('[[a]]\n\n~~~\ncode', add)).toBe('[[a]]\n\n```\ncode\n```\n\nb');
});
