// @vitest-environment jsdom

import { act, cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeChatBridge } from '../../../tests/support/chat-bridge.ts';
import { type ChatRuntime, useChatRuntimeObject } from '../../chat/runtime/chat-runtime.ts';
import { WorkspaceChatRuntimeBoundary, WorkspaceChatRuntimeProvider } from '../../chat/runtime/workspace-runtimes.tsx';
import { useHomeReferenceRecovery } from '../../home/chats/use-home-reference-recovery.ts';
import { startI18n } from '../../i18n/language.ts';
import { toastQueue } from '../../ui/notices/toast-queue.ts';
import type { HomeContext } from '../../workspace/ask-zelu.ts';
import type { AskPanelTarget } from './ask-panel-target.ts';
import { useAskPanelSession } from './use-ask-panel-session.ts';

startI18n();

let bridge: FakeChatBridge;
let runtime: ChatRuntime;
const onSessionBound = vi.fn();

function Panel({ target }: { target: AskPanelTarget | null }) {
  runtime = useChatRuntimeObject();
  useAskPanelSession({ state: 'visible', target, onSessionBound });
  useHomeReferenceRecovery(target?.home);
  return null;
}

const scopes = [
  { key: 'shell', target: null },
  { key: 'ask:a#0', target: null, place: 'a' },
];
const workspace = (target: AskPanelTarget | null, isOpen = true) => (
  <WorkspaceChatRuntimeProvider scopes={scopes} activeScopeKey="shell" accountId="ada" onSessionBound={() => {}}>
    {isOpen && (
      <WorkspaceChatRuntimeBoundary runtimeKey="ask:a#0">
        <Panel target={target} />
      </WorkspaceChatRuntimeBoundary>
    )}
  </WorkspaceChatRuntimeProvider>
);
const settle = () => act(async () => {});

beforeEach(() => {
  localStorage.clear();
  bridge = new FakeChatBridge().install();
});
afterEach(() => {
  cleanup();
  toastQueue.clear();
  vi.clearAllMocks();
  vi.unstubAllGlobals();
});

it('goes on with a message whose chat was created while the panel was closed', async () => {
  const { rerender } = render(workspace(null));
  act(() => runtime.getChat().send('Hello'));
  rerender(workspace(null, false));
  act(() => bridge.ready());
  await settle();
  rerender(workspace(null));
  expect(onSessionBound.mock.calls).toEqual([[{ chatId: 7, chatType: 'main_chat' }]]);
});

it('keeps a file whose message isn’t sent yet when it is closed, and counts its chat as none', async () => {
  const { rerender } = render(workspace(null));
  act(() => runtime.getChat().attachFiles([new File(['x'], 'a.txt')]));
  await settle();
  rerender(workspace(null, false));
  rerender(workspace(null));
  expect(runtime.getControls().attachments).toMatchObject([{ fileName: 'a.txt' }]);
  expect(onSessionBound).not.toHaveBeenCalled();
});

it('offers to read an item again that may have changed since, and keeps the text', async () => {
  const reference = (title: string) => ({ title, refer: { home_content: { kind: 'recap', title } as const } });
  const refreshReference = vi.fn<NonNullable<HomeContext['refreshReference']>>().mockResolvedValue(undefined);
  const home = { title: 'Recap', refreshReference };
  render(workspace({ kind: 'session', session: { chatId: 8, chatType: 'main_chat' }, home }));
  act(() => bridge.ready());
  await settle();
  act(() => runtime.composer.stageHomeReference(reference('Old')));
  act(() => runtime.composer.value.getSnapshot().setDraft('Why?'));
  bridge.sendMessage.mockResolvedValue({ ok: false, reason: 'refused' });
  await act(async () => runtime.composer.value.getSnapshot().submit());
  const notice = () => toastQueue.getSnapshot().map(({ content: { title, description } }) => `${title} ${description ?? ''}`);
  const refresh = () => act(async () => toastQueue.getSnapshot()[0]?.content.action?.onClick());
  expect(notice()).toEqual([expect.stringMatching(/^Message wasn’t sent Your draft is saved/)]);
  await refresh();
  expect(notice()).toEqual([expect.stringContaining('no longer available')]);
  refreshReference.mockResolvedValue(reference('New'));
  await refresh();
  expect(notice()).toEqual([expect.stringContaining('Reference updated')]);
  expect(runtime.composer.value.getSnapshot()).toMatchObject({ draft: 'Why?', pageReference: { title: 'New' } });
});
