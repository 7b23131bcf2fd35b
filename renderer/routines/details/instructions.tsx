import { type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { isComposing } from '../../ui/input-method.ts';
import { confirmDiscard } from '../../workspace/unsaved-edits.ts';
import styles from './instructions.module.css';
import { type SaveText, trySaving } from './save-text.ts';

/** Longer texts show their beginning first. */
const CLAMP_CHARS = 320;
/** What the service takes, in UTF-16 code units. */
const GOAL_MAX_LENGTH = 8000;

export interface RoutineInstructionsView {
  readonly text: string;
  /** Gets the text without the blanks around it. Without it, the text can only be read. */
  readonly onSave?: SaveText;
}

/** A routine's instructions as a text that turns into an editor when the user asks for that. */
export function RoutineInstructions({ view: { text, onSave } }: { view: RoutineInstructionsView }) {
  const { t } = useTranslation();
  const block = useRef<HTMLDivElement>(null);
  const [expanded, setExpanded] = useState(false);
  const [editedHeight, setEditedHeight] = useState<number>();
  const isLong = text.length > CLAMP_CHARS;
  if (onSave && editedHeight !== undefined)
    return <InstructionsEditor text={text} minHeight={editedHeight} onSave={onSave} onEnd={() => setEditedHeight(undefined)} />;
  return (
    <section className={styles.instructions} data-routine-instructions={onSave ? 'editable' : 'read-only'}>
      <header>
        <h3>{t('sidekick.info.instructions')}</h3>
        {onSave && (
          <Button size="sm" data-routine-instructions-edit onClick={() => setEditedHeight(block.current?.offsetHeight ?? 0)}>
            {t('common.edit')}
          </Button>
        )}
      </header>
      <div ref={block}>
        <p data-clamped={(isLong && !expanded) || undefined}>{text}</p>
        {isLong && (
          <button type="button" className={styles.more} onClick={() => setExpanded(!expanded)}>
            {t(expanded ? 'sidekick.info.showLess' : 'sidekick.info.showMore')}
          </button>
        )}
      </div>
    </section>
  );
}

interface InstructionsEditorProps extends Required<RoutineInstructionsView> {
  /** Of the text whose place it takes. */
  minHeight: number;
  onEnd: () => void;
}

function InstructionsEditor({ text, minHeight, onSave, onEnd }: InstructionsEditorProps) {
  const { t } = useTranslation();
  const hint = useId();
  const field = useRef<HTMLTextAreaElement>(null);
  const [draft, setDraft] = useState(text);
  const [saving, setSaving] = useState(false);
  const sentence = draft.trim();
  const isChanged = sentence !== text.trim();
  useLayoutEffect(() => field.current?.focus(), []);

  const leave = async () => {
    if (!saving && (!isChanged || (await confirmDiscard()))) onEnd();
  };
  const save = async () => {
    setSaving(true);
    const isSaved = await trySaving(onSave, sentence);
    setSaving(false);
    if (isSaved) onEnd();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    void leave();
  };
  return (
    <section className={styles.instructions} data-routine-instructions="editable" data-editing="true">
      <header>
        <h3>{t('sidekick.info.instructions')}</h3>
        <Button size="sm" disabled={saving} onClick={onEnd}>
          {t('common.cancel')}
        </Button>
        <Button
          size="sm"
          variant="primary"
          disabled={saving || !sentence || !isChanged}
          data-routine-instructions-save
          onClick={() => void save()}
        >
          {t('common.save')}
        </Button>
      </header>
      <textarea
        ref={field}
        className={styles.field}
        style={{ minHeight }}
        aria-label={t('sidekick.info.instructions')}
        aria-describedby={hint}
        maxLength={GOAL_MAX_LENGTH}
        disabled={saving}
        autoComplete="off"
        value={draft}
        onChange={({ target }) => setDraft(target.value)}
        onKeyDown={onKeyDown}
      />
      <p id={hint} hidden>
        {t('sidekick.info.instructionsHint')}
      </p>
    </section>
  );
}
