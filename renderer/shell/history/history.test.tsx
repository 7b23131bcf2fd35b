// @vitest-environment jsdom
import { act, cleanup, render, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { announceAccountChange } from '../../store.ts';
import { dismissAllAlerts, getActiveAlert } from '../../ui/dialogs/alert-queue.ts';
import { ScreenStack } from '../../ui/transitions/screen-stack.tsx';
import { parseWorkspaceUrl, type WorkspaceLocation } from '../../workspace/navigation/urls.ts';
import { unsavedScreenKeys, useUnsavedEdits } from '../../workspace/unsaved-edits.ts';
import { useWorkspaceChatScopes } from './chat-scopes.ts';
import { restoreShellState, useShellStatePersistence } from './shell-state.ts';
import { useWorkspaceHistory } from './use-workspace-history.ts';

startI18n();
afterEach(cleanup);

const task = (taskId: string) => ({ routeId: 'task', taskId }) as const;

function Editor({ unsaved }: { unsaved: boolean }) {
  useUnsavedEdits(unsaved);
  return null;
}

/** The user's answer to the question that shows. */
async function answer(isConfirmed: boolean): Promise<void> {
  const question = getActiveAlert();
  if (question?.kind !== 'confirm') throw new Error('No question shows');
  await act(async () => {
    question.resolve(isConfirmed);
    dismissAllAlerts();
  });
}

type History = ReturnType<typeof useWorkspaceHistory>;

/** A screen for each live page. The pages with these keys hold unsaved text. */
function Workspace({ editedKeys, onDraw }: { editedKeys: readonly number[]; onDraw(history: History): void }) {
  const history = useWorkspaceHistory();
  onDraw(history);
  return (
    <ScreenStack
      entries={history.liveEntries}
      currentKey={history.currentKey}
      transition={history.transition}
      renderScreen={({ key }) => <Editor unsaved={editedKeys.includes(key)} />}
    />
  );
}

describe('useWorkspaceHistory', () => {
  function setUp(...editedKeys: number[]) {
    let history!: History;
    const keep = (drawn: History) => {
      history = drawn;
    };
    render(<Workspace editedKeys={editedKeys} onDraw={keep} />);
    return { do: (move: (operations: History) => unknown) => act(async () => move(history)), get: () => history };
  }

  it('moves, and keeps the list of pages while nothing in it has changed', async () => {
    const workspace = setUp();
    expect(workspace.get().goBack()).toBe(false);
    await workspace.do((history) => history.openTarget(task('a')));
    const { activeUrl, activeTabId, activeRouteId, canGoBack, transition, liveEntries } = workspace.get();
    expect([activeUrl, activeTabId, activeRouteId, canGoBack, transition]).toEqual(['/task/a', 'for-you', 'task', true, 'none']);
    expect(liveEntries.map(({ key, location }) => [key, location.url])).toEqual([
      [0, '/for-you'],
      [1, '/task/a'],
    ]);
    await workspace.do((history) => history.removeRecord(task('b')));
    expect(workspace.get().liveEntries).toBe(liveEntries);
    await workspace.do((history) => history.openTarget(task('a')));
    expect(workspace.get().liveEntries[1]?.reactivationNonce).toBe(1);
  });

  it('keeps a page with unsaved text, and asks before it goes', async () => {
    const workspace = setUp(1);
    for (const id of ['a', 'b', 'c', 'd', 'e']) await workspace.do((history) => history.openTarget(task(id)));
    expect(workspace.get().liveEntries.map(({ key }) => key)).toEqual([1, 3, 4, 5]);
    for (let step = 0; step < 4; step++) await workspace.do((history) => history.goBack());
    expect([workspace.get().currentKey, getActiveAlert()]).toEqual([1, null]);

    await workspace.do((history) => history.goBack());
    await workspace.do((history) => history.goBack());
    await answer(false);
    expect([workspace.get().currentKey, getActiveAlert()]).toEqual([1, null]);
    await workspace.do((history) => history.goBack());
    await answer(true);
    expect(workspace.get().currentKey).toBe(0);
  });

  it('does nothing for a confirmed question whose page no longer shows', async () => {
    const workspace = setUp(1);
    await workspace.do((history) => history.openTarget(task('a')));
    await workspace.do((history) => history.goBack());
    await workspace.do((history) => history.openTopRoute('memory'));
    await answer(true);
    await workspace.do((history) => history.openTopRoute('sidekick'));
    expect([...unsavedScreenKeys()]).toEqual([1]);
  });

  it('starts over for another account, without a question', async () => {
    const workspace = setUp(1);
    await workspace.do((history) => history.openTarget(task('a')));
    await workspace.do(announceAccountChange);
    expect([workspace.get().activeUrl, workspace.get().currentKey, getActiveAlert()]).toEqual(['/for-you', 2, null]);
  });
});

it('gives every chat page a conversation of its own', () => {
  const entries = ['/for-you', '/chat', '/chat?chat_id=7&chat_type=main_chat'].map((url, key) => ({
    key,
    location: parseWorkspaceUrl(url) as WorkspaceLocation,
    reactivationNonce: 0,
  }));
  const askPanel = { panelKey: '/memory#1', pageUrl: '/memory', target: 'new' };
  const { scopes, runtimeKeys } = renderHook(() => useWorkspaceChatScopes(entries, askPanel)).result.current;
  expect(scopes).toEqual([
    { key: 'shell', target: null },
    { key: 'listening', target: null, place: 'listening' },
    { key: 'page:1', target: null },
    { key: 'page:2', target: { kind: 'session', session: { chatId: 7, chatType: 'main_chat' } } },
    { key: 'ask:/memory#1', target: 'new', place: '/memory' },
  ]);
  expect(runtimeKeys.get(0)).toBe('page:0');
});

describe('the shell’s state', () => {
  beforeEach(() => localStorage.clear());

  it.each([
    [undefined, false, false],
    ['{"sidebarCollapsed":true,"memoryExpanded":true}', true, true],
    ['{"sidebarCollapsed":"true","memoryExpanded":1}', false, false],
    ['{"sidebarCollapsed":', false, false],
    ['null', false, false],
  ])('reads %s', (stored, sidebarCollapsed, memoryExpanded) => {
    if (stored) localStorage.setItem('zelu.shell-state.v1', stored);
    expect(restoreShellState()).toEqual({ sidebarCollapsed, memoryExpanded });
  });

  it('is kept for the next start', () => {
    const state = { sidebarCollapsed: true, memoryExpanded: false };
    renderHook(() => useShellStatePersistence(state));
    expect(restoreShellState()).toEqual(state);
  });
});
