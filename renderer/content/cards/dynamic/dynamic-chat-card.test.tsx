// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { failure } from '../../../../common/bridge-result.ts';
import { ERROR_NOT_FOUND } from '../../../../common/server/errors.ts';
import { configureZeluServerSdk } from '../../../../common/server/runtime.ts';
import { FetchRoutineDetailResponse, RoutineEntry } from '../../../../common/services/routine/routine.ts';
import { todoCardData } from '../../../../common/todo-card.ts';
import { startI18n } from '../../../i18n/language.ts';
import { clearZeluQueryCache } from '../../../server/query-state.ts';
import { notifyZeluQueryInvalidations } from '../../../server/revalidation.ts';
import { agentCardToLocal } from '../model/local-card.ts';
import { DynamicChatCard } from './dynamic-chat-card.tsx';

let reads: number;
let response: () => Response;

startI18n();
beforeEach(() => {
  vi.useFakeTimers();
  reads = 0;
  response = () => Response.json({ code: 0, data: todoCardData([{ id_str: '1', content: `Read ${reads}` }] as never) });
  configureZeluServerSdk({
    fetch: async () => {
      reads++;
      return response();
    },
  });
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
  vi.useRealTimers();
});

const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));

function draw(card: object) {
  const local = agentCardToLocal({ cardId: 'c1', ...card }, 'm1', 0);
  const element = (dwelled: boolean, visible: boolean) => <DynamicChatCard card={local} ctx={{}} dwelled={dwelled} visible={visible} />;
  const { rerender } = render(element(false, true));
  return async (dwelled: boolean, visible: boolean) => {
    rerender(element(dwelled, visible));
    await pass();
  };
}
const TODOS = { type: 'TodoCard', dataSource: { todo_id_strs: ['1'] } };

it('reads once the user has looked at the card, and after a change when they look again', async () => {
  const show = draw(TODOS);
  await pass(10_000);
  expect(reads).toBe(0);
  await show(true, true);
  await show(true, false);
  expect([reads, screen.getByRole('listitem').textContent]).toEqual([1, 'Read 1']);
  for (const key of ['todo:card:1', 'todo:card:1', 'todo:card:2']) {
    await act(() => notifyZeluQueryInvalidations(new Set([key])));
    await pass(3000);
  }
  expect(reads).toBe(1);
  await show(true, true);
  await show(true, false);
  await show(true, true);
  expect([reads, screen.getByRole('listitem').textContent]).toEqual([2, 'Read 2']);
  await act(() => notifyZeluQueryInvalidations(new Set(['todo:card:1'])));
  expect(reads).toBe(3);
});

it('shows a routine as it is, also once it was deleted', async () => {
  const routine = RoutineEntry.create({ id: 'r', name: 'Digest', status: 'active' });
  const answers: unknown[] = [{ ok: true, detail: FetchRoutineDetailResponse.create({ routine }) }, failure('rejected', '')];
  vi.stubGlobal('zelu', { routine: { fetchDetail: async () => answers.shift() } });
  const show = draw({ type: 'SidekickCard', dataSource: { sidekick_id: 'r' } });
  await show(true, true);
  screen.getByText('Digest');
  await act(() => notifyZeluQueryInvalidations(new Set(['sidekick:r'])));
  await pass();
  screen.getByText('This Routine is no longer available');
  vi.unstubAllGlobals();
});

it('keeps what it shows when a later read fails, unless that is gone', async () => {
  const status = () => screen.queryByRole('status')?.textContent;
  const readAgain = async (code: number) => {
    response = () => Response.json({ code, message: 'no' }, { status: 500 });
    await pass(3000);
    await act(() => notifyZeluQueryInvalidations(new Set(['todo:card:2'])).catch(() => {}));
    await pass();
  };
  await draw({ type: 'TodoCard', dataSource: { todo_id_strs: ['2'] } })(true, true);
  await readAgain(50000);
  expect([reads, status()]).toEqual([2, undefined]);
  await readAgain(ERROR_NOT_FOUND);
  expect([reads, status()]).toEqual([3, 'Couldn’t load this card.']);
});

it('says what it can’t load, and what it doesn’t know', async () => {
  response = () => Response.json({ code: 50000, message: 'no' }, { status: 500 });
  await draw(TODOS)(true, true);
  expect(screen.getByRole('status').textContent).toBe('Couldn’t load this card.');
  cleanup();
  draw({ type: 'TodoCard', dataSource: { todo_id_strs: [] } });
  expect(screen.getByRole('status').textContent).toBe('This card type isn’t supported yet.');
});
