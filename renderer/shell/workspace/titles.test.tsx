// @vitest-environment jsdom
import { cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { i18n } from '../../../common/i18n/i18n.ts';
import { startI18n } from '../../i18n/language.ts';
import {
  type ContentTitles,
  MAX_WORKSPACE_CONTENT_TITLES,
  useWorkspaceContentTitle,
  WorkspaceContentTitleProvider,
  withContentTitle,
} from '../../workspace/content-titles.tsx';
import { parseWorkspaceUrl, type WorkspaceLocation } from '../../workspace/navigation/urls.ts';
import { hidesPanelTitlebar, panelHeading } from './panel-heading.ts';
import { WorkspacePanelTitlebarBreadcrumb } from './panel-titlebar.tsx';
import { useSnapOnRouteChange, useTitlebarFlip } from './titlebar-motion.ts';

startI18n();
afterEach(cleanup);

it('forgets the title that was told or changed the longest ago', () => {
  let titles: ContentTitles = new Map();
  const tell = (url: string, title: string | null) => {
    titles = withContentTitle(titles, url, title);
  };
  for (let page = 0; page < MAX_WORKSPACE_CONTENT_TITLES; page++) tell(`/task/${page}`, 'Task');
  tell('/task/0', 'Renamed');
  tell('/task/1', 'Task');
  tell('/task/new', 'New');
  expect([titles.size, titles.get('/task/0'), titles.has('/task/1')]).toEqual([MAX_WORKSPACE_CONTENT_TITLES, 'Renamed', false]);
  tell('/task/0', null);
  expect(titles.has('/task/0')).toBe(false);
});

it('tells titles without their blanks, and keeps the last one while a page has none', () => {
  const report = vi.fn<(url: string, title: string | null) => void>();
  const { rerender } = renderHook(({ title }) => useWorkspaceContentTitle({ routeId: 'task', taskId: 'a/b' }, title), {
    initialProps: { title: ' Budget ' as string | null | undefined },
    wrapper: ({ children }) => <WorkspaceContentTitleProvider report={report}>{children}</WorkspaceContentTitleProvider>,
  });
  for (const title of ['Budget', undefined, '  ', null]) rerender({ title });
  expect(report.mock.calls).toEqual([
    ['/task/a%2Fb', 'Budget'],
    ['/task/a%2Fb', null],
  ]);
});

const CHAT = '/chat?chat_id=1&chat_type=main_chat';

it.each<[url: string, canGoBack: boolean, title: string, backTo: string | undefined, hidden: boolean]>([
  ['/for-you', false, '', undefined, true],
  ['/sidekick', false, '', undefined, false],
  ['/memory', true, 'Memory', 'history', false],
  ['/memory/file', false, '', 'memory', false],
  ['/memory/file/f1', false, 'Files', 'memory.file', false],
  ['/task/named', true, 'Budget', 'history', false],
  ['/task/other', false, 'Task', undefined, false],
  ['/chat', true, '', 'history', false],
  [CHAT, false, 'Lisbon', undefined, false],
])('heads %s (can go back: %s) with “%s”, and leads back to %s', (url, canGoBack, title, backTo, hidden) => {
  const location = parseWorkspaceUrl(url) as WorkspaceLocation;
  let wentTo: string | undefined;
  const heading = panelHeading({
    location,
    contentTitles: new Map([
      ['/task/named', 'Budget'],
      [CHAT, 'Lisbon'],
    ]),
    canGoBack,
    goBack: () => {
      wentTo = 'history';
    },
    openTopRoute: (route) => {
      wentTo = route;
    },
    t: i18n.t,
  });
  heading.back?.onBack();
  expect([heading.title, wentTo, hidesPanelTitlebar(location, heading.back)]).toEqual([title, backTo, hidden]);
});

it('goes back once for a press, and once for a key', () => {
  const onBack = vi.fn<() => void>();
  render(<WorkspacePanelTitlebarBreadcrumb title="Budget" back={{ label: 'Back', onBack }} />);
  const button = screen.getByRole('button', { name: 'Back' });
  const timesAfter = (event: MouseEvent) => {
    fireEvent(button, event);
    return onBack.mock.calls.length;
  };
  const counts = [
    new MouseEvent('pointerdown', { bubbles: true, button: 0 }),
    new MouseEvent('click', { bubbles: true, detail: 1 }),
    new MouseEvent('click', { bubbles: true, detail: 0 }),
    new MouseEvent('pointerdown', { bubbles: true, button: 2 }),
  ].map(timesAfter);
  expect(counts).toEqual([1, 1, 2, 2]);
});

it('knows whether the bar came or went with the latest page', () => {
  const { result, rerender } = renderHook(({ hidden, key }) => [useTitlebarFlip(hidden, key), useSnapOnRouteChange(hidden)], {
    initialProps: { hidden: true, key: 1 },
  });
  const after = (hidden: boolean, key: number) => {
    rerender({ hidden, key });
    return result.current;
  };
  expect([result.current, after(false, 2), after(false, 3)[0], after(true, 1)]).toEqual([
    [undefined, false],
    ['shown', true],
    undefined,
    ['hidden', true],
  ]);
});
