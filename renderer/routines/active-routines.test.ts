import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { RoutineEntry } from '../../common/services/routine/routine.ts';
import { activeRoutines, nextRunLabel } from './active-routines.ts';
import { routineEntry } from './models.ts';

beforeAll(() => void setupI18n());

const now = new Date(2026, 2, 28, 23, 50);

it.each([
  ['yesterday', new Date(2026, 2, 27, 8, 0), 'Next: today 8:00 am'],
  ['later today', new Date(2026, 2, 28, 23, 55), 'Next: today 11:55 pm'],
  ['soon after midnight', new Date(2026, 2, 29, 0, 30), 'Next: tomorrow 12:30 am'],
  ['within a week', new Date(2026, 3, 2, 9, 0), 'Next: Thu 9:00 am'],
  ['in a week', new Date(2026, 3, 4, 9, 0), 'Next: Apr 4'],
])('says when a routine runs that is due %s', (_, date, label) => {
  expect(nextRunLabel(date, 'en-US', now)).toBe(label);
});

it('lists only active routines, and without a date says what makes them run', () => {
  const entry = (fields: Partial<RoutineEntry>) => routineEntry(RoutineEntry.create({ status: 'active', ...fields }));
  const sidekicks = [
    entry({ id: 'a', triggerText: 'Every Monday', unviewed: true }),
    entry({ id: 'b', status: 'paused' }),
    entry({ id: 'c' }),
  ];
  const shown = activeRoutines({ sidekicks, templates: [] }, 'en-US', now);
  expect(shown.map(({ sidekick, metadata, hasUpdate }) => [sidekick.id, metadata, hasUpdate])).toEqual([
    ['a', 'Every Monday', true],
    ['c', 'Runs during listening', false],
  ]);
});
