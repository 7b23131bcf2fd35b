import { useMemo } from 'react';
import type { ChatSession } from '../../workspace/chat-records.ts';
import type { LiveEntry } from './use-workspace-history.ts';

/** A place of the workspace that holds a conversation of its own, and what that begins with; null begins a new chat. */
export interface WorkspaceChatScope<Target = never> {
  readonly key: string;
  readonly target: { readonly kind: 'session'; readonly session: ChatSession } | Target | null;
  /** Where unsent text is kept before there is a chat. */
  readonly place?: string;
}

/** The panel beside a page in which the user asks about it. */
export interface AskPanelScope<Target> {
  /** Null before the panel was first opened. */
  readonly panelKey: string | null;
  readonly pageUrl: string | null;
  readonly target: Target | null;
}

/** The conversations that the workspace keeps, and the key under which each live page finds its own. */
export function useWorkspaceChatScopes<Target = never>(
  liveEntries: readonly LiveEntry[],
  { panelKey, pageUrl, target }: AskPanelScope<Target> = NO_PANEL,
) {
  return useMemo(() => {
    const runtimeKeys = new Map(liveEntries.map(({ key }) => [key, runtimeKey(key)]));
    const scopes: WorkspaceChatScope<Target>[] = [
      // For chats that begin outside a chat page, and for the page that listens.
      { key: 'shell', target: null },
      { key: 'listening', target: null, place: 'listening' },
      ...liveEntries.filter(({ location }) => location.routeId === 'chat').map(chatPageScope),
      ...(panelKey === null ? [] : [{ key: askScopeKey(panelKey), target, ...(pageUrl !== null && { place: pageUrl }) }]),
    ];
    return { scopes, runtimeKeys };
  }, [liveEntries, panelKey, pageUrl, target]);
}

const NO_PANEL = { panelKey: null, pageUrl: null, target: null };

export const askScopeKey = (panelKey: string) => `ask:${panelKey}`;
const runtimeKey = (entryKey: number) => `page:${entryKey}`;

function chatPageScope({ key, location: { detailTarget } }: LiveEntry): WorkspaceChatScope {
  if (detailTarget?.routeId !== 'chat') return { key: runtimeKey(key), target: null };
  const { chatId, chatType } = detailTarget;
  return { key: runtimeKey(key), target: { kind: 'session', session: { chatId, chatType } } };
}
