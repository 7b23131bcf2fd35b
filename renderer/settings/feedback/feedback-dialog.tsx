import Plus from 'lucide-react/icons/plus';
import { type ChangeEvent, type ClipboardEvent, useEffect, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { Textarea } from '../../ui/controls/field.tsx';
import { CloseButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { SelectChips } from '../../ui/controls/select-chips.tsx';
import { DialogChrome } from '../../ui/dialogs/dialog-chrome.tsx';
import { moveFocus } from '../../ui/move-focus.ts';
import { notify } from '../../ui/notices/notify.ts';
import { takePickedFiles } from '../../ui/picked-files.ts';
import { useUnsavedEdits } from '../../workspace/unsaved-edits.ts';
import { DisabledReason } from '../rows.tsx';
import styles from './feedback-dialog.module.css';
import { CATEGORIES, type FeedbackDraft } from './support-feedback.ts';

const SCREENSHOT_TYPES: readonly string[] = ['image/png', 'image/jpeg', 'image/webp'];
const SCREENSHOT_ACCEPT = SCREENSHOT_TYPES.join(',');
const SCREENSHOT_MAX_BYTES = 10 * 1024 * 1024;
const DESCRIPTION_MAX_LENGTH = 5000;

type Written = Omit<FeedbackDraft, 'category'> & Partial<Pick<FeedbackDraft, 'category'>>;

const NOTHING: Written = { description: '', screenshot: undefined };

export interface FeedbackDialogProps {
  open: boolean;
  submitting: boolean;
  onClose(): void;
  /** Answers whether the report was sent. */
  onSubmit(draft: FeedbackDraft): Promise<boolean>;
}

/** Takes a report for support. What was written stays until it was sent or cancelled: one press of Escape doesn't lose it. */
export function FeedbackDialog({ open, submitting, onClose, onSubmit }: FeedbackDialogProps) {
  const { t } = useTranslation();
  const [labels, describes] = [useId(), useId()];
  const { written, change, finish } = useWritten(open);
  const { category, description, screenshot } = written;
  useUnsavedEdits(open && (description.trim() !== '' || screenshot !== undefined));

  const attach = (file: File) => {
    if (!SCREENSHOT_TYPES.includes(file.type)) notify.error(t('feedback.screenshot.unsupported'));
    else if (file.size > SCREENSHOT_MAX_BYTES) notify.error(t('feedback.screenshot.tooLarge'));
    else change({ screenshot: file });
  };
  const place = useRef<HTMLDivElement>(null);
  /** The pressed button goes, and the one that takes its place takes the focus. */
  const replace = (changeScreenshot: () => void) => {
    flushSync(changeScreenshot);
    moveFocus(place.current?.querySelector('button'));
  };
  const paste = (event: ClipboardEvent) => {
    const { files } = event.clipboardData;
    const picture = screenshot ? undefined : [...files].find(({ type }) => type.startsWith('image/'));
    if (submitting || (!picture && event.target instanceof HTMLTextAreaElement)) return;
    event.preventDefault();
    if (picture) attach(picture);
    // Wherever the focus is, there is one field that takes a text.
    else change({ description: (description + event.clipboardData.getData('text')).slice(0, DESCRIPTION_MAX_LENGTH) });
  };
  const submit = async () => {
    if (category && (await onSubmit({ category, description: description.trim(), screenshot }))) finish();
  };
  const cancel = () => {
    finish();
    onClose();
  };
  return (
    <DialogChrome
      open={open}
      onClose={onClose}
      title={t('feedback.title')}
      description={t('feedback.privacyNote')}
      busy={submitting}
      className={styles.dialog}
      onPaste={paste}
      onInteractOutside={(event) => event.preventDefault()}
      footer={
        <>
          <Button disabled={submitting} onClick={cancel}>
            {t('common.cancel')}
          </Button>
          <DisabledReason reason={category ? undefined : t('feedback.submitDisabled')}>
            <Button variant="primary" disabled={!category} pending={submitting} onClick={() => void submit()}>
              {t('feedback.submit')}
            </Button>
          </DisabledReason>
        </>
      }
    >
      <div className={styles.field}>
        <span>{t('feedback.category.label')}</span>
        <SelectChips
          label={t('feedback.category.label')}
          options={CATEGORIES.map((id) => ({ id, label: t(`feedback.category.${id}`) }))}
          value={category}
          disabled={submitting}
          onChange={(category) => change({ category })}
        />
      </div>
      <div className={styles.field}>
        <label htmlFor={describes}>{t('feedback.description.label')}</label>
        <Textarea
          id={describes}
          fixedHeight="long"
          maxLength={DESCRIPTION_MAX_LENGTH}
          placeholder={t('feedback.description.placeholder')}
          value={description}
          disabled={submitting}
          onChange={({ target }) => change({ description: target.value })}
        />
      </div>
      <div ref={place} className={styles.field}>
        <span id={labels}>{t('feedback.screenshot.label')}</span>
        {screenshot ? (
          <ScreenshotThumb file={screenshot} disabled={submitting} onRemove={() => replace(() => change({ screenshot: undefined }))} />
        ) : (
          <ScreenshotPicker labelledBy={labels} disabled={submitting} onPick={(file) => replace(() => attach(file))} />
        )}
      </div>
    </DialogChrome>
  );
}

/** What is in the fields. Once it is finished, the dialog shows it until it has gone, and opens empty the next time. */
function useWritten(open: boolean) {
  const [written, setWritten] = useState(NOTHING);
  const [isFinished, setFinished] = useState(false);
  if (open && isFinished && written !== NOTHING) setWritten(NOTHING);
  return {
    written,
    change: (news: Partial<Written>) => {
      setFinished(false);
      setWritten((before) => ({ ...before, ...news }));
    },
    finish: () => setFinished(true),
  };
}

function ScreenshotPicker({ labelledBy, disabled, onPick }: { labelledBy: string; disabled: boolean; onPick(file: File): void }) {
  const picker = useRef<HTMLInputElement>(null);
  const pick = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const [file] = takePickedFiles(target);
    if (file) onPick(file);
  };
  return (
    <>
      <button type="button" className={styles.add} aria-labelledby={labelledBy} disabled={disabled} onClick={() => picker.current?.click()}>
        <Plus {...iconStroke(16)} aria-hidden />
      </button>
      <input ref={picker} type="file" accept={SCREENSHOT_ACCEPT} hidden onChange={pick} />
    </>
  );
}

export function ScreenshotThumb({ file, disabled, onRemove }: { file: File; disabled: boolean; onRemove(): void }) {
  const { t } = useTranslation();
  const [url, setUrl] = useState<string>();
  useEffect(() => {
    const made = URL.createObjectURL(file);
    setUrl(made);
    return () => URL.revokeObjectURL(made);
  }, [file]);
  return (
    <div className={styles.thumb}>
      {url && <img src={url} alt="" draggable={false} />}
      <CloseButton size="sm" label={t('feedback.screenshot.remove')} disabled={disabled} onClick={onRemove} />
    </div>
  );
}
