/*
 * Turns loosely typed answers of the service into the rows, tabs and content that topic pages
 * show. Fields are checked as they are read; a missing one gets a fallback or is left out.
 * mapTopicList handles a page of the list, and mapTopicDetail the open topic, whose content is
 * mapped for the active tab alone. Paging works on the raw record instead: topicSectionCursor
 * tells where to go on, injectTopicSectionItems adds further items, and the joined record can then
 * be mapped like a first answer.
 */
import { i18n } from '../../../common/i18n/i18n.ts';
import {
  asPositiveNumber,
  asRecord,
  asWord,
  displayText,
  isRecord,
  type JsonRecord,
  listOf,
  lookUp,
  textOf,
} from '../../../common/loose-values.ts';
import { type FileListItem, mapFileListItem } from '../../files/file-list.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import type { LoadStatus } from '../../workspace/page-state/load-status.ts';
import { localizedServerRelativeText } from './relative-text.ts';
import { mapMomentGroups, type TopicMomentGroup } from './topic-moments.ts';

/** Topics as their pages show them, read from what the service answers. */

export interface TopicListRow {
  /**
   * Made up from the page key and the position if the service sends none, so it needn't be an id
   * that the service knows.
   */
  readonly id: string;
  readonly title: string;
  readonly summary?: string;
  readonly badge?: string;
  readonly lastUpdate?: string;
  readonly taskCount: number;
  readonly fileCount: number;
}

/** The page never offers "chronicle", but an older state of it can name it. */
const TOPIC_TABS = ['summary', 'chronicle', 'task', 'files'] as const;
/**
 * Taken from the array, so the type and the check in mapTabs accept the same words.
 */
export type TopicTab = (typeof TOPIC_TABS)[number];

export interface TopicSummary {
  /**
   * Left out when no source has a point, so the bullets are never an empty list.
   */
  readonly recentUpdate?: { readonly title: string; readonly bullets: readonly string[] };
  readonly progress: readonly TopicMomentGroup[];
  readonly openQuestions: readonly string[];
}

export interface TopicTaskRow {
  readonly id: string;
  /**
   * Absent if the service names no task; the id above then only tells the rows apart.
   */
  readonly taskId?: string;
  readonly title: string;
  /** A word that task cards know. */
  readonly status: string;
  readonly time: string;
}

export interface TopicFileRow extends FileListItem {
  readonly fileId?: string;
}

/**
 * The kind is the tab that the content was mapped for, so checking it also narrows the type to
 * that tab's field.
 */
export type TopicContent =
  | { readonly kind: 'summary'; readonly summary: TopicSummary }
  | { readonly kind: 'chronicle'; readonly groups: readonly TopicMomentGroup[] }
  | { readonly kind: 'task'; readonly tasks: readonly TopicTaskRow[] }
  | { readonly kind: 'files'; readonly files: readonly TopicFileRow[] };

export interface TopicDetailView {
  readonly status: LoadStatus;
  /**
   * There in every status, so a page can show its title while the content is still on its way.
   */
  readonly header: Pick<TopicListRow, 'title' | 'badge' | 'lastUpdate'>;
  readonly tabs: readonly { readonly key: TopicTab; readonly label: string; readonly count?: number }[];
  readonly activeTab: TopicTab;
  /** Once it is there. */
  readonly content?: TopicContent;
}

/**
 * A whole number from 0 up: 2.5 gives 2, while -1 or a missing value gives 0.
 */
const countOf = (value: unknown): number => Math.floor(asPositiveNumber(value) ?? 0);

/**
 * A badge in words goes before the mark for new topics, which has to be exactly true.
 */
const badgeOf = ({ badge, is_new }: JsonRecord): string | undefined =>
  textOf(badge) || (is_new === true ? i18n.t('common.new') : undefined);

/**
 * The timestamp goes first, as it can be put in the locale and measured against now. A missing one
 * is passed as 0, which formats to nothing and so lets the service's own wording have its turn.
 */
const lastUpdateOf = ({ last_active_at, last_update_text }: JsonRecord, locale: string | undefined, now: number): string | undefined =>
  formatRelativeTime(asPositiveNumber(last_active_at) ?? 0, locale, now) ||
  localizedServerRelativeText(textOf(last_update_text), locale) ||
  undefined;

/** The key of the page tells topics without an id apart. */
export const mapTopicList = (page: unknown, locale?: string, pageKey = 'first'): TopicListRow[] =>
  listOf(asRecord(page)?.topics).map((card, index) => mapTopicRow(card, index, pageKey, locale));

/**
 * A card that isn't a record still makes a row, with made-up id and title; it isn't dropped as
 * untitled tasks and files are. The second card of the first page, for instance, gets
 * “topic-first-1” if it has no id.
 */
