import { useMemo } from 'react';
import { type FileListItem, fileListItemOpenTarget } from '../files/file-list.ts';
import { PeopleMergeEntryCard } from '../people/merge/merge-entry.tsx';
import { OverviewMergeDialog } from '../people/merge/overview-merge.tsx';
import { usePeopleMergeQuestions } from '../people/merge/use-merge-questions.ts';
import { useOverviewPeople } from '../people/overview/use-overview-people.ts';
import { useServerRoute } from '../server/auth-state.tsx';
import { useLatest } from '../use-latest.ts';
import { type MemoryPageTarget, memoryTargetToWorkspaceTarget } from '../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../workspace/page-props.ts';
import { getMemoryImportBridge } from './import/import-bridge.ts';
import { MemoryImportEntry } from './import/import-entry.tsx';
import { trackMemoryDirectoryOpened } from './memory-analytics.ts';
import { MemorySection } from './memory-section.tsx';
import { useMemoryOverviewViewModel } from './use-memory-overview.ts';

/** The first page of the memory. */
export function MemoryRoute({ onOpenRoute }: WorkspacePageProps) {
  const route = useServerRoute();
  const { data, home, loading, recentRecaps } = useMemoryOverviewViewModel(route);
  const open = useLatest(onOpenRoute);
  const recaps = useMemo(
    () => ({ ...recentRecaps, onOpen: (file: FileListItem) => open.current(fileListItemOpenTarget(file)) }),
    [recentRecaps, open],
  );
  const openPerson = (personId: string) => onOpenRoute(memoryTargetToWorkspaceTarget({ section: 'people', personId }));
  const people = useOverviewPeople(route.enabled, openPerson);
  const merge = usePeopleMergeQuestions(route.enabled);
  const openFromOverview = (target: MemoryPageTarget) => {
    trackMemoryDirectoryOpened(target, home);
    onOpenRoute(memoryTargetToWorkspaceTarget(target));
  };
  const bridge = route.enabled ? getMemoryImportBridge() : undefined;
  return (
    <>
      <MemorySection
        section="overview"
        data={data}
        loading={loading}
        recentRecaps={recaps}
        people={merge.entry ? { ...people, merge: <PeopleMergeEntryCard entry={merge.entry} /> } : people}
        onOpenRoute={openFromOverview}
        headerActions={bridge && <MemoryImportEntry bridge={bridge} onOpenAboutYou={() => openFromOverview('about')} />}
      />
      <OverviewMergeDialog merge={merge} onOpenPerson={openPerson} />
    </>
  );
}
