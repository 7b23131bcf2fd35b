import { useTranslation } from 'react-i18next';
import { recapTimeRange } from '../content/cards/model/listening-recap-card.ts';
import { listeningRecapDetailData } from '../recaps/cards/recap-request.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { Card } from '../ui/surfaces/card.tsx';
import { SkeletonLine } from '../ui/surfaces/skeleton.tsx';
import styles from './recap-card.module.css';
import { TIMELINE_CARD } from './row-cards.tsx';
import type { TimelineRecapVM, TimelineRow } from './timeline-rows.ts';

export interface RecapStats {
  readonly routines: number;
  readonly topics: number;
  readonly tasks: number;
}

/** What the timeline itself tells about the recap's time. */
export function timelineRecapFallbackStats({ startedAt, endAt }: TimelineRecapVM, rows: readonly TimelineRow[]): RecapStats {
  const isWithin = startedAt > 0 && endAt >= startedAt;
  const within = isWithin ? rows.filter(({ createdAt }) => createdAt >= startedAt && createdAt <= endAt) : [];
  const count = (isCounted: (row: TimelineRow) => boolean) => within.filter(isCounted).length;
  return {
    routines: count(({ kind }) => kind === 'routine'),
    topics: count(({ objectType }) => objectType === 'topic'),
    tasks: count(({ kind }) => kind === 'task' || kind === 'todo'),
  };
}

export interface RecapDetail {
  readonly title: string;
  readonly summary: string;
  readonly topicCount: number;
  readonly taskCount: number;
}

export function useListeningTimelineRecapCard(listeningChatId: number | null, recapId: string, enabled: boolean): RecapDetail | null {
  const { data } = useZeluQuery(
    listeningRecapDetailData,
    { listening_chat_id: listeningChatId ?? 0, ...(recapId && { recap_id: recapId }) },
    zeluQueryOptions({ enabled: enabled && listeningChatId !== null, cacheSettings: { revalidateOnFocus: false } }),
  );
  if (!data) return null;
  const { headline, summary, topics, tasks } = data.shell;
  return { title: headline, summary: summary ?? '', topicCount: topics.length, taskCount: tasks.length };
}

export interface TimelineRecapBodyProps {
  recap: TimelineRecapVM;
  timelineRows: readonly TimelineRow[];
  ownerChatId: number | null;
  onOpenRecap?: ((recapId?: string) => void) | undefined;
}

export function TimelineRecapBody({ recap, timelineRows, ownerChatId, onOpenRecap }: TimelineRecapBodyProps) {
  const detail = useListeningTimelineRecapCard(ownerChatId, recap.recapId, recap.status === 'ready');
  return (
    <ListeningTimelineRecapCard
      recap={recap}
      detail={detail}
      fallbackStats={timelineRecapFallbackStats(recap, timelineRows)}
      onOpen={ownerChatId !== null && onOpenRecap ? () => onOpenRecap(recap.recapId || undefined) : undefined}
    />
  );
}

export interface ListeningTimelineRecapCardProps {
  recap: TimelineRecapVM;
  detail: RecapDetail | null;
  fallbackStats: RecapStats;
  onOpen?: (() => void) | undefined;
}

export function ListeningTimelineRecapCard({ recap, detail, fallbackStats, onOpen }: ListeningTimelineRecapCardProps) {
  const { t } = useTranslation();
  const { status, startedAt, endAt, placeholder } = recap;
  const isReady = status === 'ready';
  const isFailed = status === 'failed';
  const isInProgress = !isReady && !isFailed;
  const ownTitle = recap.title || detail?.title;
  const title = isFailed ? t('chat.card.listening.failed') : ownTitle || t(isReady ? 'recap.untitled' : 'recap.generating');
  const summary = recap.summary || detail?.summary;
  const timeRange = recapTimeRange(startedAt / 1000, endAt / 1000);
  const topics = detail?.topicCount ?? fallbackStats.topics;
  const tasks = detail?.taskCount ?? fallbackStats.tasks;
  const stats = [
    { value: fallbackStats.routines, label: t('listening.workspace.routines') },
    { value: topics, label: t('chat.card.listening.recapTopics', { count: topics }) },
    { value: tasks, label: t('chat.card.listening.recapTasks', { count: tasks }) },
  ];
  const shownStats = stats.filter(({ value }) => value > 0);
  return (
    <Card
      as="article"
      {...TIMELINE_CARD}
      className={styles.card}
      interactive={isReady}
      {...(isReady && onOpen && { onOpen, openLabel: title })}
    >
      {placeholder ? <SkeletonLine width={120} height={10} /> : timeRange && <p className={styles.time}>{timeRange}</p>}
      <p className={styles.title}>{isInProgress && !ownTitle ? <SkeletonLine width="60%" height={14} /> : title}</p>
      {isReady && summary && <p className={styles.summary}>{summary}</p>}
      {isInProgress && (
        <>
          <SkeletonLine width="100%" height={10} />
          <SkeletonLine width="42%" height={10} />
          <div className={styles.awaitedStats}>
            {stats.map(({ label }) => (
              <SkeletonLine key={label} height={56} radius="lg" />
            ))}
          </div>
        </>
      )}
      {isReady && shownStats.length > 0 && (
        <div className={styles.stats}>
          {shownStats.map(({ value, label }) => (
            <p key={label}>
              <strong>{value}</strong> {label}
            </p>
          ))}
        </div>
      )}
    </Card>
  );
}
