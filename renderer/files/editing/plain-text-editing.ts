import { sameEnds } from '../../../common/common-lines.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { EditorProgress, TextEditing } from '../markdown-editor/editor-handle.ts';
import styles from './plain-text-editor.module.css';

/** What is typed without a longer pause is taken back as one step. */
const PLAIN_UNDO_GROUP_MS = 500;
const PLAIN_UNDO_DEPTH = 200;

export interface PlainText extends TextEditing {
  readonly read: () => string;
  /** As if the user had typed it. */
  readonly write: (text: string) => void;
}

/** An editor for texts whose signs all count. It keeps steps of its own, because the browser's end when the element leaves the page. */
export function createPlainText(
  opened: string,
  onProgress: (progress: EditorProgress) => void,
  now: () => number = () => performance.now(),
): PlainText {
  const element = document.createElement('textarea');
  Object.assign(element, { value: opened, spellcheck: false, className: styles.text });
  element.setAttribute('aria-label', i18n.t('memory.files.editor.title'));
  element.setSelectionRange(0, 0);
  let text = opened;
  let past: string[] = [];
  let future: string[] = [];
  let lastEditAt = Number.NEGATIVE_INFINITY;

  const change = (next: string) => {
    text = next;
    onProgress({ canUndo: past.length > 0, canRedo: future.length > 0, isChanged: text !== opened });
  };
  const step = (from: string[], to: string[]) => {
    const next = from.pop();
    if (next === undefined || element.disabled) return;
    to.push(text);
    lastEditAt = Number.NEGATIVE_INFINITY;
    element.value = next;
    // Where the change ends.
    const caret = next.length - sameEnds(text, next)[1];
    element.setSelectionRange(caret, caret);
    change(next);
  };
  const undo = () => step(past, future);
  const redo = () => step(future, past);

  element.addEventListener('input', () => {
    const time = now();
    if (time - lastEditAt > PLAIN_UNDO_GROUP_MS) past = [...past, text].slice(-PLAIN_UNDO_DEPTH);
    lastEditAt = time;
    future = [];
    change(element.value);
  });
  element.addEventListener('beforeinput', (event) => {
    if (!/^history/.test(event.inputType)) return;
    event.preventDefault();
    if (event.inputType === 'historyUndo') undo();
    else redo();
  });
  element.addEventListener('keydown', (event) => {
    const key = (event.ctrlKey || event.metaKey) && !event.altKey && event.key.toLowerCase();
    if (key !== 'z' && key !== 'y') return;
    event.preventDefault();
    if (key === 'z' && !event.shiftKey) undo();
    else redo();
  });

  return {
    element,
    undo,
    redo,
    focus() {
      const isUntouched = element.selectionEnd === 0 && past.length + future.length === 0;
      if (isUntouched) placeCaretInSight(element);
      element.focus({ preventScroll: isUntouched });
    },
    read: () => text,
    write(next) {
      element.value = next;
      element.dispatchEvent(new InputEvent('input'));
    },
    setReadOnly(readOnly) {
      element.disabled = readOnly;
    },
    destroy() {},
  };
}

/** Who has read on begins to write there, and not at a beginning that is out of sight. */
function placeCaretInSight(element: HTMLTextAreaElement): void {
  const { left, top } = element.getBoundingClientRect();
  const place = top < 0 && document.caretPositionFromPoint(left + 1, innerHeight / 3);
  if (place && place.offsetNode === element) element.setSelectionRange(place.offset, place.offset);
}
