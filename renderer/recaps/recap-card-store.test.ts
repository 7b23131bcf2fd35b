import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../common/server/runtime.ts';
import * as analytics from '../analytics/analytics.ts';
import { RecapCardStore } from './recap-card-store.ts';

let status: string;
/** What the service says to the wish for a new one. */
let retryAnswer: { status: string } | Error;
/** Runs before each answer with the recap. */
let meanwhile: () => unknown;

const answerOf = async (url: string) => {
  if (url.endsWith('-retry')) {
    if (retryAnswer instanceof Error) throw retryAnswer;
    return retryAnswer;
  }
  const item = { listening_chat_id: 7, status, headline: 'Budget' };
  await meanwhile();
  return { items: [item] };
};

const card = new RecapCardStore({ listening_chat_id: 7 });
const settle = () => vi.advanceTimersByTimeAsync(0);
const shown = () => {
  const { card: known, status: state, isRetrying } = card.getSnapshot();
  return [state, known?.shell.status, isRetrying];
};

beforeEach(async () => {
  vi.useFakeTimers();
  [status, retryAnswer, meanwhile] = ['failed', { status: 'processing' }, () => {}];
  configureZeluServerSdk({ fetch: async (url) => Response.json({ code: 0, message: '', data: await answerOf(String(url)) }) });
  vi.spyOn(analytics, 'captureRendererException').mockImplementation(() => {});
  card.start();
  await settle();
});
afterEach(() => {
  card.stop();
  vi.useRealTimers();
});

it('doesn’t show an old failure again while the service begins anew, but not for ever', async () => {
  void card.regenerate();
  expect(shown()).toEqual(['loading', 'failed', true]);
  await settle();
  expect(shown()).toEqual(['ready', 'failed', true]);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(shown()).toEqual(['ready', 'failed', false]);

  void card.regenerate();
  await settle();
  card.endGrace();
  await card.read();
  expect(shown()).toEqual(['ready', 'failed', false]);
});

it.each([
  ['a refusal', { status: 'failed' }, ['ready', 'failed', false]],
  ['a failure', new Error('offline'), ['error', 'failed', false]],
])('shows the failure again after %s', async (_, answer, expected) => {
  retryAnswer = answer;
  await card.regenerate();
  expect(shown()).toEqual(expected);
});

it('shows an edit at once, and no answer from before it', async () => {
  status = 'ready';
  let release = () => {};
  meanwhile = () => new Promise<void>((resolve) => (release = resolve));
  void card.read();
  await settle();
  const releaseOld = release;
  card.applySavedEdit({ title: 'Prices', summary: 's', body: 'b' });
  releaseOld();
  await settle();
  expect(card.getSnapshot().card?.shell).toMatchObject({ headline: 'Prices', summary: 's', body: 'b' });
  release();
  await settle();
  expect(card.getSnapshot().card?.shell.headline).toBe('Budget');
});

it('shows what comes while the service answers more slowly than it is asked, but nothing older', async () => {
  const releases: (() => void)[] = [];
  meanwhile = () => new Promise<void>((resolve) => releases.push(resolve));
  const ask = async (next: string) => {
    status = next;
    void card.read();
    await settle();
  };
  const answer = async (place: number) => {
    releases[place]?.();
    await settle();
    return card.getSnapshot().card?.shell.status;
  };
  await ask('processing');
  await ask('ready');
  await ask('failed');
  expect(await answer(1)).toBe('ready');
  expect(await answer(0)).toBe('ready');
  expect(await answer(2)).toBe('failed');
});
