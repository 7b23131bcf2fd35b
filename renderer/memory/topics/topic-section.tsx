/*
 * Shows the list of topics or the open one, and tells the memory frame around it which of the two
 * it is. Views and handlers come in as props; the title, the menu and the ask action go out to the
 * frame through the section context. One function builds the menu for renaming and forgetting,
 * both for the frame of an open topic and for the context menu of a row.
 */
import Pencil from 'lucide-react/icons/pencil';
import Trash from 'lucide-react/icons/trash-2';
import { useLayoutEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { ContextMenuItem } from '../../ui/menus/context-menu.tsx';
import { useMemorySection } from '../section-context.ts';
import { TopicDetail, type TopicSourceHandlers } from './topic-detail.tsx';
import { TopicList } from './topic-list.tsx';
import type { TopicTab } from './topic-views.ts';
import type { TopicDetailPage } from './use-topic-detail.ts';
import type { TopicListView } from './use-topic-list.ts';

/** Each gets the id and the title of a topic. */
export interface TopicActions {
  onRenameTopic: (id: string, title: string) => void;
  onForgetTopic: (id: string, title: string) => void;
  onAskZelu: (id: string, title: string) => void;
}

export interface TopicSectionProps extends TopicSourceHandlers {
  listView: TopicListView;
  /**
   * Without it the list is shown, even if selectedId is set.
   */
  detailView: TopicDetailPage | undefined;
  selectedId: string | undefined;
  /** Has to stay the same record: the frame gets its tools from it. */
  actions: TopicActions;
  onSelectTopic: (id: string) => void;
  onSelectTab: (tab: TopicTab) => void;
  onRetryList: () => void;
  onRetryDetail: () => void;
  onLoadMoreList: () => void;
  onLoadMoreDetail: () => void;
}

/** The list of topics, or the one that is opened. */
export function TopicSection(props: TopicSectionProps) {
  const { listView, detailView, selectedId, actions, onSelectTopic, onRetryList, onLoadMoreList } = props;
  const { t } = useTranslation();
  const { setNav, openMenu } = useMemorySection();
  // An empty header title falls through to the general word as well, so the frame gets some text.
  const title = detailView?.header.title || t('memory.kind.topic');
  // A layout effect runs before the browser paints, so the frame's tools change together with the
  // content below.
  useLayoutEffect(() => {
    if (!selectedId) return setNav({ level: 'list' });
    const askZelu = { onClick: () => actions.onAskZelu(selectedId, title) };
    setNav({ level: 'detail', title, askZelu, menu: topicMenu(selectedId, title, actions) });
  }, [setNav, selectedId, title, actions]);

  if (selectedId && detailView) {
    const { onSelectTab, onRetryDetail, onLoadMoreDetail, onOpenTask, onOpenFile, onOpenChat } = props;
    const handlers = { onSelectTab, onOpenTask, onOpenFile, onOpenChat };
    return <TopicDetail view={detailView} onRetry={onRetryDetail} onLoadMore={onLoadMoreDetail} {...handlers} />;
  }
  return (
    <TopicList
      view={listView}
      onOpenTopic={({ id }) => onSelectTopic(id)}
      onRetry={onRetryList}
      onLoadMore={onLoadMoreList}
      onContextMenu={(event, { id, title }) => openMenu(event, topicMenu(id, title, actions))}
    />
  );
}

/**
 * A plain function can't use the translation hook, so the labels are in the language that i18n has
 * at the call. Both entries keep the title from that moment, and renaming starts from it.
 */
const topicMenu = (id: string, title: string, { onRenameTopic, onForgetTopic }: TopicActions): ContextMenuItem[] => [
  { label: i18n.t('memory.topic.action.rename'), icon: Pencil, onClick: () => onRenameTopic(id, title) },
  { label: i18n.t('memory.topic.action.forget'), icon: Trash, danger: true, onClick: () => onForgetTopic(id, title) },
];
