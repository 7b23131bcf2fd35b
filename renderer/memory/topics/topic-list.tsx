import type { MouseEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { Tag } from '../../ui/controls/tag.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import { CardMenuButton } from '../../ui/surfaces/card-menu-button.tsx';
import { SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { useMemoryBodyStatus } from '../../ui/transitions/body-status.ts';
import { CrossFade } from '../../ui/transitions/cross-fade.tsx';
import styles from './topic-list.module.css';
import { TopicLoadMore } from './topic-pieces.tsx';
import type { TopicListRow } from './topic-views.ts';
import type { TopicListView } from './use-topic-list.ts';

type OpenMenu = (event: MouseEvent<HTMLButtonElement>, topic: TopicListRow) => void;

export interface TopicListProps {
  view: TopicListView;
  onOpenTopic: (topic: TopicListRow) => void;
  onRetry: () => void;
  onLoadMore: () => void;
  onContextMenu: OpenMenu;
}

/** The topics, or why there are none to see. */
export function TopicList(props: TopicListProps) {
  const { status, topics } = props.view;
  const shown = useMemoryBodyStatus(status, topics.length > 0);
  return (
    <CrossFade phaseKey={shown}>
      <TopicListBody {...props} status={shown} />
    </CrossFade>
  );
}

function TopicListBody({ status, view, onOpenTopic, onRetry, onLoadMore, onContextMenu }: TopicListProps & { status: string }) {
  const { t } = useTranslation();
  const { topics, hasMore, loadingMore } = view;
  if (status === 'pending') return null;
  if (status === 'loading') return <TopicListSkeleton />;
  if (status === 'error') {
    return (
      <div className={styles.message}>
        <p>{t('memory.topic.error.load')}</p>
        <Button tone="accent-soft" shape="pill" onClick={onRetry}>
          {t('common.retry')}
        </Button>
      </div>
    );
  }
  if (topics.length === 0) return <p className={styles.message}>{t('memory.topic.empty.none')}</p>;
  return (
    <div className={styles.list}>
      <div className={styles.grid}>
        {topics.map((topic) => (
          <TopicCard key={topic.id} topic={topic} onOpen={onOpenTopic} onContextMenu={onContextMenu} />
        ))}
      </div>
      {hasMore && <TopicLoadMore loading={loadingMore} onLoadMore={onLoadMore} />}
    </div>
  );
}

interface TopicCardProps {
  topic: TopicListRow;
  onOpen: (topic: TopicListRow) => void;
  onContextMenu: OpenMenu;
}

function TopicCard({ topic, onOpen, onContextMenu }: TopicCardProps) {
  const { t } = useTranslation();
  const { title, badge, summary, lastUpdate, taskCount, fileCount } = topic;
  return (
    <Card as="article" border="none" interactive background="var(--zelu-surface)" className={styles.card}>
      <button type="button" className={styles.open} onClick={() => onOpen(topic)}>
        <span className={styles.top}>
          <span className={styles.title}>{title}</span>
          {badge && <Tag tone="accent">{badge}</Tag>}
        </span>
        {summary && <span className={styles.summary}>{summary}</span>}
        <span className={styles.facts}>
          {lastUpdate && <span>{t('memory.topic.lastUpdate', { value: lastUpdate })}</span>}
          <span>{t('memory.topic.taskCount', { count: taskCount })}</span>
          <span>{t('memory.topic.fileCount', { count: fileCount })}</span>
        </span>
      </button>
      <CardMenuButton onClick={(event) => onContextMenu(event, topic)} />
    </Card>
  );
}

const PLACEHOLDERS = ['a', 'b', 'c', 'd'];
const LINES = [45, 100, 60].map((share) => ({ width: `${share}%`, height: 11 }));

function TopicListSkeleton() {
  return (
    <div className={styles.grid} aria-busy>
      {PLACEHOLDERS.map((key) => (
        <Card key={key} border="none" className={styles.placeholder}>
          <SkeletonStack lines={LINES} />
        </Card>
      ))}
    </div>
  );
}
