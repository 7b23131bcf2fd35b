// @vitest-environment jsdom
import { cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { RoutineEntry } from '../../common/services/routine/routine.ts';
import { startI18n } from '../i18n/language.ts';
import { routineEntry } from './models.ts';
import { type RoutineMenu, useRoutineRowMenu } from './use-routine-row-menu.ts';

const entry = (fields: Partial<RoutineEntry>) => routineEntry(RoutineEntry.create(fields));
const sidekicks = [
  entry({ id: 'active', status: 'active' }),
  entry({ id: 'paused', status: 'paused' }),
  entry({ id: 'draft', status: 'draft' }),
  entry({ id: 'builtin', status: 'active', isBuiltin: true }),
];
vi.mock('./use-routine-list.ts', () => ({ useRoutineList: () => ({ data: { sidekicks, templates: [] }, mutate: async () => {} }) }));

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
});
afterEach(cleanup);

it.each<[string, Parameters<RoutineMenu>[1], string[] | undefined]>([
  ['active', undefined, ['Pause routine', 'Delete routine']],
  ['paused', {}, ['Resume routine', 'Delete routine']],
  ['draft', undefined, ['Resume routine', 'Delete routine']],
  ['builtin', undefined, ['Pause routine']],
  ['builtin', { canDelete: true }, ['Pause routine', 'Delete routine']],
  ['active', { canPause: false, canDelete: false }, []],
  ['gone', undefined, undefined],
])('offers for the routine "%s" with the rights %o: %o', (id, capabilities, labels) => {
  const { result } = renderHook(() => useRoutineRowMenu(true));
  expect(result.current(id, capabilities)?.map((item) => 'label' in item && item.label)).toEqual(labels);
});
