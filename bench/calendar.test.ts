import { expect, it } from 'vitest';
import type { HomeCalendarDay } from '../common/calendar/home-calendar.ts';
import type { ZeluClient } from '../main/native/client.ts';
import { startSignedInClient } from '../tests/support/account.ts';
import { calendarFile, connectCalendar } from '../tests/support/calendar.ts';
import { askHome } from '../tests/support/home.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { median, report } from './support.ts';

const journey = prepareJourneys({ withService: true, withDesktop: false, isContinued: true });
const FEW = 100;
const MANY = 10_000;
const HALF_A_YEAR_MINUTES = 182 * 24 * 60;
const PERSONS = ['ada', 'ben'] as const;

/** Today holds the same few meetings in each; all others are spread over the year. */
const fileOf = (count: number) =>
  calendarFile(
    Array.from({ length: count }, (_, each) => ({
      title: `Meeting ${each}`,
      in: each < 10 ? each : Math.round(((each % 2 ? 1 : -1) * (2 + each) * HALF_A_YEAR_MINUTES) / (count + 2)) + (each % 2 ? 2880 : -2880),
      people: ['Ada Low', 'Ben Day', 'Cleo Ray'],
      lines: [
        'DESCRIPTION:What was said last time\\, and what is still open.',
        ...(each % 500 === 11 ? ['RRULE:FREQ=MONTHLY;COUNT=6'] : []),
      ],
    })),
  );

let clients: Record<(typeof PERSONS)[number], ZeluClient>;

it('lets nobody wait while it reads a large calendar', async () => {
  const start = (name: string) => startSignedInClient(journey, `${journey.home.userData}-${name}`, `${name}@example.com`);
  clients = { ada: await start('ada'), ben: await start('ben') };
  const { ada, ben } = clients;
  expect(await connectCalendar(journey.service, ada, fileOf(FEW))).toBe(200);
  const file = fileOf(MANY);
  const begun = performance.now();
  let longest = 0;
  let isDone = false;
  const connected = connectCalendar(journey.service, ben, file).finally(() => {
    isDone = true;
  });
  while (!isDone) {
    const asked = performance.now();
    await ada.core.getVersion({});
    longest = Math.max(longest, performance.now() - asked);
  }
  expect(await connected).toBe(200);
  report({ name: 'longest wait while a calendar of 10,000 events is read', value: longest, unit: 'ms', most: 100 });
  report({ name: 'reading a calendar of 10,000 events', value: (performance.now() - begun) / 1000, unit: 's' });
});

it('finds a day in a large calendar as fast as in a small one', async () => {
  const times = { ada: [] as number[], ben: [] as number[] };
  const date = new Date().toISOString().slice(0, 10);
  for (let round = 0; round < 200; round++) {
    for (const person of PERSONS) {
      const asked = performance.now();
      const day = await askHome<HomeCalendarDay>(journey.service, clients[person], 'for-you-home-calendar', {
        ...{ scope: 'day', date, timezone: 'UTC' },
      });
      if (round > 20) times[person].push(performance.now() - asked);
      expect(day.meetings.length).toBeGreaterThan(0);
    }
  }
  const value = median(times.ben) / median(times.ada);
  report({ name: 'a day of a calendar with 10,000 events, against 100', value, unit: 'times', most: 1.3 });
});
