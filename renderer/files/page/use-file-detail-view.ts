import { useMemo } from 'react';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { fileDetailRevalidation, resourceDetailRevalidation } from '../../server/revalidation-options.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { resolveLoadStatus } from '../../workspace/page-state/load-status.ts';
import type { FileVersionsView } from '../file-view.ts';
import { FILE_REFRESH_INTERVAL_MS } from '../list/use-file-list-view.ts';
import { artifactVersionsQuery, fileDetailQuery } from '../memory-files.ts';
import { mapArtifactVersions, mapFileDetail } from './memory-file-view.ts';

export interface FileDetailOptions {
  readonly enabled: boolean;
  readonly locale: string;
  readonly fileId: string;
}

const NO_VERSIONS: FileVersionsView = { status: 'unavailable', versions: [] };

/** What the page of a file shows, as it is now. */
export function useFileDetailView({ enabled, locale, fileId }: FileDetailOptions) {
  const query = useZeluQuery(
    fileDetailQuery,
    fileId,
    zeluQueryOptions({
      enabled,
      revalidate: fileDetailRevalidation(fileId),
      cacheSettings: { revalidateOnFocus: false, refreshInterval: FILE_REFRESH_INTERVAL_MS },
    }),
  );
  const { data, mutate } = query;
  const versions = useFileVersionsView(enabled, locale, data?.file.artifact_id);
  const minute = useMinute();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it says how long ago things were, which is another text each minute
  const detail = useMemo(() => data && mapFileDetail(data, versions, { locale, now: Date.now() }), [data, versions, locale, minute]);
  return { status: resolveLoadStatus(enabled, query), detail, refreshDetail: mutate };
}

/** The versions of a file have an id of their own. Without one, there are none. */
function useFileVersionsView(enabled: boolean, locale: string, artifactId = ''): FileVersionsView {
  const options = zeluQueryOptions({
    enabled: enabled && artifactId !== '',
    revalidate: resourceDetailRevalidation(artifactId),
    cacheSettings: { keepPreviousData: false, revalidateOnFocus: false },
  });
  const { data, error } = useZeluQuery(artifactVersionsQuery, artifactId, options);
  const minute = useMinute();
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above
  return useMemo(
    () => (artifactId ? mapArtifactVersions(data, error !== undefined, { locale, now: Date.now() }) : NO_VERSIONS),
    [artifactId, data, error, locale, minute],
  );
}
