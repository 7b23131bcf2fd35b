/*
 * Lets the user write or edit a task or a to-do. One draft object holds the text, the mode and the
 * settings; the text field, the tabs and the toolbar change it by partial updates, and submitting
 * hands the caller a copy cut down to what its mode allows, with the ids of the attached files.
 * The draft is kept beside the value it began with, so that comparing the two tells whether
 * leaving would lose something. Files live apart from the draft and are cleared at each new
 * beginning. The dialog doesn't close itself: it calls onClose, and the caller turns open off.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../../common/equal.ts';
import { useFileDrop } from '../../chat/composer/use-composer-files.ts';
import type { TodoDraft } from '../../todos/todo-draft.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Textarea } from '../../ui/controls/field.tsx';
import { SegmentedTabs } from '../../ui/controls/segmented-tabs.tsx';
import { DialogChrome } from '../../ui/dialogs/dialog-chrome.tsx';
import { FileDropOverlay } from '../../ui/messages/file-drop-overlay.tsx';
import { confirmDiscard, useUnsavedEdits } from '../../workspace/unsaved-edits.ts';
import { TaskCreateAttachmentTiles } from './task-create-attachment-tiles.tsx';
import { type UploadAttachment, useTaskCreateAttachments } from './task-create-attachments.ts';
import styles from './task-create-dialog.module.css';
import { TaskCreateToolbar, type TaskCreateToolbarProps } from './task-create-toolbar.tsx';
import { type TaskCreateMode, type TaskDraft, type TaskSubmission, taskSubmission } from './task-draft.ts';

export interface TaskCreateDialogProps {
  open: boolean;
  /** With which the dialog begins. Only something new can become the other. */
  mode: TaskCreateMode;
  /**
   * Hides the tabs, so that the kind of an existing entry can't be switched here.
   */
  editing?: boolean;
  /** What the dialog begins with. Another one replaces what was typed. */
  initialDraft?: (TodoDraft & Partial<TaskDraft>) | undefined;
  /** Answers whether it was stored. If not, the dialog stays with all that was typed. */
  onSubmit(submission: TaskSubmission): Promise<boolean>;
  onClose(): void;
  loadTopics?: TaskCreateToolbarProps['loadTopics'];
  /** Without it, the dialog takes no files. */
  uploadAttachment?: UploadAttachment | undefined;
}

const TITLE_KEYS = {
  task: { create: 'task.create.taskTitle', edit: 'task.create.taskEditTitle', placeholder: 'task.prompt.newTask' },
  todo: { create: 'task.create.todoTitle', edit: 'task.create.todoEditTitle', placeholder: 'task.prompt.newTodo' },
} as const;