function mapTopicRow(card: unknown, index: number, pageKey: string, locale: string | undefined): TopicListRow {
  const topic = asRecord(card) ?? {};
  return {
    id: textOf(topic.topic_id) || `topic-${pageKey}-${index}`,
    title: textOf(topic.title) || i18n.t('memory.topic.untitledTopic'),
    summary: displayText(topic.summary) || undefined,
    badge: badgeOf(topic),
    lastUpdate: lastUpdateOf(topic, locale, Date.now()),
    taskCount: countOf(topic.task_count),
    // The page of the topic lists both together.
    fileCount: countOf(topic.file_count) + countOf(topic.artifact_count),
  };
}

export interface TopicDetailOptions {
  readonly activeTab: TopicTab;
  /** For a topic whose title hasn't come yet. */
  readonly fallbackTitle: string;
  /**
   * Any status but “ready” leaves the content out, even if the record has some already.
   */
  readonly status: LoadStatus;
  readonly locale?: string;
  /**
   * In milliseconds. A fixed value makes the relative times repeatable.
   */
  readonly now?: number;
}

/**
 * An answer that isn't there is read as an empty record, so the result still has a title and the
 * usual tabs.
 */
export function mapTopicDetail(answer: unknown, options: TopicDetailOptions): TopicDetailView {
  const { activeTab, fallbackTitle, status, locale, now = Date.now() } = options;
  const record = asRecord(answer) ?? {};
  const header = asRecord(record.header) ?? {};
  return {
    status,
    header: {
      title: textOf(header.title) || fallbackTitle || i18n.t('memory.kind.topic'),
      badge: badgeOf(header),
      lastUpdate: lastUpdateOf(header, locale, now),
    },
    tabs: mapTabs(record.tabs),
    activeTab,
    content: status === 'ready' ? mapTabContent(record, activeTab, locale, now) : undefined,
  };
}

/**
 * Each tab needs its label here, since mapTabs looks it up by the key.
 */
const TAB_LABELS = {
  summary: 'memory.topic.tabs.summary',
  chronicle: 'memory.section.chronicle',
  task: 'memory.chronicle.filter.tasks',
  files: 'memory.section.files',
} as const;

/**
 * At least one of these has to be a known tab: mapTabs calls itself with this list when it has
 * found none, and would otherwise never end.
 */
const DEFAULT_TABS = [{ key: 'summary' }, { key: 'task' }, { key: 'files' }];

/**
 * A Map keeps the order of insertion, so the tabs stay in the service's order and the first of two
 * equal keys wins. For “Task” with count 2, “task”, “people” and “files” with the text “3”, the
 * result is task with 2 and files without a count.
 */
function mapTabs(tabs: unknown): TopicDetailView['tabs'] {
  const mapped = new Map<TopicTab, TopicDetailView['tabs'][number]>();
  for (const tab of listOf(tabs)) {
    const { key: name, count } = asRecord(tab) ?? {};
    const key = asWord(textOf(name).toLowerCase(), TOPIC_TABS);
    if (!key || mapped.has(key)) continue;
    // Spreading false adds nothing, so the count is absent unless it is a finite number. A count
    // of 0 is kept.
    mapped.set(key, { key, label: i18n.t(TAB_LABELS[key]), ...(typeof count === 'number' && Number.isFinite(count) && { count }) });
  }
  return mapped.size > 0 ? [...mapped.values()] : mapTabs(DEFAULT_TABS);
}

function mapTabContent(record: JsonRecord, tab: TopicTab, locale: string | undefined, now: number): TopicContent {
  // For the summary these are the moments of its progress, the same ones that “chronicle” shows.
  const items = topicSectionItems(record, tab);
  switch (tab) {
    case 'chronicle':
      return { kind: tab, groups: mapMomentGroups(items) };
    case 'task':
      // An empty array makes flatMap drop the items that can't be shown. The index is still the
      // one in the whole list, so a dropped item doesn't shift the made-up ids after it.
      return { kind: tab, tasks: items.flatMap((item, index) => mapTaskItem(item, index, locale, now) ?? []) };
    case 'files':
      return { kind: tab, files: items.flatMap((item, index) => mapFileRow(item, index, locale, now) ?? []) };
    default:
      return { kind: tab, summary: mapSummary(asRecord(record.summary) ?? {}, items) };
  }
}

