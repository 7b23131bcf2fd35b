import BookMarked from 'lucide-react/icons/book-marked';
import Download from 'lucide-react/icons/download';
import Ellipsis from 'lucide-react/icons/ellipsis';
import Pencil from 'lucide-react/icons/pencil';
import Plus from 'lucide-react/icons/plus';
import Trash from 'lucide-react/icons/trash-2';
import Upload from 'lucide-react/icons/upload';
import { type ChangeEvent, type ReactNode, useCallback, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DictionaryEntry, DictionaryList } from '../../../common/server/api/dictionary.ts';
import { Button } from '../../ui/controls/button.tsx';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { SegmentedTabs } from '../../ui/controls/segmented-tabs.tsx';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { type ActionItem, ActionMenu } from '../../ui/menus/action-menu.tsx';
import { takePickedFiles } from '../../ui/picked-files.ts';
import { StickyFilterBar } from '../../ui/surfaces/sticky-filter-bar.tsx';
import { SettingsEmptyNote } from '../rows.tsx';
import { SectionSkeleton } from '../section-skeleton.tsx';
import styles from './dictionary-section.module.css';
import type { DictionaryControls, DictionaryFilter } from './use-settings-dictionary.ts';

interface ControlsProps {
  controls: DictionaryControls;
}

/** The names and terms that Zelu is to hear and write right. */
export function DictionarySection({ data, controls }: ControlsProps & { data: DictionaryList | undefined }) {
  const { t } = useTranslation();
  if (!data && controls.loading) return <SectionSkeleton variant="dictionary" />;
  if (!data) return <SettingsEmptyNote text={t('settings.dictionary.unavailable')} />;
  const filter = activeFilter(controls);
  const isEmpty = !controls.listFailed && data.items.length === 0;
  // An empty dictionary has the button in its middle.
  const hasButton = !isEmpty || filter !== null;
  return (
    <div className={styles.section}>
      <DictionaryToolbar controls={controls}>{hasButton && <AddButton controls={controls} />}</DictionaryToolbar>
      <DictionaryQuota quota={data.quota} />
      {controls.listFailed ? (
        <SettingsEmptyNote text={t('settings.dictionary.unavailable')} />
      ) : (
        <>
          {isEmpty && <DictionaryEmpty filter={filter} controls={controls} />}
          <Terms key={controls.sourceFilter} items={data.items} controls={controls} />
        </>
      )}
    </div>
  );
}

/** What keeps terms from being listed. */
export function activeFilter({ query, sourceFilter }: Pick<DictionaryControls, 'query' | 'sourceFilter'>): 'search' | 'source' | null {
  if (query.trim()) return 'search';
  return sourceFilter === 'all' ? null : 'source';
}

const SOURCE_FILTERS = ['all', 'auto', 'manual'] as const satisfies readonly DictionaryFilter[];

/** Filters and actions, which stay in sight while the terms scroll. */
function DictionaryToolbar({ controls, children }: ControlsProps & { children: ReactNode }) {
  const { t } = useTranslation();
  const picker = useRef<HTMLInputElement>(null);
  const { busyAction, sourceFilter, onSourceFilterChange, onImportCsv, onExportCsv } = controls;
  const isTransferring = busyAction === 'import' || busyAction === 'export';
  const pick = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const [file] = takePickedFiles(target);
    if (file) onImportCsv(file);
  };
  const transfers: ActionItem[] = [
    { key: 'import', label: t('settings.dictionary.importCsv'), icon: Upload, onSelect: () => picker.current?.click() },
    ...(onExportCsv ? [{ key: 'export', label: t('settings.dictionary.exportCsv'), icon: Download, onSelect: onExportCsv }] : []),
  ];
  return (
    <StickyFilterBar className={styles.toolbar}>
      <SegmentedTabs
        tabs={SOURCE_FILTERS.map((id) => ({ id, label: t(`settings.dictionary.source.${id}`) }))}
        activeId={sourceFilter}
        label={t('settings.dictionary.filterLabel')}
        size="sm"
        appearance="outlined"
        scrollable
        onChange={onSourceFilterChange}
      />
      <ActionMenu
        trigger={
          <IconButton
            label={t('common.moreActions')}
            variant="ghost"
            size="sm"
            disabled={isLocked(controls)}
            aria-busy={isTransferring || undefined}
          >
            {isTransferring ? <Spinner size={14} /> : <Ellipsis {...iconStroke(16)} aria-hidden />}
          </IconButton>
        }
        items={transfers}
      />
      {children}
      <input ref={picker} type="file" accept=".csv,text/csv" hidden onChange={pick} />
    </StickyFilterBar>
  );
}

