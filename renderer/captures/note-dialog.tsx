import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../ui/controls/button.tsx';
import { Textarea } from '../ui/controls/field.tsx';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import { confirmDiscard, useUnsavedEdits } from '../workspace/unsaved-edits.ts';
import styles from './note-dialog.module.css';

export interface QuickCaptureNoteDialogProps {
  open: boolean;
  bodyMaxChars: number;
  /** Ends when the note is saved or refused. The owner closes the dialog. */
  onSave(title: string, body: string): Promise<unknown>;
  onClose(): void;
}

/** Takes a note for the running listening. */
export function QuickCaptureNoteDialog({ open, bodyMaxChars, onSave, onClose }: QuickCaptureNoteDialogProps) {
  const { t } = useTranslation();
  const errorId = useId();
  const [wasOpen, setWasOpen] = useState(open);
  const [body, setBody] = useState('');
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState('');
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) {
      setBody('');
      setSaving(false);
      setError('');
    }
  }
  const isBlank = body.trim() === '';
  useUnsavedEdits(open && !isBlank);

  const save = async () => {
    if (isSaving) return;
    if (isBlank) return setError(t('chat.quickCapture.alert.noteEmpty'));
    if (body.length > bodyMaxChars) return setError(t('chat.quickCapture.alert.noteTooLong', { max: bodyMaxChars }));
    setSaving(true);
    await onSave('', body).catch(() => {});
    setSaving(false);
  };
  /** A press beside the dialog isn't meant to throw a text away. */
  const leave = async () => {
    if (isBlank || (await confirmDiscard())) onClose();
  };
  return (
    <DialogChrome
      open={open}
      onClose={() => void leave()}
      title={t('chat.quickCapture.note.title')}
      size="sm"
      busy={isSaving}
      footer={
        <>
          <Button variant="ghost" disabled={isSaving} onClick={onClose}>
            {t('chat.quickCapture.note.cancel')}
          </Button>
          <Button variant="primary" pending={isSaving} disabled={isBlank} onClick={() => void save()}>
            {t('chat.quickCapture.note.save')}
          </Button>
        </>
      }
    >
      <Textarea
        fixedHeight="long"
        value={body}
        maxLength={bodyMaxChars}
        placeholder={t('chat.quickCapture.note.bodyPlaceholder')}
        aria-label={t('chat.quickCapture.note.bodyPlaceholder')}
        aria-describedby={error ? errorId : undefined}
        tone={error ? 'error' : 'default'}
        disabled={isSaving}
        onChange={({ target }) => {
          setBody(target.value);
          setError('');
        }}
      />
      {error && (
        <p id={errorId} role="alert" className={styles.error}>
          {error}
        </p>
      )}
    </DialogChrome>
  );
}
