import type { ParseKeys } from 'i18next';
import { routeLabelKeys } from './primary-navigation.ts';

/** The places of the workspace: routes, and details that show one record. */

export const WORKSPACE_TOP_ROUTE_IDS = [
  'for-you',
  'sidekick',
  'memory',
  'memory.listening-recap',
  'memory.topic',
  'memory.file',
  'memory.people',
  'memory.skill',
  'memory.about-you',
  'chat',
] as const;
export type WorkspaceTopRouteId = (typeof WORKSPACE_TOP_ROUTE_IDS)[number];

/** Routes that exist only with a record, or as lists that other pages open. */
export const HIDDEN_WORKSPACE_ROUTE_LABEL_KEYS = {
  resource: 'workspace.hidden.resource.label',
  capture: 'workspace.hidden.capture.label',
  task: 'task.title',
  'my-todos': 'task.tabs.my',
  recap: 'workspace.hidden.recap.label',
  insight: 'workspace.hidden.insight.label',
  'insight-list': 'workspace.hidden.insightList.label',
  'recap-list': 'navigation.memory.listeningRecap.label',
} as const satisfies Record<string, ParseKeys>;
type HiddenWorkspaceRouteId = keyof typeof HIDDEN_WORKSPACE_ROUTE_LABEL_KEYS;

export type WorkspaceRouteId = WorkspaceTopRouteId | HiddenWorkspaceRouteId;

export const isWorkspaceTopRouteId = (id: string): id is WorkspaceTopRouteId => WORKSPACE_TOP_ROUTE_IDS.some((each) => each === id);

export const workspaceRouteLabelKey = (routeId: WorkspaceRouteId) =>
  isWorkspaceTopRouteId(routeId) ? routeLabelKeys[routeId] : HIDDEN_WORKSPACE_ROUTE_LABEL_KEYS[routeId];

export const RECAP_TABS = ['transcript', 'summary', 'timeline', 'routine'] as const;
export type RecapTab = (typeof RECAP_TABS)[number];

const RECAP_VIEWED_SOURCES = ['zelu_panel', 'topic', 'chronicle', 'insight', 'file_preview', 'unknown'] as const;
/** Where the user was when opening a recap. */
export type RecapViewedSource = (typeof RECAP_VIEWED_SOURCES)[number];

export const listeningRecapViewedSource = (value: unknown): RecapViewedSource | undefined =>
  RECAP_VIEWED_SOURCES.find((source) => source === value);

export type RouteDetailTarget =
  | { readonly routeId: 'chat'; readonly chatId: number; readonly chatType: string }
  | { readonly routeId: 'task'; readonly taskId: string }
  | { readonly routeId: 'my-todos'; readonly chatId: number }
  /** `openInOwnTab` is for the history alone; no URL carries it. */
  | { readonly routeId: 'sidekick'; readonly sidekickId: string; readonly openInOwnTab?: boolean }
  | { readonly routeId: 'sidekick-template'; readonly templateId: string }
  | { readonly routeId: 'sidekick-all' }
  | { readonly routeId: 'resource'; readonly resourceId: string }
  | { readonly routeId: 'insight'; readonly insightId: string; readonly source?: 'file' }
  | { readonly routeId: 'insight-list' }
  | { readonly routeId: 'recap-list' }
  | { readonly routeId: 'capture'; readonly captureId: string }
  | {
      readonly routeId: 'recap';
      readonly listeningChatId: number;
      readonly recapId?: string;
      readonly initialTab?: RecapTab;
      readonly source?: RecapViewedSource;
    }
  | { readonly routeId: 'memory.file'; readonly fileId: string }
  | { readonly routeId: 'memory.topic'; readonly topicId: string }
  | { readonly routeId: 'memory.people'; readonly personId: string }
  | { readonly routeId: 'memory.skill'; readonly skillId: string }
  | { readonly routeId: 'memory.about-you'; readonly profileId: string };

