import { useMemo } from 'react';
import { type FileListItem, fileListItemOpenTarget } from '../files/file-list.ts';
import { useServerRoute } from '../server/auth-state.tsx';
import { useLatest } from '../use-latest.ts';
import { type MemoryPageTarget, memoryTargetToWorkspaceTarget } from '../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../workspace/page-props.ts';
import { trackMemoryDirectoryOpened } from './memory-analytics.ts';
import { MemorySection } from './memory-section.tsx';
import { useMemoryOverviewViewModel } from './use-memory-overview.ts';

/** The first page of the memory. */
export function MemoryRoute({ onOpenRoute }: WorkspacePageProps) {
  const { data, home, loading, recentRecaps } = useMemoryOverviewViewModel(useServerRoute());
  const open = useLatest(onOpenRoute);
  const recaps = useMemo(
    () => ({ ...recentRecaps, onOpen: (file: FileListItem) => open.current(fileListItemOpenTarget(file)) }),
    [recentRecaps, open],
  );
  const openFromOverview = (target: MemoryPageTarget) => {
    trackMemoryDirectoryOpened(target, home);
    onOpenRoute(memoryTargetToWorkspaceTarget(target));
  };
  return <MemorySection section="overview" data={data} loading={loading} recentRecaps={recaps} onOpenRoute={openFromOverview} />;
}
