import { type KeyboardEvent, useLayoutEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isVisibleText } from '../../../common/visible-text.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Input } from '../../ui/controls/field.tsx';
import { isComposing } from '../../ui/input-method.ts';
import styles from './correction.module.css';

interface CorrectionPopoverProps {
  initialValue: string;
  /** Where the text stands. */
  range: Range;
  onConfirm: (value: string) => Promise<void>;
}

/** The field in which the right text is typed. */
export function CorrectionPopover({ initialValue, range, onConfirm }: CorrectionPopoverProps) {
  const { t } = useTranslation();
  const [value, setValue] = useState(initialValue);
  const [isPending, setIsPending] = useState(false);
  const isUnchanged = !isVisibleText(value) || value.trim() === initialValue.trim();

  // The field has taken the selection away from the text.
  useLayoutEffect(() => {
    window.CSS?.highlights?.set('correction', new Highlight(range));
    return () => void window.CSS?.highlights?.delete('correction');
  }, [range]);

  const confirm = async () => {
    setIsPending(true);
    try {
      await onConfirm(value);
    } finally {
      setIsPending(false);
    }
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Escape closes the menu around the field. All other keys would move through the menu's entries.
    if (event.key === 'Escape') return;
    event.stopPropagation();
    if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    void confirm();
  };
  return (
    <div className={styles.popover}>
      <Input
        ref={placeCaretAtEnd}
        fieldSize="sm"
        className={styles.input}
        aria-label={t('correction.inputLabel')}
        value={value}
        disabled={isPending}
        onChange={({ currentTarget }) => setValue(currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      <Button size="sm" variant="primary" pending={isPending} disabled={isUnchanged} onClick={confirm}>
        {t('correction.confirm')}
      </Button>
    </div>
  );
}

/** Mostly, a letter or two of the word are wrong. If it were selected, the first key would replace it. */
function placeCaretAtEnd(input: HTMLInputElement | null): void {
  input?.setSelectionRange(input.value.length, input.value.length);
  input?.focus();
}