/** Everything that the workspace can open: a route, or a detail of one. */
export type WorkspaceOpenTarget = WorkspaceTopRouteId | RouteDetailTarget;

/** The recap of a listening, or of an episode of it, opened from one of Zelu's own panels. */
export const listeningRecapTarget = (listeningChatId: number, recapId?: string) =>
  ({ routeId: 'recap', listeningChatId, ...(recapId && { recapId }), source: 'zelu_panel' }) as const satisfies RouteDetailTarget;

/** The top route under which a detail belongs. */
export function workspaceDetailParentRoute(target: RouteDetailTarget): WorkspaceTopRouteId {
  switch (target.routeId) {
    case 'recap':
      return 'memory.listening-recap';
    case 'sidekick-template':
    case 'sidekick-all':
      return 'sidekick';
    case 'insight':
      return target.source === 'file' ? 'memory.file' : 'for-you';
    case 'my-todos':
      return 'chat';
    case 'resource':
    case 'capture':
      return 'memory.file';
    case 'task':
    case 'insight-list':
    case 'recap-list':
      return 'for-you';
    default:
      return target.routeId;
  }
}

const ENTITY_TARGETS = {
  task: (taskId) => ({ routeId: 'task', taskId }),
  sidekick: (sidekickId) => ({ routeId: 'sidekick', sidekickId }),
  resource: (resourceId) => ({ routeId: 'resource', resourceId }),
  capture: (captureId) => ({ routeId: 'capture', captureId }),
  topic: (topicId) => ({ routeId: 'memory.topic', topicId }),
  file: (fileId) => ({ routeId: 'memory.file', fileId }),
  people: (personId) => ({ routeId: 'memory.people', personId }),
  skill: (skillId) => ({ routeId: 'memory.skill', skillId }),
  'about-you': (profileId) => ({ routeId: 'memory.about-you', profileId }),
} as const satisfies Record<string, (id: string) => RouteDetailTarget>;

/** How links and cards name the records that a page shows. */
export type WorkspaceEntityKind = keyof typeof ENTITY_TARGETS;

export const workspaceEntityTarget = (kind: WorkspaceEntityKind, id: string): RouteDetailTarget => ENTITY_TARGETS[kind](id);

// Memory

export type MemorySection = 'overview' | 'recaps' | 'topics' | 'files' | 'people' | 'skills' | 'about';

/** What the pages of the memory ask to open. */
export type MemoryPageTarget =
  | MemorySection
  | { readonly section: 'files'; readonly fileId: string }
  | { readonly section: 'topics'; readonly topicId: string }
  | { readonly section: 'people'; readonly personId: string }
  | { readonly section: 'skills'; readonly skillId: string }
  | { readonly section: 'about'; readonly profileId: string }
  | { readonly section: 'listening'; readonly listeningChatId: number }
  | { readonly section: 'task'; readonly taskId: string };

const SECTION_TO_ROUTE = {
  overview: 'memory',
  recaps: 'memory.listening-recap',
  topics: 'memory.topic',
  files: 'memory.file',
  people: 'memory.people',
  skills: 'memory.skill',
  about: 'memory.about-you',
} as const satisfies Record<MemorySection, WorkspaceTopRouteId>;

export function memoryTargetToWorkspaceTarget(target: MemoryPageTarget, recapSource: RecapViewedSource = 'unknown'): WorkspaceOpenTarget {
  if (typeof target === 'string') return SECTION_TO_ROUTE[target];
  switch (target.section) {
    case 'files':
      return workspaceEntityTarget('file', target.fileId);
    case 'topics':
      return workspaceEntityTarget('topic', target.topicId);
    case 'people':
      return workspaceEntityTarget('people', target.personId);
    case 'skills':
      return workspaceEntityTarget('skill', target.skillId);
    case 'about':
      return workspaceEntityTarget('about-you', target.profileId);
    case 'listening':
      return { routeId: 'recap', listeningChatId: target.listeningChatId, source: recapSource };
    case 'task':
      return workspaceEntityTarget('task', target.taskId);
  }
}
