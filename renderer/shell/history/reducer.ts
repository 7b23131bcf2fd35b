import type { ChatSession } from '../../workspace/chat-records.ts';
import {
  type RouteDetailTarget,
  type WorkspaceOpenTarget,
  type WorkspaceTopRouteId,
  workspaceDetailParentRoute,
} from '../../workspace/navigation/targets.ts';
import { workspaceOpenTargetToUrl, workspaceRouteToUrl } from '../../workspace/navigation/urls.ts';
import type { RemovableTarget } from '../../workspace/record-removal.tsx';

/**
 * The history of the workspace. Each top route has a tab, each tab a stack of pages, and the top page of the
 * active tab is the one that shows. Few pages stay mounted ("live"); the others are built anew when they return.
 */

export interface HistoryEntry {
  /** Never used again, not even after a reset. */
  readonly key: number;
  readonly url: string;
  /** The chat that made what the page shows, when the page was opened from there. */
  readonly outputChat?: ChatSession;
}

type NewPage = Omit<HistoryEntry, 'key'>;

export interface WorkspaceHistoryState {
  /** Root first. A stack is never empty. */
  readonly paths: ReadonlyMap<WorkspaceTopRouteId, readonly HistoryEntry[]>;
  readonly activeTab: WorkspaceTopRouteId;
  /** The active tab first. */
  readonly recentTabs: readonly WorkspaceTopRouteId[];
  readonly nextKey: number;
  /** How the surface shows the latest change. */
  readonly transition: 'none' | 'push' | 'pop';
  /** How often each live page was asked to open while it was already showing. */
  readonly reactivations: ReadonlyMap<number, number>;
  readonly liveKeys: readonly number[];
  /** Pages with unsaved edits stay live however far away the user goes. */
  readonly unsavedKeys: ReadonlySet<number>;
}

export type WorkspaceHistoryAction =
  | { readonly type: 'open-route' | 'push-target' | 'open-external'; readonly target: WorkspaceOpenTarget }
  | { readonly type: 'open-output'; readonly target: WorkspaceOpenTarget; readonly chat: ChatSession }
  | { readonly type: 'remove-record'; readonly target: RemovableTarget }
  | { readonly type: 'bind-chat'; readonly key: number; readonly url: string }
  | { readonly type: 'resume-chat' | 'back' | 'reset-to-for-you' | 'clear-transition' };

type State = WorkspaceHistoryState;
type Transition = State['transition'];

export const MAX_TAB_PATH_ENTRIES = 50;
const MAX_ACTIVE_TAB_PAGES = 3;
const MAX_BACKGROUND_TAB_PAGES = 2;
const MEMORY_URL = workspaceRouteToUrl('memory');
const CHAT_LANDING_URL = workspaceRouteToUrl('chat');

export const FOR_YOU_URL = workspaceRouteToUrl('for-you');

/** Every account begins with the home page. */
export const initialWorkspaceHistory = (key = 0): State => ({
  paths: new Map([['for-you', [{ key, url: FOR_YOU_URL }]]]),
  activeTab: 'for-you',
  recentTabs: ['for-you'],
  nextKey: key + 1,
  transition: 'none',
  reactivations: new Map(),
  liveKeys: [key],
  unsavedKeys: new Set(),
});

export const activePath = ({ paths, activeTab }: State) => paths.get(activeTab) as readonly HistoryEntry[];
export const currentEntry = (state: State) => activePath(state).at(-1) as HistoryEntry;

/** The chat that the chat tab shows, or that lies below what was opened from it. */
export const lastChat = ({ paths }: State): HistoryEntry | undefined => paths.get('chat')?.[0];

