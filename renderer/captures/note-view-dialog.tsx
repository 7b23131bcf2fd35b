import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Markdown } from '../content/markdown/markdown.tsx';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import styles from './note-view-dialog.module.css';

/** A saved note. Each text may be empty. */
export interface NoteView {
  readonly heading: string;
  /** Markdown. */
  readonly body: string;
  readonly time: string;
}

export interface QuickCaptureNoteViewDialogProps {
  /** Null closes it. */
  note: NoteView | null;
  onClose: () => void;
}

export function QuickCaptureNoteViewDialog({ note, onClose }: QuickCaptureNoteViewDialogProps) {
  const { t } = useTranslation();
  // It still shows while the dialog goes.
  const [last, setLast] = useState(note);
  if (note && note !== last) setLast(note);
  const { heading = '', body = '', time = '' } = note ?? last ?? {};
  return (
    <DialogChrome
      open={note !== null}
      onClose={onClose}
      {...(heading ? { title: heading, description: time } : { label: t('chat.card.capture.note') })}
    >
      {!heading && time && <time className={styles.time}>{time}</time>}
      {body && <Markdown text={body} keepLineBreaks appear={false} />}
    </DialogChrome>
  );
}
