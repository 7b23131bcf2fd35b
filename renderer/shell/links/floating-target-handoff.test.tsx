// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import {
  openAgentSignInInMainWindow,
  openSharedRoutineInMainWindow,
  openWorkspaceTargetInMainWindow,
  sendCardMessageInMainWindow,
} from '../../pill/requests.ts';
import { useFloatingWorkspaceTargetHandoff } from './floating-target-handoff.ts';

it('does in the main window what the pill asks for', () => {
  let tell = (_: unknown) => {};
  const floatingWindow = {
    openWorkspaceTarget: async (target: unknown) => tell(target),
    onWorkspaceTargetRequested: (listener: typeof tell) => {
      tell = listener;
      return () => {};
    },
  };
  vi.stubGlobal('zelu', { floatingWindow });
  const shell = { openTarget: vi.fn(), sendChatMessage: vi.fn(), openSharedRoutine: vi.fn(), openAgentSignIn: vi.fn() };
  renderHook(() => useFloatingWorkspaceTargetHandoff(shell));

  openWorkspaceTargetInMainWindow({ routeId: 'task', taskId: '7' });
  sendCardMessageInMainWindow('Yes & no', { chatId: 3 });
  openSharedRoutineInMainWindow('abc_DEF-123');
  openAgentSignInInMainWindow('h-1');
  openWorkspaceTargetInMainWindow('zelu://nowhere');
  expect(shell.openTarget.mock.calls).toEqual([[{ routeId: 'task', taskId: '7' }]]);
  expect(shell.sendChatMessage.mock.calls).toEqual([['Yes & no', undefined, 3]]);
  expect(shell.openSharedRoutine.mock.calls).toEqual([['abc_DEF-123']]);
  expect(shell.openAgentSignIn.mock.calls).toEqual([['h-1']]);
});
