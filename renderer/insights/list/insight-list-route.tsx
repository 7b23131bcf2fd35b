import { useTranslation } from 'react-i18next';
import { useServerRoute } from '../../server/auth-state.tsx';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { LoadFailedState } from '../../ui/messages/state-message.tsx';
import { PageHeader } from '../../ui/surfaces/page-header.tsx';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import styles from './insight-list.module.css';
import { InsightListView } from './insight-list-view.tsx';
import { useInsightListViewModel } from './use-insight-list.ts';

/** All that Zelu has noticed. */
export function InsightListRoute({ onOpenRoute }: WorkspacePageProps) {
  const { t } = useTranslation();
  const { enabled, timezone } = useServerRoute();
  const { status, retry, ...list } = useInsightListViewModel({ enabled, timezone, onOpenRoute });
  const title = t('forYou.insightList.title');
  useWorkspaceContentTitle({ routeId: 'insight-list' }, title);
  return (
    <div className={styles.page} data-insight-directory="true">
      <div className={styles.column}>
        <PageHeader title={title} />
        {content()}
      </div>
    </div>
  );

  function content() {
    if (status === 'loading') {
      return (
        <div className={styles.loading} role="status" aria-busy>
          <Spinner size={16} />
          {t('common.loading')}
        </div>
      );
    }
    if (status === 'failed') {
      return (
        <div className={styles.empty}>
          <LoadFailedState title={t('forYou.home.insightsUnavailable')} action={{ label: t('common.retry'), onClick: retry }} />
        </div>
      );
    }
    return <InsightListView {...list} emptyText={t('forYou.insightList.empty')} />;
  }
}
