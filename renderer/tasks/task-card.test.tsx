// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { JsonRecord } from '../../common/loose-values.ts';
import { AgentCard } from '../content/cards/agent-card.tsx';
import type { CardContext } from '../content/cards/card-context.ts';
import { agentCardToLocal, type LocalCard } from '../content/cards/model/local-card.ts';
import { startI18n } from '../i18n/language.ts';
import { announceAccountChange } from '../store.ts';
import { taskCardDataLocalCard } from './dynamic-task-card.tsx';
import { type TaskCardDetailProps, TaskCardDetailRenderer } from './task-card.tsx';
import { parseTaskTopic, primaryCardAction } from './task-card-state.tsx';
import { taskStatusKind } from './task-status.ts';

const onAction = vi.fn();
const onNavigate = vi.fn();
const ctx: CardContext = { onAction, onNavigate };

beforeAll(() => {
  startI18n();
  globalThis.IntersectionObserver = class {
    observe() {}
    disconnect() {}
  } as never;
});
beforeEach(announceAccountChange);
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.clearAllMocks();
});

const cardOf = (content: JsonRecord) => agentCardToLocal({ cardId: 'c1', type: 'TaskCard', ...content }, 'm1', 0);
const draw = (content: JsonRecord) => render(<AgentCard card={cardOf(content)} ctx={ctx} />);
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const buttonNames = () => screen.queryAllByRole('button').map(({ textContent }) => textContent);

const words = { id: 'words', label: 'Which words?', mode: 'text', required: true };
const start = { label: 'Start', action: 'start', variant: 'primary' };
const dismiss = { label: 'Dismiss', action: 'dismiss' };

it.each([
  ['Needs_You', 'need'],
  ['suggested', 'sugg'],
  [' active ', 'active'],
  ['blocked', undefined],
  [undefined, undefined],
])('reads the status %s', (word, kind) => {
  expect(taskStatusKind(word)).toBe(kind);
});

it.each([
  ['Lisbon', { label: 'Lisbon' }],
  [
    { title: 'Lisbon', topic_id: 7 },
    { label: 'Lisbon', id: '7' },
  ],
  [{ id: '7' }, undefined],
])('reads the topic %j', (topic, read) => {
  expect(parseTaskTopic(topic)).toEqual(read);
});

it('knows the one action that a card is there for', () => {
  expect([[dismiss], [dismiss, { ...dismiss }], [dismiss, start], [{}, 'x']].map(primaryCardAction)).toEqual([[dismiss], [], [start], []]);
});

it('opens the task and its topic, each by itself, and neither from the label of a field', () => {
  draw({ props: { id_str: '42', headline: 'Collect', topic: { label: 'Lisbon', id: '7' } }, form: { fields: [words] } });
  fireEvent.click(screen.getByText('Which words?'));
  fireEvent.click(screen.getByText('Lisbon'));
  expect(onNavigate.mock.calls).toEqual([[{ kind: 'topic', id: '7' }]]);
  fireEvent.click(screen.getByText('Collect'));
  expect(onNavigate.mock.calls.slice(1)).toEqual([[{ kind: 'task', id: '42' }]]);
});

it('hands over the form with the pressed button, once it is filled in', () => {
  draw({
    props: { headline: 'Collect', actions: [{ label: 'Unused', action: 'x' }] },
    cta: { buttons: [start, dismiss] },
    form: { fields: [words] },
  });
  expect(buttonNames()).toEqual(['Start', 'Dismiss']);
  expect([button('Start').disabled, button('Dismiss').disabled]).toEqual([true, false]);
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Porto' } });
  fireEvent.click(button('Start'));
  expect(onAction.mock.calls[0]?.[1]).toMatchObject({ action: 'start', form: { words: 'Porto' } });
});

it('turns itself off when its time is over, and takes nothing that comes later', () => {
  vi.useFakeTimers();
  draw({ props: { status: 'suggested' }, cta: { buttons: [dismiss] }, form: { fields: [words], expiresAt: Date.now() / 1000 + 10 } });
  expect(screen.getByText('Untitled task')).toBeTruthy();
  vi.setSystemTime(Date.now() + 10_000);
  fireEvent.click(button('Dismiss'));
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'late' } });
  expect(onAction).not.toHaveBeenCalled();
  act(() => void vi.runOnlyPendingTimers());
  expect(screen.getByRole<HTMLTextAreaElement>('textbox')).toMatchObject({ value: '', disabled: true });
  expect(button('Dismiss').disabled).toBe(true);
});

it('shows its components, and preview rows only where there are none', () => {
  const previewRows = [{ label: 'Your messages', value: '3 found' }, {}];
  const { container } = draw({ props: { previewRows } });
  expect(container.querySelectorAll('[data-card-preview] > *')).toHaveLength(1);
  cleanup();
  const other = draw({ props: { previewRows }, components: [{ type: 'Text', props: { text: 'Here' } }] });
  expect(other.container.querySelector('[data-card-preview]')).toBeNull();
});

it.each<[string, Partial<TaskCardDetailProps>, string[]]>([
  ['all', {}, ['Start', 'Dismiss']],
  ['the primary one', { actionMode: 'primary', actionsPlacement: 'after-content' }, ['Start']],
  ['none', { actionMode: 'none', actionsPlacement: 'after-content' }, []],
  [
    'only that of the page',
    { actionMode: 'none', actionsPlacement: 'after-content', leadingAction: { label: 'Edit', onSelect() {} } },
    ['Edit'],
  ],
])('shows on the page of the task of the buttons: %s', (_, options, names) => {
  const card = cardOf({ props: {}, cta: { buttons: [start, dismiss] }, form: { fields: [words] } });
  const { container } = render(<TaskCardDetailRenderer card={card} props={{}} ctx={ctx} {...options} />);
  expect(buttonNames()).toEqual(names);
  const isInForm = options.actionsPlacement === 'after-content' && names.length > 0;
  expect(container.querySelectorAll('[data-task-form-submit] button')).toHaveLength(isInForm ? names.length : 0);
});

it.each([
  ['nothing', {}, false],
  ['a button', { cta: { buttons: [start] } }, true],
])('heads what the page of the task shows of it only where there is something: %s', (_, content, isThere) => {
  const options = { actionMode: 'primary', actionsPlacement: 'after-content', bodyHeading: 'Now' } as const;
  render(<TaskCardDetailRenderer card={cardOf(content)} props={{}} ctx={ctx} {...options} />);
  expect(screen.queryByText('Now') !== null).toBe(isThere);
});

it('keeps the identity of a card whose task was read', () => {
  const card = { ...cardOf({ dataSource: { id_str: '42' } }), localId: 'l1' } satisfies LocalCard;
  const slots = { cta: { buttons: [start] }, form: { fields: [words] } };
  const read = taskCardDataLocalCard(card, { id_str: '42', shell: { headline: 'Collect' }, slots });
  expect(read).toMatchObject({
    localId: 'l1',
    cardId: 'c1',
    messageId: 'm1',
    status: 'ready',
    payload: { props: { headline: 'Collect' } },
  });
  expect([read.payload?.cta?.buttons.length, read.payload?.form?.fields.length]).toEqual([1, 1]);
});