export function workspaceHistoryReducer(state: State, action: WorkspaceHistoryAction): State {
  switch (action.type) {
    case 'open-route':
      return typeof action.target === 'string' ? openSidebarTab(state, action.target) : openDetailInOwnTab(state, action.target);
    case 'open-output': {
      const url = workspaceOpenTargetToUrl(action.target);
      if (currentEntry(state).url === url) return reactivated(state, action.chat);
      return pushOnActiveTab(state, { url, outputChat: action.chat });
    }
    case 'push-target':
      return pushTarget(state, action.target);
    case 'open-external':
      return openExternal(state, action.target);
    case 'resume-chat':
      // Without what was opened from the chat: whoever sends a message there wants to see the answer.
      return withTabPath(state, 'chat', [lastChat(state) ?? rootOf(state, 'chat')], 'none');
    case 'remove-record':
      return removeRecord(state, action.target);
    case 'bind-chat':
      return bindChat(state, action.key, action.url);
    case 'back':
      return activePath(state).length > 1 ? withTabPath(state, state.activeTab, activePath(state).slice(0, -1), 'pop') : state;
    case 'reset-to-for-you':
      return initialWorkspaceHistory(state.nextKey);
    case 'clear-transition':
      return state.transition === 'none' ? state : { ...state, transition: 'none' };
  }
}

// Opening

/** From inside a page. */
function pushTarget(state: State, target: WorkspaceOpenTarget): State {
  const url = workspaceOpenTargetToUrl(target);
  const isCurrent = currentEntry(state).url === url;
  if (typeof target === 'string') {
    if (isCurrent) return reactivated(state);
    const isOpenedFromMemory = target === 'memory.about-you' && currentEntry(state).url === MEMORY_URL;
    return isOpenedFromMemory ? pushOnActiveTab(state, { url }) : landOnTabRoot(state, target, 'push');
  }
  const wantsOwnTab = target.routeId === 'sidekick' && target.openInOwnTab === true;
  if (isCurrent && !(wantsOwnTab && state.activeTab !== 'sidekick')) return reactivated(state);
  return wantsOwnTab || target.routeId === 'chat' ? openDetailInOwnTab(state, target) : pushOnActiveTab(state, { url });
}

/** From outside the workspace's pages. */
function openExternal(state: State, target: WorkspaceOpenTarget): State {
  if (typeof target !== 'string') return openDetailInOwnTab(state, target);
  const isCurrent = currentEntry(state).url === workspaceOpenTargetToUrl(target);
  return isCurrent && target !== 'chat' ? reactivated(state) : landOnTabRoot(state, target, 'none');
}

function openSidebarTab(state: State, tab: WorkspaceTopRouteId): State {
  if (tab === 'chat') return landOnTabRoot(state, tab, 'none');
  if (tab !== state.activeTab) return showTab(state, tab);
  return activePath(state).length > 1 ? landOnTabRoot(state, tab, 'none') : state;
}

/** As the user left it. */
const showTab = (state: State, tab: WorkspaceTopRouteId): State =>
  withTabPath(state, tab, state.paths.get(tab) ?? [rootOf(state, tab)], 'none');

/** The chat's root is a new chat every time. */
const landOnTabRoot = (state: State, tab: WorkspaceTopRouteId, transition: Transition): State =>
  withTabPath(state, tab, [tab === 'chat' ? { url: CHAT_LANDING_URL } : rootOf(state, tab)], transition);

function openDetailInOwnTab(state: State, target: RouteDetailTarget): State {
  const url = workspaceOpenTargetToUrl(target);
  if (target.routeId === 'chat') return selectChatSession(state, url);
  // The to-dos belong to the chat that is open, so they open above it in its tab.
  if (target.routeId === 'my-todos') return pushOnActiveTab(state, { url });
  const tab = workspaceDetailParentRoute(target);
  const path = state.paths.get(tab) ?? [];
  const root = rootOf(state, tab);
  const top = path.at(-1);
  const isShown = top?.url === url;
  if (isShown && path.length === 2 && path[0] === root) return tab === state.activeTab ? reactivated(state) : showTab(state, tab);
  return withTabPath(state, tab, [root, isShown ? top : { url }], 'push');
}

/** The chat stands alone in its tab, so that Back never walks through other chats. */
function selectChatSession(state: State, url: string): State {
  const open = state.paths.get('chat')?.find((entry) => entry.url === url);
  return withTabPath(state, 'chat', [open ?? { url }], 'none');
}

