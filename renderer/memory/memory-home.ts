import { i18n } from '../../common/i18n/i18n.ts';
import { memoryDirectoryCount } from './memory-analytics.ts';
import { EMPTY_MEMORY, type MemorySectionData } from './memory-data.ts';

/** What the overview shows of what the service counts. */

const DIRECTORIES = [
  { id: 'topics', icon: 'hash' },
  { id: 'files', icon: 'file' },
  { id: 'skills', icon: 'sparkles' },
] as const;

/** Without an answer of the service the tiles have no counts: a 0 would say that all is lost. */
export function mapMemoryHomeToData(home: unknown, locale = 'en-US'): MemorySectionData {
  const numbers = new Intl.NumberFormat(locale);
  const dirs = DIRECTORIES.map(({ id, icon }) => ({
    id,
    icon,
    label: i18n.t(`memory.section.${id}`),
    ...(home !== undefined && { count: numbers.format(memoryDirectoryCount(home, id)) }),
  }));
  return { ...EMPTY_MEMORY, dirs };
}
