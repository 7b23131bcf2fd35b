import { useState } from 'react';
import { type FileListItem, fileListItemOpenTarget } from '../../files/file-list.ts';
import { FileListBody } from '../../files/list/file-list-body.tsx';
import { DEFAULT_FILE_SORT, FileSortMenu } from '../../files/list/live-files-section.tsx';
import { useFileListView } from '../../files/list/use-file-list-view.ts';
import { MemorySection } from '../../memory/memory-section.tsx';
import { useServerRoute } from '../../server/auth-state.tsx';
import { listeningRecapListRevalidation } from '../../server/revalidation-options.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import { memoryTargetToWorkspaceTarget } from '../../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';

/** By which the list of files gives the recaps alone. */
const LISTENING_RECAP_TAB = 'listening_recaps';

/** All meetings that Zelu has listened to. */
export function ListeningRecapListRoute({ onOpenRoute }: WorkspacePageProps) {
  const { enabled, locale } = useServerRoute();
  const [activeSort, setActiveSort] = useState(DEFAULT_FILE_SORT);
  const list = { activeTab: LISTENING_RECAP_TAB, activeSort, revalidate: listeningRecapListRevalidation };
  const { view, retry, loadMore } = useFileListView({ enabled, locale, ...list });
  const { onOpen } = useSteadyRecord({ onOpen: (file: FileListItem) => onOpenRoute(fileListItemOpenTarget(file)) });
  return (
    <MemorySection
      section="recaps"
      onOpenRoute={(target) => onOpenRoute(memoryTargetToWorkspaceTarget(target))}
      headerActions={<FileSortMenu activeSort={activeSort} onSortChange={setActiveSort} />}
      contentNode={<FileListBody view={view} hideType onOpen={onOpen} onRetry={retry} onLoadMore={loadMore} />}
    />
  );
}