function mapSummary(summary: JsonRecord, moments: readonly unknown[]): TopicSummary {
  const update = asRecord(summary.recent_update) ?? {};
  // In order of preference; the first source with a point is taken whole, and they aren't mixed.
  // If the recent summary is blank and the bullets are “One”, 7 and an empty text, the result is
  // “One” alone.
  const candidates = [bulletsOf(update.summary), textsOf(summary.bullets), bulletsOf(summary.current_summary)];
  const bullets = candidates.find(({ length }) => length > 0);
  return {
    recentUpdate: bullets && { title: textOf(update.title) || i18n.t('memory.topic.overview'), bullets },
    progress: mapMomentGroups(moments),
    openQuestions: textsOf(summary.open_questions),
  };
}

/**
 * What displays as nothing is dropped, so a list of blanks counts as empty when mapSummary chooses
 * its source.
 */
const textsOf = (values: unknown): string[] => listOf(values).map(displayText).filter(Boolean);

/** Each line is a point, with or without a mark in front. */
const bulletsOf = (text: unknown): string[] =>
  textsOf(
    textOf(text)
      .split('\n')
      .map((line) => line.replace(/^\s*([-*+•]|\d+[.)])\s+/, '')),
  );

/** How the assistant calls a task's status, and how task cards do. */
const TASK_STATUS: Readonly<Record<string, string>> = {
  needs_you: 'need',
  need_you: 'need',
  suggested: 'sugg',
  done: 'done',
  completed: 'done',
  failed: 'failed',
  cancelled: 'cancelled',
  canceled: 'cancelled',
};

/**
 * Without a title there is nothing to show, so the item gives undefined and mapTabContent leaves
 * it out.
 */
function mapTaskItem(item: unknown, index: number, locale: string | undefined, now: number): TopicTaskRow | undefined {
  const task = asRecord(item) ?? {};
  const title = displayText(task.title);
  if (!title) return undefined;
  const taskId = textOf(task.task_id);
  // A status that the table doesn't have counts as “active”, so task cards don't meet an unknown
  // word. The service's own wording of the time goes before the one made from updated_at.
  return {
    id: textOf(task.id) || taskId || `task-${index}`,
    taskId: taskId || undefined,
    title,
    status: lookUp(TASK_STATUS, textOf(task.status).toLowerCase()) ?? 'active',
    time: textOf(task.time) || formatRelativeTime(asPositiveNumber(task.updated_at) ?? 0, locale, now),
  };
}

function mapFileRow(item: unknown, index: number, locale: string | undefined, now: number): TopicFileRow | undefined {
  const card = asRecord(item) ?? {};
  if (!textOf(card.title)) return undefined;
  const file = mapFileListItem(card, index, locale, now);
  // The general file row is the base. The card's own id replaces the mapped one, while occurred_at
  // only fills in for a time that is empty.
  return {
    ...file,
    id: textOf(card.id) || file.id,
    fileId: textOf(card.file_id) || undefined,
    time: file.time || formatRelativeTime(asPositiveNumber(card.occurred_at) ?? 0, locale, now),
  };
}

// The pages of a tab

/** Where a tab has its list. */
function topicSection(record: unknown, tab: TopicTab): JsonRecord {
  const { summary, tasks, files } = asRecord(record) ?? {};
  // “summary” and “chronicle” share one list, the recap of progress, and so also its cursor.
  const section = tab === 'task' ? tasks : tab === 'files' ? files : asRecord(summary)?.progress_recap;
  return asRecord(section) ?? {};
}

/**
 * Gives the record's own array, not a copy, hence readonly.
 */
export const topicSectionItems = (record: unknown, tab: TopicTab): readonly unknown[] => {
  const { items } = topicSection(record, tab);
  return Array.isArray(items) ? items : [];
};

/**
 * An empty cursor counts as none; null means that the record names no further page.
 */
export const topicSectionCursor = (record: unknown, tab: TopicTab): string | null => textOf(topicSection(record, tab).next_cursor) || null;

/** The record with the items of further pages. Where these end, only the pages themselves know. */
export function injectTopicSectionItems(record: unknown, tab: TopicTab, extra: readonly unknown[]): unknown {
  // The same object comes back when there is nothing to add, so a comparison by identity sees no
  // change.
  if (extra.length === 0 || !isRecord(record)) return record;
  // The array and the records on the way to it are made anew, which leaves the given answer as it
  // was. Items 1 and extra 2 give 1, 2.
  const items = [...topicSectionItems(record, tab), ...extra];
  if (tab === 'task') return { ...record, tasks: { ...topicSection(record, tab), items } };
  if (tab === 'files') return { ...record, files: { ...topicSection(record, tab), items } };
  // The other fields of the summary, such as the open questions, have to stay, because mapSummary
  // reads them from the same record.
  return { ...record, summary: { ...asRecord(record.summary), progress_recap: { items } } };
}
