// @vitest-environment jsdom

import { act, cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { startI18n } from '../../i18n/language.ts';
import { AuthStateProvider } from '../../server/auth-state.tsx';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import type { SkillItem } from '../../workspace/chat-records.ts';
import { useChatComposerSkillControls } from './use-composer-skills.ts';

const userinfo = { id: 7, nickname: 'Mara', email: 'mara@zelu.example', avatar: null } as never;
const plan = { id: '1', command: '/plan', title: 'Plan' };
const gone = { id: '2', command: '/gone', title: 'Gone' };
/** What the server lists. */
let listed: object[];
const read = vi.fn(async () => Response.json({ code: 0, message: '', data: { items: listed } }));

beforeAll(() => void startI18n());
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('zelu', { config: { agentApiBaseUrl: 'https://zelu.test' }, auth: { onStateChanged: () => {} } });
  configureZeluServerSdk({ baseUrl: 'https://zelu.test', fetch: read });
  listed = [{ skill_id: '1', slash_command: 'plan', title: 'Plan', actions: { use: true } }];
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
  vi.useRealTimers();
  vi.clearAllMocks();
});

const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));

async function controls(selectedSkill: SkillItem | null) {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <AuthStateProvider skipInitialRevalidate initialAuthState={{ isValidating: false, isLoading: false, userinfo }}>
      {children}
    </AuthStateProvider>
  );
  const hook = renderHook(({ runs }) => useChatComposerSkillControls({ selectedSkill, selectSkill: () => {} }, undefined, runs), {
    wrapper,
    initialProps: { runs: 3 },
  });
  await pass();
  return hook;
}

it('reads the skills again every two minutes, and at once after a run that succeeded', async () => {
  const { result, rerender } = await controls(null);
  expect(result.current).toMatchObject({ items: [plan], messageItems: [plan], selected: null });
  expect(read).toHaveBeenCalledTimes(1);
  listed = [];
  rerender({ runs: 4 });
  await pass();
  expect(read).toHaveBeenCalledTimes(2);
  expect(result.current).toBeUndefined();
  rerender({ runs: 4 });
  await pass(119_000);
  expect(read).toHaveBeenCalledTimes(2);
  await pass(1000);
  expect(read).toHaveBeenCalledTimes(3);
});

it.each([
  ['beside the others', 1, { items: [plan], messageItems: [plan, gone] }],
  ['alone', 0, { items: [gone], messageItems: [gone] }],
])('keeps a chosen skill that the list no longer has, %s', async (_, count, expected) => {
  listed = listed.slice(0, count);
  expect((await controls(gone)).result.current).toMatchObject({ ...expected, selected: gone });
});
