// @vitest-environment jsdom
import { cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DeepLinkProvider, useDeepLink } from '../../workspace/links/deep-link-provider.tsx';
import { DeepLinkRouter } from '../../workspace/links/deep-link-router.ts';

const warn = vi.fn();
const logger = { debug: vi.fn(), info: vi.fn(), warn, error: vi.fn() };
const capabilities = () => ({
  openTab: vi.fn(),
  openInAppTab: vi.fn(),
  openSettings: vi.fn(),
  sendChatMessage: vi.fn(),
  runTaskAction: vi.fn(),
  runCardAction: vi.fn(),
  openSharedRoutine: vi.fn(),
  openAgentSignIn: vi.fn(),
});

beforeEach(() => vi.spyOn(console, 'info').mockImplementation(() => {}));
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  warn.mockClear();
});

it.each<[link: string, target: unknown]>([
  ['zelu://memory/people', 'memory.people'],
  ['zelu://task/t1', { routeId: 'task', taskId: 't1' }],
  ['zelu://listening/recap?listening_chat_id=5&recap_id=r1', { routeId: 'recap', listeningChatId: 5, recapId: 'r1' }],
])('opens the place that %s names', (link, target) => {
  const shell = capabilities();
  expect(new DeepLinkRouter(shell, logger).handle(link).handled).toBe(true);
  expect(shell.openTab.mock.calls).toEqual([[target]]);
});

it('opens the settings at a section', () => {
  const shell = capabilities();
  for (const link of ['zelu://settings', 'zelu://profile']) new DeepLinkRouter(shell, logger).handle(link);
  expect(shell.openSettings.mock.calls).toEqual([[undefined], ['account']]);
});

it('sends the message that a link holds', () => {
  const shell = capabilities();
  new DeepLinkRouter(shell, logger).handle('zelu://action/message?text=hello&chat_id=5');
  expect(shell.sendChatMessage.mock.calls).toEqual([['hello', undefined, 5]]);
});

it('opens the routine that somebody has shared', () => {
  const shell = capabilities();
  expect(new DeepLinkRouter(shell, logger).handle('zelu://routine-share?k=abc').handled).toBe(true);
  expect(shell.openSharedRoutine.mock.calls).toEqual([['abc']]);
});

it('asks about the agent that wants to sign in', () => {
  const shell = capabilities();
  expect(new DeepLinkRouter(shell, logger).handle('zelu://agent-connect?request=h1').handled).toBe(true);
  expect(shell.openAgentSignIn.mock.calls).toEqual([['h1']]);
});

it('runs what a link says about a task', () => {
  const shell = capabilities();
  new DeepLinkRouter(shell, logger).handle('zelu://action/task-pause?id_str=42');
  expect(shell.runTaskAction.mock.calls).toEqual([['42', 'pause']]);
});

it.each([
  ['zelu://action/fly?to=moon', 'action', 'not-wired'],
  ['zelu://nowhere/at/all', undefined, 'unrecognized'],
])('says why it does nothing for %s', (link, kind, reason) => {
  expect(new DeepLinkRouter(capabilities(), logger).handle(link)).toEqual({ handled: false, kind, reason });
});

it('logs no token and no words', () => {
  const links = [
    'zelu://Routine_Share/secret',
    'zelu://routine%2Dshare/secret',
    'zelu://agent-connect?request=secret!',
    'zelu://action/fly?to=secret',
    'zelu://x/y?z=secret',
    'zelu://[',
  ];
  for (const link of links) new DeepLinkRouter(capabilities(), logger).handle(link);
  expect(warn.mock.calls.map((call) => call.at(-1))).toEqual([
    'routine-share',
    'routine-share',
    'agent-connect',
    ['to'],
    '/y',
    '<unparseable>',
  ]);
});

it('lets no link write log entries of its own', () => {
  const entry = '%0A2026-01-01T00:00:00.000Z%20ERROR%20forged';
  new DeepLinkRouter(capabilities(), logger).handle(`zelu://action/fly${entry}?to${entry}=moon`);
  expect(warn.mock.calls.flat(2).join()).not.toContain('\n');
});

it('follows plain clicks on links in the page, and lets no other click lead anywhere', () => {
  const shell = capabilities();
  const { rerender } = render(<DeepLinkProvider capabilities={capabilities()}>{null}</DeepLinkProvider>);
  rerender(
    <DeepLinkProvider capabilities={shell}>
      <a href="zelu://task/t1" data-zelu-deeplink="true">
        <b>Task</b>
      </a>
      <a href="#elsewhere">Other</a>
    </DeepLinkProvider>,
  );
  const task = screen.getByText('Task');
  const isLeft = (event: Event, element: Element = task) => fireEvent(element, event);
  const click = (options: MouseEventInit) => new MouseEvent('click', { bubbles: true, cancelable: true, ...options });
  expect([
    isLeft(click({})),
    isLeft(click({ ctrlKey: true })),
    isLeft(new MouseEvent('auxclick', { bubbles: true, cancelable: true, button: 1 })),
  ]).toEqual([false, false, false]);
  expect(shell.openInAppTab.mock.calls).toEqual([[{ routeId: 'task', taskId: 't1' }]]);
  expect(isLeft(click({}), screen.getByText('Other'))).toBe(true);
});

it('hands components one function for the life of the workspace', () => {
  const shells = [capabilities(), capabilities()];
  const { result, rerender } = renderHook(useDeepLink, {
    wrapper: ({ children }) => <DeepLinkProvider capabilities={shells[0] as never}>{children}</DeepLinkProvider>,
  });
  const first = result.current;
  shells.shift();
  rerender();
  result.current('zelu://for-you');
  expect([result.current === first, shells[0]?.openTab.mock.calls]).toEqual([true, [['for-you']]]);
});
