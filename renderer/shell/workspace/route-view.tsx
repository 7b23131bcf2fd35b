import { type ComponentType, createContext, memo, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { loadMarkdownRenderer } from '../../content/markdown/markdown.tsx';
import { type WorkspaceRouteId, workspaceRouteLabelKey } from '../../workspace/navigation/targets.ts';
import type { WorkspaceLocation } from '../../workspace/navigation/urls.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { onDemand } from '../../workspace/page-state/on-demand.tsx';
import styles from './route-view.module.css';

export type WorkspacePages = Readonly<Partial<Record<WorkspaceRouteId, ComponentType<WorkspacePageProps>>>>;

/** With what draws its answers, which would else first show as they are written. */
const ChatPage = onDemand(async () => {
  const [{ ChatPageRoute }] = await Promise.all([import('../../chat/page/chat-page.tsx'), loadMarkdownRenderer()]);
  return ChatPageRoute;
});

const CapturePage = onDemand(async () => (await import('../../captures/capture-page.tsx')).CapturePage);

const RecapPage = onDemand(async () => (await import('../../recaps/page/recap-page.tsx')).RecapPage);

/** The page of each route. A route without one says that it is still to come. */
export const workspacePages: WorkspacePages = { chat: ChatPage, capture: CapturePage, recap: RecapPage };

export const WorkspacePagesContext = createContext(workspacePages);

export interface WorkspaceRouteViewProps extends Omit<WorkspacePageProps, 'detailTarget'> {
  readonly location: WorkspaceLocation;
}

export const WorkspaceRouteView = memo(({ location: { routeId, detailTarget }, ...page }: WorkspaceRouteViewProps) => {
  const Page = useContext(WorkspacePagesContext)[routeId];
  return Page ? <Page detailTarget={detailTarget} {...page} /> : <RoutePlaceholder routeId={routeId} />;
});

export function RoutePlaceholder({ routeId }: { routeId: WorkspaceRouteId }) {
  const { t } = useTranslation();
  return (
    <div className={styles.placeholder}>
      <p>{t(workspaceRouteLabelKey(routeId))}</p>
      <p>{t('common.comingSoon')}</p>
    </div>
  );
}
