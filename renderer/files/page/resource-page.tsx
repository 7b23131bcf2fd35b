import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { ResourceRoute } from './resource-route.tsx';

/** The page of a stored file. */
export const ResourcePage = ({ detailTarget, reactivationNonce, onAskZelu }: WorkspacePageProps) => (
  <ResourceRoute
    resourceId={detailTarget?.routeId === 'resource' ? detailTarget.resourceId : undefined}
    routeReactivationNonce={reactivationNonce}
    onAskZelu={onAskZelu}
  />
);
