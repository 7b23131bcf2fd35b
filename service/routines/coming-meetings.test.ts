import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { ServiceContext } from '../context.ts';
import { absencesOf, agendaOf } from './coming-meetings.ts';
import type { Assignment } from './jobs.ts';

const at = (hour: number) => Date.UTC(2027, 1, 2, hour) / 1000;
const person = (name: string) => ({ name, email: `${name.toLowerCase()}@example.com` });

it('says who isn’t coming, and what isn’t over by then', () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-coming-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  const plan = (title: string, from: number, to: number, declined: readonly string[]) => ({
    ...{ uid: title, plannedAt: null, title, startsAt: at(from), endsAt: at(to), isAllDay: false, zone: '', organiser: null },
    ...{ people: [person('Ben')], declined: declined.map(person), place: '', notes: '', isCancelled: false, changedAt: 0 },
  });
  calendar.add([plan('Floor', 9, 11, ['Cleo']), plan('Roof', 10, 12, []), plan('Walls', 12, 13, [])]);
  calendar.finish();
  const assignment = { account, now: at(7), meetingsUntil: at(23), timeZone: 'UTC' } as Assignment;
  const linesOf = (tell: typeof agendaOf) => tell(assignment, context).flatMap(({ lines }) => lines.map(({ source }) => source));
  expect(linesOf(agendaOf)).toEqual([
    'At 9:00 am, with Ben. Without Cleo.',
    'At 10:00 am, with Ben. “Floor” isn’t over by then.',
    'At 12:00 pm, with Ben.',
  ]);
  expect(linesOf(absencesOf)).toEqual(['At 9:00 am, with Ben. Without Cleo.']);
  context.close();
  rmSync(directory, { recursive: true });
});
