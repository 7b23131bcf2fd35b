/** What can be done with the text at a place of the page. */

export type TextCommand = 'cut' | 'copy' | 'paste' | 'selectAll';

export interface TextCommands {
  /** Where the user types; null on text that can only be selected. */
  readonly field: HTMLElement | null;
  /** All that are offered, each with whether it is possible now. */
  readonly possible: ReadonlyMap<TextCommand, boolean>;
}

const TEXT_FIELDS = ['text', 'search', 'url', 'tel', 'email', 'password', 'number']
  .map((type) => `input[type=${type}]`)
  .concat('input:not([type])', 'textarea', '[contenteditable]:not([contenteditable=false])')
  .join();

const isPlainField = (element: Element) => element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;

/** Answers nothing where the user can neither type nor select. */
export function textCommandsAt(target: Element): TextCommands | undefined {
  const field = target.closest<HTMLElement>(TEXT_FIELDS);
  // An engine without a field's own selection, such as that of an e-mail address, still tells its text here.
  const hasSelection = String(getSelection()) !== '';
  if (!field) return target.closest('[data-text-selectable=true]') ? { field, possible: new Map([['copy', hasSelection]]) } : undefined;
  const isWritable = field.matches(':read-write');
  const isSecret = field.matches('[type=password]');
  const isEmpty = (isPlainField(field) ? field.value : field.textContent) === '';
  return {
    field,
    possible: new Map([
      ['cut', hasSelection && isWritable && !isSecret],
      ['copy', hasSelection && !isSecret],
      ['paste', isWritable],
      ['selectAll', !isEmpty],
    ]),
  };
}

/** Runs a command where the focus is. The browser lets no page paste, so the window does that. */
export function runTextCommand(command: TextCommand): void {
  if (command === 'paste') void window.zelu?.clipboard?.paste().catch(() => {});
  else document.execCommand(command);
}
