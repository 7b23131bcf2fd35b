import { useTranslation } from 'react-i18next';
import type { CardContext } from '../../content/cards/card-context.ts';
import type { LocalCard } from '../../content/cards/model/local-card.ts';
import { openExternalReference } from '../../ui/links/open-link.ts';
import { SectionHeader } from '../../ui/surfaces/section-header.tsx';
import { TaskCardDetailRenderer } from '../task-card.tsx';
import { mapBackendStatus } from '../task-status.ts';
import { formatTaskCardTimestamp } from './detail-view.ts';
import { SuggestionActions } from './suggestion-actions.tsx';
import type { TaskControls, TaskItem } from './task-item.ts';

export interface DetailTaskCardProps extends Pick<TaskControls, 'onAction'> {
  card: LocalCard;
  task: TaskItem;
  isBusy: boolean;
  loadResourceScreenshotUrl?: CardContext['loadResourceScreenshotUrl'] | undefined;
}

/** The task's card in place of a header, where the assistant has made one. */
export function DetailTaskCard({ card, task, isBusy, onAction, loadResourceScreenshotUrl }: DetailTaskCardProps) {
  const { t } = useTranslation();
  const { props = {} } = card.payload ?? {};
  // An action tells the new status before the card can be read again.
  const isOutdated = mapBackendStatus(props.status) !== task.status;
  const isWaiting = task.status === 'need' || task.status === 'failed';
  const ctx: CardContext = {
    formatTimestamp: (value) => (typeof value === 'number' || typeof value === 'string' ? formatTaskCardTimestamp(value) : ''),
    onOpenReference: openExternalReference,
    ...(loadResourceScreenshotUrl && { loadResourceScreenshotUrl }),
    ...(onAction && {
      onAction: (_, { label, variant, action, form }) =>
        onAction(task, { label, kind: variant === 'primary' ? 'primary' : 'ghost', action, ...(form && { form }) }),
      onNavigate({ kind, id }) {
        if (kind !== 'task' || !id) return;
        onAction(task, { label: t('task.action.viewTask'), kind: 'ghost', action: `zelu://task/detail?id_str=${encodeURIComponent(id)}` });
      },
    }),
  };
  return (
    <TaskCardDetailRenderer
      card={card}
      props={isOutdated ? { ...props, status: task.status } : props}
      ctx={ctx}
      busy={isBusy}
      headerActions={(answers) => <SuggestionActions task={task} isBusy={isBusy} onAction={onAction} {...answers} />}
      actionMode={isWaiting ? 'primary' : 'none'}
      actionsPlacement="after-content"
      bodyHeading={<SectionHeader title={t('tasks.detail.now')} size="detail" />}
    />
  );
}
