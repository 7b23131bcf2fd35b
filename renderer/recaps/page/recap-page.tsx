import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { RecapRoute } from './recap-route.tsx';

/** The page of a listening's recap, or of one of its episodes. Another recap is another page. */
export function RecapPage({ detailTarget, ...page }: WorkspacePageProps) {
  if (detailTarget?.routeId !== 'recap') return null;
  const { listeningChatId, recapId = 'session' } = detailTarget;
  return <RecapRoute key={`${listeningChatId}:${recapId}`} target={detailTarget} {...page} />;
}
