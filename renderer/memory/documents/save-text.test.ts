// @vitest-environment jsdom
import { afterEach, expect, it } from 'vitest';
import { commonLines } from '../../../common/common-lines.ts';
import { lineFact } from '../../../common/memory-lines.ts';
import { prepareMarkdownEditor } from '../../../tests/support/markdown-editor.ts';
import { createMarkdownEditing } from '../../files/markdown-editor/create-editing.ts';
import type { MarkdownEditing } from '../../files/markdown-editor/editor-handle.ts';
import { aboutYouSaveText, changesDocument, type DatedFact, editorFormOf, memoryEditBase, memorySaveMarkdown } from './save-text.ts';

prepareMarkdownEditor();
let editing: MarkdownEditing | undefined;
afterEach(() => editing?.destroy());

const asWritten = (line: string) => line;
const save = (markdown: string, facts: readonly DatedFact[], change: (text: string) => string) => {
  const base = memoryEditBase(markdown, facts);
  return memorySaveMarkdown(base, aboutYouSaveText(base.text, change(base.text), asWritten));
};

const STORED = '# Mara\n\n## Work\n\n* writes specs\n- likes tea\n- 5 cats\n\n## Notes\n';
const FACTS = [
  { text: 'writes specs', date: 10 },
  { text: 'likes tea', date: 20 },
  { text: '5 cats', date: 15 },
];

it('shows the newest facts first', () =>
  expect(memoryEditBase(STORED, FACTS).text).toBe('# Mara\n\n## Work\n\n- likes tea\n- 5 cats\n- writes specs\n\n## Notes\n'));

it('lets equal facts take the dates of their lines in turn', () => {
  const dates = [5, 9].map((date) => ({ text: 'tea', date }));
  expect(memoryEditBase('- tea\n- tea\n- tea\n- \n- tea', [...dates, { text: 'tea', date: 1 }]).sources).toEqual([1, 0, 2, 3, 4]);
});

it.each<[string, (text: string) => string, string]>([
  ['nothing', (text) => text, STORED],
  ['only blank lines', (text) => `\n${text.replaceAll('\n\n', '\n\n\n')}\n\n`, STORED],
  ['one fact', (text) => text.replace('writes', 'reads'), STORED.replace('* writes', '- reads')],
  ['a new fact', (text) => text.replace('tea', 'tea\n- runs'), STORED.replace('tea', 'tea\n- runs')],
  ['a fact that goes', (text) => text.replace('- likes tea\n', ''), STORED.replace('- likes tea\n', '')],
  ['a paragraph', (text) => `${text}\n1\\. May\\\nfree\n`, `${STORED}\n- 1\\. May\n- free\n`],
  ['a heading', (text) => text.replace('## Work', '## Job'), STORED.replace('## Work', '## Job')],
  // The stored order would leave "writes specs" above it, and "likes tea" below.
  [
    'a heading within a list',
    (text) => text.replace('- 5 cats', '\n## Home\n\n- 5 cats'),
    '# Mara\n\n## Work\n\n- likes tea\n\n## Home\n\n- 5 cats\n* writes specs\n\n## Notes\n',
  ],
])('stores anew %s', (_, change, expected) => expect(save(STORED, FACTS, change)).toBe(expected));

it('prefers to leave out a line of the first list', () => expect(commonLines(['x', 'y'], ['y', 'x'])).toEqual([[1, 0]]));

/** The same numbers in each run. */
function numbers(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1103515245) + 12345) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

/** The facts under each heading. */
function sectionsOf(markdown: string): Record<string, string[]> {
  const sections: Record<string, string[]> = {};
  let heading = '';
  for (const line of markdown.split('\n')) {
    if (line.startsWith('#')) heading = line;
    const fact = lineFact(line);
    if (fact) sections[heading] = [...(sections[heading] ?? []), fact].sort();
  }
  return sections;
}

it('leaves everything else as it was, whatever is edited', () => {
  for (let seed = 1; seed <= 500; seed++) {
    const random = numbers(seed);
    const facts = Array.from({ length: 12 }, (_, index) => ({ text: `fact ${index}`, date: random(9) }));
    const lines = facts.flatMap(({ text }, index) => [
      ...(index % 4 === 0 ? ['', `## ${index}`, ''] : []),
      `${random(2) ? '*' : '-'} ${text}`,
    ]);
    const stored = `# Mara\n${lines.join('\n')}\n`;
    let shown = '';
    const saved = save(stored, facts, (text) => {
      const edited = text.split('\n');
      for (let each = 0; each <= random(4); each++) {
        const added = [[`- new ${each}`], [], ['', `## new ${each}`, '']][random(3)] as string[];
        edited.splice(2 + random(edited.length - 2), random(2), ...added);
      }
      shown = edited.join('\n');
      return shown;
    });
    expect(sectionsOf(saved), `seed ${seed}`).toEqual(sectionsOf(shown));
    const before = new Set(stored.split('\n'));
    for (const line of saved.split('\n')) expect(before.has(line) || line.includes('new'), `seed ${seed}: ${line}`).toBe(true);
  }
});

it('knows each line again that the editor writes in another way', async () => {
  const odd = [
    '2*3*4',
    'a_b & c',
    '[x] done',
    '__bold__ *it*',
    'R&D <b>',
    'me@a.example',
    'https://a.example/?a=1&b=2',
    '\\# one',
    '1\\) two',
    'a  b',
  ];
  const markdown = `## Odd\n\n${odd.map((fact) => `- ${fact}`).join('\n')}\n`;
  editing = await createMarkdownEditing(markdown, () => {});
  const written = editing.readOwnForm();
  expect(written).not.toBe(markdown);
  const toEditorForm = editorFormOf(markdown, written);
  expect(changesDocument(markdown, written, toEditorForm)).toBe(false);
  expect(aboutYouSaveText(markdown, written.replace('a  b', 'c'), toEditorForm)).toBe(markdown.replace('a  b', 'c'));
});
