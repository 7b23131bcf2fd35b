import { expect, it } from 'vitest';
import type { HomeFeedItem } from '../../../common/home-feed.ts';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { contentItem, homePreviewAction, homePreviewSections, homeShareRequest } from './content-item.ts';

setupI18n([], { language: 'en' });

const NOW = Date.UTC(2026, 4, 6, 10);
const NOW_SECONDS = NOW / 1000;
const routines = new Map([['1', { routine_id: '1', name: 'Briefing', icon: 'sun', icon_url: 'javascript:alert(1)' }]]);

const itemOf = (fields: object) =>
  ({ item_id: 'i', title: 'Title', display_at: NOW_SECONDS - 7200, can_remove: true, chat: {}, ...fields }) as HomeFeedItem;
const cardOf = (fields: object) => contentItem(itemOf(fields), { routines, images: new Map() }, 'en', NOW, 'UTC');

const ofRoutine = (routine_id: string) => ({ kind: 'routine_delivery', delivery: { kind: 'routine_delivery', routine_id } });
const ofTask = { kind: 'task_result', delivery: { kind: 'task_result', task_id: 't' }, unread_delivery_count: 1 };
const file = { kind: 'file', title: 'Plan.pdf', target: { kind: 'resource', resource_id: ' r ' } };
const heard = { kind: 'listening', participant_labels: [], preview: [], routine_outputs: [], more_count: 0 };
const meeting = { ...heard, kind: 'meeting', phase: 'upcoming' };
const prepare = { commands: [{ kind: 'prepare_meeting' }, { kind: 'start_listening' }] };
const recap = { recording: { listening_chat_id: 5 } };

it.each<[string, object, object]>([
  [
    'the result of a routine',
    { ...ofRoutine('1'), summary: '**Two** things', unread_delivery_count: 2 },
    {
      kind: 'routineOutput',
      avatar: { kind: 'routine', unreadCount: null, icon: 'sun' },
      header: { caption: 'Briefing · 2h ago', body: 'Two things' },
      canMarkAllRead: true,
      actions: { chatLabel: 'Chat', shareLabel: null },
    },
  ],
  [
    'the result of an unknown routine',
    { ...ofRoutine('2'), summary: '---', unread_delivery_count: 0, chat: null },
    { header: { caption: 'Routine · 2h ago', body: null }, canMarkAllRead: false, actions: { chatLabel: null } },
  ],
  [
    'the result of a task, with a file',
    { ...ofTask, primary_artifact: file },
    {
      kind: 'taskResult',
      avatar: { symbol: 'task' },
      header: { caption: 'Task · 2h ago' },
      canMarkAllRead: false,
      actions: { shareLabel: 'Share' },
    },
  ],
  [
    'an insight',
    { kind: 'insight', insight_id: 'n', insight_type: 'signals', reading_seconds: 61, cover_url: 'data:text/html,x' },
    { header: { caption: 'Signals · 2m read', cover: { imageUrl: null } }, actions: { shareLabel: 'Share' } },
  ],
  ['an insight of another kind', { kind: 'insight', insight_type: 'constructor' }, { header: { caption: 'Insight', cover: null } }],
  [
    'a meeting to come',
    { ...meeting, ...prepare, starts_at: NOW_SECONDS + 3600 },
    { kind: 'meeting', opens: false, header: { caption: 'Calendar' }, actions: { buttons: [{ kind: 'prepWithZelu' }] } },
  ],
  ['a meeting that has started', { ...meeting, ...prepare, starts_at: NOW_SECONDS }, { actions: { buttons: [] } }],
  ['a meeting that is heard', { ...meeting, ...prepare, phase: 'listening' }, { opens: true, actions: { buttons: [] } }],
  [
    'a recap on its way',
    { ...heard, phase: 'recap_processing', preview: [{ kind: 'summary', text: 'Old' }] },
    { kind: 'listeningRecap', header: { caption: 'Listening recap · 2h ago' }, content: { kind: 'generating', title: 'Recapping…' } },
  ],
  [
    'a recap that failed',
    { ...heard, phase: 'recap_failed', commands: [{ kind: 'retry_recap' }] },
    { content: { kind: 'failure' }, actions: { buttons: [{ kind: 'retry', title: 'Retry' }] } },
  ],
  [
    'a recap that routines worked on',
    { ...heard, phase: 'recap_ready', routine_outputs: [{ routine_id: '1', title: 'Done', icon_url: '//x' }], more_count: 2 },
    { attachment: { routines: [{ id: '1', title: 'Done', name: 'Briefing', icon: 'sun' }], moreTitle: 'View 2 more' } },
  ],
  ['something new', { kind: 'unheard_of' }, { kind: 'taskResult', header: { caption: '2h ago', title: 'Title' } }],
])('makes a card of %s', (_, fields, card) => {
  expect(cardOf(fields)).toMatchObject(card);
});

