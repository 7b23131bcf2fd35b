import { i18n } from '../../common/i18n/i18n.ts';
import { toMilliseconds } from '../ui/dates.ts';
import { formatShortDate } from '../ui/relative-time.ts';
import { memoryDirectoryCount } from './memory-analytics.ts';
import { EMPTY_MEMORY, type MemoryDirectoryTile, type MemorySectionData } from './memory-data.ts';

/** What the overview shows of what the service counts. */

const DIRECTORIES = [
  { id: 'topics', icon: 'hash' },
  { id: 'files', icon: 'file' },
  { id: 'skills', icon: 'sparkles' },
] as const;

export interface AboutYouTileState {
  /** In seconds. */
  readonly updatedAt: number | null;
  readonly unseen: boolean;
  /** "waiting" when each import waits for the user. */
  readonly importing: boolean | 'waiting';
}

export interface MemoryHomeOptions {
  readonly locale?: string;
  readonly now?: number;
  /** Absent while nothing is known about the user. */
  readonly aboutYou?: AboutYouTileState | undefined;
}

/** Without an answer of the service the tiles have no counts: a 0 would say that all is lost. */
export function mapMemoryHomeToData(
  home: unknown,
  { locale = 'en-US', now = Date.now(), aboutYou }: MemoryHomeOptions = {},
): MemorySectionData {
  const numbers = new Intl.NumberFormat(locale);
  const dirs = DIRECTORIES.map(({ id, icon }) => ({
    id,
    icon,
    label: i18n.t(`memory.section.${id}`),
    ...(home !== undefined && { count: numbers.format(memoryDirectoryCount(home, id)) }),
  }));
  return { ...EMPTY_MEMORY, dirs: [...(aboutYou ? [aboutYouDir(aboutYou, locale, now)] : []), ...dirs] };
}

export const aboutYouDir = ({ updatedAt, unseen, importing }: AboutYouTileState, locale: string, now: number): MemoryDirectoryTile => ({
  id: 'about',
  icon: 'user-round',
  label: i18n.t('memory.section.about'),
  count: updatedAt === null ? '' : formatShortDate(new Date(toMilliseconds(updatedAt)), locale, now),
  ...(unseen && { badge: i18n.t('memory.aboutYou.updatedBadge') }),
  ...(importing && { importing }),
});
