import type { Disposer } from '../../../common/concurrency/disposers.ts';

/** Colours passages of a text without a change of its elements. Their looks stand beside the names in annotation-layer.module.css. */

const CHAT_EDIT_ANNOTATION_HIGHLIGHT = 'zelu-chat-edit-annotation';
const CHAT_EDIT_FLASH_HIGHLIGHT = 'zelu-chat-edit-annotation-flash';

/** The passage shows, goes and shows again. */
const FLASH_STEPS_MS = [220, 360, 600];

/** Older browsers have none. */
const registry = () => (typeof CSS === 'undefined' ? undefined : CSS.highlights);

function show(name: string, ranges: readonly Range[]): void {
  if (ranges.length > 0) registry()?.set(name, new Highlight(...ranges));
  else registry()?.delete(name);
}

export const highlightPassages = (ranges: readonly Range[]): void => show(CHAT_EDIT_ANNOTATION_HIGHLIGHT, ranges);

/** Draws the eye to one passage, until the answered disposer is called or it has been seen. */
export function flashPassage(range: Range): Disposer {
  const steps = [[], [range], []];
  show(CHAT_EDIT_FLASH_HIGHLIGHT, [range]);
  const timers = FLASH_STEPS_MS.map((delay, step) => setTimeout(show, delay, CHAT_EDIT_FLASH_HIGHLIGHT, steps[step]));
  return () => {
    timers.forEach(clearTimeout);
    show(CHAT_EDIT_FLASH_HIGHLIGHT, []);
  };
}
