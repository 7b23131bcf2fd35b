import { useServerRoute } from '../../server/auth-state.tsx';
import { memoryTargetToWorkspaceTarget } from '../../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { MemorySection } from '../memory-section.tsx';
import { AboutYouDocumentPage } from './about-you-page.tsx';
import { useAboutYouDocumentViewModel } from './use-about-you.ts';

/** What Zelu knows about the user. */
export function AboutYouDocumentRoute({ onOpenRoute }: WorkspacePageProps) {
  const { view, editor, collapsedSections, toggleSection, retry, resolveConflict } = useAboutYouDocumentViewModel(useServerRoute().enabled);
  return (
    <MemorySection
      section="about"
      detailActive
      onOpenRoute={(target) => onOpenRoute(memoryTargetToWorkspaceTarget(target))}
      contentNode={
        <AboutYouDocumentPage
          view={view}
          editor={editor}
          collapsedSections={collapsedSections}
          onToggleSection={toggleSection}
          onRetry={retry}
          onResolveConflict={resolveConflict}
        />
      }
    />
  );
}
