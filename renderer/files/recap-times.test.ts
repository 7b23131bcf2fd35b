import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { FLUSH_DELAY_MS, loadFileRecapTimes, loadListeningRecapRef, MAX_REFS_PER_REQUEST } from './recap-times.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const ref = (chat: number, recap: string | null = null) => ({ listening_chat_id: chat, recap_id: recap });
const shellOf = (chat: number) => ({ shell: { started_at: chat, end_at: chat + 1, status: 'ready', title: 'x' } });
const serve = (answer: (refs: readonly { listening_chat_id: number }[]) => unknown) =>
  vi.spyOn(zeluServerSdk.chat, 'listeningRecapRefs').mockImplementation(async (refs) => answer(refs as never) as never);

it('asks once for what is wanted at the same moment', async () => {
  const asked = serve((refs) => ({ items: refs.slice(0, 2).map(({ listening_chat_id }) => listening_chat_id) }));
  const answers = Promise.all([ref(1), ref(1, 'a'), ref(1), ref(2)].map(loadListeningRecapRef));
  await vi.advanceTimersByTimeAsync(FLUSH_DELAY_MS);
  expect(await answers).toEqual([1, 1, 1, null]);
  expect(asked.mock.calls).toEqual([[[ref(1), ref(1, 'a'), ref(2)]]]);
});

it('goes on after a failed part, and fails only those who asked for it', async () => {
  let requests = 0;
  serve((refs) => {
    if (++requests === 1) throw new Error('refused');
    return { items: refs.map(() => 'later') };
  });
  const answers = Promise.allSettled(Array.from({ length: MAX_REFS_PER_REQUEST + 1 }, (_, chat) => loadListeningRecapRef(ref(chat))));
  await vi.advanceTimersByTimeAsync(FLUSH_DELAY_MS);
  const statuses = (await answers).map(({ status }) => status);
  expect([statuses[0], statuses.at(-2), statuses.at(-1)]).toEqual(['rejected', 'rejected', 'fulfilled']);
});

it('leaves a recap without times that can’t be read, among all other files', async () => {
  serve(() => {
    throw new Error('refused');
  });
  const files = [{ file_type: 'listening_recap', listening_chat_id: 7 }, { file_type: 'pdf' }];
  const page = loadFileRecapTimes({ files });
  await vi.advanceTimersByTimeAsync(FLUSH_DELAY_MS);
  expect(await page).toEqual({ files });
});

it('adds the times of recaps to a page of files', async () => {
  serve((refs) => ({ items: refs.map(({ listening_chat_id: chat }) => (chat === 7 ? shellOf(7) : null)) }));
  const recap = (chat?: number) => ({ file_type: 'listening_recap', listening_chat_id: chat, recap_id: null });
  const others = { files: [{ file_type: 'pdf' }] };
  expect(await loadFileRecapTimes(others)).toBe(others);

  const page = loadFileRecapTimes({ next_cursor: 'c', files: [recap(7), ...others.files, recap(8), recap()] });
  await vi.advanceTimersByTimeAsync(FLUSH_DELAY_MS);
  const times = { started_at: 7, end_at: 8, status: 'ready' };
  expect(await page).toEqual({ next_cursor: 'c', files: [{ ...recap(7), recap: times }, ...others.files, recap(8), recap()] });
});
