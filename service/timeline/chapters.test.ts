import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { BUDGET, HIRING, spoken, TRAVEL } from '../../tests/support/meeting.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { languageReader as reader } from '../language/reader.ts';
import { ListeningSessions } from '../listening/sessions.ts';
import { type Speech, Transcripts } from '../listening/transcripts.ts';
import { openStore } from '../store.ts';
import { Chapters } from './chapters.ts';
import { Timelines } from './timelines.ts';
import { chapterTitle, nextTopic } from './topics.ts';

const TITLES = ['Budget and money', 'Candidate and developer', 'Hotel and flight'];

it('finds where a meeting turns to something else', () => {
  const all = [...BUDGET, ...HIRING, ...TRAVEL];
  const first = nextTopic(all) ?? 0;
  const second = first + (nextTopic(all.slice(first)) ?? 0);
  // Two texts more or less are as good as the real change.
  expect(Math.abs(first - BUDGET.length)).toBeLessThanOrEqual(2);
  expect(Math.abs(second - BUDGET.length - HIRING.length)).toBeLessThanOrEqual(2);
  expect(nextTopic(all.slice(second))).toBeUndefined();
});

it('names chapters after things that were talked about', async () => {
  const parts = await Promise.all([BUDGET, HIRING, TRAVEL].map((texts) => spoken(texts, reader)));
  const thingsIn = (speech: readonly Speech[]) => speech.flatMap(({ sentences }) => sentences.flatMap(({ things }) => things));
  const titles = parts.map((part) => chapterTitle(thingsIn(part), parts.filter((other) => other !== part).flatMap(thingsIn), []));
  expect(titles).toEqual(TITLES);
});

it('judges a place by the texts around it, whatever comes later', () => {
  const all = [...BUDGET, ...HIRING, ...TRAVEL];
  const found = all.map((_, length) => nextTopic(all.slice(0, length)));
  expect(new Set(found.filter((place) => place !== undefined))).toEqual(new Set([nextTopic(all)]));
});

afterEach(() => void vi.useRealTimers());

it('puts each chapter where it began, among the rows that came meanwhile', async () => {
  const speech = await spoken([...BUDGET, ...HIRING, ...TRAVEL], reader);
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T11:00:00Z') });
  const directory = mkdtempSync(join(tmpdir(), 'zelu-chapters-'));
  const store = openStore(directory);
  const broker = new Broker(store, () => {});
  const { account } = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email');
  const timelines = new Timelines(store, broker);
  const listenings = new ListeningSessions(store, broker, new Chats(store, broker), timelines);
  const transcripts = new Transcripts(store, () => false);
  new Chapters({ timelines, listenings, transcripts });
  const device = { id: 'd', type: 'desktop', name: 'd' };
  const session = listenings.begin({ account, run: 'a', device, title: 'Today', proactiveVariant: '', meetingOccurrenceId: '' });

  speech.forEach((said, second) => {
    vi.advanceTimersByTime(1000);
    transcripts.add(session, [said]);
    if (second % 10 === 5) timelines.put(session, { id: `note-${second}`, objectType: 'status', objectId: '', title: `Note ${second}` });
  });
  const shown = timelines.rows(session).toSorted((a, b) => a.sortSeq - b.sortSeq);
  const [budget, hiring, travel] = TITLES;
  expect(shown.map(({ title }) => title)).toEqual([budget, 'Note 5', hiring, 'Note 15', travel, 'Note 25']);
  // It shows when it began, not when that was noticed.
  const chapters = timelines.rows(session, { objectType: 'chapter' });
  expect(chapters.map(({ createdAt, detail }) => detail?.$case === 'chapter' && createdAt - detail.chapter.startedAt)).toEqual([0, 0, 0]);
  store.close();
  rmSync(directory, { recursive: true });
});
