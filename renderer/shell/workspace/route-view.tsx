import { createContext, memo, useCallback, useContext, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { PrefillChat } from '../../workspace/ask-zelu.ts';
import type { ChatSession } from '../../workspace/chat-records.ts';
import { type WorkspaceRouteId, workspaceRouteLabelKey } from '../../workspace/navigation/targets.ts';
import type { WorkspaceLocation } from '../../workspace/navigation/urls.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { workspacePages } from './pages.ts';
import styles from './route-view.module.css';

/** Lets a test put pages of its own into the workspace. */
export const WorkspacePagesContext = createContext(workspacePages);

export interface WorkspaceRouteViewProps extends Omit<WorkspacePageProps, 'detailTarget' | 'onPrefillChat' | 'onPrefillOutputChat'> {
  readonly location: WorkspaceLocation;
  /** The chat from which the page was opened, if that has made what it shows. */
  readonly outputChat?: ChatSession;
  /** Without a chat, it is the one that was shown last. */
  readonly onPrefillChat: (chat: ChatSession | undefined, ...draft: Parameters<PrefillChat>) => void;
}

export const WorkspaceRouteView = memo(({ location, outputChat, onPrefillChat, ...page }: WorkspaceRouteViewProps) => {
  const { routeId, detailTarget } = location;
  const Page = useContext(WorkspacePagesContext)[routeId];
  const prefillLastChat = useCallback<PrefillChat>((...draft) => onPrefillChat(undefined, ...draft), [onPrefillChat]);
  const onPrefillOutputChat = useMemo<PrefillChat | undefined>(
    () => outputChat && ((...draft) => onPrefillChat(outputChat, ...draft)),
    [outputChat, onPrefillChat],
  );
  if (!Page) return <RoutePlaceholder routeId={routeId} />;
  return <Page {...page} {...{ detailTarget, onPrefillOutputChat }} onPrefillChat={prefillLastChat} />;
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
