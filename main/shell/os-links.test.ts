import { afterEach, expect, it, vi } from 'vitest';
import { FakeDesktop, FakeWindow } from '../../tests/support/fake-desktop.ts';
import { PageRequests } from '../bridge/requests.ts';
import { installOsDeepLinks } from './os-links.ts';

afterEach(() => vi.restoreAllMocks());

function install() {
  const log = vi.spyOn(console, 'info').mockImplementation(() => {});
  const desktop = new FakeDesktop();
  const window = new FakeWindow({ path: '/', bridgeScript: '', scriptArguments: [] });
  const focus = vi.fn<() => void>();
  const links = installOsDeepLinks(new PageRequests(desktop as never), { window, focus });
  const fetch = (from = window) => desktop.ask('deepLink.consumePending', undefined, from);
  return { links, window, focus, fetch, log };
}

it('keeps the newest link for the main window, and hands it over once', async () => {
  const { links, window, focus, fetch } = install();
  links.handleArgv(['node', 'zelu://memory', 'zelu://for-you']);
  expect(await fetch()).toBe('zelu://memory');
  for (const link of ['zelu://memory', 'ZELU://task/t1']) links.handleUrl(link);
  // The notice carries no link, as any script of the page may hear it.
  expect(window.pushes).toEqual(Array(3).fill(['deepLink.onOpen', undefined]));
  expect(focus).toHaveBeenCalledTimes(3);
  expect(await fetch(new FakeWindow(window.options))).toBeNull();
  expect([await fetch(), await fetch()]).toEqual(['ZELU://task/t1', null]);
});

it.each([
  ['zelu://auth/complete', 1],
  [`zelu://${'a'.repeat(2042)}`, 0],
  ['https://example.com', 0],
  [undefined, 0],
])('holds nothing for %s', async (link, timesFocused) => {
  const { links, focus, fetch } = install();
  links.handleUrl(link);
  expect([await fetch(), focus.mock.calls.length]).toEqual([null, timesFocused]);
});

it('writes no token and no words to the log', () => {
  const { links, log } = install();
  for (const link of ['zelu://Agent-Connect/secret', 'zelu://action/message?text=secret', 'zelu://[']) links.handleUrl(link);
  const lines = log.mock.calls.map((words) => words.join(' ').replace(/.*received /, ''));
  expect(lines).toEqual(['agent-connect', '/message', '<unparseable>']);
});
