import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { readCalendar } from '../common/calendar/read-calendar.ts';
import { ServiceContext } from '../service/context.ts';
import { HomeDismissals } from '../service/home/dismissals.ts';
import { HomeFeed } from '../service/home/home-feed.ts';
import { HomeSnapshots } from '../service/home/snapshots.ts';
import { calendarFile } from '../tests/support/calendar.ts';
import { median, report } from './support.ts';

const directory = mkdtempSync(join(tmpdir(), 'zelu-bench-'));
const context = new ServiceContext({ directory, secret: '', origin: '' });
afterAll(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

const DAYS = 365;
const SESSIONS = 200;
const DAY_MINUTES = 24 * 60;

it('reads home with many sessions and the calendar of a year', () => {
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  const now = Date.now();
  const days = Array.from({ length: DAYS }, (_, day) => (day - DAYS + 30) * DAY_MINUTES);
  const meetings = days.flatMap((start, day) => [
    ...(day % 7 === 0 ? [{ title: 'On call', in: start, length: 5 * DAY_MINUTES }] : []),
    { title: 'Focus time', in: start, length: 4 * 60 },
    ...Array.from({ length: 6 }, (_, each) => ({ title: `Meeting ${each}`, in: start + each * 40, people: ['Ana Low', 'Ben Day'] })),
  ]);
  const span = { from: now / 1000 - DAYS * 86_400, to: now / 1000 + DAYS * 86_400, zone: 'UTC' };
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  calendar.add([...readCalendar(calendarFile(meetings, now), span)]);
  calendar.finish();
  for (let each = 0; each < SESSIONS; each++) {
    // Five a day, each in a meeting.
    const started = Math.floor(now / 1000) - (Math.floor(each / 5) + 1) * 86_400 + (each % 5) * 2400;
    const session = context.listenings.addEnded(account, `Session ${each}`, started, 1500);
    const recap = context.recaps.begin(session, { id: '', kind: 'session_full', started_at: started, end_at: started + 1500 });
    context.recaps.change(recap, { status: 'ready', summary: 'We go on.', title: `Session ${each}` });
  }
  const feed = new HomeFeed(context, new HomeSnapshots(context.store), new HomeDismissals(context.store));
  const times = Array.from({ length: 30 }, () => {
    const start = performance.now();
    expect(feed.read({ account }).items.length).toBe(20);
    return performance.now() - start;
  });
  report({ name: 'a read of home with 200 sessions and the calendar of a year', value: median(times), unit: 'ms', most: 50 });
});
