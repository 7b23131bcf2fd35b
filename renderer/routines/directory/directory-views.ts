/*
 * Builds what the routine pages draw from the lists and the library that were read, and decides
 * which state a page is in. Callers make the view first and then pass it, together with the read,
 * to the matching state function, since emptiness is judged by what the view holds. Labels are
 * translated while a view is built, so a view made before a change of language keeps its old
 * wording. The input lists are filtered and mapped into new arrays, never changed.
 */
import { i18n } from '../../../common/i18n/i18n.ts';
import type { QueryResponse } from '../../server/query.ts';
import { type ActiveRoutine, activeRoutines, sidekickTriggerLabel } from '../active-routines.ts';
import type { SidekickEntry, SidekickLibrary, SidekickList, SidekickTemplate } from '../models.ts';
import { formatSidekickShortDate } from '../routine-data.ts';

/** What the routine pages draw, made of what was read. */

export interface SidekickCardView {
  readonly sidekick: SidekickEntry;
  readonly triggerLabel: string;
  readonly dateLabel: string;
}

export interface SidekickTemplateCardView {
  readonly template: SidekickTemplate;
  readonly triggerLabel: string;
}

/** Stands for a list that hasn't been read yet. */
export const EMPTY_LIST: SidekickList = { sidekicks: [], templates: [] };

/**
 * The key picks the sentence and "at" fills in its date, so the two have to be chosen together:
 * creation time with createdOn, update time with lastUpdate.
 */
interface CardDate {
  readonly key: 'sidekick.detail.createdOn' | 'sidekick.list.lastUpdate';
  readonly at: number;
  readonly locale: string;
}

export const cardView = (sidekick: SidekickEntry, { key, at, locale }: CardDate): SidekickCardView => ({
  sidekick,
  triggerLabel: sidekickTriggerLabel(sidekick.triggerText),
  dateLabel: i18n.t(key, { date: formatSidekickShortDate(at, locale) }),
});

const templateCard = (template: SidekickTemplate): SidekickTemplateCardView => ({
  template,
  triggerLabel: sidekickTriggerLabel(template.triggerText),
});

// All routines

export interface SidekickListView {
  readonly active: readonly SidekickCardView[];
  readonly paused: readonly SidekickCardView[];
  readonly templates: readonly SidekickTemplateCardView[];
}

/**
 * Routines with a status other than active or paused, such as drafts and closed ones, are dropped.
 * Within each group the order of the list is kept.
 */
export function sidekickListView({ sidekicks, templates }: SidekickList, locale: string): SidekickListView {
  const having = (wanted: SidekickEntry['status']) => sidekicks.filter(({ status }) => status === wanted);
  return {
    active: having('active').map((sidekick) => cardView(sidekick, { key: 'sidekick.detail.createdOn', at: sidekick.createdAt, locale })),
    paused: having('paused').map((sidekick) => cardView(sidekick, { key: 'sidekick.list.lastUpdate', at: sidekick.updatedAt, locale })),
    templates: templates.map(templateCard),
  };
}

// The home of the routines

export interface LibraryShelfView {
  /**
   * The id of the library's category. It also links a tab to its shelf on the page.
   */
  readonly id: string;
  readonly title: string;
  readonly templates: readonly SidekickTemplateCardView[];
}

export interface SidekickHomeView {
  readonly mine: readonly ActiveRoutine[];
  /** Of those that run and those that are paused. */
  readonly total: number;
  readonly shelves: readonly LibraryShelfView[];
}

/**
 * While the library is undefined the view simply has no shelves, so the user's own routines can be
 * shown before it arrives. Passing "now" lets a caller fix the time that activeRoutines works
 * with.
 */
export function sidekickHomeView(
  list: SidekickList,
  library: SidekickLibrary | undefined,
  locale: string,
  now = new Date(),
): SidekickHomeView {
  // A template whose routineId isn't null already has a routine and is no longer offered.
  const offered = library?.templates.filter(({ routineId }) => routineId === null) ?? [];
  // Going through the categories gives the shelves the library's order. A template whose category
  // isn't listed ends up on no shelf.
  const shelves = library?.categories.map(({ id, name }) => ({
    id,
    title: name,
    templates: offered.filter((template) => template.library?.categoryId === id).map(templateCard),
  }));
  // Shelves without templates are dropped here, so a page can take the number of shelves as a sign
  // that there is something to offer. The total is counted from the list itself and not from
  // "mine".
  return {
    mine: activeRoutines(list, locale, now),
    total: list.sidekicks.filter(({ status }) => status === 'active' || status === 'paused').length,
    shelves: shelves?.filter(({ templates }) => templates.length > 0) ?? [],
  };
}

// A template's sheet

export interface SheetFact {
  readonly label: string;
  readonly value: string;
}

export interface SheetSample {
  readonly caption: string;
  readonly markdown: string;
  readonly imageUrl: string;
}

export interface TemplateSheetView {
  readonly template: SidekickTemplate;
  readonly facts: readonly SheetFact[];
  readonly samples: readonly SheetSample[];
}

/**
 * A template without library details still gets its trigger fact. The fact about what it reads is
 * left out when that text is empty. A caption joins the kind of sample and its time, leaving out
 * an empty part: "Message" with "9:00" gives "Message · 9:00", and with no time just "Message".
 */
export function sidekickTemplateSheetView(template: SidekickTemplate): TemplateSheetView {
  const { reads = '', samples = [] } = template.library ?? {};
  return {
    template,
    facts: [
      { label: i18n.t('sidekick.library.when'), value: sidekickTriggerLabel(template.triggerText) },
      ...(reads ? [{ label: i18n.t('sidekick.library.reads'), value: reads }] : []),
    ],
    samples: samples.map(({ kind, when, markdown, imageUrl }) => ({
      caption: [i18n.t(`sidekick.library.sample.${kind}`), when].filter(Boolean).join(' · '),
      markdown,
      imageUrl,
    })),
  };
}

// States

export type DirectoryState = 'loading' | 'failed' | 'empty' | 'ready';

type Read = Pick<QueryResponse<SidekickList>, 'data' | 'error'>;

/**
 * To be asked only when there is no data. Without an error the read counts as still under way.
 */
const missingListState = ({ error }: Read): DirectoryState => (error ? 'failed' : 'loading');

/**
 * Data is looked at before the error, so a failed refresh leaves the list that was read on the
 * page. Templates count here as well: a list with one template and no routines is "ready".
 */
export function listPageState(read: Read, { active, paused, templates }: SidekickListView): DirectoryState {
  if (!read.data) return missingListState(read);
  return active.length + paused.length + templates.length === 0 ? 'empty' : 'ready';
}

export function homePageState(read: Read, { total, shelves }: SidekickHomeView, isLibraryPending: boolean): DirectoryState {
  if (!read.data) return missingListState(read);
  // Either part is enough. With one paused routine the page is ready even while the library is
  // still being read.
  if (total > 0 || shelves.length > 0) return 'ready';
  // Nothing to show yet isn't the same as nothing at all: shelves may still come, so "empty" waits
  // until the library is no longer pending.
  return isLibraryPending ? 'loading' : 'empty';
}
