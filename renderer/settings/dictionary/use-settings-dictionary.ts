import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { countTermChars, isTermTooLong, normaliseTerm } from '../../../common/dictionary-term.ts';
import {
  type DictionaryEntry,
  type DictionaryList,
  type DictionarySaveRequest,
  DictionarySource,
} from '../../../common/server/api/dictionary.ts';
import { isApiError } from '../../../common/server/errors.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, captureRendererException, trackEvent } from '../../analytics/analytics.ts';
import { describeRequestFailure } from '../../server/describe-failure.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { appliedWhenChanged, revalidateUntilApplied } from '../../server/revalidation.ts';
import { confirm, promptText } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useDebouncedValue } from '../../ui/use-debounced-value.ts';
import { dictionaryCsvFileName, dictionaryCsvFromItems, dictionaryCsvParts } from './dictionary-csv.ts';

const SEARCH_DEBOUNCE_MS = 250;
const IMPORT_MAX_BYTES = 1024 * 1024;
/** A service that hangs must not keep a question open, and so the whole window, for ever. */
const REQUEST = { timeoutMs: 10_000 };
const UPLOAD = { timeoutMs: 60_000 };
const EXPORT_TOAST_ID = 'settings-dictionary-export';

const FAILURES = {
  save: 'settings.dictionary.saveFailed',
  delete: 'settings.dictionary.deleteFailed',
  import: 'settings.dictionary.importFailed',
  export: 'settings.dictionary.exportFailed',
} as const;

export type DictionaryFilter = 'all' | 'auto' | 'manual';

const SOURCES = { all: undefined, auto: DictionarySource.AUTO, manual: DictionarySource.MANUAL } as const;

/** The list says what it answers: the page shows the last one while another loads. */
const settingsDictionaryListQuery = defineZeluQueryOperation(
  'settings.dictionary.list',
  async (query: string, sourceFilter: DictionaryFilter) => {
    const list = await zeluServerSdk.dictionary.list({ query: query || undefined, source: SOURCES[sourceFilter] }, REQUEST);
    return { query, sourceFilter, list };
  },
);

export interface DictionaryControls {
  readonly loading: boolean;
  /** There is no list of the terms that are asked for now, though perhaps one of others. */
  readonly listFailed: boolean;
  /** As it is typed; the list follows a little later. */
  readonly query: string;
  readonly sourceFilter: DictionaryFilter;
  onQueryChange(query: string): void;
  onSourceFilterChange(filter: DictionaryFilter): void;
  /** The term that is being edited or deleted. While this or the action is set, nothing else can be begun. */
  readonly busyTermId: number | null;
  readonly busyAction: 'add' | 'import' | 'export' | null;
  onAddTerm(): void;
  onEditTerm(item: DictionaryEntry): void;
  onDeleteTerm(item: DictionaryEntry): void;
  onImportCsv(file: File): void;
  /** Absent where no file can be saved. */
  onExportCsv?: (() => void) | undefined;
}

export interface SettingsDictionary {
  readonly data: DictionaryList | undefined;
  /** Why there is no list, for the user. */
  readonly error: string | null;
  readonly refresh: () => Promise<unknown>;
  readonly controls: DictionaryControls;
}

const fingerprint = ({ items }: DictionaryList) => items.map(({ id, term }) => `${id} ${term}`).join('\n');

