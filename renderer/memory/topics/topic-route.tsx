/*
 * Joins the topic pages to their data. The open topic comes from the workspace target, two hooks
 * load the list and the detail, and a third renames and forgets, working on the list and
 * refreshing the detail. The chosen tab and a title just given are the local state that ties them
 * together. Opening a topic, a source or a chat ends in onOpenRoute.
 */
import { useState } from 'react';
import { useServerRoute } from '../../server/auth-state.tsx';
import { useSteadyRecord } from '../../use-steady-record.ts';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import { memoryTargetToWorkspaceTarget, workspaceEntityTarget } from '../../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { trackMemoryTopicOpened, trackMemoryTopicSourceOpened } from '../memory-analytics.ts';
import { MemorySection } from '../memory-section.tsx';
import type { TopicSourceHandlers } from './topic-detail.tsx';
import { type TopicActions, TopicSection } from './topic-section.tsx';
import type { TopicTab } from './topic-views.ts';
import { useTopicEntityActions } from './use-topic-actions.ts';
import { useTopicDetail } from './use-topic-detail.ts';
import { useTopicList } from './use-topic-list.ts';

/** What the user's work is about, or one topic of it. */
export function TopicRoute({ detailTarget, onOpenRoute, onAskZelu }: WorkspacePageProps) {
  // Undefined on other routes, which stands for the list.
  const topicId = detailTarget?.routeId === 'memory.topic' ? detailTarget.topicId : undefined;
  const { enabled, locale, timezone } = useServerRoute();
  const [activeTab, setActiveTab] = useState<TopicTab>('summary');
  /** What the user has just called it. */
  const [newTitle, setNewTitle] = useState('');
  const list = useTopicList({ enabled, locale });
  // Looks only among the rows the list holds now, so a topic opened directly may have none.
  const rowOf = (id: string | undefined) => list.view.topics.find((topic) => topic.id === id);
  const fallbackTitle = newTitle || (rowOf(topicId)?.title ?? '');
  const detail = useTopicDetail({ enabled, locale, timezone, topicId, activeTab, fallbackTitle });
  const { renameTopic, forgetTopic } = useTopicEntityActions({
    enabled,
    topicId,
    list,
    onRenamed: setNewTitle,
    refreshDetail: detail.refresh,
  });
  // Before the detail is ready, its header doesn't count and the fallback names the page.
  const title = detail.view?.status === 'ready' ? detail.view.header.title : fallbackTitle;
  useWorkspaceContentTitle(topicId ? { routeId: 'memory.topic', topicId } : null, title);

  // TopicSection has this record among its effect's dependencies; a new one on each render would
  // set the frame's tools again each time.
  const actions = useSteadyRecord<TopicActions>({
    onRenameTopic: (id, title) => void renameTopic(id, title),
    onForgetTopic: (id, title) => void forgetTopic(id, title),
    onAskZelu(id, title) {
      // The question is sent without text. The topic goes along as a reference: its title as the
      // quote, its id both in the list of topics and in the snapshot of the view.
      const view = { page: 'topic_detail', snapshot: { topic_id: id } };
      onAskZelu('', { refer: { quoted_text: title, topic_ids: [id], view } });
    },
  });
  const openTopic = (id: string) => {
    trackMemoryTopicOpened(id, rowOf(id));
    onOpenRoute(workspaceEntityTarget('topic', id));
  };
  const openSource = (type: 'task' | 'file', id: string) => {
    // The event names the topic that the source belongs to, so there has to be one.
    if (topicId) trackMemoryTopicSourceOpened(topicId, type);
    onOpenRoute(workspaceEntityTarget(type, id));
  };
  // The rows of the timeline compare onOpenChat by identity, so a steady handler lets unchanged
  // ones skip rendering.
  const sources = useSteadyRecord<TopicSourceHandlers>({
    onOpenTask: (id) => openSource('task', id),
    onOpenFile: (id) => openSource('file', id),
    onOpenChat: ({ chatId, chatType }) => onOpenRoute({ routeId: 'chat', chatId, chatType }),
  });
  return (
    <MemorySection
      section="topics"
      detailActive={topicId !== undefined}
      onOpenRoute={(target) => onOpenRoute(memoryTargetToWorkspaceTarget(target))}
      contentNode={
        <TopicSection
          listView={list.view}
          detailView={detail.view}
          selectedId={topicId}
          actions={actions}
          onSelectTopic={openTopic}
          onSelectTab={setActiveTab}
          onRetryList={list.retry}
          onRetryDetail={detail.retry}
          onLoadMoreList={list.loadMore}
          onLoadMoreDetail={detail.loadMore}
          {...sources}
        />
      }
    />
  );
}
