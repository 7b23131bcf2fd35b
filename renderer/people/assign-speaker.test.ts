// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ERROR_SPEAKER_CHANGED, ERROR_SPEAKER_UNNAMED } from '../../common/server/errors.ts';
import { configureZeluServerSdk } from '../../common/server/runtime.ts';
import { type AssignSpeakerInput, assignSpeaker, recoverSpeakerAssignmentConflict, unassignSpeaker } from './assign-speaker.ts';
import {
  invalidateSpeakerBindings,
  loadSpeakerBindingState,
  loadSpeakerBindings,
  type SpeakerBindingMutation,
  speakerBindingsOfTranscript,
  subscribeSpeakerBindingMutations,
} from './speaker-bindings.ts';
import { searchAllSpeakerTargets } from './speaker-targets.ts';

type Answer = object | number;
let answers: Answer[];
let requests: [path: string, body: Record<string, unknown>][];
let mutations: SpeakerBindingMutation[];

beforeEach(() => {
  vi.useFakeTimers();
  [answers, requests, mutations] = [[], [], []];
  invalidateSpeakerBindings();
  configureZeluServerSdk({
    fetch: async (url, init) => {
      requests.push([new URL(String(url)).pathname, JSON.parse(String(init?.body))]);
      const answer = answers.shift() ?? { label_id: 'p1', display_name: 'Jonas' };
      return Response.json(typeof answer === 'number' ? { code: answer, message: 'no', data: null } : { code: 0, data: answer });
    },
  });
});
afterEach(() => void vi.useRealTimers());

const target = { kind: 'label', labelId: 'p1' } as const;
const SPEAKER = { chat_id: 7, asr_label: 'speaker_2', idempotency_key: 'k' };
const assign = (more: Partial<AssignSpeakerInput> = {}) => assignSpeaker({ ...SPEAKER, target, ...more });
const unassign = (more: object = {}) => unassignSpeaker({ ...SPEAKER, ...more });
const listen = () => subscribeSpeakerBindingMutations((mutation) => mutations.push(mutation));
const names = (name: string) => ({
  chat: { status: 'active' },
  transcript: { speakers: { speaker_2: name }, speaker_bindings: [{ asr_label: 'speaker_2', label_id: 'p1' }] },
});

it.each<[string, Partial<AssignSpeakerInput>, object]>([
  ['a known person', {}, { target: { target_kind: 'manual_label', label_id: 'p1' } }],
  ['the user', { target: { kind: 'self' } }, { target: { target_kind: 'people_self' } }],
  [
    'a paragraph',
    { asr_label: 'speaker_unknown', segment_id: 's1', target: { kind: 'create', displayName: 'Ana' } },
    { asr_label: 'speaker_unknown', segment_id: 's1', target: { target_kind: 'new_manual_label', display_name: 'Ana' } },
  ],
  ['the answer to a question', { segment_id: 's1', proposal_id: 'q', card_id: 'c' }, { proposal_id: 'q', card_id: 'c' }],
])('assigns %s', async (_, input, sent) => {
  await assign(input);
  expect(requests).toEqual([['/agent/people-card-assign', { ...SPEAKER, target: expect.anything(), ...sent }]]);
});

it.each([
  [
    'an unknown speaker without a paragraph',
    () => assign({ asr_label: ' speaker_unknown ' }),
    'Unknown assignment requires a server segment key',
  ],
  ['nobody', () => assign({ asr_label: ' ', segment_id: 's1' }), 'Unknown assignment requires a server segment key'],
  [
    'a known speaker by a paragraph',
    () => unassign({ segment_id: 's1' }),
    'Unknown unassignment requires a server segment key; others must omit it',
  ],
])('sends nothing for %s', async (_, write, message) => {
  await expect(write()).rejects.toThrow(message);
  expect(requests).toEqual([]);
});

it('tells the page of names that were given and taken, and of none that was refused', async () => {
  const end = listen();
  await assign();
  answers = [ERROR_SPEAKER_UNNAMED, 50000];
  await unassign();
  await expect(unassign()).rejects.toThrow();
  end();
  await assign();
  const speaker = { chatId: 7, asrLabel: 'speaker_2' };
  expect(mutations).toEqual([
    { ...speaker, labelId: 'p1', displayName: 'Jonas' },
    { ...speaker, labelId: null, displayName: null },
  ]);
});

it('reads the names of a chat once in 30 seconds, and again after a failure or a change', async () => {
  answers = [names('Jonas'), names('Ben'), 50000, names('Ana'), names('Eve')];
  const read = async () => (await loadSpeakerBindings(7)).bindings.get('speaker_2')?.displayName;
  expect(await Promise.all([read(), read()])).toEqual(['Jonas', 'Jonas']);
  vi.advanceTimersByTime(29_999);
  expect(await read()).toBe('Jonas');
  vi.advanceTimersByTime(1);
  expect(await read()).toBe('Ben');
  invalidateSpeakerBindings(8);
  expect(await read()).toBe('Ben');
  invalidateSpeakerBindings(7);
  expect([await read(), await read()]).toEqual([undefined, 'Ana']);
  invalidateSpeakerBindings();
  expect(await read()).toBe('Eve');
});

it('reads again what changed while it was read', async () => {
  answers = [names('Jonas'), names('Ben')];
  const state = loadSpeakerBindingState(7, 'speaker_2');
  invalidateSpeakerBindings(7);
  expect(await state).toEqual({ chatStatus: 'active', binding: { labelId: 'p1', displayName: 'Ben' } });
});

it('says after a conflict who the speaker is now', async () => {
  answers = [ERROR_SPEAKER_CHANGED, names('Ben'), 50000];
  const conflict = await assign().catch((error) => recoverSpeakerAssignmentConflict(error, 7, 'speaker_2'));
  expect(conflict).toMatchObject({ authoritativeBinding: { displayName: 'Ben' } });
  expect(await assign().catch((error) => recoverSpeakerAssignmentConflict(error, 7, 'speaker_2'))).toBeNull();
});

it('takes the later one of two names, and none without a person', () => {
  const speaker_bindings = [
    { asr_label: 'a', label_id: 'p1' },
    { asr_label: 'b', label_id: '' },
    { asr_label: 'a', label_id: 'p2' },
  ];
  expect([...speakerBindingsOfTranscript({ speaker_bindings, speakers: { a: ' ' } })]).toEqual([
    ['a', { labelId: 'p2', displayName: null }],
  ]);
});

it('searches all pages, but none twice', async () => {
  const page = (name: string, next_cursor: string | null) => ({
    items: [{ target_kind: 'manual_label', display_name: name }],
    next_cursor,
  });
  answers = [page('a', '1'), page('b', '2'), page('c', '1'), page('d', null)];
  const found = await searchAllSpeakerTargets('x', new AbortController().signal);
  expect(found.map(({ display_name }) => display_name)).toEqual(['a', 'b', 'c']);
  expect(requests.map(([, { cursor }]) => cursor)).toEqual([null, '1', '2']);
});
