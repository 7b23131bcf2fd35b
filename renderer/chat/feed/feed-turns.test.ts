import { expect, it } from 'vitest';
import type { ChatMessageVM, RoutineSource } from '../messages/message.ts';
import { chatFeedTurns, chatServerMessageId, latestReasoningSteps } from './feed-turns.ts';

type Fields = Partial<ChatMessageVM>;

function message(msgId: string, fields: Fields = {}): ChatMessageVM {
  const defaults = { role: 'assistant', text: msgId, isStreaming: false, isError: false, pending: false, cards: [], createdAt: 1 } as const;
  return { key: msgId, msgId, ...defaults, ...fields };
}
const question = (msgId: string, fields: Fields = {}) => message(msgId, { role: 'user', ...fields });
const source = (kind: RoutineSource['kind'], fromChatId?: number): RoutineSource => ({
  kind,
  fromChatType: 'main_chat',
  fromChatTitle: 'Plans',
  typed: false,
  ...(fromChatId && { fromChatId }),
});
const listening = (listeningId: string) => ({ listeningId, title: listeningId });
const live = { text: '', traceActive: true };

it.each([
  ['7', '7'],
  ['7:2', '7'],
  ['tools:7', '7'],
  ['thinking:7', '7'],
  ['segment:7:2', '7'],
  ['pending:7', undefined],
  ['local-sent-message', undefined],
  ['local-error-7-1', undefined],
])('finds in %s the stored message %s', (msgId, id) => {
  expect(chatServerMessageId({ msgId })).toBe(id);
});

/** Each turn as "key: its messages", with what else it carries. */
const read = (messages: ChatMessageVM[], chatId: number | null = 1) => {
  const { turns, pendingSource } = chatFeedTurns(messages, chatId);
  const lines = turns.map(({ key, messages, source, divider, sectionListeningId }) =>
    [
      `${key}: ${messages.map(({ msgId }) => msgId).join(' ')}`,
      source && `from ${source.kind}`,
      divider && `opens ${divider.listeningId}`,
      sectionListeningId && `in ${sectionListeningId}`,
    ]
      .filter(Boolean)
      .join(', '),
  );
  return pendingSource ? [...lines, `pending ${pendingSource.kind}`] : lines;
};

it('makes one turn of all parts of an answer, and of all that is live', () => {
  expect(read([question('1'), message('thinking:2'), message('tools:2'), message('2'), message('3')])).toEqual([
    '1: 1',
    'assistant:2: thinking:2 tools:2 2',
    'assistant:3: 3',
  ]);
  expect(read([message('2', live), message('tools:3', live), message('4')])).toEqual(['assistant:2: 2 tools:3', 'assistant:4: 4']);
  // The second is compared with the first, not with its neighbour.
  expect(read([message('2'), message('3', live), message('4', live)])).toEqual(['assistant:2: 2', 'assistant:3: 3 4']);
});

it('shows in place of a message from another chat where the answer comes from', () => {
  const relayed = question('1', { source: source('asked', 9) });
  expect(read([relayed, message('2')])).toEqual(['assistant:2: 2, from asked']);
  expect(read([relayed, message('2', live)])).toEqual(['assistant:2: 2, from asked', 'pending asked']);
  expect(read([relayed, message('2', { text: ' ' }), message('3')])).toEqual(['assistant:3: 3, from asked']);
  expect(read([relayed, question('2'), message('3')])).toEqual(['2: 2', 'assistant:3: 3']);
  expect(read([question('1', { source: source('instructionsEdited') })])).toEqual(['pending instructionsEdited']);
  expect(read([relayed, message('2', { source: source('asked', 9) })], 9)).toEqual(['1: 1', 'assistant:2: 2']);
});

it('opens a section for each listening, and never for what was asked elsewhere', () => {
  const heard = (msgId: string, id: string, fields: Fields = {}) => message(msgId, { listening: listening(id), ...fields });
  expect(
    read([message('1'), heard('2', 'a'), heard('3', 'a'), message('4'), heard('5', 'b', { source: source('asked', 9) }), heard('6', 'b')]),
  ).toEqual([
    'assistant:1: 1',
    'assistant:2: 2, opens a, in a',
    'assistant:3: 3, in a',
    'assistant:4: 4, in a',
    'assistant:5: 5, from asked, in a',
    'assistant:6: 6, opens b, in b',
  ]);
});

it('gathers the steps of the answer under way, unless a newer question waits', () => {
  const traced = (msgId: string, name: string, fields: Fields = {}) => {
    const step = { kind: 'tool', id: name, name, desc: '', status: 'finish' } as const;
    return message(msgId, { trace: { steps: [step], startedAt: 1, endedAt: 1 }, ...fields });
  };
  const steps = (...messages: ChatMessageVM[]) =>
    latestReasoningSteps(chatFeedTurns(messages, 1).turns)?.map((step) => step.kind === 'tool' && step.name);
  const running = traced('4', 'read', live);
  expect(steps(traced('1', 'old'), question('2'), traced('3', 'search'), running)).toEqual(['search', 'read']);
  expect(steps(question('2'), traced('3', 'search'), { ...running, source: source('triggered') })).toEqual(['read']);
  expect(steps(running, question('5'))).toBeUndefined();
  expect(steps(running, question('5', { listening: listening('a') }))).toEqual(['read']);
  expect(steps(question('2'), traced('3', 'search'))).toBeUndefined();
});
