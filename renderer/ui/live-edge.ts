/** Rules for a view whose content grows at the end. A view that is scrolled to its end stays there. */

/** Up to this distance from the end, a view counts as at its end. */
export const PIN_THRESHOLD_PX = 48;
/** While a view glides to its end, it can drift up by this much. A larger move upwards is the user's scrolling. */
export const CHASE_DRIFT_SLACK_PX = 2;

type Scroller = Pick<Element, 'scrollTop' | 'scrollHeight' | 'clientHeight'>;

export const bottomOf = ({ scrollHeight, clientHeight }: Scroller): number => Math.max(0, scrollHeight - clientHeight);

export const distanceFromBottom = (view: Scroller): number => bottomOf(view) - view.scrollTop;

/** A third of the way with each frame, and the last pixels at once. */
const SHARE_PER_FRAME = 0.33;
const MIN_STEP_PX = 2;

/** Where a glide to the end stands in the next frame. The end may have moved since the last one. */
export function stepBottomChase(scrollTop: number, bottom: number): { readonly scrollTop: number; readonly done: boolean } {
  const distance = bottom - scrollTop;
  const step = Math.max(distance * SHARE_PER_FRAME, MIN_STEP_PX);
  return step < distance ? { scrollTop: Math.ceil(scrollTop + step), done: false } : { scrollTop: bottom, done: true };
}
