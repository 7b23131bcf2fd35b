/*
 * Draws the page of one task and passes what the user does there to the handlers in TaskControls.
 * TaskDetailPage shows a skeleton until the task is known; TaskDetail then derives a single view
 * from it, and the header and sections draw from that view. While the detail is loading there is
 * no view, so the header makes do with the task itself and a skeleton stands below. A view with a
 * card shows the card in place of the plain header and the Now section. The page keeps no state of
 * its own: busy marks and handlers come in from outside, and a missing handler hides or disables
 * what needs it.
 */
import CircleX from 'lucide-react/icons/circle-x';
import RotateCcw from 'lucide-react/icons/rotate-ccw';
import Trash from 'lucide-react/icons/trash-2';
import { type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import type { ContextMenuItem } from '../../ui/menus/context-menu.tsx';
import { SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import { DetailPageActions } from '../../ui/workspace/detail-page-actions.tsx';
import { PageTitle } from '../../ui/workspace/page-title.tsx';
import { useScrollingByKeys } from '../../workspace/page-focus.ts';
import { MetaDot, StatusLabel, TopicPill } from '../status-line.tsx';
import { ActivityTimeline } from './activity-timeline.tsx';
import { ArtifactSection, DetailSection, FollowUpSection, SourceSection } from './detail-sections.tsx';
import { DetailTaskCard } from './detail-task-card.tsx';
import { type DetailView, detailViewOf, lifecycleEntry, responseAction, titleOfTask } from './detail-view.ts';
import { EmailCard, ZeluSummaryCard } from './now-cards.tsx';
import { SuggestionActions } from './suggestion-actions.tsx';
import styles from './task-detail-page.module.css';
import { TaskDetailSkeleton } from './task-detail-skeleton.tsx';
import type { TaskControls, TaskItem } from './task-item.ts';

export interface TaskDetailPageProps {
  /** None while it isn't known yet. */
  task: TaskItem | undefined;
  /**
   * Left out, the page is for reading only: no menu entries, no decisions, and references that
   * open nothing.
   */
  tasks?: TaskControls;
  /** The task is known, but not yet what it has done. */
  detailLoading?: boolean;
  /**
   * Used only by the task's card.
   */
  loadResourceScreenshotUrl?: ((resourceId: string) => Promise<string>) | undefined;
}

/**
 * One shared object, so that the default isn't a new prop value on each render.
 */
const NO_CONTROLS: TaskControls = {};

/** One task: where it stands, what it did and made, and what may follow. */
export function TaskDetailPage({ task, tasks = NO_CONTROLS, ...detail }: TaskDetailPageProps) {
  // The element has tabIndex -1, so code can focus it although the Tab key passes it by.
  const scroller = useRef<HTMLDivElement>(null);
  // With the status, the button that was pressed has gone.
  useScrollingByKeys(scroller, task?.status);
  return (
    <div ref={scroller} className={styles.page} tabIndex={-1}>
      <div className={styles.column} data-text-selectable="true">
        {task ? <TaskDetail task={task} tasks={tasks} {...detail} /> : <TaskDetailSkeleton />}
      </div>
    </div>
  );
}

/**
 * Makes the task and the controls required, as TaskDetailPage draws this part only once it has a
 * task and has filled in the default controls.
 */
type TaskDetailProps = TaskDetailPageProps & { task: TaskItem; tasks: TaskControls };

function TaskDetail({ task, tasks, detailLoading = false, loadResourceScreenshotUrl }: TaskDetailProps) {
  const { busyTaskIds, onAction, onOpenReference } = tasks;
  const isBusy = busyTaskIds?.has(task.id) ?? false;
  // Undefined means still loading, and everything below branches on it: the title falls back to
  // titleOfTask, the plain header is used, and a skeleton replaces the sections.
  const view = detailLoading ? undefined : detailViewOf(task);
  // The same three props serve the card and the plain header's buttons, so a decision is handled
  // alike in both places.
  const decide = { task, isBusy, onAction };
  return (
    <>
      <HeaderActions task={task} tasks={tasks} title={view?.title || titleOfTask(task)} isBusy={isBusy} />
      {view?.detailCard ? (
        <DetailTaskCard card={view.detailCard} loadResourceScreenshotUrl={loadResourceScreenshotUrl} {...decide} />
      ) : (
        <PlainHeader task={task} view={view} onOpenReference={onOpenReference}>
          <SuggestionActions {...decide} />
        </PlainHeader>
      )}
      {view ? <Sections task={task} tasks={tasks} view={view} isBusy={isBusy} /> : <TaskDetailSkeleton />}
    </>
  );
}

interface HeaderActionsProps {
  task: TaskItem;
  tasks: TaskControls;
  title: string;
  isBusy: boolean;
}

/** What stands in the title bar. */
function HeaderActions({ task, tasks, title, isBusy: disabled }: HeaderActionsProps) {
  const { t } = useTranslation();
  const { onAction, onDelete, onEditTask } = tasks;
  // Without onAction there is neither a cancel nor a restore entry, whatever the status. Otherwise
  // lifecycleEntry allows one of them at most.
  const lifecycle = onAction && lifecycleEntry(task);
  // The entry is called restore, but the verb that is sent is 'retry'. It asks for no
  // confirmation, unlike cancelling.
  const restore = () => onAction?.(task, { label: t('task.action.restoreTask'), kind: 'ghost', action: 'retry' });
  const cancel = async () => {
    // The dialog is awaited first, and the action goes out only after a yes. Going back sends
    // nothing.
    const isConfirmed = await confirm({
      tone: 'danger',
      title: t('task.cancelTask.title'),
      description: t('task.cancelTask.detail', { title }),
      confirmLabel: t('task.action.cancelTask'),
      cancelLabel: t('common.back'),
    });
    if (isConfirmed) onAction?.(task, { label: t('task.action.cancelTask'), kind: 'ghost', action: 'cancel' });
  };
  // The order of the pushes is the order in the menu. It can stay empty, when no handler is given.
  const menu: ContextMenuItem[] = [];
  if (lifecycle === 'restore') menu.push({ label: t('task.action.restoreTask'), icon: RotateCcw, disabled, onClick: restore });
  if (lifecycle === 'cancel')
    menu.push({ label: t('task.action.cancelTask'), icon: CircleX, danger: true, disabled, onClick: () => void cancel() });
  // Calls onDelete at once; no dialog is opened here as there is for cancelling.
  if (onDelete) menu.push({ label: t('task.action.deleteTask'), icon: Trash, danger: true, disabled, onClick: () => onDelete(task) });
  // The prop is left out altogether when there is no handler, instead of being passed as
  // undefined.
  const askZelu = onEditTask && { onClick: () => onEditTask(task) };
  return <DetailPageActions menu={menu} {...(askZelu && { askZelu })} />;
}

interface PlainHeaderProps extends Pick<TaskControls, 'onOpenReference'> {
  task: TaskItem;
  view: DetailView | undefined;
  children: ReactNode;
}

function PlainHeader({ task, view, onOpenReference, children }: PlainHeaderProps) {
  // The topic id from the source goes first; the task's own is used only when that one is missing.
  const topicId = task.source.topicId ?? task.topicId;
  // The pill can be opened only with both a topic id and a handler. Without them it still shows
  // the topic's name.
  const openTopic = topicId && onOpenReference ? () => onOpenReference({ kind: 'topic', id: topicId }) : undefined;
  return (
    <header className={styles.header}>
      <div className={styles.context}>
        <StatusLabel status={task.status} />
        {task.topic && (
          <>
            <MetaDot />
            <TopicPill topic={task.topic} onOpen={openTopic} />
          </>
        )}
      </div>
      <div className={styles.heading}>
        <div className={styles.title}>
          <h1>
            <PageTitle>{view?.title || titleOfTask(task)}</PageTitle>
          </h1>
          {view ? <p>{view.meta}</p> : <SkeletonLine width={228} height={18} />}
        </div>
        {children}
      </div>
    </header>
  );
}

interface SectionsProps {
  task: TaskItem;
  tasks: TaskControls;
  view: DetailView;
  isBusy: boolean;
}

/**
 * The Now section is left out when the view has a card, since the card has then been drawn above
 * in its place. The other sections get their rows straight from the view, in the order of the
 * page.
 */
function Sections({ task, tasks, view, isBusy }: SectionsProps) {
  const { t } = useTranslation();
  const { busyFollowUpIds, onFollowUp, onOpenReference } = tasks;
  return (
    <>
      {!view.detailCard && <Now task={task} tasks={tasks} view={view} isBusy={isBusy} />}
      <DetailSection title={t('tasks.detail.activity')}>
        <ActivityTimeline rows={view.activity} />
      </DetailSection>
      <DetailSection title={t('tasks.detail.instructions')}>
        <p className={styles.instructions}>{view.extractedContext}</p>
      </DetailSection>
      <ArtifactSection rows={view.references} onOpenReference={onOpenReference} />
      <SourceSection rows={view.sources} onOpenReference={onOpenReference} />
      <FollowUpSection
        followUps={view.followUps}
        busyIds={busyFollowUpIds}
        onOpen={onFollowUp && ((followUp) => onFollowUp(task, followUp))}
      />
    </>
  );
}

/** What matters at the moment, and how the user answers it. */
function Now({ task, tasks: { onAction }, view, isBusy }: SectionsProps) {
  const { t } = useTranslation();
  // Picks the one action that the large button stands for, or none. The whole action is handed
  // back to onAction, so its verb and any form go along with it.
  const response = responseAction(task, view.actions);
  // An action without a verb, or a page without a handler, still shows the label but disables the
  // button. While the task is busy the button is pending.
  const button = response && (
    <Button
      variant="primary"
      className={styles.response}
      pending={isBusy}
      disabled={!response.action || !onAction}
      onClick={() => onAction?.(task, response)}
    >
      {response.label}
    </Button>
  );
  // With neither an email nor a summary there is nothing to put under a heading, so the button
  // stands alone. If there is no response either, nothing is drawn.
  if (!view.email && !view.summaryText) return button;
  return (
    <DetailSection title={t('tasks.detail.now')}>
      <div className={styles.now}>
        {view.email ? <EmailCard email={view.email} /> : <ZeluSummaryCard status={task.status} text={view.summaryText ?? ''} />}
        {button}
      </div>
    </DetailSection>
  );
}
