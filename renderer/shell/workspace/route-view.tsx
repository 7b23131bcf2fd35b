import { createContext, memo, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { type WorkspaceRouteId, workspaceRouteLabelKey } from '../../workspace/navigation/targets.ts';
import type { WorkspaceLocation } from '../../workspace/navigation/urls.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { workspacePages } from './pages.ts';
import styles from './route-view.module.css';

/** Lets a test put pages of its own into the workspace. */
export const WorkspacePagesContext = createContext(workspacePages);

/** Until there is a home page, a new chat comes first. */
export const useFirstRoute = () => (useContext(WorkspacePagesContext)['for-you'] ? 'for-you' : 'chat');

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
