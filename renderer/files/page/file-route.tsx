import { useState } from 'react';
import { trackMemoryFileOpened } from '../../memory/memory-analytics.ts';
import { MemorySection } from '../../memory/memory-section.tsx';
import { useServerRoute } from '../../server/auth-state.tsx';
import { useSteadyRecord } from '../../use-steady-record.ts';
import { memoryTargetToWorkspaceTarget } from '../../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { usePersistentState } from '../../workspace/page-state/view-state.tsx';
import type { FileTab } from '../file-labels.ts';
import type { FileListItem } from '../file-list.ts';
import { DEFAULT_FILE_SORT, LiveFilesSection } from '../list/live-files-section.tsx';
import { useFileListView } from '../list/use-file-list-view.ts';
import { useFileOpenTargets } from '../list/use-file-open-targets.ts';
import { OpenedFile, pressedFile } from './opened-file.tsx';

/** All files that the assistant knows, or one of them. */
export function FileRoute({ detailTarget, ...page }: WorkspacePageProps) {
  const fileId = detailTarget?.routeId === 'memory.file' ? detailTarget.fileId : undefined;
  return fileId ? <OpenedFile key={fileId} fileId={fileId} {...page} /> : <FileDirectory {...page} />;
}

function FileDirectory({ onOpenRoute }: Pick<WorkspacePageProps, 'onOpenRoute'>) {
  const { enabled, locale } = useServerRoute();
  const [activeTab, setActiveTab] = usePersistentState<FileTab>('memory.file.activeTab', 'recent');
  const [activeSort, setActiveSort] = useState(DEFAULT_FILE_SORT);
  const { view, retry, loadMore } = useFileListView({ enabled, locale, activeTab, activeSort });
  const openTargetOf = useFileOpenTargets(enabled, view.files);
  const { onOpen } = useSteadyRecord({
    onOpen(file: FileListItem) {
      const target = openTargetOf(file);
      if (target.routeId === 'memory.file') {
        trackMemoryFileOpened(file);
        pressedFile.set(file);
      }
      onOpenRoute(target);
    },
  });
  return (
    <MemorySection
      section="files"
      onOpenRoute={(target) => onOpenRoute(memoryTargetToWorkspaceTarget(target))}
      contentNode={
        <LiveFilesSection
          view={view}
          activeTab={activeTab}
          onTabChange={setActiveTab}
          activeSort={activeSort}
          onSortChange={setActiveSort}
          onOpen={onOpen}
          onRetry={retry}
          onLoadMore={loadMore}
        />
      }
    />
  );
}
