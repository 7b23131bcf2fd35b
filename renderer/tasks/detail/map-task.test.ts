import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import type { TaskDetailRecord, TaskRecord } from '../../../common/server/api/tasks.ts';
import { mapTask, outputResourceKind } from './map-task.ts';
import { isImageResource, type Titles } from './reference-rows.ts';

beforeAll(() => void setupI18n([], { language: 'en' }));

type Fields = Readonly<Record<string, unknown>>;

const record = (fields: Fields = {}) =>
  ({ id_str: '7', status: 'done', title: 'Fares', target: 'Find fares', ...fields }) as unknown as TaskRecord;

interface Known {
  readonly task?: Fields;
  readonly detail?: Fields;
  readonly card?: Fields;
  readonly fileTitleById?: Titles;
  readonly status?: 'loading' | 'error';
}

function itemOf({ task, detail, card, fileTitleById, status = 'loading' }: Known) {
  const hydration = {
    cardData: card && { id_str: '7', ...card },
    detail: detail && (record(detail) as TaskDetailRecord),
    status: detail ? ('idle' as const) : status,
  };
  const item = mapTask(record(task), 'en', { hydration, fileTitleById });
  if (!item.detail) throw new Error('A mapped task has its detail.');
  return { ...item, detail: item.detail };
}

const cardOf = (preview: unknown, shell: Fields = {}, buttons: unknown[] = []) => ({
  shell,
  slots: { preview: [preview], cta: { buttons } },
});

it.each<[string, Known, [headline: string, title: string, instructions: string | undefined]]>([
  ['its row', {}, ['Fares', 'Fares', 'Find fares']],
  ['a row without a title', { task: { title: ' ' } }, ['Find fares', 'Find fares', 'Find fares']],
  ['its card', { card: { shell: { headline: 'Two fares' } } }, ['Two fares', 'Fares', 'Find fares']],
  ['a detail with a blank target', { detail: { title: 'New', target: ' ' } }, ['New', 'New', 'Find fares']],
  ['nothing readable', { task: { title: 5, target: null } }, ['', '', undefined]],
])('names a task by %s', (_, known, names) => {
  const { headline, detailTitle, detail } = itemOf(known);
  expect([headline, detailTitle, detail.extractedContext]).toEqual(names);
});

it.each<[string, Known, unknown]>([
  [
    'a message',
    { card: cardOf({ type: 'Email', props: { from: 'Ana', to: ['Tom', 'Eva'], body: 'Hello' } }) },
    {
      type: 'email',
      rows: [
        ['Sender', 'Ana'],
        ['To', 'Tom, Eva'],
      ],
      body: 'Hello',
    },
  ],
  [
    'a message that says nothing',
    { card: cardOf({ type: 'Email' }, { subline: 'About fares' }) },
    { type: 'email', rows: [['Task', 'About fares']], body: 'About fares' },
  ],
  ['files', { card: cardOf({ type: 'Pdf', props: { name: 'Plan.pdf' } }) }, { type: 'kv', rows: [['File 1', 'Plan.pdf']] }],
  ['a place', { card: cardOf({ type: 'MapPin' }) }, { type: 'place', name: 'Location', meta: 'Location' }],
  ['its context', { card: cardOf(null, { subline: 'From a chat' }) }, { type: 'kv', rows: [['Context', 'From a chat']] }],
])('previews %s', (_, known, preview) => {
  expect(JSON.parse(JSON.stringify(itemOf(known).preview))).toEqual(preview);
});

const statusEvent = (payload: Fields, more: Fields = {}) => ({ detail: { activity: [{ kind: 'status', payload, ...more }] } });

it.each<[string, Known, string[]]>([
  ['a task that is still read', {}, ['done|Done|', 'active|Loading task detail|']],
  ['a task that can’t be read', { status: 'error' }, ['done|Done|', 'failed|Task detail unavailable|']],
  ['a detail without steps', { detail: { status: 'needs_you', activity: [{ kind: 'log', payload: { text: 'Hm' } }] } }, ['need|Need you|']],
  ['a step without words', statusEvent({ status: 'done' }), ['done|Done|Status']],
  ['a step', statusEvent({ status: 'in_progress', text: 'Read notes' }), ['active|Active - Read notes|Read notes']],
  ['the preset name of an end', statusEvent({ status: 'cancelled', text: 'Task Canceled' }), ['cancelled|Task cancelled|']],
  ['another end', statusEvent({ status: 'cancelled', reason: 'Too dear' }), ['cancelled|Cancelled - Too dear|Too dear']],
  ['a list of results', statusEvent({ status: 'failed', result: ['One', '', 'Two'] }), ['failed|Failed|One, Two']],
  [
    'a payload that is none',
    { detail: { status: 'paused', activity: [{ kind: 'status', payload: 7 }, 'broken'] } },
    ['paused|Paused|Status'],
  ],
])('tells the history of %s', (_, known, rows) => {
  expect(itemOf(known).detail.activity.map(({ tone, title, detail = '' }) => `${tone}|${title}|${detail}`)).toEqual(rows);
});

