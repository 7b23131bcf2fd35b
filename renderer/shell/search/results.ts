import type { ParseKeys, TFunction } from 'i18next';
import { isEqual } from '../../../common/equal.ts';
import { escapePattern } from '../../../common/escape-pattern.ts';
import { textOf } from '../../../common/loose-values.ts';
import { isRecord } from '../../../common/server/answers.ts';
import { fileListItemOpenTarget, mapFileList } from '../../files/file-list.ts';
import { primaryNavigationEntries, routeLabelKeys, workspaceRouteIcons } from '../../workspace/navigation/primary-navigation.ts';
import type { MemorySection, WorkspaceOpenTarget, WorkspaceRouteId, WorkspaceTopRouteId } from '../../workspace/navigation/targets.ts';
import { memoryTargetToWorkspaceTarget, workspaceEntityTarget } from '../../workspace/navigation/targets.ts';

/** What the command palette lists for a text, as a function of that text and of what the servers have answered. */

export const PALETTE_CONFIG = {
  searchDebounceMs: 200,
  /** Of each kind. */
  searchResultLimit: 8,
  recentResultLimit: 9,
  recentSkeletonRows: 5,
};

export interface PaletteItem {
  readonly kind: 'object' | 'command';
  /** Unique among all rows. */
  readonly key: string;
  /** Gives the row its icon. */
  readonly route: WorkspaceRouteId;
  readonly target: WorkspaceOpenTarget;
  readonly title: string;
  readonly description?: string;
}

/** Each is absent until its query has answered for the present text. */
export interface PaletteAnswers {
  readonly memorySearch?: unknown;
  readonly files?: unknown;
  readonly topics?: readonly { readonly id: string; readonly title: string; readonly summary?: string }[];
  readonly people?: readonly { readonly id: string; readonly name: string; readonly headline?: string }[];
  readonly aboutYou?: { readonly markdown: string };
}

export interface PaletteInput {
  readonly query: string;
  readonly debouncedQuery: string;
  readonly serverEnabled: boolean;
  readonly data: PaletteAnswers;
  readonly t: TFunction;
}

export const normalizePaletteQuery = (text: string): string => text.trim().replace(/\s+/g, ' ').toLowerCase();

export const includesPaletteQuery = (text: string | undefined, query: string): boolean =>
  text !== undefined && normalizePaletteQuery(text).includes(query);

/** What was found stands above the places of the workspace. Without a text there are only the newest things. */
export function buildPaletteResults({ query, debouncedQuery, serverEnabled, data, t }: PaletteInput): PaletteItem[] {
  const typed = normalizePaletteQuery(query);
  const asked = normalizePaletteQuery(debouncedQuery);
  const commands = buildCommandItems(t).filter(
    ({ title, description, route }) => [title, description].some((text) => includesPaletteQuery(text, typed)) || route.includes(typed),
  );
  if (!typed && !serverEnabled) return commands;
  // The answers may still be those to an earlier text.
  const objects = typed === asked ? buildObjectResults(asked, data, t) : [];
  return typed ? [...objects, ...commands] : objects;
}

// Places of the workspace

/** Places of the memory that the sidebar doesn't list. */
const SEARCH_ONLY_MEMORY_CHILDREN = [
  ['memory.topic', 'navigation.memory.topic.description'],
  ['memory.people', 'navigation.memory.people.description'],
  ['memory.skill', 'navigation.memory.skill.description'],
  ['memory.about-you', 'navigation.memory.aboutYou.description'],
] as const satisfies readonly (readonly [WorkspaceTopRouteId, ParseKeys])[];

function buildCommandItems(t: TFunction): PaletteItem[] {
  const places = primaryNavigationEntries.flatMap((entry) => [entry, ...(entry.kind === 'group' ? entry.children : [])]);
  const hidden = SEARCH_ONLY_MEMORY_CHILDREN.map(([id, descriptionKey]) => ({ id, labelKey: routeLabelKeys[id], descriptionKey }));
  return [...places, ...hidden].map(({ id, labelKey, descriptionKey }) => ({
    kind: 'command',
    key: `command:${id}`,
    route: id,
    target: id,
    title: t(labelKey),
    description: t(descriptionKey),
  }));
}

// What the assistant remembers

function buildObjectResults(query: string, { memorySearch, files, topics, people = [], aboutYou }: PaletteAnswers, t: TFunction) {
  const { recentResultLimit } = PALETTE_CONFIG;
  const fileItems = buildFileItems(files);
  const topicItems = (topics ?? []).map(({ id, title, summary }) =>
    object(`topic:${id}`, 'memory.topic', workspaceEntityTarget('topic', id), title, summary),
  );
  const personItems = buildPersonItems(people, query);
  if (!query) return withoutRepeated(interleave([fileItems, topicItems, personItems], recentResultLimit));
  const found = withoutRepeated([
    ...buildAboutYouItems(aboutYou?.markdown ?? '', query, t),
    ...personItems,
    ...buildMemorySearchItems(memorySearch, t),
    ...fileItems,
    ...topicItems,
  ]);
  if (files !== undefined || topics !== undefined) return found;
  return found.filter(({ title, description }) => [title, description].some((text) => includesPaletteQuery(text, query)));
}