const isLocked = ({ busyAction, busyTermId }: DictionaryControls) => busyAction !== null || busyTermId !== null;

function AddButton({ controls }: ControlsProps) {
  const { t } = useTranslation();
  return (
    <Button
      variant="primary"
      size="field"
      disabled={isLocked(controls)}
      pending={controls.busyAction === 'add'}
      onClick={controls.onAddTerm}
    >
      <Plus {...iconStroke(16)} aria-hidden />
      {t('settings.dictionary.add')}
    </Button>
  );
}

const QUOTA_WARNING_RATIO = 0.9;
const isNear = (used: number, max: number) => max > 0 && used >= QUOTA_WARNING_RATIO * max;

/** Warns before the dictionary is full. */
function DictionaryQuota({ quota }: { quota: DictionaryList['quota'] }) {
  const { t } = useTranslation();
  const { used_entries: entries, max_entries: maxEntries, used_chars: chars, max_chars: maxChars } = quota;
  const isLong = isNear(chars, maxChars);
  if (!isLong && !isNear(entries, maxEntries)) return null;
  const lengths = isLong && t('settings.dictionary.quotaChars', { chars, maxChars });
  return <p className={styles.quota}>{[t('settings.dictionary.quota', { entries, maxEntries }), lengths].filter(Boolean).join(' · ')}</p>;
}

/** So many terms are drawn at a time: thousands would keep the page busy for seconds. */
const TERMS_PER_STEP = 90;

function Terms({ items, controls }: ControlsProps & { items: DictionaryList['items'] }) {
  const [count, setCount] = useState(TERMS_PER_STEP);
  const drawMoreInSight = useCallback((last: HTMLElement | null) => {
    if (!last) return;
    const observer = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) setCount((count) => count + TERMS_PER_STEP);
    });
    observer.observe(last);
    return () => observer.disconnect();
  }, []);
  return (
    <ul className={styles.grid}>
      {items.slice(0, count).map((item) => (
        <DictionaryTerm key={item.id} item={item} controls={controls} />
      ))}
      {count < items.length && <li key={count} ref={drawMoreInSight} aria-hidden />}
    </ul>
  );
}

function DictionaryTerm({ item, controls }: ControlsProps & { item: DictionaryEntry }) {
  const { t } = useTranslation();
  const isBusy = controls.busyTermId === item.id;
  const isDisabled = isLocked(controls);
  return (
    <li className={styles.term} aria-busy={isBusy || undefined}>
      <span data-tooltip={item.term}>{item.term}</span>
      <span className={styles.actions}>
        <IconButton
          label={t('settings.dictionary.edit')}
          variant="ghost"
          size="sm"
          disabled={isDisabled}
          onClick={() => controls.onEditTerm(item)}
        >
          {isBusy ? <Spinner size={12} /> : <Pencil {...iconStroke(14)} aria-hidden />}
        </IconButton>
        <IconButton label={t('common.delete')} variant="ghost" size="sm" disabled={isDisabled} onClick={() => controls.onDeleteTerm(item)}>
          <Trash {...iconStroke(14)} aria-hidden />
        </IconButton>
      </span>
    </li>
  );
}

function DictionaryEmpty({ filter, controls }: ControlsProps & { filter: ReturnType<typeof activeFilter> }) {
  const { t } = useTranslation();
  if (filter)
    return <SettingsEmptyNote text={t(filter === 'search' ? 'settings.dictionary.noMatches' : 'settings.dictionary.noSourceTerms')} />;
  return (
    <div className={styles.empty}>
      <BookMarked {...iconStroke(20)} aria-hidden />
      <h3>{t('settings.dictionary.empty')}</h3>
      <p>{t('settings.dictionary.emptyHint')}</p>
      <AddButton controls={controls} />
    </div>
  );
}