function pushOnActiveTab(state: State, page: NewPage): State {
  const path = activePath(state);
  const kept = path.length < MAX_TAB_PATH_ENTRIES ? path : [...path.slice(0, 1), ...path.slice(2 - MAX_TAB_PATH_ENTRIES)];
  return withTabPath(state, state.activeTab, [...kept, page], 'push');
}

/** The page that is asked for already shows. */
function reactivated(state: State, outputChat?: ChatSession): State {
  const { key, url } = currentEntry(state);
  return {
    ...state,
    paths: new Map(state.paths).set(state.activeTab, [...activePath(state).slice(0, -1), { key, url, ...(outputChat && { outputChat }) }]),
    transition: 'none',
    reactivations: new Map(state.reactivations).set(key, (state.reactivations.get(key) ?? 0) + 1),
  };
}

// Changing what is there

function removeRecord(state: State, target: RemovableTarget): State {
  const page = pagePath(workspaceOpenTargetToUrl(target));
  const isRecord = ({ url }: HistoryEntry) => pagePath(url) === page;
  if (![...state.paths.values()].flat().some(isRecord)) return state;
  let { nextKey } = state;
  const paths = new Map(state.paths);
  for (const [tab, path] of paths) {
    const rest = path.filter((entry) => !isRecord(entry));
    paths.set(tab, rest.length > 0 ? rest : [{ key: nextKey++, url: workspaceRouteToUrl(tab) }]);
  }
  return committed(state, { paths, nextKey, transition: isRecord(currentEntry(state)) ? 'pop' : 'none' });
}

const pagePath = (url: string) => url.split('?', 1)[0];

/** A new chat has got its session. Its page stays as it is. */
function bindChat(state: State, key: number, url: string): State {
  for (const [tab, path] of state.paths) {
    const index = path.findIndex((entry) => entry.key === key && entry.url === CHAT_LANDING_URL);
    const entry = path[index];
    if (entry) return { ...state, paths: new Map(state.paths).set(tab, path.with(index, { ...entry, url })) };
  }
  return state;
}

/** The tab's own page, kept when it is there. */
function rootOf({ paths }: State, tab: WorkspaceTopRouteId): HistoryEntry | NewPage {
  const url = workspaceRouteToUrl(tab);
  const root = paths.get(tab)?.[0];
  return root?.url === url ? root : { url };
}

/** Shows a tab with this stack. */
function withTabPath(
  state: State,
  activeTab: WorkspaceTopRouteId,
  pages: readonly (HistoryEntry | NewPage)[],
  transition: Transition,
): State {
  let { nextKey } = state;
  const path = pages.map((page) => ('key' in page ? page : { key: nextKey++, ...page }));
  return committed(state, { paths: new Map(state.paths).set(activeTab, path), activeTab, nextKey, transition });
}

function committed(state: State, change: Partial<State>): State {
  const next = { ...state, ...change };
  const recentTabs = [next.activeTab, ...state.recentTabs.filter((tab) => tab !== next.activeTab)];
  const liveKeys = nextLiveKeys({ ...next, recentTabs });
  const reactivations = new Map([...state.reactivations].filter(([key]) => liveKeys.includes(key)));
  return { ...next, recentTabs, liveKeys, reactivations };
}

/** The pages to keep mounted. A page that was unmounted is mounted again only when it becomes the current one. */
function nextLiveKeys(state: State): number[] {
  const { paths, recentTabs, liveKeys, unsavedKeys } = state;
  const current = currentEntry(state);
  const isLive = (entry?: HistoryEntry) => entry !== undefined && (entry === current || liveKeys.includes(entry.key));
  const live = [
    ...activePath(state).filter(isLive).slice(-MAX_ACTIVE_TAB_PAGES),
    ...recentTabs.slice(1, 1 + MAX_BACKGROUND_TAB_PAGES).flatMap((tab) => paths.get(tab)?.slice(-1).filter(isLive) ?? []),
    ...[...paths.values()].flat().filter((entry) => unsavedKeys.has(entry.key) && isLive(entry)),
  ];
  return [...new Set(live.map(({ key }) => key))].sort((one, other) => one - other);
}
