// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactElement } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ERROR_SPEAKER_CHANGED } from '../../common/server/errors.ts';
import { configureZeluServerSdk } from '../../common/server/runtime.ts';
import { agentCardToLocal } from '../content/cards/model/local-card.ts';
import { startI18n } from '../i18n/language.ts';
import { notifyZeluQueryInvalidations } from '../server/revalidation.ts';
import { announceAccountChange } from '../store.ts';
import { notify } from '../ui/notices/notify.ts';
import { AssignPersonPanel, type AssignPersonPanelProps } from './assign-person-panel.tsx';
import { DynamicPeopleCard } from './dynamic-people-card.tsx';
import { PeopleChatCard } from './people-chat-card.tsx';
import { publishSpeakerBindingMutation } from './speaker-bindings.ts';
import type { AssignMatch } from './speaker-targets.ts';
import { type SpeakerSubject, useSpeakerAssignment } from './use-speaker-assignment.ts';

startI18n();

let answer: (path: string) => object | number | Promise<object>;
let assigned: Record<string, unknown>[];
const told = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  assigned = [];
  answer = () => ({ label_id: 'p2', display_name: 'Jonas' });
  for (const tone of ['success', 'error'] as const) vi.spyOn(notify, tone).mockImplementation((title) => String(told(title)));
  configureZeluServerSdk({
    fetch: async (url, init) => {
      const path = new URL(String(url)).pathname;
      if (path === '/agent/memory-speaker-targets-search')
        return Response.json({
          code: 0,
          data: { items: [{ target_kind: 'manual_label', display_name: 'Ben', label_id: 'p1' }], next_cursor: null },
        });
      if (path === '/agent/people-card-assign') assigned.push(JSON.parse(String(init?.body)));
      const data = await answer(path);
      return Response.json(typeof data === 'number' ? { code: data, message: 'no', data: null } : { code: 0, data });
    },
  });
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  vi.useRealTimers();
  told.mockClear();
});

const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const field = () => screen.getByRole<HTMLInputElement>('textbox');
const type = (value: string) => fireEvent.change(field(), { target: { value } });
const rows = () => screen.queryAllByRole('option').map(({ textContent }) => textContent);
const press = async (name: string | RegExp, role = 'button') => {
  fireEvent.click(screen.getByRole(role, { name }));
  await pass();
};
const keys = () => assigned.map(({ idempotency_key }) => idempotency_key);

const person = (displayName: string, labelId = displayName): AssignMatch => ({
  id: `label:${labelId}`,
  displayName,
  kind: 'label',
  labelId,
});

/** Answers what changes the panel's properties. */
async function openPanel(props: Partial<AssignPersonPanelProps>) {
  const element = (more: Partial<AssignPersonPanelProps> = {}) => (
    <AssignPersonPanel open onClose={() => {}} onSearch={async () => []} onSelect={() => {}} {...props} {...more} />
  );
  const { rerender } = render(element());
  await pass();
  return async (more: Partial<AssignPersonPanelProps>) => {
    rerender(element(more));
    await pass(1000);
  };
}

it('searches the first name at once and the typed one after a pause, never one of an earlier opening', async () => {
  const onSearch = vi.fn(async (query: string) => [person(`found ${query}`)]);
  const change = await openPanel({ suggestedName: ' Jonas ', onSearch });
  expect([field().value, field().selectionEnd, rows()]).toEqual(['Jonas', 5, ["Add new people 'Jonas'", 'Ffound Jonas']]);
  type('Jo');
  await pass(249);
  expect([onSearch.mock.calls.length, rows()]).toEqual([1, ["Add new people 'Jo'", 'Ffound Jonas']]);
  await pass(1);
  expect(rows()[1]).toBe('Ffound Jo');
  type('late');
  await change({ open: false });
  await change({ suggestedName: 'Ana' });
  expect(onSearch.mock.calls.map(([query]) => query)).toEqual(['Jonas', 'Jo', 'Ana']);
});

it('puts who the speaker is first, unless the user searches', async () => {
  const onSearch = async () => [person('Ana'), person('Ben'), person('Eve')];
  const change = await openPanel({ onSearch, selectedLabelId: 'Ben', selectedName: 'Ben', onUnassign: async () => {} });
  expect(rows()).toEqual(['BBen', 'AAna', 'EEve']);
  type('e');
  expect(rows().slice(1)).toEqual(['AAna', 'BBen', 'EEve']);
  type('');
  await change({ selectedLabelId: undefined, selectedName: 'Zoë' });
  expect([rows()[0], screen.queryByRole('button', { name: /Zoë/ })]).toEqual(['ZZoë', null]);
});

