/*
 * Draws the row of controls for a draft's settings. It holds none of these settings itself: each
 * control reads the draft it is given and reports a partial change through onChange, which the
 * owner merges before the row is drawn again. The mode decides what is offered: a to-do has the
 * flag and the repetition, a task has the topic, and the deadline is there for both. The chips
 * with a panel give it a close function, so that the panel decides when a choice is finished.
 */
import Calendar from 'lucide-react/icons/calendar';
import Flag from 'lucide-react/icons/flag';
import Hash from 'lucide-react/icons/hash';
import Paperclip from 'lucide-react/icons/paperclip';
import Repeat from 'lucide-react/icons/repeat';
import { type ChangeEvent, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { TODO_RECURRENCES } from '../../todos/todo-draft.ts';
import { Button } from '../../ui/controls/button.tsx';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { takePickedFiles } from '../../ui/picked-files.ts';
import { ChipPopover, chipLook } from './chip-popover.tsx';
import { ChoiceRow, ChoiceRows } from './choice-row.tsx';
import { TaskCreateDatePopover } from './task-create-date-popover.tsx';
import styles from './task-create-dialog.module.css';
import { TaskCreateTopicPopover, type TaskCreateTopicPopoverProps } from './task-create-topic-popover.tsx';
import type { TaskDraft } from './task-draft.ts';

/**
 * "never" exists only as a row to choose. The draft knows it as a recurrence of undefined, and the
 * panel translates in both directions.
 */
const REPEATS = ['never', ...TODO_RECURRENCES] as const;

export interface TaskCreateToolbarProps extends Pick<TaskCreateTopicPopoverProps, 'loadTopics'> {
  draft: TaskDraft;
  /**
   * Holds only the keys that change. A key that is present with undefined clears its setting, as {
   * topic: undefined } does, whereas a key left out keeps it; so a clearing handler has to name
   * the key.
   */
  onChange(news: Partial<TaskDraft>): void;
  /** Offers the way to choose files. */
  onAttach: ((files: readonly File[]) => void) | undefined;
}

/** What the user can set besides the text. */
export function TaskCreateToolbar({ draft, onChange, onAttach, loadTopics }: TaskCreateToolbarProps) {
  const { t } = useTranslation();
  // The draft may still hold settings of the other mode. They are merely not shown, and come back
  // when the user switches again: a flag set on a to-do survives a look at the task tab.
  const { mode, deadlineAt, deadlineLabel, recurrence, flagged, topic } = draft;
  return (
    <div className={styles.toolbar}>
      {onAttach && <AttachButton onAttach={onAttach} />}
      {mode === 'todo' && (
        <Button
          {...chipLook({ icon: Flag, isSet: flagged, children: t('task.create.flag') })}
          aria-pressed={flagged}
          onClick={() => onChange({ flagged: !flagged })}
        />
      )}
      <ChipPopover
        icon={Calendar}
        isSet={deadlineAt !== undefined}
        title={t('task.create.deadline')}
        hint={t('task.create.deadlineHint')}
        panel={(close) => (
          <TaskCreateDatePopover
            value={deadlineAt}
            onApply={(deadlineAt, deadlineLabel) => onChange({ deadlineAt, deadlineLabel })}
            onClear={() => onChange({ deadlineAt: undefined, deadlineLabel: undefined })}
            onClose={close}
          />
        )}
      >
        {deadlineLabel || t('task.create.deadline')}
      </ChipPopover>
      {mode === 'todo' && (
        <ChipPopover
          icon={Repeat}
          isSet={recurrence !== undefined}
          title={t('task.create.repeat')}
          hint={t('task.create.repeatHint')}
          panel={(close) => (
            <ChoiceRows>
              {REPEATS.map((repeat) => {
                // Reports the change first and then closes the panel, so one press is enough.
                const choose = () => {
                  // "never" becomes undefined, which also makes the chip look unset and show its
                  // general label again.
                  onChange({ recurrence: repeat === 'never' ? undefined : repeat });
                  close();
                };
                // An unset recurrence is read as "never" here, so exactly that row is marked when
                // nothing has been chosen.
                return (
                  <ChoiceRow key={repeat} isChosen={repeat === (recurrence ?? 'never')} onChoose={choose}>
                    {t(`task.create.repeat.${repeat}`)}
                  </ChoiceRow>
                );
              })}
            </ChoiceRows>
          )}
        >
          {recurrence ? t(`task.create.repeat.${recurrence}`) : t('task.create.repeat')}
        </ChipPopover>
      )}
      {mode === 'task' && (
        <ChipPopover
          icon={Hash}
          isSet={topic !== undefined}
          title={t('task.create.topicTitle')}
          hint={t('task.create.topicHint')}
          panel={(close) => (
            <TaskCreateTopicPopover
              selectedId={topic?.id}
              loadTopics={loadTopics}
              onSelect={(topic) => onChange({ topic })}
              onClear={() => onChange({ topic: undefined })}
              onClose={close}
            />
          )}
        >
          {topic?.title ?? t('task.create.topicTitle')}
        </ChipPopover>
      )}
    </div>
  );
}

/**
 * The file input is hidden and the visible button passes its click on to it, which opens the
 * system's file picker. The input has to stay mounted beside the button, since the choice arrives
 * later as its change event.
 */
function AttachButton({ onAttach }: { onAttach(files: readonly File[]): void }) {
  const { t } = useTranslation();
  const picker = useRef<HTMLInputElement>(null);
  // Passes the input on rather than its files, as takePickedFiles works on the element. Several
  // files can come at once, because the input is marked multiple.
  const pick = ({ target }: ChangeEvent<HTMLInputElement>) => onAttach(takePickedFiles(target));
  return (
    <>
      <IconButton label={t('task.create.addAttachment')} variant="ghost" size="sm" onClick={() => picker.current?.click()}>
        <Paperclip {...iconStroke(14)} aria-hidden />
      </IconButton>
      <input ref={picker} type="file" multiple hidden onChange={pick} />
    </>
  );
}
