import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Contributions } from './contributions.ts';

const SESSION = { id: 1, account: 7 };
let pace: number;
let said: string[];
let contributions: Contributions;

beforeEach(() => {
  vi.useFakeTimers();
  pace = 45;
  said = [];
  contributions = new Contributions((listening) => (listening === SESSION.id ? pace : 15));
});
afterEach(() => vi.useRealTimers());

const offer = (...words: string[]) => {
  for (const word of words) contributions.offer(SESSION, () => void said.push(word));
};
function turn(seconds: number): void {
  pace = seconds;
  contributions.review(SESSION.account);
}

it('says one thing after another at the pace of the session', () => {
  offer('a', 'b', 'c');
  expect(said).toEqual(['a']);
  vi.advanceTimersByTime(44_999);
  expect(said).toEqual(['a']);
  vi.advanceTimersByTime(1);
  expect(said).toEqual(['a', 'b']);
  // A livelier pace counts from what was said last.
  vi.advanceTimersByTime(14_000);
  turn(15);
  vi.advanceTimersByTime(1000);
  expect(said).toEqual(['a', 'b', 'c']);
  contributions.offer({ id: 2, account: 7 }, () => said.push('elsewhere'));
  expect(said).toContain('elsewhere');
});

it('says what still waits when the session ends, and what comes later', () => {
  offer('a', 'b', 'c');
  turn(0);
  offer('late', 'later');
  expect(said).toEqual(['a', 'b', 'c', 'late', 'later']);
});

it('leaves others their turn when much waits at the end', () => {
  const sayLong = () => {
    vi.setSystemTime(Date.now() + 15);
    said.push('long');
  };
  for (let each = 0; each < 5; each++) contributions.offer(SESSION, sayLong);
  turn(0);
  expect(said).toHaveLength(2);
  offer('last');
  vi.runAllTimers();
  expect(said).toEqual(['long', 'long', 'long', 'long', 'long', 'last']);
});

it('says nothing at all while it is to be silent', () => {
  offer('a', 'b');
  turn(Infinity);
  offer('c');
  vi.advanceTimersByTime(600_000);
  turn(45);
  turn(0);
  expect(said).toEqual(['a']);
});

it('goes on after something that could not be said, or is not to be said any more', () => {
  contributions.offer(SESSION, () => false);
  contributions.offer(SESSION, () => {
    throw new Error('database or disk is full');
  });
  offer('a');
  expect(said).toEqual(['a']);
});
