/*
 * Checks what is told of coming meetings against a calendar kept in a temporary directory. Before
 * each test the clock is fixed at seven in the morning, an account is entered and three meetings
 * go into its calendar; the tests then ask what a routine would tell that account. Context and
 * account are shared variables, but made anew each time.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ServiceContext } from '../context.ts';
import { absencesOf, agendaOf } from './coming-meetings.ts';
import type { Assignment } from './jobs.ts';
import { tellMissing } from './missing-apps.ts';

const at = (hour: number) => Date.UTC(2027, 1, 2, hour) / 1000;
const person = (name: string) => ({ name, email: `${name.toLowerCase()}@example.com` });

let directory: string;
let context: ServiceContext;
let account: number;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: at(7) * 1000 });
  directory = mkdtempSync(join(tmpdir(), 'zelu-coming-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email'));
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  const plan = (title: string, from: number, to: number, declined: readonly string[]) => ({
    ...{ uid: title, plannedAt: null, title, startsAt: at(from), endsAt: at(to), isAllDay: false, zone: '', organiser: null },
    ...{ people: [person('Ben')], declined: declined.map(person), place: '', notes: '', isCancelled: false, changedAt: 0 },
  });
  // Floor lasts until eleven and so overlaps Roof, which begins at ten. Roof ends at twelve, the
  // very moment when Walls begins, so Walls gets no such note.
  calendar.add([plan('Floor', 9, 11, ['Cleo']), plan('Roof', 10, 12, []), plan('Walls', 12, 13, [])]);
  calendar.finish();
});
afterEach(() => {
  context.close();
  vi.useRealTimers();
  rmSync(directory, { recursive: true });
});

it('says who isn’t coming, and what isn’t over by then', () => {
  // The cast lets four fields stand for a whole assignment: agendaOf and absencesOf read no
  // others.
  const assignment = { account, now: at(7), meetingsUntil: at(23), timeZone: 'UTC' } as Assignment;
  const linesOf = (tell: typeof agendaOf) => tell(assignment, context).flatMap(({ lines }) => lines.map(({ source }) => source));
  expect(linesOf(agendaOf)).toEqual([
    'At 9:00 am, with Ben. Without Cleo.',
    'At 10:00 am, with Ben. “Floor” isn’t over by then.',
    'At 12:00 pm, with Ben.',
  ]);
  expect(linesOf(absencesOf)).toEqual(['At 9:00 am, with Ben. Without Cleo.']);
});

it('says so where a routine waits for meetings that have another name', () => {
  const tell = (about: string) => tellMissing(account, { when: { side: 'before', about }, jobs: ['preparation'] }, context);
  expect(tell('supplier')).toContain('nothing in your calendar is called “supplier”');
  // “Ben” is only among the people and “roof” differs from the title in its case, yet both count
  // as found, for which the answer is empty.
  expect([tell('Ben'), tell('roof')]).toEqual(['', '']);
});