it.each<[string, KeyboardEventInit, Partial<AssignPersonPanelProps>, string[]]>([
  ['chooses the first person', {}, {}, ['Ana']],
  ['chooses nobody by a key that is held since it has opened the panel', { repeat: true }, {}, []],
  ['takes nobody else for a speaker whom the meeting has named', {}, { selectedName: 'Zoë', onUnassign: () => {} }, []],
])('%s', async (_, options, props, chosen) => {
  const onSelect = vi.fn((_match: AssignMatch) => {});
  await openPanel({ onSearch: async () => [person('Ana')], onSelect, ...props });
  fireEvent.keyDown(field(), { key: 'Enter', ...options });
  await pass();
  expect(onSelect.mock.calls.map(([{ displayName }]) => displayName)).toEqual(chosen);
});

it('offers nobody new whose name can’t be seen', async () => {
  await openPanel({ suggestedName: ' \u200b\u2060' });
  expect(rows()).toEqual([]);
});

it('does one thing at a time, and goes on after a failed search', async () => {
  let finish = () => {};
  const onSelect = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)));
  const onSearch = vi.fn(async (): Promise<AssignMatch[]> => [person('Ana')]).mockRejectedValueOnce(new Error('no'));
  await openPanel({ onSearch, onSelect, suggestedName: 'Ana' });
  expect(screen.getByRole('alert').textContent).toBe("Couldn't load people.");
  fireEvent.keyDown(field(), { key: 'Enter' });
  type('a');
  type('');
  await pass();
  expect([onSelect.mock.calls, rows()]).toEqual([[], ['AAna']]);
  fireEvent.keyDown(field(), { key: 'Enter' });
  fireEvent.click(screen.getByRole('option'));
  await pass();
  expect([onSelect.mock.calls.length, field().disabled]).toEqual([1, true]);
  await act(async () => finish());
  expect([field().disabled, document.activeElement]).toEqual([false, field()]);
});

it.each([
  ['takes a new name that is entered before the search has ended', [], ['Zoe']],
  ['lets the user look first where the search then finds somebody', [person('Zoe Best')], []],
])('%s', async (_, found, chosen) => {
  const onSelect = vi.fn(async (_match: AssignMatch) => {});
  await openPanel({ onSearch: async (text) => (text ? found : [person('Ana')]), onSelect });
  type('Zoe');
  fireEvent.keyDown(field(), { key: 'Enter' });
  await pass(1000);
  expect(onSelect.mock.calls.map(([{ displayName }]) => displayName)).toEqual(chosen);
});

function Page({ chatId, subject, onAssigned }: { chatId: number; subject: SpeakerSubject; onAssigned: () => void }) {
  const { openForSpeaker, panelProps } = useSpeakerAssignment({ chatId, onAssigned });
  return (
    <>
      <button type="button" onClick={() => openForSpeaker(subject)}>
        Name
      </button>
      <AssignPersonPanel {...panelProps} />
    </>
  );
}

it('keeps the key of a choice until it is settled, and takes a new one for another choice', async () => {
  const onAssigned = vi.fn();
  render(<Page chatId={7} subject={{ asrLabel: 'speaker_2', displayName: '' }} onAssigned={onAssigned} />);
  await press('Name');
  answer = () => 50000;
  await press(/Ben/, 'option');
  await press(/Ben/, 'option');
  type('Ana');
  await press(/Add new people/, 'option');
  expect(told).toHaveBeenLastCalledWith("Couldn't assign that person.");
  answer = () => ({ label_id: 'p3', display_name: '' });
  await press(/Add new people/, 'option');
  const [first, second, third, fourth] = keys();
  expect([first === second, second === third, third === fourth]).toEqual([true, false, true]);
  expect(onAssigned.mock.calls).toEqual([['speaker_2', 'p3', 'Ana']]);
  await pass(1000);
  expect(screen.queryByRole('dialog')).toBeNull();
});

it.each([
  [
    'closes after a conflict, with the name that the server has',
    undefined,
    'The speaker assignment changed. Open the list and choose again.',
    [['a', 'p9', 'Eve']],
  ],
  ['takes the same refusal for a paragraph as a failure', 's1', "Couldn't assign that person.", []],
])('%s', async (_, segmentId, message, calls) => {
  const onAssigned = vi.fn();
  answer = (path) =>
    path === '/agent/people-card-assign'
      ? ERROR_SPEAKER_CHANGED
      : { transcript: { speakers: { a: 'Eve' }, speaker_bindings: [{ asr_label: 'a', label_id: 'p9' }] } };
  render(<Page chatId={7} subject={{ asrLabel: 'a', segmentId, displayName: '' }} onAssigned={onAssigned} />);
  await press('Name');
  await press(/Ben/, 'option');
  await pass(1000);
  expect([told.mock.lastCall, onAssigned.mock.calls, screen.queryByRole('dialog') !== null]).toEqual([
    [message],
    calls,
    segmentId !== undefined,
  ]);
});

