import { type ReactNode, useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Markdown } from '../../content/markdown/markdown.tsx';
import { TaskWorkCard } from '../../tasks/task-work-card.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { SegmentedTabs } from '../../ui/controls/segmented-tabs.tsx';
import { Tag } from '../../ui/controls/tag.tsx';
import { FileDirectoryList, FileRow } from '../../ui/files/file-row.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import { SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { StickyFilterBar } from '../../ui/surfaces/sticky-filter-bar.tsx';
import { WaveDivider } from '../../ui/surfaces/wave-divider.tsx';
import { CrossFade } from '../../ui/transitions/cross-fade.tsx';
import { PageTitle } from '../../ui/workspace/page-title.tsx';
import styles from './topic-detail.module.css';
import { EmptyMini, TopicLoadMore } from './topic-pieces.tsx';
import { type OpenChat, Timeline } from './topic-timeline.tsx';
import type { TopicContent, TopicFileRow, TopicSummary, TopicTab, TopicTaskRow } from './topic-views.ts';
import type { TopicDetailPage } from './use-topic-detail.ts';

export interface TopicSourceHandlers {
  onOpenTask: (taskId: string) => void;
  onOpenFile: (fileId: string) => void;
  /** Opens the chat in which something was written. */
  onOpenChat: OpenChat;
}

export interface TopicDetailProps extends TopicSourceHandlers {
  view: TopicDetailPage;
  onSelectTab: (tab: TopicTab) => void;
  onRetry: () => void;
  onLoadMore: () => void;
}

/** One topic as a short report: the newest first, then how it came to that. */
export function TopicDetail({ view, onSelectTab, ...body }: TopicDetailProps) {
  const { t } = useTranslation();
  const id = useId();
  const { header, tabs, activeTab, status } = view;
  const shownTabs = tabs
    .filter(({ key }) => key !== 'chronicle')
    .map(({ key, label, count = 0 }) => ({ id: key, label, ...(count > 0 && { count }) }));
  return (
    <article data-text-selectable>
      <header className={styles.header}>
        <div className={styles.title}>
          <h1>
            <PageTitle>{header.title}</PageTitle>
          </h1>
          {header.badge && <Tag tone="accent">{header.badge}</Tag>}
        </div>
        {header.lastUpdate && <p>{header.lastUpdate}</p>}
      </header>
      <StickyFilterBar className={styles.tabs}>
        <SegmentedTabs
          tabs={shownTabs}
          activeId={activeTab}
          label={t('memory.topic.tabs.summary')}
          semantics="tablist"
          rovingFocus
          size="sm"
          appearance="outlined"
          countAppearance="plain"
          scrollable
          idPrefix={id}
          onChange={onSelectTab}
        />
      </StickyFilterBar>
      <div id={`${id}-tabpanel-${activeTab}`} role="tabpanel" aria-labelledby={`${id}-tab-${activeTab}`}>
        <CrossFade phaseKey={`${activeTab} ${status}`}>
          <TabBody view={view} {...body} />
        </CrossFade>
      </div>
    </article>
  );
}

const LINES = [40, 100, 100].map((share) => ({ width: `${share}%`, height: 12 }));

function TabBody({ view, onRetry, onLoadMore, ...handlers }: Omit<TopicDetailProps, 'onSelectTab'>) {
  const { t } = useTranslation();
  const { status, content, loadMore } = view;
  if (status === 'loading') {
    return (
      <Card border="none" className={styles.card} aria-busy>
        <SkeletonStack lines={LINES} />
      </Card>
    );
  }
  if (status === 'error') {
    return (
      <div className={styles.message}>
        <p>{t('memory.topic.detailLoadFailed')}</p>
        <Button tone="accent-soft" shape="pill" onClick={onRetry}>
          {t('common.retry')}
        </Button>
      </div>
    );
  }
  if (!content) return null;
  const more = loadMore.hasMore && <TopicLoadMore loading={loadMore.loadingMore} onLoadMore={onLoadMore} />;
  return <div className={styles.body}>{renderContent(content, more, handlers)}</div>;
}

function renderContent(content: TopicContent, more: ReactNode, { onOpenTask, onOpenFile, onOpenChat }: TopicSourceHandlers): ReactNode {
  switch (content.kind) {
    case 'summary':
      return <SummaryBody summary={content.summary} more={more} onOpenChat={onOpenChat} />;
    case 'chronicle':
      return (
        <>
          <Chronicle groups={content.groups} onOpenChat={onOpenChat} />
          {more}
        </>
      );
    case 'task':
      return (
        <>
          <TaskList tasks={content.tasks} onOpenTask={onOpenTask} />
          {more}
        </>
      );
    case 'files':
      return (
        <>
          <FileList files={content.files} onOpenFile={onOpenFile} />
          {more}
        </>
      );
  }
}

function Chronicle(props: { groups: TopicSummary['progress']; onOpenChat: OpenChat }) {
  const { t } = useTranslation();
  return props.groups.length > 0 ? <Timeline {...props} /> : <EmptyMini text={t('memory.topic.empty.noChronicle')} />;
}

/** More of the summary means more moments, so the button goes with them. */
function SummaryBody({ summary, more, onOpenChat }: { summary: TopicSummary; more: ReactNode; onOpenChat: OpenChat }) {
  const { t } = useTranslation();
  const { recentUpdate, progress, openQuestions } = summary;
  if (!recentUpdate && progress.length === 0 && openQuestions.length === 0) return <EmptyMini text={t('memory.topic.empty.noSummary')} />;
  return (
    <>
      {recentUpdate && <PointsCard title={recentUpdate.title} points={recentUpdate.bullets} />}
      {progress.length > 0 && (
        <>
          {recentUpdate && <WaveDivider />}
          <Timeline groups={progress} onOpenChat={onOpenChat} />
          {more}
        </>
      )}
      {openQuestions.length > 0 && <PointsCard title={t('memory.topic.openQuestions')} points={openQuestions} />}
    </>
  );
}

function PointsCard({ title, points }: { title: string; points: readonly string[] }) {
  return (
    <Card as="section" border="none" background="var(--zelu-surface)" className={styles.card} data-text-selectable>
      <h2>{title}</h2>
      <ul>
        {points.map((point, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two points may be the same
          <li key={index}>
            <Markdown text={point} appear={false} />
          </li>
        ))}
      </ul>
    </Card>
  );
}

function TaskList({ tasks, onOpenTask }: { tasks: readonly TopicTaskRow[]; onOpenTask: (taskId: string) => void }) {
  const { t } = useTranslation();
  if (tasks.length === 0) return <EmptyMini text={t('memory.topic.empty.noTasks')} />;
  return (
    <div className={styles.tasks}>
      {tasks.map(({ id, taskId, title: headline, status, time }) => (
        <TaskWorkCard key={id} task={{ id, status, headline, time }} onOpen={taskId ? () => onOpenTask(taskId) : undefined} />
      ))}
    </div>
  );
}

function FileList({ files, onOpenFile }: { files: readonly TopicFileRow[]; onOpenFile: (fileId: string) => void }) {
  const { t } = useTranslation();
  if (files.length === 0) return <EmptyMini text={t('memory.topic.empty.noFiles')} />;
  return (
    <FileDirectoryList>
      {files.map((file) => {
        const { id, fileId } = file;
        return <FileRow key={id} file={file} appearance="directory" onOpen={fileId ? () => onOpenFile(fileId) : undefined} />;
      })}
    </FileDirectoryList>
  );
}