it.each([
  [{ ...meeting, prep_resource: { resource_id: 'p' } }, 'View meeting prep'],
  [{ ...heard, phase: 'segment_ready' }, 'View segment recap'],
  [{ ...heard, phase: 'recap_ready' }, 'View listening recap'],
])('names what is behind a preview', (fields, linkTitle) => {
  expect(cardOf({ ...fields, preview: [{ kind: 'summary', text: 'Said' }] }).content).toMatchObject({ linkTitle });
});

it('shares three lines among the texts of a preview, and shows all next steps', () => {
  const steps = [{ label: ' Ask ', action: 'zelu://x' }, { label: ' ' }, { label: 'Wait' }];
  const sections = homePreviewSections([
    { kind: 'summary', heading: ' Said ', text: 'one\r\n\n two ' },
    { kind: 'next_steps', items: steps },
    { kind: 'next_steps', text: 'three\nfour', items: [{ label: '' }] },
    { kind: 'notes', heading: 'Lost', text: 'five' },
  ]);
  expect(sections).toEqual([
    { subtitle: 'Said', lines: ['one', 'two'], actions: [], plain: true },
    {
      subtitle: null,
      lines: [],
      actions: [
        { id: '1:0', title: 'Ask', isEnabled: true },
        { id: '1:2', title: 'Wait', isEnabled: false },
      ],
    },
    { subtitle: null, lines: ['three'], actions: [] },
  ]);
});

it.each([
  ['1:0', 'Ask'],
  ['1:0:9', 'Ask'],
  ['1:5', undefined],
  ['0:0', undefined],
  ['x:0', undefined],
  ['1', undefined],
  ['1:', undefined],
])('finds the next step "%s"', (id, label) => {
  const groups = [
    { kind: 'summary', items: [{ label: 'No' }] },
    { kind: 'next_steps', items: [{ label: 'Ask' }] },
  ];
  expect(homePreviewAction(groups, id)?.label).toBe(label);
});

it.each<[string, object, object | null]>([
  ['a file', { ...ofTask, primary_artifact: file }, { type: 'resource', resource_id: 'r' }],
  ['a message', { ...ofTask, primary_artifact: { ...file, kind: 'email' } }, null],
  ['a recap', { ...heard, phase: 'recap_ready', recap }, { type: 'listening_recap', chat_id: 5 }],
  [
    'a part of a recap',
    { ...heard, phase: 'segment_ready', recap: { ...recap, recap_id: 's' } },
    { type: 'listening_recap', chat_id: 5, recap_id: 's' },
  ],
  ['a part without a name', { ...heard, phase: 'segment_ready', recap }, null],
  ['a recap on its way', { ...heard, phase: 'recap_processing', recap }, null],
  ['a recap without a chat', { ...heard, phase: 'recap_ready', recap: { recording: { listening_id: 5 } } }, null],
])('shares %s', (_, fields, request) => {
  expect(homeShareRequest(itemOf(fields))).toEqual(request);
});
