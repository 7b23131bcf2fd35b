import { useEffect } from 'react';
import { parseDeepLink } from '../../ui/links/deep-link.ts';
import { useLatest } from '../../use-latest.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { isWorkspaceOpenTarget } from '../../workspace/navigation/urls.ts';

export interface FloatingTargetHandoff {
  readonly openTarget: (target: WorkspaceOpenTarget) => void;
  readonly sendChatMessage: (text: string, hiddenText?: string, chatId?: number) => void;
  readonly openSharedRoutine: (token: string) => void;
  readonly openAgentSignIn: (handoff: string) => void;
}

/** Carries out links and targets that the user has pressed in the pill. They come from Zelu itself, so no question is needed. */
export function useFloatingWorkspaceTargetHandoff(handoff: FloatingTargetHandoff): void {
  const latest = useLatest(handoff);
  useEffect(
    () =>
      window.zelu?.floatingWindow?.onWorkspaceTargetRequested((target) => {
        const link = typeof target === 'string' ? parseDeepLink(target) : null;
        if (link?.kind === 'message') latest.current.sendChatMessage(link.text, link.hiddenText, link.chatId);
        else if (link?.kind === 'routine-share') latest.current.openSharedRoutine(link.token);
        else if (link?.kind === 'agent-connect') latest.current.openAgentSignIn(link.handoff);
        else if (isWorkspaceOpenTarget(target)) latest.current.openTarget(target);
      }),
    [latest],
  );
}
