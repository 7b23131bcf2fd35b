import Check from 'lucide-react/icons/check';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { isComposing } from '../../ui/input-method.ts';
import { confirmDiscard } from '../../workspace/unsaved-edits.ts';
import { type RoutineGroupAction, RoutineInfoGroup } from './info-groups.tsx';
import styles from './instructions.module.css';
import type { ChangeEdited, Edited } from './instructions-drafts.ts';
import { type SaveText, trySaving } from './save-text.ts';

const SAVED_SHOWN_MS = 2000;

export interface RoutineInstructionsGroupProps {
  title: string;
  text: string;
  /** Where the typed text is kept. Without it, that ends with the group. */
  draft?: [Edited, ChangeEdited];
  /** Gets the text without the blanks around it. Without it, the text can only be read. */
  onSave?: SaveText | undefined;
  placeholder?: string;
  /** For notes, which may be empty, and which tell that they were saved. */
  quiet?: boolean;
}

/** A text that is changed where it is read. */
export function RoutineInstructionsGroup({ title, text, draft, onSave, placeholder, quiet = false }: RoutineInstructionsGroupProps) {
  const { t } = useTranslation();
  const field = useRef<HTMLTextAreaElement>(null);
  const own = useState<Edited>();
  const [edited, setEdited] = draft ?? own;
  const [isSaving, setSaving] = useState(false);
  const [savedAt, setSavedAt] = useState<number>();
  const shown = edited ?? text;
  const sentence = shown.trim();
  const isChanged = sentence !== text.trim();

  // What is stored now is nothing to save.
  useEffect(() => setEdited((edited) => (edited?.trim() === text.trim() ? undefined : edited)), [text, setEdited]);
  useEffect(() => {
    if (savedAt === undefined) return;
    const end = setTimeout(() => setSavedAt(undefined), SAVED_SHOWN_MS);
    return () => clearTimeout(end);
  }, [savedAt]);

  const revert = () => {
    setEdited(() => undefined);
    field.current?.blur();
  };
  /** A slip of the finger isn't meant to throw a text away. */
  const leave = async () => {
    if (!isChanged || (await confirmDiscard())) revert();
  };
  const save = async (onSave: SaveText) => {
    field.current?.blur();
    setSaving(true);
    const isSaved = await trySaving(onSave, sentence);
    setSaving(false);
    if (!isSaved) return;
    // What was typed meanwhile stays.
    setEdited((edited) => (edited?.trim() === sentence ? undefined : edited));
    if (quiet) setSavedAt(Date.now());
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    void leave();
  };

  const actions: RoutineGroupAction[] = [];
  if (onSave && isChanged) {
    if (!quiet) actions.push({ key: 'cancel', label: t('common.cancel'), disabled: isSaving, onClick: revert });
    const disabled = isSaving || (!quiet && !sentence);
    actions.push({ key: 'save', label: t('common.save'), primary: true, disabled, onClick: () => void save(onSave) });
  }
  return (
    <RoutineInfoGroup
      title={title}
      outlined
      changed={isChanged}
      empty={shown === ''}
      actions={actions}
      status={
        savedAt !== undefined && (
          <span className={styles.saved} role="status" data-routine-info-saved>
            <Check {...iconStroke(12)} aria-hidden />
            {t('sidekick.info.saved')}
          </span>
        )
      }
    >
      <textarea
        ref={field}
        className={styles.field}
        aria-label={title}
        data-routine-text={quiet ? 'notes' : 'instructions'}
        autoComplete="off"
        value={shown}
        readOnly={!onSave}
        placeholder={placeholder}
        onChange={({ target: { value } }) => setEdited(() => (value === text ? undefined : value))}
        onKeyDown={onKeyDown}
        // Blanks alone are nothing to come back to.
        onBlur={() => !isChanged && setEdited(() => undefined)}
      />
    </RoutineInfoGroup>
  );
}
