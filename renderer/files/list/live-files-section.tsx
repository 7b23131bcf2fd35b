import { useTranslation } from 'react-i18next';
import { i18n } from '../../../common/i18n/i18n.ts';
import { SegmentedTabs } from '../../ui/controls/segmented-tabs.tsx';
import { DropdownMenu } from '../../ui/menus/dropdown-menu.tsx';
import { StickyFilterBar } from '../../ui/surfaces/sticky-filter-bar.tsx';
import { type FileTab, fileTabs } from '../file-labels.ts';
import { FileListBody, type FileListBodyProps } from './file-list-body.tsx';
import styles from './live-files-section.module.css';

const SORT_KEYS = {
  updated_at_desc: 'memory.files.sort.recentlyUpdated',
  updated_at_asc: 'memory.files.sort.oldestUpdated',
  title_asc: 'memory.files.sort.titleAsc',
} as const;
/** As the list's request names it. */
export type FileSort = keyof typeof SORT_KEYS;

export const DEFAULT_FILE_SORT: FileSort = 'updated_at_desc';

const fileSorts = () => Object.entries(SORT_KEYS).map(([key, label]) => ({ key: key as FileSort, label: i18n.t(label) }));

interface FileSortMenuProps {
  activeSort: FileSort;
  onSortChange: (sort: FileSort) => void;
}

export function FileSortMenu({ activeSort, onSortChange }: FileSortMenuProps) {
  const { t } = useTranslation();
  return (
    <DropdownMenu
      appearance="sort"
      label={t('memory.files.sortBy')}
      value={activeSort}
      options={fileSorts()}
      onValueChange={onSortChange}
    />
  );
}

export interface LiveFilesSectionProps extends FileListBodyProps, FileSortMenuProps {
  activeTab: FileTab;
  onTabChange: (tab: FileTab) => void;
}

/** All files by what they are, in the order that the user has chosen. */
export function LiveFilesSection({ activeTab, onTabChange, activeSort, onSortChange, ...list }: LiveFilesSectionProps) {
  const { t } = useTranslation();
  return (
    <>
      <StickyFilterBar className={styles.toolbar}>
        <SegmentedTabs
          tabs={fileTabs()}
          activeId={activeTab}
          label={t('memory.files.filters')}
          semantics="tablist"
          size="sm"
          appearance="outlined"
          scrollable
          onChange={onTabChange}
        />
        <FileSortMenu activeSort={activeSort} onSortChange={onSortChange} />
      </StickyFilterBar>
      <FileListBody {...list} />
    </>
  );
}
