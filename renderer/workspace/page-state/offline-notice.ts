import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { notify } from '../../ui/notices/notify.ts';

interface Read {
  readonly data: unknown;
  readonly error: unknown;
  readonly mutate: () => Promise<unknown>;
}

/** Tells that a page has nothing to show because its query has failed, and offers to read again. */
export function useOfflineNotice(
  text: 'memory.notice.offline' | 'task.notice.tasksOffline',
  id: string,
  { data, error, mutate }: Read,
): void {
  const { t } = useTranslation();
  const isOffline = data === undefined && error !== undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each failure tells of it again
  useEffect(() => {
    if (!isOffline) return;
    const action = { label: t('common.retry'), onClick: () => mutate() };
    notify.error(t(`${text}.title`), { id, description: t(`${text}.detail`), action });
  }, [isOffline, error, text, id, mutate, t]);
}