const object = (
  key: string,
  route: WorkspaceRouteId,
  target: WorkspaceOpenTarget,
  title: string,
  description: string | undefined,
): PaletteItem => ({ kind: 'object', key, route, target, title, ...(description && { description }) });

const hasIcon = (route: string): route is WorkspaceRouteId => route in workspaceRouteIcons;

const buildFileItems = (page: unknown) =>
  mapFileList(page).map((file) => {
    const target = fileListItemOpenTarget(file);
    const route = hasIcon(target.routeId) ? target.routeId : 'memory.file';
    return object(`file:${file.id}`, route, target, file.title, file.summary);
  });

const buildPersonItems = (people: NonNullable<PaletteAnswers['people']>, query: string) =>
  people
    .filter(({ name, headline }) => [name, headline].some((text) => includesPaletteQuery(text ?? '', query)))
    .slice(0, PALETTE_CONFIG.searchResultLimit)
    .map(({ id, name, headline }) => object(`person:${id}`, 'memory.people', workspaceEntityTarget('people', id), name, headline));

/** The document about the user is one row, with the first of its points that has the text. */
function buildAboutYouItems(markdown: string, query: string, t: TFunction): PaletteItem[] {
  const points = markdown.split('\n').flatMap((line) => /^[-*] (.*)$/.exec(line.trim())?.[1]?.trim() ?? []);
  const point = points.find((text) => includesPaletteQuery(text, query));
  return point ? [object('about-you', 'memory.about-you', 'memory.about-you', t('memory.section.about'), point)] : [];
}

const SCOPE_SECTIONS: Readonly<Record<string, MemorySection>> = {
  topics: 'topics',
  topic: 'topics',
  people: 'people',
  person: 'people',
  about_you: 'about',
  about: 'about',
  skills: 'skills',
  skill: 'skills',
  chronicle: 'overview',
  event: 'overview',
  memory_event: 'overview',
};

function buildMemorySearchItems(answer: unknown, t: TFunction): PaletteItem[] {
  const results = isRecord(answer) && Array.isArray(answer.results) ? answer.results : [];
  return results.slice(0, PALETTE_CONFIG.searchResultLimit).flatMap((result: unknown, index) => {
    const entry = isRecord(result) ? result : {};
    const section = SCOPE_SECTIONS[textOf(entry.matched_scope)] ?? 'files';
    const resultId = textOf(entry.result_id);
    const target = targetForSearchResult(section, entry, resultId || `search-${index}`);
    if (!target) return [];
    const route = memoryTargetToWorkspaceTarget(section === 'overview' ? 'files' : section) as WorkspaceTopRouteId;
    const key = `search:${route}:${resultId || JSON.stringify(target)}`;
    return [object(key, route, target, textOf(entry.title) || t('common.untitled'), textOf(entry.snippet))];
  });
}

/** An event of the past opens the file that tells of it, if there is one. */
function targetForSearchResult(section: MemorySection, entry: Readonly<Record<string, unknown>>, rowId: string) {
  const record = (value: unknown) => (isRecord(value) ? value : {});
  const source = record(entry.source);
  const reference = record(entry.object_ref);
  const fileOf = ({ file_id, artifact_id }: Readonly<Record<string, unknown>>) => textOf(file_id) || textOf(artifact_id);
  const id = textOf(reference.object_id) || fileOf(reference) || rowId;
  switch (section) {
    case 'overview':
      return fileOf(source) ? workspaceEntityTarget('file', fileOf(source)) : undefined;
    case 'topics':
      return workspaceEntityTarget('topic', id);
    case 'people':
      return workspaceEntityTarget('people', id);
    case 'skills':
      return workspaceEntityTarget('skill', id);
    case 'about':
      return workspaceEntityTarget('about-you', id);
    default:
      return workspaceEntityTarget('file', fileOf(reference) || id);
  }
}

/** The first of each group, then the second of each, and so on. */
function interleave(groups: readonly (readonly PaletteItem[])[], limit: number): PaletteItem[] {
  const longest = Math.max(...groups.map(({ length }) => length));
  return Array.from({ length: longest }, (_, index) => groups.flatMap((group) => group[index] ?? []))
    .flat()
    .slice(0, limit);
}

const withoutRepeated = (items: readonly PaletteItem[]): PaletteItem[] =>
  items.filter(({ target }, index) => items.findIndex((other) => isEqual(other.target, target)) === index);

// Drawing

/** Cuts a text into parts, of which every second one is what the user has typed. */
export function paletteHighlightParts(text: string, query: string): { text: string; matched: boolean }[] {
  const keyword = escapePattern(query.trim());
  const parts = keyword ? text.split(new RegExp(`(${keyword})`, 'i')) : [text];
  return parts.map((part, index) => ({ text: part, matched: index % 2 === 1 }));
}
