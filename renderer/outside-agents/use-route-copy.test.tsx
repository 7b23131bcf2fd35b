// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sleep } from '../../common/time.ts';
import type { SettingsMcpRoute } from './queries.ts';
import { useRouteCopy } from './use-route-copy.ts';

beforeEach(() => vi.useFakeTimers({ now: 0 }));
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const MESSAGE: SettingsMcpRoute = { method: 'message', evidence: 'tested', steps: [], copyText: 'plain', connectCode: true };
const CONNECTOR: SettingsMcpRoute = { ...MESSAGE, method: 'connector', copyText: 'address', connectCode: false };
const agent = { id: 'a', name: 'A', routes: [MESSAGE, CONNECTOR] };

it('keeps a message until it has expired, whatever else the user looks at', async () => {
  let count = 0;
  const onRequestConnectMessage = async () => {
    await sleep(0);
    return { message: `message ${++count}`, expiresAt: Date.now() / 1000 + 60 };
  };
  const controls = { loading: false, busyKeyId: null, creating: false, onRequestConnectMessage, onCopyText: async () => true };
  const { result, rerender } = renderHook(({ route, open }) => useRouteCopy(agent, route, controls, open), {
    initialProps: { route: MESSAGE, open: true },
  });
  const look = (route: SettingsMcpRoute, open = true) => act(async () => rerender({ route, open }));
  const shown = () => [result.current.text, result.current.secondsLeft];
  const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
  expect([...shown(), result.current.isPreparing]).toEqual(['plain', null, true]);
  await pass(0);
  await act(() => result.current.copy());
  expect([...shown(), result.current.copied]).toEqual(['message 1', 60, true]);

  await look(CONNECTOR);
  expect([...shown(), result.current.copied]).toEqual(['address', null, false]);
  await pass(20_000);
  await look(MESSAGE);
  expect(shown()).toEqual(['message 1', 40]);
  await pass(50_000);
  expect(shown()).toEqual(['message 1', 0]);
  await look(CONNECTOR);
  await look(MESSAGE);
  await pass(0);
  expect(shown()).toEqual(['message 2', 60]);

  // What comes after the dialog was closed is dropped.
  act(() => result.current.refresh());
  await look(MESSAGE, false);
  await pass(0);
  expect(shown()).toEqual(['message 2', 60]);
});
