import { afterEach, expect, it, vi } from 'vitest';
import { failure } from '../../common/bridge-result.ts';
import { ListRoutinesResponse, RoutineEntry, RoutineTemplate } from '../../common/services/routine/routine.ts';
import { formatRoutineChatIntro, formatSidekickShortDate, formatSidekickTimestamp, sidekickListData } from './routine-data.ts';

const answerWith = (answer: unknown) => vi.stubGlobal('window', { zelu: { routine: { list: async () => answer } } });
afterEach(() => void vi.unstubAllGlobals());

it('turns the service’s routines into those of the pages', async () => {
  const routine = RoutineEntry.create({ id: 'r', name: 'Digest', status: 'sleeping', unviewed: true });
  const template = RoutineTemplate.create({ templateId: 't', name: 'Digest' });
  answerWith({ ok: true, list: ListRoutinesResponse.create({ routines: [routine], templates: [template] }) });
  const { sidekicks, templates } = await sidekickListData();
  expect(sidekicks[0]).toMatchObject({ id: 'r', status: 'draft', createdAt: 0, lastRunAt: null, hasUpdate: true });
  expect(sidekicks[0]).not.toHaveProperty('shared');
  expect(templates[0]).toMatchObject({ id: 't', seedMessage: '' });
});

it.each([
  ['rejected', 'ZeluApiError'],
  ['unavailable', 'Error'],
])('fails with the reason "%s" as "%s"', async (reason, name) => {
  answerWith(failure(reason, ''));
  await expect(sidekickListData()).rejects.toMatchObject({ name, reason, message: `Routine list failed: ${reason}` });
});

it('fails without the bridge', async () => {
  vi.stubGlobal('window', {});
  await expect(sidekickListData()).rejects.toThrow('Routine bridge is unavailable');
});

it.each([
  [1e10 + 1, 'Apr 26, 1970', '04/26'],
  [1e10, 'Nov 20, 2286', '11/20'],
  [0, '—', '—'],
  [undefined, '—', '—'],
])('writes the time %s', (value, timestamp, short) => {
  expect(formatSidekickTimestamp(value, 'en-US')).toContain(timestamp);
  expect(formatSidekickShortDate(value, 'en-US')).toBe(short);
});

it.each([
  ['Digest ', 'Reads mail', 'Reads mail'],
  [' ', 'Reads mail', 'Reads mail'],
  ['', '', undefined],
])('introduces a routine by what says more than its name (%#)', (tagline, goal, intro) => {
  expect(formatRoutineChatIntro({ name: 'Digest', tagline, goal })).toBe(intro);
});