it('translates what became of files at the ends of lines', () => {
  const text = 'a.md - Modified\nb.md —  DELETED  \nupdated c.md - later\nd.md-created';
  const [row] = itemOf(statusEvent({ status: 'done', desc: text })).detail.activity;
  expect(row?.detail).toBe('a.md - modified\nb.md —  deleted\nupdated c.md - later\nd.md-created');
});

it('lists the agent’s notes by their time', () => {
  const notes = [
    { at: 30, payload: { text: 'Last' } },
    { at: 10, payload: { type: 'tool_call', output: { summary: 'First' } } },
    { at: 10, payload: {} },
  ];
  const { agentOutputs } = itemOf({ detail: { activity: notes.map((note) => ({ kind: 'log', ...note })) } }).detail;
  expect(agentOutputs.map(({ id, kind, text }) => [id, kind, text])).toEqual([
    ['7-agent-output-10-1', 'Tool Call', 'First'],
    ['7-agent-output-10-2', 'Log', 'Log'],
    ['7-agent-output-30-0', 'Log', 'Last'],
  ]);
});

it.each<[string, Known, string[]]>([
  [
    'a message by one row for all its ids',
    {
      task: {
        refer_ids: { connector: 'GMail', gmail_thread_id: 't', topic_id: 'x' },
        refer_context: { subject: 'Hi', topic_title: 'Travel' },
      },
    },
    ['GMail|Hi|', 'Travel|Topic Id|topic:x'],
  ],
  [
    'other connectors by their ids',
    { task: { refer_ids: { connector: 'notes', thread_id: 't', person_id: ' ', resource_id: 'r' } } },
    ['notes|Connector|', 't|Thread Id|', 'r|Resource Id|'],
  ],
  [
    'a file by the name that the context has for it',
    { task: { refer_ids: { file_id: 'f', artifact_id: 'a' }, refer_context: { file_id: 'f', file_name: 'Plan' } } },
    ['Plan|File Id|file:f', 'a|Artifact Id|file:a'],
  ],
  [
    'a file by its own title first',
    { task: { refer_ids: { file_id: 'f' }, refer_context: { name: 'Old' } }, fileTitleById: new Map([['f', 'New']]) },
    ['New|File Id|file:f'],
  ],
  ['nothing where the detail says so', { task: { refer_ids: { task_id: '1' } }, detail: { refer_ids: {} } }, []],
])('names %s', (_, known, rows) => {
  const { sources } = itemOf(known).detail;
  expect(sources.map(({ title, meta, target }) => `${title}|${meta}|${target ? `${target.kind}:${target.id}` : ''}`)).toEqual(rows);
});

it('lists what the task has made', () => {
  const files = { output_resource_id_strs: ['r', 's'], output_resource_name: ['Plan.XLSX'], output_resource_type: [] };
  const fromList = itemOf({ task: files });
  expect(fromList.attachments).toEqual([
    { name: 'Plan.XLSX', resourceId: 'r', kind: 'sheet' },
    { name: 's', resourceId: 's', kind: 'text' },
  ]);
  expect(fromList.detail.meta).toBe('Just now · 2 artifacts');
  expect(fromList.detail.references.map(({ title, target }) => [title, target?.id])).toEqual([
    ['r', 'r'],
    ['s', 's'],
  ]);
  const resources = [{ id_str: 'r', name: 'Plan', res_type: 'md' }, { id_str: 'gone' }];
  expect(itemOf({ detail: { resources } }).detail.references).toMatchObject([
    { title: 'Plan', meta: 'md', isImage: false, target: { kind: 'resource', id: 'r' } },
    { title: 'gone', meta: 'Missing resource' },
  ]);
});

it('offers only what changes the task, and follow-ups with a name', () => {
  const button = (action: string) => ({ action, label: 'Go', variant: 'primary' });
  const links = [
    'zelu://task/detail?id_str=7',
    'zelu://memory',
    'zelu://action/message?text=Hi',
    'zelu://action/task-pause?id_str=7',
    'accept',
  ];
  const { actions, followUps } = itemOf({
    card: cardOf(null, {}, [...links.map(button), { action: 'done' }]),
    detail: {
      follow_ups: [
        { id: 'a', title: 'More', status: 'new', created_task_id: '9' },
        { id: 'b', title: ' ' },
        { id: 'c', title: 'Ask' },
      ],
    },
  }).detail;
  expect(actions.map(({ action }) => action)).toEqual(links.slice(3));
  expect(followUps.map(({ id, status, createdTaskId }) => [id, status, createdTaskId])).toEqual([
    ['a', 'created', '9'],
    ['c', 'suggested', ''],
  ]);
});

it('knows kinds of files by type and name', () => {
  expect([outputResourceKind('application/pdf', 'a.csv'), outputResourceKind('image/png', 'a'), outputResourceKind('', 'a.PPTX')]).toEqual([
    'pdf',
    'image',
    'slides',
  ]);
  expect([
    isImageResource('', 'http://a/b.JPG?w=1', ''),
    isImageResource('x/image', '', ''),
    isImageResource('md', 'a.png.md', 'a'),
  ]).toEqual([true, true, false]);
});