/** The dialog in which a task or a to-do is written and edited. */
export function TaskCreateDialog(props: TaskCreateDialogProps) {
  const { open, editing = false, onSubmit, onClose, loadTopics, uploadAttachment } = props;
  const { t } = useTranslation();
  const field = useRef<HTMLTextAreaElement>(null);
  const [isSubmitting, setSubmitting] = useState(false);
  // useDraft calls this back while the component renders, which React allows for the component's
  // own state. It frees the buttons for the new draft.
  const [begun, draft, setDraft] = useDraft(props, () => setSubmitting(false));
  const uploads = useTaskCreateAttachments(uploadAttachment);
  const { attachments, addFiles, clear, hasUploading, hasFailed } = uploads;
  // biome-ignore lint/correctness/useExhaustiveDependencies: The files of the last opening go with the next one.
  useEffect(clear, [begun]);
  // Each change makes a new draft object, so identity can't tell an edit from one that was typed
  // and taken back. The files are asked separately because the draft doesn't hold them.
  const isChanged = !isEqual(draft, begun) || attachments.length > 0;
  // A closed dialog keeps its last draft, which may still differ from its beginning, so open has
  // to be asked as well.
  useUnsavedEdits(open && isChanged);

  const { mode, text } = draft;
  // Merges into the newest draft, so two changes before the next render both survive. Switching
  // the mode leaves the other settings in place; taskSubmission later drops those that don't
  // belong to it.
  const change = (news: Partial<TaskDraft>) => setDraft((old) => ({ ...old, ...news }));
  // Text of blanks alone doesn't count. A running or failed upload also holds the submission back,
  // so that a task isn't stored without a file the user sees attached to it.
  const canSubmit = text.trim() !== '' && !isSubmitting && !hasUploading && !hasFailed;
  const submit = async () => {
    // The Enter key comes here without passing the button, so its disabled state wouldn't be
    // enough.
    if (!canSubmit) return;
    setSubmitting(true);
    // A rejected promise counts as not stored: the dialog stays open with the draft and the files
    // as they were.
    const isStored = await onSubmit(taskSubmission(draft, uploads.attachmentResourceIdStrs)).catch(() => false);
    setSubmitting(false);
    if (isStored) onClose();
  };
  const submitByKey = (event: KeyboardEvent) => {
    // Shift+Enter keeps its usual line break. While an input method composes a word, Enter
    // confirms that word and mustn't submit.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void submit();
  };
  /** A slip of the finger isn't meant to throw a text away. */
  const leave = async () => {
    // Asks only if something would be lost. Closing through the dialog's frame comes here, while
    // the cancel button calls onClose directly.
    if (!isChanged || (await confirmDiscard())) onClose();
  };
  // Without an upload function there is nowhere for files to go, and during a submission the list
  // of ids has already been handed over, so dropping is off in both cases.
  const { isOver, zone } = useFileDrop(uploadAttachment !== undefined && !isSubmitting, ({ files }) => addFiles(files));
  const titles = TITLE_KEYS[mode];
  return (
    <DialogChrome
      open={open}
      onClose={() => void leave()}
      title={t(editing ? titles.edit : titles.create)}
      busy={isSubmitting}
      className={styles.dialog}
      onOpenAutoFocus={(event) => {
        // Puts the caret behind the text that is already there: for "Buy milk", both ends of the
        // selection are 8.
        event.preventDefault();
        field.current?.focus();
        field.current?.setSelectionRange(text.length, text.length);
      }}
      {...zone}
      footer={
        <>
          <Button disabled={isSubmitting} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button variant="primary" pending={isSubmitting} disabled={!canSubmit} onClick={() => void submit()}>
            {t(editing ? 'task.create.save' : 'task.create.submit')}
          </Button>
        </>
      }
    >
      {isOver && <FileDropOverlay label={t('task.create.dropAttachments')} />}
      {!editing && (
        <SegmentedTabs
          label={t('task.create.modeAria')}
          tabs={[
            { id: 'task', label: t('task.create.modeTask') },
            { id: 'todo', label: t('task.create.modeTodo') },
          ]}
          activeId={mode}
          onChange={(mode) => change({ mode })}
        />
      )}
      <TaskCreateAttachmentTiles attachments={attachments} onRemove={uploads.removeAttachment} onRetry={uploads.retryAttachment} />
      <Textarea
        ref={field}
        fixedHeight="medium"
        value={text}
        placeholder={t(titles.placeholder)}
        aria-label={t(titles.placeholder)}
        onChange={({ target }) => change({ text: target.value })}
        onKeyDown={submitByKey}
      />
      <TaskCreateToolbar draft={draft} onChange={change} onAttach={uploadAttachment && addFiles} loadTopics={loadTopics} />
    </DialogChrome>
  );
}

/** The draft, and what it was when the dialog began with it. A closed dialog is on its way out, and still shows the last one. */
function useDraft({ open, mode, editing, initialDraft }: TaskCreateDialogProps, onBegin: () => void) {
  const start = (): TaskDraft => ({ mode, text: '', flagged: false, ...initialDraft });
  const [begun, setBegun] = useState(start);
  const [draft, setDraft] = useState(begun);
  const [last, setLast] = useState({ open, mode, editing, initialDraft });
  const now = { open, mode, editing, initialDraft };
  // Compared by identity. A caller that builds a new initialDraft at each render would therefore
  // reset the typed text each time, so it has to keep the same object while the dialog is open.
  const isSame = last.mode === mode && last.editing === editing && last.initialDraft === initialDraft;
  // Begins anew on opening, or when an open dialog is given something else. Changes that arrive
  // while it is closed wait for the next opening.
  if (last.open !== open || (open && !isSame)) {
    // Must be recorded before the next pass: React renders again at once after state is set during
    // rendering, and with the old value the condition would hold forever.
    setLast(now);
    if (open) {
      const next = start();
      setBegun(next);
      setDraft(next);
      onBegin();
    }
  }
  return [begun, draft, setDraft] as const;
}
