/*
 * Edits a to-do as a local copy: text, flag, deadline and repeat are written into one draft
 * through `change`, and nothing reaches the owner until `submit` hands the draft to `onSubmit`.
 * The draft that the dialog began with is kept beside the copy, and comparing the two tells
 * whether there are edits to guard. Save and Enter share `submit`, which closes the dialog only
 * after a stored result. Closing through the dialog's frame goes by `leave`, which asks before it
 * drops changes, while the Cancel button calls `onClose` directly.
 */
import Calendar from 'lucide-react/icons/calendar';
import Check from 'lucide-react/icons/check';
import Flag from 'lucide-react/icons/flag';
import Repeat from 'lucide-react/icons/repeat';
import { type KeyboardEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../common/equal.ts';
import { TODO_RECURRENCES, type TodoDraft } from '../todos/todo-draft.ts';
import { Button } from '../ui/controls/button.tsx';
import { Textarea } from '../ui/controls/field.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import { confirmDiscard, useUnsavedEdits } from '../workspace/unsaved-edits.ts';
import { ChipPopover, chipLook } from './chip-popover.tsx';
import { TaskCreateDatePopover } from './task-create-date-popover.tsx';
import styles from './task-create-dialog.module.css';

export interface TaskCreateDialogProps {
  open: boolean;
  /** What the dialog begins with. Another one replaces what was typed. */
  initialDraft: TodoDraft | undefined;
  /** Answers whether the to-do was stored. If not, the dialog stays with all that was typed. */
  onSubmit(draft: TodoDraft): Promise<boolean>;
  onClose(): void;
}

/**
 * Also the basis of comparison while no draft was ever given, so an untouched dialog doesn't count
 * as changed.
 */
const EMPTY: TodoDraft = { text: '', flagged: false };
/**
 * 'never' exists only as a choice in the panel and as part of a translation key. In the draft it
 * is an absent `recurrence`.
 */
const REPEATS = ['never', ...TODO_RECURRENCES] as const;

/** The dialog in which a to-do is edited. */
export function TaskCreateDialog({ open, initialDraft, onSubmit, onClose }: TaskCreateDialogProps) {
  const { t } = useTranslation();
  const [begun, setBegun] = useState(initialDraft);
  const [draft, setDraft] = useState(initialDraft ?? EMPTY);
  const [isSubmitting, setSubmitting] = useState(false);
  // Without a draft the dialog is on its way out, and still shows the last one.
  if (initialDraft && initialDraft !== begun) {
    // Setting state while rendering makes React render again at once, and then `begun` matches, so
    // this runs once per draft. The comparison is by identity: an owner that builds a new object
    // at each render would wipe what was typed.
    setBegun(initialDraft);
    setDraft(initialDraft);
    // The flag belongs to the former draft. Left set, it would keep Save disabled for the new one.
    setSubmitting(false);
  }
  const isChanged = !isEqual(draft, begun ?? EMPTY);
  // The state outlives closing, so `open` is needed: edits left in a closed dialog don't count as
  // unsaved.
  useUnsavedEdits(open && isChanged);

  const { text, deadlineAt, deadlineLabel, recurrence, flagged } = draft;
  // Merges into the latest draft, so two changes before the next render both survive. A key given
  // as undefined overwrites the old value, which is how a deadline or a repeat is cleared.
  const change = (news: Partial<TodoDraft>) => setDraft((old) => ({ ...old, ...news }));
  const canSubmit = text.trim() !== '' && !isSubmitting;
  const submit = async () => {
    // Enter in the text field doesn't pass through the disabled Save button, so the condition is
    // checked here too.
    if (!canSubmit) return;
    setSubmitting(true);
    // A rejected promise counts as not stored. Only the copy that is sent is trimmed: ' Call Ann '
    // goes out as 'Call Ann', while the field keeps its spaces for another try.
    const isStored = await onSubmit({ ...draft, text: text.trim() }).catch(() => false);
    setSubmitting(false);
    if (isStored) onClose();
  };
  const submitByKey = (event: KeyboardEvent) => {
    // Shift+Enter stays a line break, and an Enter that confirms a word in an input method must
    // not submit.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    // Keeps the line break out of the text, even where `submit` then refuses because the text is
    // blank.
    event.preventDefault();
    void submit();
  };
  /** A slip of the finger isn't meant to throw a text away. */
  const leave = async () => {
    if (!isChanged || (await confirmDiscard())) onClose();
  };
  return (
    <DialogChrome
      open={open}
      onClose={() => void leave()}
      title={t('task.create.todoEditTitle')}
      busy={isSubmitting}
      className={styles.dialog}
      footer={
        <>
          <Button disabled={isSubmitting} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button variant="primary" pending={isSubmitting} disabled={!canSubmit} onClick={() => void submit()}>
            {t('task.create.save')}
          </Button>
        </>
      }
    >
      <Textarea
        fixedHeight="medium"
        value={text}
        placeholder={t('task.prompt.newTodo')}
        aria-label={t('task.prompt.newTodo')}
        onChange={({ target }) => change({ text: target.value })}
        onKeyDown={submitByKey}
      />
      <div className={styles.toolbar}>
        <Button
          {...chipLook({ icon: Flag, isSet: flagged, children: t('task.create.flag') })}
          aria-pressed={flagged}
          onClick={() => change({ flagged: !flagged })}
        />
        <ChipPopover
          icon={Calendar}
          isSet={deadlineAt !== undefined}
          title={t('task.create.deadline')}
          hint={t('task.create.deadlineHint')}
          panel={(close) => (
            <TaskCreateDatePopover
              value={deadlineAt}
              onApply={(deadlineAt, deadlineLabel) => change({ deadlineAt, deadlineLabel })}
              onClear={() => change({ deadlineAt: undefined, deadlineLabel: undefined })}
              onClose={close}
            />
          )}
        >
          {deadlineLabel || t('task.create.deadline')}
        </ChipPopover>
        <ChipPopover
          icon={Repeat}
          isSet={recurrence !== undefined}
          title={t('task.create.repeat')}
          hint={t('task.create.repeatHint')}
          panel={(close) => (
            <div className={styles.repeats}>
              {REPEATS.map((repeat) => {
                const isChosen = repeat === (recurrence ?? 'never');
                const choose = () => {
                  change({ recurrence: repeat === 'never' ? undefined : repeat });
                  close();
                };
                return (
                  <button key={repeat} type="button" className={styles.repeat} aria-pressed={isChosen} onClick={choose}>
                    {isChosen ? <Check {...iconStroke(16)} aria-hidden /> : <span />}
                    {t(`task.create.repeat.${repeat}`)}
                  </button>
                );
              })}
            </div>
          )}
        >
          {recurrence ? t(`task.create.repeat.${recurrence}`) : t('task.create.repeat')}
        </ChipPopover>
      </div>
    </DialogChrome>
  );
}
