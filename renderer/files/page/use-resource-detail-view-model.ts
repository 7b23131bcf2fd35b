import { useCallback, useMemo } from 'react';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { isZeluApiError } from '../../server/query-cache.ts';
import { resourceDetailRevalidation } from '../../server/revalidation-options.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { type LoadStatus, resolveLoadStatus } from '../../workspace/page-state/load-status.ts';
import type { FileDetailView } from '../file-view.ts';
import { resourceDetailQuery, resourceVersionsQuery } from '../resource-detail.ts';
import { mapResourceDetail, mapResourceVersions } from './resource-view.ts';
import { useResourceDeletion } from './use-resource-deletion.ts';

/** A file can be overwritten without an event that tells so. */
const RESOURCE_DETAIL_REFRESH_INTERVAL_MS = 2 * 60 * 1000;

export interface ResourceDetailOptions {
  readonly enabled: boolean;
  readonly locale: string | undefined;
  readonly resourceId: string;
}

export interface ResourceDetailViewModel {
  readonly status: LoadStatus | 'unavailable';
  readonly detail: FileDetailView | undefined;
  readonly deleted: boolean;
  /** As the record has it. */
  readonly name: string | undefined;
  readonly retryDetail: () => void;
  /** Reads all anew, and settles when it is there. */
  readonly refreshDetail: () => Promise<unknown>;
  readonly requestDelete: () => void;
}

/** What the page of a stored file shows, as it is now. */
export function useResourceDetailViewModel({ enabled, locale, resourceId }: ResourceDetailOptions): ResourceDetailViewModel {
  const isAsked = enabled && resourceId !== '';
  const revalidate = resourceDetailRevalidation(resourceId);
  const detailQuery = useZeluQuery(
    resourceDetailQuery,
    resourceId,
    zeluQueryOptions({
      enabled: isAsked,
      revalidate,
      cacheSettings: { revalidateOnFocus: false, refreshInterval: RESOURCE_DETAIL_REFRESH_INTERVAL_MS },
    }),
  );
  const versionsQuery = useZeluQuery(
    resourceVersionsQuery,
    resourceId,
    zeluQueryOptions({ enabled: isAsked, revalidate, cacheSettings: { revalidateOnFocus: false } }),
  );
  const { data: record, mutate: mutateDetail } = detailQuery;
  const { data: versionsAnswer, error: versionsError, mutate: mutateVersions } = versionsQuery;

  const refreshDetail = useCallback(() => Promise.all([mutateDetail(), mutateVersions()]), [mutateDetail, mutateVersions]);
  const { deleted, requestDelete } = useResourceDeletion(() => {
    void mutateDetail(undefined, { revalidate: false });
    void mutateVersions(undefined, { revalidate: false });
  });

  // A file that was there, and of which the service won't tell anything any more, was deleted elsewhere.
  const isGone = record !== undefined && [detailQuery, versionsQuery].every(({ error }) => isZeluApiError(error));

  const minute = useMinute();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it says how long ago things were, which is another text each minute
  const detail = useMemo(() => {
    if (!record) return undefined;
    const place = { locale, now: Date.now() };
    const versions = mapResourceVersions(versionsAnswer, Boolean(versionsError), place);
    return mapResourceDetail(record, versions, deleted, place);
  }, [record, versionsAnswer, versionsError, deleted, locale, minute]);

  return {
    status: resolveLoadStatus(isAsked, detailQuery, { whenDisabled: 'unavailable' }),
    detail,
    deleted: deleted || isGone,
    name: record?.name,
    retryDetail: () => void mutateDetail().catch(() => {}),
    refreshDetail,
    requestDelete: () => detail && void requestDelete({ resourceId, title: detail.header.title }),
  };
}
