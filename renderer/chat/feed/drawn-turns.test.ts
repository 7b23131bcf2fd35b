import { expect, it } from 'vitest';
import type { ChatMessageVM } from '../messages/message.ts';
import { type Chapter, type DrawnTurn, drawChapters, drawTurns } from './drawn-turns.ts';
import { chatFeedTurns } from './feed-turns.ts';

const message = (key: string, fields: Partial<ChatMessageVM> = {}) =>
  ({ key, msgId: key, role: 'user', text: 'Hello', cards: [], pending: key.length > 2, ...fields }) as ChatMessageVM;

it('keeps the place of a message that is on its way, also when the same is sent once more', () => {
  const drawn: string[][] = [];
  let last: ReturnType<typeof drawTurns> = [];
  const first = message('1');
  const answer = message('2', { role: 'assistant' });
  for (const messages of [
    [first, message('local-sent-message')],
    [first, message('pending:3')],
    [first, message('3'), answer],
    [first, message('3'), answer, message('local-sent-message')],
    [message('0'), first, message('3'), answer, message('5')],
  ]) {
    last = drawTurns(last, chatFeedTurns(messages, 1).turns);
    drawn.push(last.map(({ drawKey }) => drawKey));
  }
  const [own, next] = ['local-sent-message', 'local-sent-message+'];
  expect(drawn).toEqual([
    ['1', own],
    ['1', own],
    ['1', own, 'assistant:2'],
    ['1', own, 'assistant:2', next],
    ['0', '1', own, 'assistant:2', next],
  ]);
});

it('hands out the same record until a message in it changes', () => {
  const [first, second] = [message('1'), message('2', { role: 'assistant' })];
  const draw = (last: ReturnType<typeof drawTurns>, ...messages: ChatMessageVM[]) => drawTurns(last, chatFeedTurns(messages, 1).turns);
  const last = draw([], first, second);
  const next = draw(last, first, { ...second, text: 'More' });
  expect([next[0] === last[0], next[1] === last[1]]).toEqual([true, false]);
});

it('leaves each turn in its chapter, whatever comes before and after', () => {
  const draw = (last: readonly Chapter[], from: number, to: number) => {
    const turns = Array.from({ length: to - from }, (_, index) => ({ drawKey: String(from + index) }) as DrawnTurn);
    return drawChapters(last, turns);
  };
  const sizes = (chapters: readonly Chapter[]) => chapters.map(({ key, turns }) => [key, turns.length]);
  const first = draw([], 100, 130);
  const grown = draw(first, 100, 132);
  const whole = draw(grown, 60, 133);
  expect([first, grown, whole].map(sizes)).toEqual([
    [['100', 30]],
    [
      ['100', 30],
      ['130', 2],
    ],
    [
      ['60', 30],
      ['90', 10],
      ['100', 30],
      ['130', 3],
    ],
  ]);
});