it.each([
  ['for a chat that the page has left', ({ rerender }: ReturnType<typeof render>, element: ReactElement) => rerender(element)],
  ['for a user who has gone', ({ unmount }: ReturnType<typeof render>) => [announceAccountChange(), unmount()]],
])('says and does nothing with an answer %s', async (_, leave) => {
  const onAssigned = vi.fn();
  let finish = (_: object) => {};
  answer = () => new Promise<object>((resolve) => (finish = resolve));
  const element = (chatId: number) => <Page chatId={chatId} subject={{ asrLabel: 'a', displayName: '' }} onAssigned={onAssigned} />;
  const page = render(element(7));
  await press('Name');
  await press(/Ben/, 'option');
  leave(page, element(8));
  await act(async () => finish({ label_id: 'p1', display_name: 'Ben' }));
  await pass(1000);
  expect([told.mock.calls, onAssigned.mock.calls, screen.queryByRole('dialog')]).toEqual([[], [], null]);
});

const question = { chatId: 7, proposalId: 'q', asrLabel: 'a', name: 'Jonas', speakerIndex: 2, quote: 'I am Jonas' };
const speakerState = { binding: null, chatStatus: 'active', canEdit: true, revalidate: async () => {} } as const;
const drawCard = (state: object = {}) => (
  <PeopleChatCard card={{ cardId: 'c' }} peopleRef={question} speakerState={{ ...speakerState, ...state }} />
);
const buttons = () =>
  screen.getAllByRole<HTMLButtonElement>('button').map((button) => `${button.textContent}${button.disabled ? ' (off)' : ''}`);

it('asks who a speaker is, assigns the choice with one key, and follows what is said elsewhere', async () => {
  const { rerender } = render(drawCard());
  expect(screen.getByRole('article').textContent).toContain('Who is Speaker 2?“I am Jonas”');
  answer = () => 50000;
  await press('Create & assign speaker');
  answer = () => ({ label_id: 'p2', display_name: 'Jonas' });
  await press('Create & assign speaker');
  expect(new Set(keys()).size).toBe(1);
  expect(assigned[1]).toMatchObject({ proposal_id: 'q', card_id: 'c', target: { display_name: 'Jonas' } });
  expect(buttons()).toEqual(['JJonas (off)', 'Jonas (off)']);

  const speaker = { chatId: 7, asrLabel: 'a' };
  act(() => publishSpeakerBindingMutation({ ...speaker, labelId: null, displayName: null }));
  expect(buttons()).toEqual(['JJonas', 'Assign speaker']);
  act(() => publishSpeakerBindingMutation({ ...speaker, labelId: 'p3', displayName: 'Ben' }));
  expect(buttons()[1]).toBe('Ben (off)');
  // Another window was later.
  rerender(drawCard({ binding: { labelId: 'p4', displayName: 'Eve' } }));
  expect(buttons()[1]).toBe('Eve (off)');
  rerender(drawCard());
  expect(buttons()[1]).toBe('Assign speaker');
});

it('lets nobody answer once the session has ended, or while that isn’t known', () => {
  const { rerender } = render(drawCard({ chatStatus: 'closed', canEdit: false }));
  expect(buttons()[1]).toBe('Expired (off)');
  rerender(drawCard({ chatStatus: null, canEdit: false }));
  expect(buttons()[1]).toBe('Create & assign speaker (off)');
});

it('keeps the typed name while the session is read anew, until it has ended', async () => {
  const card = agentCardToLocal({ type: 'PeopleCard' }, 'm', 0);
  answer = () => ({ chat: { status: 'active' } });
  render(<DynamicPeopleCard card={card} peopleRef={question} ctx={{}} dwelled visible />);
  await pass();
  await press(/: Jonas/);
  type('An');
  let finish = (_: object) => {};
  answer = () => new Promise<object>((resolve) => (finish = resolve));
  void notifyZeluQueryInvalidations(new Set(['listening-chat:7:lifecycle']));
  await pass(1000);
  expect(field().value).toBe('An');
  finish({ chat: { status: 'closed' } });
  await pass(1000);
  expect(screen.queryByRole('dialog')).toBeNull();
});
