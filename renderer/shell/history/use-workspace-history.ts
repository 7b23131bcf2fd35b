import { useEffect, useState } from 'react';
import { isEqual } from '../../../common/equal.ts';
import { onAccountChange, Store, useStore } from '../../store.ts';
import type { ChatSession } from '../../workspace/chat-records.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { parseWorkspaceUrl, routeDetailTargetToUrl, type WorkspaceLocation } from '../../workspace/navigation/urls.ts';
import type { RemovableTarget } from '../../workspace/record-removal.tsx';
import { confirmDiscard, unsavedScreenKeys } from '../../workspace/unsaved-edits.ts';
import {
  activePath,
  currentEntry,
  FOR_YOU_URL,
  type HistoryEntry,
  initialWorkspaceHistory,
  lastChat,
  type WorkspaceHistoryAction,
  type WorkspaceHistoryState,
  workspaceHistoryReducer,
} from './reducer.ts';

/** A page that stays mounted. */
export interface LiveEntry {
  readonly key: number;
  readonly location: WorkspaceLocation;
  readonly outputChat?: ChatSession;
  /** Grows each time the page is asked to open while it shows. */
  readonly reactivationNonce: number;
}

/** The history of this window's workspace, and every way to move in it. */
export function useWorkspaceHistory() {
  const [history] = useState(() => new WorkspaceHistory(initialWorkspaceHistory()));
  const state = useStore(history);
  const liveEntries = useSameWhileEqual(liveEntriesOf(state));
  const { url, routeId, detailTarget } = locationOf(currentEntry(state));

  // An account's pages end with it, however the next one came to be signed in.
  useEffect(() => onAccountChange(history.operations.resetToForYou), [history]);
  // Runs after the workspace has been drawn with the change.
  useEffect(() => {
    if (state.transition !== 'none') history.perform({ type: 'clear-transition' });
  }, [history, state]);

  const chat = routeId === 'chat' ? detailTarget : chatTabTarget(state);
  return {
    /** The chat for a message that names none. When this is missing, too, the message begins a new chat. */
    resumedChatId: chat?.routeId === 'chat' ? chat.chatId : undefined,
    currentKey: currentEntry(state).key,
    transition: state.transition,
    activeTabId: state.activeTab,
    activeRouteId: routeId,
    activeUrl: url,
    activeDetailTarget: detailTarget,
    /** The page with which every account begins. */
    isFirstPage: url === FOR_YOU_URL,
    canGoBack: activePath(state).length > 1,
    liveEntries,
    ...history.operations,
  };
}

function chatTabTarget(state: WorkspaceHistoryState) {
  const entry = lastChat(state);
  return entry && locationOf(entry).detailTarget;
}

class WorkspaceHistory extends Store<WorkspaceHistoryState> {
  #isAsking = false;

  readonly operations = {
    /** Answers false at the root of a tab. */
    goBack: (): boolean => {
      const canGoBack = activePath(this.getSnapshot()).length > 1;
      this.perform({ type: 'back' });
      return canGoBack;
    },
    /** From the sidebar and the shortcuts. */
    openTopRoute: (target: WorkspaceOpenTarget) => this.perform({ type: 'open-route', target }),
    /** From inside a page. */
    openTarget: (target: WorkspaceOpenTarget) => this.perform({ type: 'push-target', target }),
    /** Opens something that a chat has made. Going back leads to that chat. */
    openOutput: (target: WorkspaceOpenTarget, chat: ChatSession) => this.perform({ type: 'open-output', target, chat }),
    /** From links, notifications, search and other windows. */
    openTargetFromExternal: (target: WorkspaceOpenTarget) => this.perform({ type: 'open-external', target }),
    resumeChat: () => this.perform({ type: 'resume-chat' }),
    /** For a page that has deleted the record it shows. */
    removeRecord: (target: RemovableTarget) => this.perform({ type: 'remove-record', target }),
    bindChatSession: (key: number, chatId: number, chatType: string) =>
      this.perform({ type: 'bind-chat', key, url: routeDetailTargetToUrl({ routeId: 'chat', chatId, chatType }) }),
    resetToForYou: () => this.perform({ type: 'reset-to-for-you' }),
  };

  /** Asks first when the user would lose unsaved edits by it. */
  perform(action: WorkspaceHistoryAction): void {
    const before = this.#withUnsavedKeys();
    const after = workspaceHistoryReducer(before, action);
    // A deleted record has nothing left to save, and a new account none of the last one's pages.
    const isAsked = action.type !== 'remove-record' && action.type !== 'reset-to-for-you';
    if (isAsked && losesEdits(before, after)) void this.#ask(action, currentEntry(before).key);
    else if (after !== before) this.set(after);
  }

  async #ask(action: WorkspaceHistoryAction, pageKey: number): Promise<void> {
    if (this.#isAsking) return;
    this.#isAsking = true;
    const isConfirmed = await confirmDiscard();
    this.#isAsking = false;
    const state = this.#withUnsavedKeys();
    // The user may have gone to another page while the question was open, and the action was meant for the first one.
    if (isConfirmed && currentEntry(state).key === pageKey) this.set(workspaceHistoryReducer(state, action));
  }

  #withUnsavedKeys(): WorkspaceHistoryState {
    return { ...this.getSnapshot(), unsavedKeys: unsavedScreenKeys() };
  }
}

function losesEdits(before: WorkspaceHistoryState, after: WorkspaceHistoryState): boolean {
  const keysOf = ({ paths }: WorkspaceHistoryState) => [...paths.values()].flat().map(({ key }) => key);
  const kept = new Set(keysOf(after));
  return keysOf(before).some((key) => before.unsavedKeys.has(key) && !kept.has(key));
}

const liveEntriesOf = ({ paths, liveKeys, reactivations }: WorkspaceHistoryState): LiveEntry[] =>
  [...paths.values()]
    .flat()
    .filter(({ key }) => liveKeys.includes(key))
    .map((entry) => ({
      key: entry.key,
      location: locationOf(entry),
      ...(entry.outputChat && { outputChat: entry.outputChat }),
      reactivationNonce: reactivations.get(entry.key) ?? 0,
    }));

const FOR_YOU: WorkspaceLocation = { url: FOR_YOU_URL, routeId: 'for-you', detailTarget: null };
const locationOf = ({ url }: HistoryEntry): WorkspaceLocation => parseWorkspaceUrl(url) ?? FOR_YOU;

/** Answers the same object as before while the value is equal, so that components don't draw again. */
function useSameWhileEqual<T>(value: T): T {
  const [kept, keep] = useState(value);
  if (isEqual(kept, value)) return kept;
  keep(value);
  return value;
}
