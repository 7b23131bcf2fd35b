// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { announceAccountChange } from '../../store.ts';
import {
  type AlertRequest,
  cancelAlert,
  confirm,
  dismissActiveAlert,
  dismissAllAlerts,
  getActiveAlert,
} from '../../ui/dialogs/alert-queue.ts';
import { OsDeepLinkBridge } from './os-link-bridge.tsx';

const followed = vi.hoisted(() => vi.fn());
vi.mock('../../workspace/links/deep-link-provider.tsx', () => ({ useDeepLink: () => followed }));

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

it('fetches one link at a time, loses no notice, and keeps a link that comes too late for the next workspace', async () => {
  const answers: ((link: string | null) => void)[] = [];
  let notify = () => {};
  const consumePending = vi.fn(() => new Promise<string | null>((resolve) => answers.push(resolve)));
  const onOpen = (listener: () => void) => {
    notify = listener;
    return () => {};
  };
  vi.stubGlobal('zelu', { deepLink: { consumePending, onOpen } });
  const answer = (link: string | null) => act(async () => answers.shift()?.(link));

  const { unmount } = render(<OsDeepLinkBridge resumedChatId={undefined} />);
  notify();
  notify();
  expect(consumePending).toHaveBeenCalledTimes(1);
  await answer('zelu://memory');
  expect(followed.mock.calls).toEqual([['zelu://memory']]);
  expect(consumePending).toHaveBeenCalledTimes(2);

  unmount();
  await answer('zelu://for-you');
  expect([followed.mock.calls.length, consumePending.mock.calls.length]).toEqual([1, 2]);
  await act(async () => void render(<OsDeepLinkBridge resumedChatId={undefined} />));
  expect(followed.mock.calls.at(-1)).toEqual(['zelu://for-you']);
  await answer(null);
});

it('asks one question at a time, then that of the newest link, and nothing of the user who has gone', async () => {
  const links: string[] = [];
  let notify = () => {};
  vi.stubGlobal('zelu', {
    deepLink: {
      consumePending: async () => links.shift() ?? null,
      onOpen: (listener: () => void) => {
        notify = listener;
        return () => {};
      },
    },
  });
  const open = (link: string) =>
    act(async () => {
      links.push(link);
      notify();
    });
  const task = (id: number) => `zelu://action/task-cancel?id_str=${id}`;
  followed.mockReset();
  followed.mockImplementation((title: string) => void confirm({ title }));
  const answer = () =>
    act(async () => {
      cancelAlert(getActiveAlert() as AlertRequest);
      dismissActiveAlert();
    });

  render(<OsDeepLinkBridge resumedChatId={undefined} />);
  for (const id of [1, 2, 3]) await open(task(id));
  await answer();
  expect(getActiveAlert()?.title).toBe(task(3));
  await open(task(4));
  await act(async () => announceAccountChange());
  expect([getActiveAlert(), followed.mock.calls.flat()]).toEqual([null, [task(1), task(3)]]);
  await open(task(5));
  expect(getActiveAlert()?.title).toBe(task(5));
  dismissAllAlerts();
});
