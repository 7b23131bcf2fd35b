import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { Textarea } from '../../ui/controls/field.tsx';
import { DialogChrome } from '../../ui/dialogs/dialog-chrome.tsx';
import { isComposing } from '../../ui/input-method.ts';
import { usePersistentState } from '../../workspace/page-state/view-state.tsx';
import { useUnsavedEdits } from '../../workspace/unsaved-edits.ts';
import styles from './create-dialog.module.css';

export interface RoutineCreateDialogProps {
  open: boolean;
  onClose: () => void;
  /** Gets the text without the blanks around it. */
  onSubmit: (text: string) => void;
}

/** Takes a sentence that says what the assistant should keep doing. It keeps the sentence until that was handed on or thrown away. */
export function RoutineCreateDialog({ open, onClose, onSubmit }: RoutineCreateDialogProps) {
  const { t } = useTranslation();
  const [text, setText] = usePersistentState('routines.newRoutine', '');
  /** Handed on, or thrown away: a second press does nothing, and the next opening begins anew. */
  const isDone = useRef(false);
  const sentence = text.trim();
  useUnsavedEdits(open && sentence !== '');
  useLayoutEffect(() => {
    if (!open || !isDone.current) return;
    isDone.current = false;
    setText('');
  }, [open, setText]);

  const submit = () => {
    if (!sentence || isDone.current) return;
    isDone.current = true;
    try {
      onSubmit(sentence);
    } catch (error) {
      isDone.current = false;
      throw error;
    }
  };
  const cancel = () => {
    isDone.current = true;
    onClose();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    submit();
  };
  return (
    <DialogChrome
      open={open}
      onClose={onClose}
      title={t('sidekick.create.title')}
      className={styles.dialog}
      aria-describedby={undefined}
      footer={
        <>
          <Button onClick={cancel}>{t('common.cancel')}</Button>
          <Button variant="primary" disabled={!sentence} onClick={submit}>
            {t('sidekick.create.submit')}
          </Button>
        </>
      }
    >
      <Textarea
        fixedHeight="medium"
        value={text}
        placeholder={t('sidekick.create.placeholder')}
        aria-label={t('sidekick.create.placeholder')}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={onKeyDown}
      />
    </DialogChrome>
  );
}