/** The user's terms, and everything that can be done with them. */
export function useSettingsDictionary({ enabled }: { readonly enabled: boolean }): SettingsDictionary {
  const { t } = useTranslation();
  const { data, error, loading, mutate, ...filter } = useDictionaryList(enabled);
  const [busyAction, setBusyAction] = useState<DictionaryControls['busyAction']>(null);
  const [busyTermId, setBusyTermId] = useState<number | null>(null);

  const readList = async () => (await mutate())?.list;
  const readAgain = () => mutate().catch(() => {});
  const fail = (step: keyof typeof FAILURES, failure: unknown) => {
    captureRendererException(failure, { error_origin: `settings-dictionary-${step}` });
    notify.error(t(FAILURES[step]), { description: describeRequestFailure(failure) });
    // The service can be reached. It may have made the change all the same, or know terms that aren't listed here.
    if (isApiError(failure)) void readAgain();
  };

  const save = async (request: DictionarySaveRequest) => {
    if (isTermTooLong(request.term)) return void notify.error(t('settings.dictionary.termTooLong'));
    const report = (outcome: 'success' | 'error') =>
      trackEvent(ANALYTICS_EVENTS.DICTIONARY_TERM_SAVED, {
        action: request.id === undefined ? 'add' : 'edit',
        outcome,
        char_count: countTermChars(request.term),
      });
    setBusyTermId(request.id ?? null);
    setBusyAction(request.id === undefined ? 'add' : null);
    try {
      await zeluServerSdk.dictionary.save(request, REQUEST);
      report('success');
      notify.success(t('settings.dictionary.saved', { term: request.term }));
      await readAgain();
    } catch (failure) {
      report('error');
      fail('save', failure);
    } finally {
      setBusyTermId(null);
      setBusyAction(null);
    }
  };

  const onAddTerm = async () => {
    const written = await promptText({
      title: t('settings.dictionary.addTitle'),
      description: t('settings.dictionary.addDescription'),
      placeholder: t('settings.dictionary.addPlaceholder'),
      confirmLabel: t('common.save'),
    });
    const term = normaliseTerm(written ?? '');
    if (term) await save({ term });
  };

  const onEditTerm = async ({ id, term: before }: DictionaryEntry) => {
    const written = await promptText({
      title: t('settings.dictionary.editTitle'),
      placeholder: t('settings.dictionary.addPlaceholder'),
      defaultValue: before,
      confirmLabel: t('common.save'),
    });
    const term = normaliseTerm(written ?? '');
    if (term && term !== before) await save({ id, term });
  };

  const deleteTerm = async ({ id, term }: DictionaryEntry) => {
    setBusyTermId(id);
    try {
      const { deleted } = await zeluServerSdk.dictionary.delete({ ids: [id] }, REQUEST);
      await revalidateUntilApplied(readList, appliedWhenChanged(fingerprint, data));
      trackEvent(ANALYTICS_EVENTS.DICTIONARY_TERM_DELETED, { deleted_count: deleted, outcome: 'success' });
      notify.success(t('settings.dictionary.deleted', { term }));
    } catch (failure) {
      trackEvent(ANALYTICS_EVENTS.DICTIONARY_TERM_DELETED, { deleted_count: 0, outcome: 'error' });
      fail('delete', failure);
    } finally {
      setBusyTermId(null);
    }
  };
  const onDeleteTerm = (item: DictionaryEntry) =>
    confirm({
      tone: 'danger',
      title: t('settings.dictionary.confirmDelete.title', { term: item.term }),
      description: t('settings.dictionary.confirmDelete.description'),
      confirmLabel: t('common.delete'),
      action: () => deleteTerm(item),
    });

  const onImportCsv = async (file: File) => {
    if (file.size > IMPORT_MAX_BYTES) {
      trackEvent(ANALYTICS_EVENTS.DICTIONARY_IMPORTED, { outcome: 'invalid_file' });
      return void notify.error(t('settings.dictionary.importFailed'), { description: t('settings.dictionary.importTooLarge') });
    }
    setBusyAction('import');
    try {
      let [added, duplicates, emptyRows] = [0, 0, 0];
      for (const part of await dictionaryCsvParts(file)) {
        const counts = await zeluServerSdk.dictionary.importCsv(part, UPLOAD);
        added += counts.added;
        duplicates += counts.duplicates;
        emptyRows += counts.empty_rows;
      }
      const counts = { added_count: added, duplicate_count: duplicates, empty_row_count: emptyRows };
      trackEvent(ANALYTICS_EVENTS.DICTIONARY_IMPORTED, { outcome: 'success', ...counts });
      notify.success(t('settings.dictionary.imported', { added, duplicates, emptyRows }));
    } catch (failure) {
      trackEvent(ANALYTICS_EVENTS.DICTIONARY_IMPORTED, { outcome: 'error' });
      fail('import', failure);
    } finally {
      // Also after a failure: the first parts of a long file may be there.
      await readAgain();
      setBusyAction(null);
    }
  };

  const onExportCsv = async () => {
    let count = 0;
    const report = (outcome: 'empty' | 'success' | 'error') =>
      trackEvent(ANALYTICS_EVENTS.DICTIONARY_EXPORTED, { term_count: count, outcome });
    setBusyAction('export');
    try {
      const { items } = await zeluServerSdk.dictionary.list({}, REQUEST);
      count = items.length;
      if (count === 0) {
        report('empty');
        return void notify.error(t('settings.dictionary.exportFailed'), { description: t('settings.dictionary.exportEmpty') });
      }
      const answer = await window.zelu?.dictionary.exportCsv({
        csv: dictionaryCsvFromItems(items),
        defaultFileName: dictionaryCsvFileName(),
      });
      if (answer?.ok) {
        report('success');
        notify.success(t('settings.dictionary.exported'), { description: answer.path, id: EXPORT_TOAST_ID });
      } else if (answer && answer.reason !== 'cancelled') {
        report('error');
        notify.error(t('settings.dictionary.exportFailed'), { description: answer.message });
      }
    } catch (failure) {
      report('error');
      fail('export', failure);
    } finally {
      setBusyAction(null);
    }
  };

  return {
    data,
    error: error === undefined ? null : describeRequestFailure(error) || t('common.unknownError'),
    refresh: readAgain,
    controls: {
      ...filter,
      loading,
      busyAction,
      busyTermId,
      onAddTerm,
      onEditTerm,
      onDeleteTerm,
      onImportCsv,
      onExportCsv: window.zelu?.dictionary ? onExportCsv : undefined,
    },
  };
}

/** The terms that the user wants to see. Until they are there, the last ones stay. */
function useDictionaryList(enabled: boolean) {
  const [query, onQueryChange] = useState('');
  const [sourceFilter, onSourceFilterChange] = useState<DictionaryFilter>('all');
  const wanted = useDebouncedValue(query, SEARCH_DEBOUNCE_MS);
  const options = zeluQueryOptions({ enabled });
  const { data, error, isLoading, mutate } = useZeluQuery(settingsDictionaryListQuery, wanted, sourceFilter, options);
  // A refused read leaves nothing, and the filters must stay in reach.
  const [last, setLast] = useState(data);
  if (data && data !== last) setLast(data);
  const shown = enabled ? (data ?? last) : undefined;
  const isAnswer = shown?.query === wanted && shown.sourceFilter === sourceFilter;

  const search = wanted.trim();
  const reported = useRef(new Set<string>());
  const count = isAnswer && error === undefined ? shown.list.items.length : undefined;
  useEffect(() => {
    if (!search) reported.current.clear();
    const pair = `${sourceFilter} ${search}`;
    if (!search || count === undefined || reported.current.has(pair)) return;
    reported.current.add(pair);
    trackEvent(ANALYTICS_EVENTS.DICTIONARY_SEARCHED, { result_count: count, source_filter: sourceFilter });
  }, [search, sourceFilter, count]);

  return {
    data: shown?.list,
    error,
    mutate,
    loading: isLoading,
    listFailed: error !== undefined && !isAnswer,
    query,
    sourceFilter,
    onQueryChange,
    onSourceFilterChange,
  };
}
