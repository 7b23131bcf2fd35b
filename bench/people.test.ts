import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, it } from 'vitest';
import type { CalendarEntry } from '../common/calendar/meeting.ts';
import { ServiceContext } from '../service/context.ts';
import { memory } from '../service/memory/api.ts';
import { people } from '../service/people/api.ts';
import { personDocuments } from '../service/people/person-documents-api.ts';
import { recaps } from '../service/recaps/api.ts';
import { now } from '../service/store.ts';
import { startSignedInClient, storeSession } from '../tests/support/account.ts';
import { calendarFile, connectCalendar } from '../tests/support/calendar.ts';
import { askHome } from '../tests/support/home.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { MEETING, spoken } from '../tests/support/meeting.ts';
import { longestTaskWhile, median, report, timeOfFixedWork } from './support.ts';

/** What it costs to know many people. */

const MANY = 2000;
const FEW = 20;
const HOUR = 3600;
const LETTERS = 'bdfgklmnprstvz';
/** A first name of its own for each number, so that nobody is taken for somebody else. */
const nameOf = (number: number): string =>
  `Zu${[...number.toString(LETTERS.length).padStart(4, '0')].map((digit) => `${LETTERS[Number.parseInt(digit, LETTERS.length)]}o`).join('')} Reed`;

const ends: (() => void)[] = [];
afterAll(() => {
  for (const end of ends) end();
});

/** A service with an account that has met so many people twice. */
async function open(count: number): Promise<{ context: ServiceContext; account: number }> {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-bench-people-'));
  const context = new ServiceContext({ directory, secret: 'secret', origin: '' });
  for (const feature of [memory, recaps, people, personDocuments]) feature(context);
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  const entries = Array.from({ length: count * 2 }, (_, at): CalendarEntry => {
    const startsAt = now() - (at + 1) * HOUR;
    const name = nameOf(at % count);
    return {
      ...{ uid: String(at), plannedAt: null, title: `Talk ${at}`, isAllDay: false, zone: '', organiser: null, place: '', notes: '' },
      ...{ isCancelled: false, changedAt: 1, startsAt, endsAt: startsAt + HOUR / 2 },
      people: [{ name, email: `${name.replace(' ', '.').toLowerCase()}@example.com` }],
    };
  });
  calendar.add(entries);
  calendar.finish();
  await context.guests.settled(account);
  await context.personDocuments.updateAll(account);
  if (context.people.countListed(account) !== count) throw new Error('Not everybody is listed');
  ends.push(() => {
    context.close();
    rmSync(directory, { recursive: true });
  });
  return { context, account };
}

/** Ends a meeting with somebody known, and waits until their page tells of it. Answers the milliseconds. */
async function endMeeting({ context, account }: Awaited<ReturnType<typeof open>>, round: number): Promise<number> {
  const { chats, listenings, transcripts, speakers, reader, promises, personDocuments } = context;
  const session = listenings.addEnded(account, 'Meeting', now() - 60, 50);
  const speech = await spoken(MEETING, reader);
  transcripts.add(
    session,
    speech.map((said, at) => ({ ...said, speaker: (at % 2) + 1 })),
  );
  const [person] = context.people.search(account, nameOf(round % FEW), 1, null).people;
  speakers.assign({ session, speaker: { label: 'speaker_2' }, key: `${round}` }, () => person);
  await promises.settled();
  const start = performance.now();
  const chat = chats.find(account, session.chat);
  if (chat) chats.close(chat, session.end_at);
  while (context.recaps.find(account, { chat: session.chat })?.status !== 'ready') await new Promise((resolve) => setImmediate(resolve));
  await promises.settled();
  personDocuments.update(account);
  return performance.now() - start;
}

it('ends a meeting as fast with 2,000 people as with 20', async () => {
  const accounts = [await open(MANY), await open(FEW)];
  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < 40; round++)
    for (const [at, account] of accounts.entries()) times[at]?.push(await endMeeting(account, round));
  report({
    name: 'ending a meeting with 2,000 known people, against 20',
    value: median(times[0]) / median(times[1]),
    unit: 'times',
    most: 1.3,
  });
});

const journey = prepareJourneys({ withService: true, isContinued: true });

it('takes the return to a window with 2,000 people lightly', async () => {
  await storeSession(journey.service, journey.home);
  const client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  const meetings = Array.from({ length: MANY * 2 }, (_, at) => ({ title: `Talk ${at}`, in: -60 * (at + 1), people: [nameOf(at % MANY)] }));
  await connectCalendar(journey.service, client, calendarFile(meetings));
  const isDone = async () =>
    (await askHome<{ discovery: { state: string } }>(journey.service, client, 'memory-people-list', {})).discovery.state === 'done';
  while (!(await isDone())) await new Promise((resolve) => setTimeout(resolve, 500));

  const page = await journey.start().page();
  await page.getByRole('button', { name: 'Memory', exact: true }).waitFor();
  await openLink(page, 'zelu://memory/people');
  await page.locator('[data-person]').first().waitFor();
  await page.waitForTimeout(6000);
  /** Queries are read again every five seconds at most. */
  const comeBack = () => page.evaluate(returnToWindow);
  const readPages = async () =>
    (await journey.service.control<{ route: string }[]>('requests')).filter(({ route }) => route.endsWith('memory-people-list')).length;
  const before = await readPages();
  let changes = 0;
  const value = await longestTaskWhile(
    page,
    async () => {
      changes = await comeBack();
    },
    'tdur',
  );
  const read = (await readPages()) - before;
  if (read !== MANY / 100) throw new Error(`${read} pages of the list were read`);
  report({ name: 'return to a list of 2,000 people, longest task', value, unit: 'ms', most: 50, fixedWork: await timeOfFixedWork(page) });
  report({ name: 'what changes on the page when the list is the same', value: changes, unit: 'elements', most: 0 });
});

/** Comes back, waits for all that is read, and counts what changes on the page. Runs in the page. */
async function returnToWindow(): Promise<number> {
  let changes = 0;
  const observer = new MutationObserver((records) => {
    changes += records.length;
  });
  observer.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true });
  window.dispatchEvent(new Event('focus'));
  await new Promise((resolve) => setTimeout(resolve, 5500));
  observer.disconnect();
  return changes;
}
