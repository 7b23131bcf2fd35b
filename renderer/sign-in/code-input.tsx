import { type ClipboardEvent, type KeyboardEvent, type PointerEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import styles from './code-input.module.css';
import { CODE_LENGTH, normalizeCode } from './email-code.ts';

export interface CodeInputProps {
  value: string;
  disabled: boolean;
  invalid: boolean;
  active: boolean;
  onChange: (code: string) => void;
  /** Called as soon as the last digit is there. */
  onComplete: (code: string) => void;
}

const PLACES = Array.from({ length: CODE_LENGTH }, (_, place) => place);
const replaceAt = (code: string, place: number, sign: string) =>
  (code.slice(0, place) + sign + code.slice(place + 1)).slice(0, CODE_LENGTH);

/** One box for each digit of a code. Only the box at the cursor can have the focus. */
export function CodeInput({ value, disabled, invalid, active, onChange, onComplete }: CodeInputProps) {
  const { t } = useTranslation();
  const boxes = useRef<(HTMLInputElement | null)[]>([]);
  const cursor = Math.min(value.length, CODE_LENGTH - 1);
  const isReady = active && !disabled;

  const focus = (place: number) => boxes.current[place]?.focus();
  const commit = (code: string) => {
    onChange(code);
    if (code.length === CODE_LENGTH) onComplete(code);
  };

  // While one of the boxes has the focus, it follows the cursor.
  useLayoutEffect(() => {
    if (boxes.current.some((box) => box === document.activeElement)) boxes.current[cursor]?.focus();
  }, [cursor]);

  // The first box passes the focus on to the one at the cursor.
  useEffect(() => {
    if (isReady) boxes.current[0]?.focus();
  }, [isReady]);

  const type = (place: number, text: string) => {
    const digits = normalizeCode(text);
    // More than one digit is a whole code, filled in by the system.
    if (digits) commit(digits.length > 1 ? digits : replaceAt(value, place, digits));
  };

  const press = (event: KeyboardEvent<HTMLInputElement>, place: number) => {
    if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') event.preventDefault();
    // A form of many fields without a submit button doesn't hear of Enter by itself.
    if (event.key === 'Enter') event.currentTarget.form?.requestSubmit();
    if (event.key !== 'Backspace') return;
    event.preventDefault();
    const removed = place < value.length ? place : place - 1;
    if (removed < 0) return;
    onChange(value.slice(0, removed) + value.slice(removed + 1));
  };

  const paste = (event: ClipboardEvent) => {
    event.preventDefault();
    const digits = normalizeCode(event.clipboardData.getData('text'));
    if (digits) commit(digits);
  };

  const keepFocusAtCursor = (event: PointerEvent, place: number) => {
    if (place === cursor) return;
    event.preventDefault();
    focus(cursor);
  };

  const holdFocus = (next: EventTarget | null) => {
    if (next || !isReady) return;
    requestAnimationFrame(() => {
      if (document.activeElement === document.body) focus(cursor);
    });
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own layout
    <div role="group" aria-label={t('auth.code.verificationLabel')} className={styles.boxes}>
      {PLACES.map((place) => (
        <input
          key={place}
          ref={(element) => {
            boxes.current[place] = element;
          }}
          className={styles.box}
          type="text"
          inputMode="numeric"
          spellCheck={false}
          autoComplete={place === 0 ? 'one-time-code' : 'off'}
          maxLength={place === 0 ? undefined : 1}
          aria-label={t('auth.code.digit', { index: place + 1 })}
          data-invalid={invalid ? 'true' : undefined}
          tabIndex={place === cursor ? 0 : -1}
          disabled={disabled}
          value={value[place] ?? ''}
          onChange={(event) => type(place, event.target.value)}
          onKeyDown={(event) => press(event, place)}
          onPaste={paste}
          onPointerDown={(event) => keepFocusAtCursor(event, place)}
          onFocus={() => place !== cursor && focus(cursor)}
          onBlur={(event) => holdFocus(event.relatedTarget)}
        />
      ))}
    </div>
  );
}
