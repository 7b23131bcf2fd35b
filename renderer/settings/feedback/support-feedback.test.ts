// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { type FeedbackDraft, SupportFeedbackStore } from './support-feedback.ts';

const draft: FeedbackDraft = { category: 'bugOrCrash', description: 'It stops', screenshot: new File([], 'a.png') };

it('gives a report the same id until it was sent or says something else', async () => {
  const ids: string[] = [];
  const failures = [true, true, true, false, false];
  const store = new SupportFeedbackStore(async ({ client_request_id }) => {
    ids.push(client_request_id);
    if (failures.shift()) throw new Error('Lost');
  });
  const submit = (change: Partial<FeedbackDraft> = {}) => {
    store.open();
    return store.submit({ ...draft, ...change });
  };
  expect(await submit()).toBe('failed');
  expect(store.getSnapshot()).toEqual({ open: true, submitting: false, failed: true });
  store.close();
  expect(await submit()).toBe('failed');
  expect(await submit({ screenshot: new File([], 'a.png') })).toBe('failed');
  expect([await submit(), store.getSnapshot().open]).toEqual(['submitted', false]);
  expect(await submit()).toBe('submitted');
  expect([ids[0] === ids[1], new Set(ids).size]).toEqual([true, 4]);
});

it('forgets what is on its way when another user signs in', async () => {
  const send = vi.fn(async () => {});
  const store = new SupportFeedbackStore(send);
  expect(await store.submit(draft)).toBe('ignored');
  store.open();
  const first = store.submit(draft);
  store.close();
  expect([store.getSnapshot().open, await store.submit(draft)]).toEqual([true, 'ignored']);
  store.reset();
  expect([await first, store.getSnapshot().open, send.mock.calls.length]).toEqual(['ignored', false, 1]);
});
