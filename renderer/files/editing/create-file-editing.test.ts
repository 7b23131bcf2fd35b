// @vitest-environment jsdom
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { prepareMarkdownEditor } from '../../../tests/support/markdown-editor.ts';
import { createFileEditing, writeFileChange } from './create-file-editing.ts';
import { joinDocumentTitle, splitDocumentTitle } from './document-title.ts';
import type { DocumentEditing, FileEditing } from './file-editing.ts';

let editing: FileEditing | undefined;
const onProgress = vi.fn();

prepareMarkdownEditor();
beforeAll(() => void setupI18n());
afterEach(() => editing?.destroy());

const edit = async (file: string, format = 'markdown') => {
  editing = await createFileEditing(file, format, onProgress);
  document.body.replaceChildren(editing.body.element);
  return editing;
};

it.each([
  ['\r\n\r\n# Plan  ##\r\nBody', 'Plan', 'Body'],
  ['# C#\n\n\nBody', 'C#', 'Body'],
  ['# Plan\n  \nBody', 'Plan', '  \nBody'],
  ['\n## Plan\rBody', '', '\n## Plan\nBody'],
  ['#Plan', '', '#Plan'],
  [' # Plan', '', ' # Plan'],
])('splits %j into title and text', (markdown, title, body) => expect(splitDocumentTitle(markdown)).toEqual({ title, body }));

it.each([
  [' A\n plan ', '', '# A plan\n'],
  ['', '\n\nBody', '# Untitled\n\nBody'],
])('joins the title %j and the text %j', (title, body, markdown) => {
  expect(joinDocumentTitle(title, body, 'Untitled')).toBe(markdown);
});

it('finds a title again that ends like a heading', () => {
  for (const title of ['Plan #', '#', 'C#']) expect(splitDocumentTitle(joinDocumentTitle(title, '', '')).title).toBe(title);
});

const FRONT = '\uFEFF---\r\nauthor: Ann\r\n---\r\n\r\n';

it('changes nothing of a document but what the user changes', async () => {
  const file = `${FRONT}# Plan ##\r\n\r\n* one\r\n* two\r\n`;
  const { title, body, read } = (await edit(file)) as DocumentEditing;
  expect(read()).toEqual({ text: file, pristine: true });
  title.set('C#');
  expect(onProgress).toHaveBeenLastCalledWith({ canUndo: false, canRedo: false, isChanged: true });
  expect(read()).toEqual({ text: `${FRONT}# C#\r\n\r\n* one\r\n* two\r\n`, pristine: false });
  title.set('Plan');
  expect(read()).toEqual({ text: file, pristine: true });
  expect(body.element.textContent).toBe('onetwo');
});

it.each([
  ['\n#  Plan  ##\nBody', 'Plan', '\n#  Plan  ##\nBody!'],
  ['\n#  Plan  ##\nBody', 'New', '\n# New\nBody!'],
  ['#\tPlan\r\nBody_a\r\n\r\n', 'Plan', '#\tPlan\r\nBody_a!\r\n\r\n'],
  ['Body', '', '# Untitled\n\nBody!'],
])('keeps what stands around the title of %j', async (file, name, expected) => {
  const { title, body, read } = (await edit(file)) as DocumentEditing;
  title.set(name);
  body.element.querySelector('p')?.append('!');
  await vi.waitFor(() => expect(read().text).toBe(expected));
});

it('takes a rule at the beginning of a document for what it is', async () => {
  const { read } = await edit('---\n\nText: here\n\n---\n');
  expect(editing?.body.element.textContent).toBe('Text: here');
  expect(read().pristine).toBe(true);
});

it.each([`# Long\n\n${'word '.repeat(20_000)}`, `# Deep\n\n${'- '.repeat(1000)}a`])(
  'edits a document as plain text that the other editor would take too long for',
  async (file) => expect((await edit(file)).kind).toBe('plain'),
);

it.each<[name: string, change: (editing: DocumentEditing) => void, expected: string, alone: string]>([
  [
    'a paragraph',
    ({ body }) => body.element.querySelector('[data-markdown-editor] > p')?.append('!'),
    '# Plan\n\n* one\n\nTwo!\n',
    '# Plan\n\nTwo!\n',
  ],
  ['the title', ({ title }) => title.set('New'), '# New\n\n* one\n\nTwo\n', '# New\n'],
  ['all of the text', ({ body }) => body.element.querySelector('[data-markdown-editor]')?.replaceChildren(), '# Plan\n', '# Plan\n'],
])('stores a change of %s, and goes on with it', async (_, change, expected, alone) => {
  const file = '# Plan\n\n* one\n\nTwo\n';
  const first = (await edit(file)) as DocumentEditing;
  expect(first.readChange()).toBeUndefined();
  change(first);
  await vi.waitFor(() => expect(first.read().text).toBe(expected));
  const stored = JSON.parse(JSON.stringify(first.readChange()));
  first.destroy();
  const next = await edit(file);
  next.applyChange(stored);
  expect([next.read().text, await writeFileChange(stored)]).toEqual([expected, alone]);
});

const area = () => editing?.body.element as HTMLTextAreaElement;
const type = (text: string) => {
  area().value = text;
  area().dispatchEvent(new InputEvent('input'));
};

it('keeps the ends of lines in a plain text, also where they differ', async () => {
  const { read } = await edit('a\r\nb\r\nc\nd', 'plain');
  expect([area().value, read().pristine]).toEqual(['a\nb\nc\nd', true]);
  type('a\nb!\nnew\nc\nd');
  expect(read().text).toBe('a\r\nb!\r\nnew\r\nc\nd');
});

it('takes back together what was typed without a pause', async () => {
  const clock = vi.spyOn(performance, 'now');
  const typeAt = (time: number, text: string) => {
    clock.mockReturnValue(time);
    type(text);
  };
  const { undo, redo, read } = await edit('', 'plain');
  undo();
  typeAt(0, 'a');
  typeAt(400, 'ab');
  typeAt(800, 'abc');
  typeAt(1400, 'abcd');
  expect(onProgress).toHaveBeenLastCalledWith({ canUndo: true, canRedo: false, isChanged: true });
  undo();
  expect([read().text, area().selectionStart]).toEqual(['abc', 3]);
  undo();
  expect([area().value, read().pristine]).toEqual(['', true]);
  redo();
  expect(read().text).toBe('abc');
  typeAt(1500, 'abcx');
  redo();
  expect(read().text).toBe('abcx');
  area().dispatchEvent(new KeyboardEvent('keydown', { key: 'z', ctrlKey: true }));
  expect(read().text).toBe('abc');
  clock.mockRestore();
});
