import { expect, it } from 'vitest';
import type { HomeArtifact } from '../../../common/home-feed.ts';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { artifactContent, homeFileSize } from './artifact-content.ts';
import { forYouMarkdownText } from './plain-text.ts';

setupI18n([], { language: 'en' });

const contentOf = (artifact: object) =>
  artifactContent({ artifact_id: 'a', title: 'Plan.pdf', target: { kind: 'todo' }, ...artifact } as HomeArtifact, 1, {
    images: new Map([['a', 'https://pictures.example/a.png']]),
  });
const stored = { kind: 'resource', resource_id: 'r/1' };

it.each<[string, object, object | null]>([
  ['a file', { kind: 'file', size_bytes: 1536 }, { kind: 'file', name: 'Plan', metadata: ['PDF', '1.5 KB'], typeLabel: 'PDF' }],
  ['a file without extension', { kind: 'file', title: 'Plan', mime_type: 'image/x-icon2' }, { kind: 'file', metadata: ['ICON2'] }],
  ['a link of unknown format', { kind: 'link', title: 'v1.2' }, { kind: 'file', name: 'v1.2', metadata: [], typeLabel: '' }],
  [
    'a picture by its media type',
    { kind: 'file', mime_type: 'IMAGE/PNG; charset=x', target: stored },
    { kind: 'image', imageUrl: '/agent/resource/r%2F1' },
  ],
  [
    'a picture with an unsafe preview',
    { kind: 'image', thumbnail: 'javascript:alert(1)', target: stored },
    { kind: 'image', imageUrl: '/agent/resource/r%2F1' },
  ],
  ['a picture that only the page knows', { kind: 'image' }, { kind: 'image', imageUrl: 'https://pictures.example/a.png' }],
  ['a message', { kind: 'message', snippet: '**Hi** Ana' }, { kind: 'email', label: 'Message', subject: 'Plan.pdf', snippet: 'Hi Ana' }],
  ['a to-do', { kind: 'todo' }, { kind: 'checklist', items: ['Plan.pdf'] }],
  ['a to-do without words', { kind: 'todo', title: ' ' }, null],
  ['a suggested task', { kind: 'task', task_status: 'suggested' }, { kind: 'task', status: 'Suggested', statusTone: 'sugg' }],
  ['another task', { kind: 'task', task_status: 'done' }, { kind: 'task', status: 'Task', statusTone: 'unknown' }],
  ['a task without words', { kind: 'task', title: '' }, null],
  [
    'a chart',
    { kind: 'chart', chart: { chartType: 'bar', series: [1, 2], labels: ['a', 3] } },
    { kind: 'plot', series: [1, 2], labels: ['a'], title: null },
  ],
  ['a chart with a hole', { kind: 'chart', chart: { chartType: 'bar', series: [1, Number.NaN] } }, null],
  ['a chart of another kind', { kind: 'chart', chart: { chartType: 'pie', series: [1] } }, null],
  ['something else', { kind: 'sound' }, null],
])('shows %s', (_, artifact, expected) => {
  if (expected) expect(contentOf(artifact)).toMatchObject(expected);
  else expect(contentOf(artifact)).toBeNull();
});

it.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1536, '1.5 KB'],
  [100.5 * 1024, '101 KB'],
  [1_048_575, '1 MB'],
  [1_073_741_824, '1 GB'],
  [2 ** 50 * 1.5, '1536 TB'],
  [-1, null],
  [Number.NaN, null],
  [undefined, null],
])('writes the size of %s bytes', (bytes, text) => {
  expect(homeFileSize(bytes, 'en')).toBe(text);
});

it('writes sizes as the language does', () => {
  expect(homeFileSize(1536, 'de')).toBe('1,5 KB');
  expect(homeFileSize(1536, 'fr')).toBe('1,5 Ko');
});

it.each([
  ['', ''],
  ['# Two &amp; *three*\n\n> a\n>\n> b', 'Two & three a b'],
  ['| a | b |\n|---|---|\n| 1 | 2 |', 'a b 1 2'],
  ['- [x] one\n- two\n\n---\n\n`&amp;` <b>bold</b>  \nend', 'one two &amp; bold end'],
  ['[a link](https://x.example) &#X41;&#66;', 'a link AB'],
])('flattens %j', (markdown, text) => {
  expect(forYouMarkdownText(markdown)).toBe(text);
});
