import { useTranslation } from 'react-i18next';
import { ForYouCalendarCard, type ForYouCalendarCardProps } from '../../agenda/agenda-card.tsx';
import type { HomeInsight } from '../../insights/home-insight.ts';
import { InsightMasonry } from '../../insights/masonry/insight-masonry.tsx';
import { classNames } from '../../ui/class-names.ts';
import { useScrollEdgeFade } from '../../ui/surfaces/scroll-edge-fade.ts';
import { SectionHeader } from '../../ui/surfaces/section-header.tsx';
import { SkeletonLine, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { useScrollingByKeys } from '../../workspace/page-focus.ts';
import onSky from '../sky/on-sky.module.css';
import { WatercolorSky } from '../sky/watercolor-sky.tsx';
import type { RecentTask } from './desktop-home.ts';
import { MobileAppDownloadCard } from './mobile-app-download-card.tsx';
import styles from './older-home.module.css';
import { ForYouRoutineUpdates, type ForYouRoutineUpdatesProps } from './routine-updates.tsx';
import { ForYouSectionState } from './section-state.tsx';
import { ForYouTaskItem, ForYouUpdateCard } from './update-card.tsx';

export interface ForYouHomePageProps {
  greeting: string;
  now: Date;
  recentTasks: readonly RecentTask[];
  insights: readonly HomeInsight[];
  routineUpdates: ForYouRoutineUpdatesProps;
  loading: boolean;
  tasksFailed: boolean;
  insightsFailed: boolean;
  onRetryHome: () => void;
  calendar: ForYouCalendarCardProps;
  /** Without these, what they open can't be pressed. */
  onOpenTask?: ((taskId: string) => void) | undefined;
  onOpenInsight?: ((insight: HomeInsight) => void) | undefined;
  onViewAllInsights?: (() => void) | undefined;
  mobileDownloadVisible: boolean;
  onDismissMobileDownload: () => void;
  onOpenAppStore: (url: string) => void;
}

/** Home for accounts without the feed: tasks, results and insights, with the day's meetings beside them. */
export function ForYouHomePage({ greeting, now, calendar, ...page }: ForYouHomePageProps) {
  const { loading, recentTasks, insights, routineUpdates } = page;
  const { ref, edges, onScroll } = useScrollEdgeFade(loading ? -1 : recentTasks.length + insights.length + routineUpdates.routines.length);
  useScrollingByKeys(ref, loading);
  return (
    <div className={classNames(styles.page, onSky.texts)} data-older-home>
      <WatercolorSky className={styles.sky} time={now} />
      <div className={styles.content}>
        <h1>{greeting}</h1>
        <div className={styles.columns}>
          <div ref={ref} className={styles.news} tabIndex={-1} data-fade-top={edges.top || undefined} onScroll={onScroll}>
            <Tasks {...page} />
            <ForYouRoutineUpdates {...routineUpdates} />
            <Insights {...page} />
          </div>
          <div className={styles.side}>
            <ForYouCalendarCard {...calendar} />
            {page.mobileDownloadVisible && (
              <MobileAppDownloadCard onDismiss={page.onDismissMobileDownload} onOpenAppStore={page.onOpenAppStore} />
            )}
          </div>
        </div>
      </div>
    </div>
  );
}

type SectionProps = Omit<ForYouHomePageProps, 'greeting' | 'now' | 'calendar'>;

function Tasks({ loading, recentTasks, tasksFailed, onRetryHome, onOpenTask }: SectionProps) {
  const { t } = useTranslation();
  return (
    <section className={styles.section}>
      <SectionHeader size="md" title={t('forYou.home.tasks')} />
      {!loading && recentTasks.length === 0 ? (
        <ForYouSectionState
          message={t(tasksFailed ? 'forYou.home.tasksUnavailable' : 'forYou.home.noTasks')}
          onRetry={tasksFailed ? onRetryHome : undefined}
        />
      ) : (
        <ForYouUpdateCard>
          {loading
            ? [0, 1].map((row) => (
                <div key={row} className={styles.task}>
                  <SkeletonLine width="72%" height={20} />
                </div>
              ))
            : recentTasks.map(({ id, ...task }) => <ForYouTaskItem key={id} {...task} onOpen={onOpenTask && (() => onOpenTask(id))} />)}
        </ForYouUpdateCard>
      )}
    </section>
  );
}

const LOADING_LINES = [
  { width: '65%', height: 20 },
  { width: '100%', height: 16 },
  { width: '90%', height: 16 },
];

function Insights({ loading, insights, insightsFailed, onRetryHome, onOpenInsight, onViewAllInsights }: SectionProps) {
  const { t } = useTranslation();
  const hasAll = !loading && insights.length > 0 && onViewAllInsights;
  return (
    <section className={styles.section}>
      <SectionHeader
        size="md"
        title={t('forYou.insights.itemLabel')}
        {...(hasAll && { action: { label: t('forYou.insightList.viewAll'), icon: 'arrow', onClick: hasAll } })}
      />
      {content()}
    </section>
  );

  function content() {
    if (loading) {
      return (
        <div className={styles.loadingInsights} role="status" aria-label={t('forYou.loading.insights')}>
          {[0, 1].map((card) => (
            <div key={card} className={styles.card}>
              <SkeletonStack lines={LOADING_LINES} />
            </div>
          ))}
        </div>
      );
    }
    if (insights.length > 0) return <InsightMasonry insights={insights} onOpen={onOpenInsight} />;
    return (
      <ForYouSectionState
        message={t(insightsFailed ? 'forYou.home.insightsUnavailable' : 'forYou.home.noInsights')}
        onRetry={insightsFailed ? onRetryHome : undefined}
      />
    );
  }
}
