/*
 * Draws the dismiss and accept buttons of a suggested task and hands the chosen decision to
 * onAction.
 */
import { useTranslation } from 'react-i18next';
import type { CardFormValues } from '../../content/cards/card-context.ts';
import { Button } from '../../ui/controls/button.tsx';
import styles from './task-detail-page.module.css';
import type { TaskControls, TaskItem } from './task-item.ts';

export interface SuggestionActionsProps extends Pick<TaskControls, 'onAction'> {
  task: TaskItem;
  isBusy: boolean;
  /** What the user has answered on the task's card. */
  form?: CardFormValues | undefined;
  /**
   * Holds back only the accept button; dismissing needs no answers.
   */
  isIncomplete?: boolean;
}

/** The user's decision about a task that was only suggested. */
export function SuggestionActions({ task, isBusy, onAction, form, isIncomplete = false }: SuggestionActionsProps) {
  const { t } = useTranslation();
  // Comes after useTranslation, since hooks have to run in the same order on each render, also
  // when nothing is drawn.
  if (task.status !== 'sugg' || !onAction) return null;
  // Each label is used twice, on the button and in the action handed on. The form goes along with
  // accept only, and its key is left out when there is none.
  const [dismiss, accept] = [t('task.action.dismiss'), t('task.action.accept')];
  return (
    <div className={styles.decision}>
      <Button disabled={isBusy} onClick={() => onAction(task, { label: dismiss, kind: 'ghost', action: 'dismiss' })}>
        {dismiss}
      </Button>
      <Button
        variant="primary"
        disabled={isBusy || isIncomplete}
        onClick={() => onAction(task, { label: accept, kind: 'primary', action: 'accept', ...(form && { form }) })}
      >
        {accept}
      </Button>
    </div>
  );
}
