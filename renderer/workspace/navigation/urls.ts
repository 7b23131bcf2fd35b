import {
  isWorkspaceTopRouteId,
  listeningRecapViewedSource,
  RECAP_TABS,
  type RouteDetailTarget,
  type WorkspaceEntityKind,
  type WorkspaceOpenTarget,
  type WorkspaceRouteId,
  type WorkspaceTopRouteId,
  workspaceEntityTarget,
} from './targets.ts';

/**
 * Every place of the workspace has one URL, such as "/memory/file/f1". No address bar ever shows it:
 * the history keeps its pages by URL, and two targets are the same when their URLs are.
 */

export const WORKSPACE_ROUTE_URLS = {
  'for-you': '/for-you',
  sidekick: '/sidekick',
  memory: '/memory',
  'memory.listening-recap': '/memory/listening-recap',
  'memory.topic': '/memory/topic',
  'memory.file': '/memory/file',
  'memory.people': '/memory/people',
  'memory.skill': '/memory/skill',
  'memory.about-you': '/memory/about-you',
  chat: '/chat',
} as const satisfies Record<WorkspaceTopRouteId, string>;

export const workspaceRouteToUrl = (routeId: WorkspaceTopRouteId): string => WORKSPACE_ROUTE_URLS[routeId];

/** Ids come from links, which may hold anything. This can't be encoded. */
const HALF_CHARACTER = /\p{Surrogate}/gu;

/** Text with escaped values. */
const url = ({ raw }: TemplateStringsArray, ...values: (string | number)[]): string =>
  String.raw({ raw }, ...values.map((value) => encodeURIComponent(String(value).replace(HALF_CHARACTER, '\ufffd'))));

export function routeDetailTargetToUrl(target: RouteDetailTarget): string {
  switch (target.routeId) {
    case 'chat':
      return url`/chat?chat_id=${target.chatId}&chat_type=${target.chatType}`;
    case 'task':
      return url`/task/${target.taskId}`;
    case 'my-todos':
      return url`/my-todos/${target.chatId}`;
    case 'sidekick':
      return url`/sidekick/${target.sidekickId}`;
    case 'sidekick-template':
      return url`/sidekick?template=${target.templateId}`;
    case 'sidekick-all':
      return '/sidekick?view=all';
    case 'resource':
      return url`/resource/${target.resourceId}`;
    case 'insight':
      return url`/insight/${target.insightId}` + (target.source ? '?source=file' : '');
    case 'insight-list':
      return '/insight-list';
    case 'recap-list':
      return '/recap-list';
    case 'capture':
      return url`/capture/${target.captureId}`;
    case 'recap': {
      const { initialTab = '', recapId = '', source = '' } = target;
      const query = Object.entries({ tab: initialTab, recap_id: recapId, source }).filter(([, value]) => value);
      return url`/recap/${target.listeningChatId}` + (query.length > 0 ? `?${new URLSearchParams(query)}` : '');
    }
    case 'memory.file':
      return url`/memory/file/${target.fileId}`;
    case 'memory.topic':
      return url`/memory/topic/${target.topicId}`;
    case 'memory.people':
      return url`/memory/people/${target.personId}`;
    case 'memory.skill':
      return url`/memory/skill/${target.skillId}`;
    case 'memory.about-you':
      return url`/memory/about-you/${target.profileId}`;
  }
}

export const workspaceOpenTargetToUrl = (target: WorkspaceOpenTarget): string =>
  typeof target === 'string' ? workspaceRouteToUrl(target) : routeDetailTargetToUrl(target);

export interface WorkspaceLocation {
  /** In its one form, however the URL was written that led here. */
  readonly url: string;
  readonly routeId: WorkspaceRouteId;
  readonly detailTarget: RouteDetailTarget | null;
}

export function parseWorkspaceUrl(value: unknown): WorkspaceLocation | null {
  if (typeof value !== 'string' || !value.startsWith('/')) return null;
  let target: WorkspaceOpenTarget | null | undefined;
  try {
    const { pathname, searchParams } = new URL(value, 'zelu://workspace');
    const [page = '', ...segments] = pathname.split('/').filter(Boolean);
    target = PAGES.get(page)?.(segments, searchParams);
  } catch {
    // One malformed escape makes the whole URL unreadable.
  }
  return target ? locationOf(target) : null;
}

