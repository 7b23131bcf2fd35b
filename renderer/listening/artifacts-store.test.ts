import { expect, it, vi } from 'vitest';
import { RecapListRow } from '../../common/services/recap.ts';
import { TimelineCapture } from '../../common/services/timeline.ts';
import { type ArtifactRequests, ListeningArtifactsStore } from './artifacts-store.ts';

type RecapRequests = NonNullable<ArtifactRequests['recap']>;
type List = Awaited<ReturnType<RecapRequests['fetchList']>>;
type Answer = Awaited<ReturnType<RecapRequests['recapNow']>>;

const listOf = (recapId: string, status: string): List => ({ ok: true, items: [RecapListRow.create({ recapId, status })] });
const READY = listOf('r', 'ready');
const settled = () => new Promise((resolve) => setTimeout(resolve));

/** A store whose reads and requests are answered by hand, the oldest first. */
function setUp() {
  const lists: ((list: List) => void)[] = [];
  const requests: ((answer: Answer) => void)[] = [];
  const recap = {
    fetchList: vi.fn(() => new Promise<List>((resolve) => void lists.push(resolve))),
    recapNow: vi.fn(() => new Promise<Answer>((resolve) => void requests.push(resolve))),
  };
  const answerNext = async <T>(waiting: ((value: T) => void)[], value: T) => {
    await vi.waitFor(() => expect(waiting).not.toEqual([]));
    waiting.shift()?.(value);
    await settled();
  };
  return {
    recap,
    store: new ListeningArtifactsStore({ recap }),
    list: (list: List) => answerNext(lists, list),
    request: (answer: Answer) => answerNext(requests, answer),
  };
}

it('reads once more, however often the list changed during a read', async () => {
  const { store, recap, list } = setUp();
  const first = store.refresh(7);
  expect(store.refresh(7)).toBe(first);
  for (let change = 0; change < 3; change++) store.invalidate(7);
  await list(READY);
  await list({ ok: false, reason: 'rejected', message: 'gone' });
  expect(recap.fetchList.mock.calls).toEqual([[{ chatId: '7' }], [{ chatId: '7' }]]);
  expect(store.getSessionSnapshot(7)).toMatchObject({ status: 'error', loaded: true, error: 'gone', recapNowBlocked: true, items: [{}] });
  // Whoever compares by identity sees no change.
  expect(store.getSessionSnapshot(8)).toBe(store.getSessionSnapshot(9));
});

it('asks for one recap at a time, and for the next only once a later list shows none in the making', async () => {
  const { store, recap, list, request } = setUp();
  const asked = store.requestRecapNow(7);
  await list(READY);
  store.invalidate(7);
  expect(store.requestRecapNow(7)).toBe(asked);
  await vi.waitFor(() => expect(recap.recapNow).toHaveBeenCalledOnce());
  expect(store.getSessionSnapshot(7)).toMatchObject({ recapNowBlocked: true, recapNowInFlight: true });
  await request({ ok: true, status: 'processing', recapId: 's' });
  expect(await asked).toMatchObject({ recapId: 's' });
  await list(listOf('s', 'processing'));
  expect(await store.requestRecapNow(7)).toMatchObject({ reason: 'rejected', message: expect.stringMatching(/^RecapNow is not/) });
  store.invalidate(7);
  await list(READY);
  expect(store.getSessionSnapshot(7).recapNowBlocked).toBe(false);
});

it('sends nothing for a user who has signed out, and forgets what was read for them', async () => {
  const { store, recap, list } = setUp();
  const asked = store.requestRecapNow(7);
  await settled();
  store.clear();
  await list(READY);
  expect(await asked).toMatchObject({ reason: 'unavailable' });
  expect(recap.recapNow).not.toHaveBeenCalled();
  expect(store.getSessionSnapshot(7)).toMatchObject({ status: 'idle', loaded: false });

  void store.refresh(7);
  expect(store.getSessionSnapshot(7).status).toBe('loading');
  store.clear();
  await list(READY);
  expect(store.getSessionSnapshot(7).status).toBe('idle');
});

it('finds the captures of a chat by its session', async () => {
  const timeline = {
    fetchRows: vi.fn(async () => ({ ok: true, listeningId: '3' }) as const),
    fetchCaptureList: vi.fn(async () => ({ ok: true as const, items: [TimelineCapture.create({ captureId: 'c' })] })),
  };
  const store = new ListeningArtifactsStore({ timeline });
  await store.refreshCaptures(7, undefined, 'r');
  expect(timeline.fetchCaptureList).toHaveBeenCalledWith({ listeningId: '3', recapId: 'r' });
  expect(store.getCaptureSnapshot(7, 'r')).toMatchObject({ captureStatus: 'ready', captures: [{ captureId: 'c' }] });
  expect(store.getCaptureSnapshot(7).captureStatus).toBe('idle');
  expect(await new ListeningArtifactsStore({}).refreshCaptures(7)).toMatchObject({ message: 'Listening captures are unavailable.' });
});
