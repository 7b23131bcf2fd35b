import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { getChatCardFormState } from './card-form-state.ts';

let requests: { chat_id: number; card_ids: string[] }[];
beforeEach(() => {
  vi.useFakeTimers();
  requests = [];
  configureZeluServerSdk({
    fetch: async (_, init) => {
      const body = JSON.parse(String(init?.body));
      requests.push(body);
      if (body.card_ids.includes('refused')) return new Response('{}', { status: 500 });
      return Response.json({ code: 0, data: { a: { form: { name: 'Mara' } } } });
    },
  });
});
afterEach(() => void vi.useRealTimers());

it('asks once for all cards that a chat draws at the same time', async () => {
  const answers = ['a', 'b', 'a'].map((cardId) => getChatCardFormState(1, cardId));
  const other = getChatCardFormState(2, 'a');
  await vi.advanceTimersByTimeAsync(100);
  expect(requests).toMatchObject([
    { chat_id: 1, card_ids: ['a', 'b'] },
    { chat_id: 2, card_ids: ['a'] },
  ]);
  expect(await Promise.all([...answers, other])).toEqual([{ name: 'Mara' }, null, { name: 'Mara' }, { name: 'Mara' }]);

  void getChatCardFormState(1, 'a');
  await vi.advanceTimersByTimeAsync(100);
  expect(requests).toHaveLength(3);
});

it('fails only the cards whose request failed', async () => {
  const cards = Array.from({ length: 50 }, (_, index) => getChatCardFormState(1, index ? `card ${index}` : 'refused'));
  const failures = Promise.allSettled(cards);
  const later = getChatCardFormState(1, 'a');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await later).toEqual({ name: 'Mara' });
  expect((await failures).every(({ status }) => status === 'rejected')).toBe(true);
});