function locationOf(target: WorkspaceOpenTarget): WorkspaceLocation {
  const location = { url: workspaceOpenTargetToUrl(target) };
  if (typeof target === 'string') return { ...location, routeId: target, detailTarget: null };
  const { routeId } = target;
  const isRoutineList = routeId === 'sidekick-template' || routeId === 'sidekick-all';
  return { ...location, routeId: isRoutineList ? 'sidekick' : routeId, detailTarget: target };
}

/** For values from another window. A target is what its own URL names. */
export function isWorkspaceOpenTarget(value: unknown): value is WorkspaceOpenTarget {
  if (typeof value === 'string') return isWorkspaceTopRouteId(value);
  if (typeof value !== 'object' || value === null) return false;
  const named = parseWorkspaceUrl(routeDetailTargetToUrl(value as RouteDetailTarget))?.detailTarget;
  return !!named && Object.entries(named).every(([field, content]) => value[field as never] === content);
}

// Pages

/** Reads the segments that follow the page's name. */
type Page = (segments: readonly string[], query: URLSearchParams) => WorkspaceOpenTarget | null;

const place =
  (target: WorkspaceOpenTarget): Page =>
  ({ length }) =>
    length === 0 ? target : null;

/** A page of one record; without one, `list` opens. */
const entity =
  (kind: WorkspaceEntityKind, list: WorkspaceOpenTarget | null = null): Page =>
  ([id, ...more]) => {
    if (more.length > 0) return null;
    return id === undefined ? list : workspaceEntityTarget(kind, decodeURIComponent(id));
  };

function positive(text: string | null | undefined, isWhole = Number.isSafeInteger): number | null {
  const number = Number(text);
  return isWhole(number) && number > 0 ? number : null;
}

const chat: Page = ({ length }, query) => {
  if (length > 0) return null;
  if (!query.has('chat_id')) return 'chat';
  const chatId = positive(query.get('chat_id'));
  return chatId ? { routeId: 'chat', chatId, chatType: query.get('chat_type') || 'main_chat' } : null;
};

const sidekick: Page = (segments, query) => {
  if (segments.length > 0) return entity('sidekick')(segments, query);
  const templateId = query.get('template')?.trim();
  if (templateId) return { routeId: 'sidekick-template', templateId };
  return query.get('view') === 'all' ? { routeId: 'sidekick-all' } : 'sidekick';
};

const myTodos: Page = ([id, ...more]) => {
  const chatId = positive(id);
  return chatId && more.length === 0 ? { routeId: 'my-todos', chatId } : null;
};

const insight: Page = ([id, ...more], query) => {
  if (id === undefined || more.length > 0) return null;
  return { routeId: 'insight', insightId: decodeURIComponent(id), ...(query.get('source') === 'file' && { source: 'file' }) };
};

const recap: Page = ([id, ...more], query) => {
  const listeningChatId = positive(id, Number.isInteger);
  if (!listeningChatId || more.length > 0) return null;
  const initialTab = RECAP_TABS.find((tab) => tab === query.get('tab'));
  const recapId = query.get('recap_id')?.trim();
  const source = listeningRecapViewedSource(query.get('source'));
  return { routeId: 'recap', listeningChatId, ...(initialTab && { initialTab }), ...(recapId && { recapId }), ...(source && { source }) };
};

const MEMORY_SECTIONS: ReadonlyMap<string, Page> = new Map([
  ['listening-recap', place('memory.listening-recap')],
  ['topic', entity('topic', 'memory.topic')],
  ['file', entity('file', 'memory.file')],
  ['people', entity('people', 'memory.people')],
  ['skill', entity('skill', 'memory.skill')],
  ['about-you', entity('about-you', 'memory.about-you')],
]);

const memory: Page = ([section, ...segments], query) =>
  section === undefined ? 'memory' : (MEMORY_SECTIONS.get(section)?.(segments, query) ?? null);

const PAGES: ReadonlyMap<string, Page> = new Map([
  ['for-you', place('for-you')],
  ['chat', chat],
  ['task', entity('task', 'for-you')],
  ['sidekick', sidekick],
  ['my-todos', myTodos],
  ['resource', entity('resource')],
  ['capture', entity('capture')],
  ['recap-list', place({ routeId: 'recap-list' })],
  ['insight-list', place({ routeId: 'insight-list' })],
  ['insight', insight],
  ['recap', recap],
  ['memory', memory],
]);
