import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { BUDGET, HIRING, MEETING, spoken, TRAVEL } from '../../tests/support/meeting.ts';
import { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import { WHOLE_SESSION } from '../listening/stretch.ts';
import { Chapters } from './chapters.ts';

let directory: string;
let context: ServiceContext;
let session: Session;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'], now: new Date('2026-12-30T11:00:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-chapters-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
  new Chapters(context);
  const device = { id: 'd', type: 'desktop', name: 'd' };
  session = context.listenings.begin({ account, run: 'a', device, title: 'Today', proactiveVariant: '', meetingOccurrenceId: '' });
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
  vi.useRealTimers();
});

/** Has people say these texts, one in a second, while other things come into the timeline. */
async function say(texts: readonly string[]): Promise<void> {
  const { timelines, transcripts, reader } = context;
  for (const [second, said] of (await spoken(texts, reader)).entries()) {
    vi.advanceTimersByTime(1000);
    transcripts.add(session, [said]);
    if (second % 10 === 5) timelines.put(session, { id: `note-${second}`, objectType: 'status', objectId: '', title: `Note ${second}` });
  }
}

const chapters = () =>
  context.timelines.rows(session, { objectType: 'chapter' }).flatMap(({ detail }) => (detail?.$case === 'chapter' ? detail.chapter : []));

/** Ends the session, and waits for its last words as the recap does. */
async function end(): Promise<void> {
  context.listenings.close(session);
  const whole = context.transcripts.heardUntil(session.id, WHOLE_SESSION.endMs);
  await vi.advanceTimersByTimeAsync(2000);
  await whole;
}

it('puts each chapter where it began, among the rows that came meanwhile', async () => {
  await say([...BUDGET, ...HIRING, ...TRAVEL]);
  await end();
  const shown = context.timelines.rows(session).toSorted((a, b) => a.sortSeq - b.sortSeq);
  const [budget, hiring, travel] = ['Budget and money', 'Developer and candidate', 'Lisbon and flight'];
  expect(shown.map(({ title }) => title)).toEqual([budget, 'Note 5', hiring, 'Note 15', travel, 'Note 25']);
  // It shows when it began, not when that was noticed.
  const rows = context.timelines.rows(session, { objectType: 'chapter' });
  expect(rows.map(({ createdAt, detail }) => detail?.$case === 'chapter' && createdAt - detail.chapter.startedAt)).toEqual([0, 0, 0]);
});

it('shows chapters while people talk, and calls the last one anew at the end', async () => {
  await say([...BUDGET, ...HIRING, ...TRAVEL, ...TRAVEL.slice(1, 6)]);
  const live = chapters();
  expect(live.map(({ title, startMs, endMs }) => [title, startMs, endMs])).toEqual([
    ['Budget and money', 0, 11_000],
    ['Developer and candidate', 11_000, 0],
  ]);
  await end();
  const final = chapters();
  expect(final.map(({ title, startMs, endMs }) => [title, startMs, endMs])).toEqual([
    ['Budget and money', 0, 11_000],
    ['Developer and candidate', 11_000, 22_000],
    ['Flight and lisbon', 22_000, 0],
  ]);
  expect(final[1]?.chapterId).toBe(live[1]?.chapterId);

  // To wait for it once more changes nothing.
  const seq = () => context.timelines.rows(session).map(({ updatedAt }) => updatedAt);
  const before = seq();
  await end();
  expect(seq()).toEqual(before);
});

it('finds chapters in a long session as in a short one', async () => {
  const rounds = Array.from({ length: 9 }, (_, round) => round);
  await say(rounds.flatMap(() => MEETING));
  await end();
  const starts = rounds.flatMap((round) =>
    [0, BUDGET.length, BUDGET.length + HIRING.length].map((start) => round * MEETING.length + start),
  );
  expect(chapters().map(({ startMs }) => startMs / 1000)).toEqual(starts);
});

it('finds the same chapters when hours of talk come at once, without holding up anybody', async () => {
  const rounds = Array.from({ length: 40 }, (_, round) => round);
  const speech = await spoken(
    rounds.flatMap(() => MEETING),
    context.reader,
  );
  context.transcripts.add(session, speech);
  const early = chapters().length;
  while (chapters().length < 3 * rounds.length - 6) await new Promise((resolve) => setImmediate(resolve));
  expect(early).toBeLessThan(chapters().length / 2);
  await end();
  expect(chapters()).toHaveLength(3 * rounds.length);
});
