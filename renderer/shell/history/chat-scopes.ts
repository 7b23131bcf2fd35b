import { useMemo } from 'react';
import type { ChatSession } from './reducer.ts';
import type { LiveEntry } from './use-workspace-history.ts';

/** A place of the workspace that holds a conversation of its own, and what that begins with; null begins a new chat. */
export interface WorkspaceChatScope<Target = never> {
  readonly key: string;
  readonly target: { readonly kind: 'session'; readonly session: ChatSession } | Target | null;
}

/** The conversations that the workspace keeps, and the key under which each live page finds its own. */
export function useWorkspaceChatScopes<Target = never>(
  liveEntries: readonly LiveEntry[],
  askPanelKey: string | null = null,
  askPanelTarget: Target | null = null,
) {
  return useMemo(() => {
    const runtimeKeys = new Map(liveEntries.map(({ key }) => [key, runtimeKey(key)]));
    const scopes: WorkspaceChatScope<Target>[] = [
      // For chats that begin outside a chat page, and for the page that listens.
      { key: 'shell', target: null },
      { key: 'listening', target: null },
      ...liveEntries.filter(({ location }) => location.routeId === 'chat').map(chatPageScope),
      ...(askPanelKey === null ? [] : [{ key: `ask:${askPanelKey}`, target: askPanelTarget }]),
    ];
    return { scopes, runtimeKeys };
  }, [liveEntries, askPanelKey, askPanelTarget]);
}

const runtimeKey = (entryKey: number) => `page:${entryKey}`;

function chatPageScope({ key, location: { detailTarget } }: LiveEntry): WorkspaceChatScope {
  if (detailTarget?.routeId !== 'chat') return { key: runtimeKey(key), target: null };
  const { chatId, chatType } = detailTarget;
  return { key: runtimeKey(key), target: { kind: 'session', session: { chatId, chatType } } };
}
