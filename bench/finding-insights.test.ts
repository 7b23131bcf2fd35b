import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { ServiceContext } from '../service/context.ts';
import { InsightRenewer } from '../service/insights/renew-insights.ts';
import type { Speech } from '../service/listening/transcripts.ts';
import { MEETING, spoken } from '../tests/support/meeting.ts';
import { longestWaitWhile, report } from './support.ts';

/** Looking for insights in many meetings, while others ask the service for something. */

const MEETINGS = 1000;
/** So many meetings are about other things. */
const MATTERS = 50;
const DAY = 24 * 60 * 60;
const LETTERS = 'bdfgklmnprstvz';

/** A word of its own for each number. */
const wordOf = (number: number): string => `${LETTERS[number % LETTERS.length]}o${LETTERS[Math.floor(number / LETTERS.length)]}omat`;

/** The same talk about other things. */
const about = (speech: readonly Speech[], matter: number): Speech[] =>
  JSON.parse(
    ['budget', 'candidate', 'hotel', 'flight', 'invoice', 'developer'].reduce(
      (text, word, at) => text.replaceAll(word, wordOf((matter * 7 + at) % 190)),
      JSON.stringify(speech),
    ),
  );

it('leaves others their turn', async () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-bench-insights-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  const { identity, listenings, transcripts, recaps, reader, store } = context;
  const [account, other] = ['ada', 'bob'].map((name) => identity.accounts.enter({ email: `${name}@example.com` }, 'email').account) as [
    number,
    number,
  ];
  const speech = await spoken(MEETING, reader);
  const now = Math.floor(Date.now() / 1000);
  const hold = (each: number, startedAt: number, who = account) => {
    const session = listenings.addEnded(who, `Meeting ${each}`, startedAt, 600);
    transcripts.add(session, about(speech, each % MATTERS));
    const recap = recaps.begin(session, { id: '', kind: 'session_full', started_at: startedAt, end_at: startedAt + 600 });
    recaps.change(recap, {
      status: 'ready',
      content_state: 'substantive',
      next_steps: [`Is the ${wordOf(each % 190)} booked for three nights?`],
    });
  };
  store.transaction(() => {
    for (let each = 0; each < MEETINGS; each++) hold(each, now - 29 * DAY + Math.floor((each * 28 * DAY) / MEETINGS));
  })();
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  calendar.add(
    Array.from({ length: 60 }, (_, each) => ({
      ...{ uid: String(each), plannedAt: null, title: `Talk about the ${wordOf(each)} plan`, startsAt: now + each * 7200 + 60 },
      ...{ endsAt: now + each * 7200 + 1800, isAllDay: false, zone: '', people: [], organiser: null },
      ...{ place: '', notes: '', isCancelled: false, changedAt: 0 },
    })),
  );
  calendar.finish();
  const looker = new InsightRenewer(context);
  // The service has read meetings before.
  for (let each = 0; each < 5; each++) hold(each, now - DAY, other);
  await looker.look(other);
  const first = await longestWaitWhile(() => looker.look(account));
  report({ name: 'looking for insights in 1,000 meetings, longest wait of others', value: first, unit: 'ms', most: 100 });
  hold(MEETINGS, now - 700);
  const next = await longestWaitWhile(() => looker.look(account));
  report({ name: 'looking again after one more meeting, longest wait of others', value: next, unit: 'ms', most: 100 });
  expect(context.insights.has(account)).toBe(true);
  context.close();
  rmSync(directory, { recursive: true });
});
