import { type FocusEvent, type MouseEvent, useCallback, useEffect, useRef, useState } from 'react';
import { isPlainPress } from '../../ui/menus/use-menu.ts';

/** What opens at a block of the calendar while the pointer is over it. */

/** So long, the pointer may be on its way from the block to its menu. */
const HOVER_CLOSE_DELAY = 150;
const HINT_DELAY = 350;

/** One thing that is about to happen. Another takes its place, and it ends with its owner. */
function usePending() {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const cancel = useCallback(() => clearTimeout(timer.current), []);
  useEffect(() => cancel, [cancel]);
  const plan = (run: () => void, delay: number) => {
    cancel();
    timer.current = setTimeout(run, delay);
  };
  return { plan, cancel };
}

export function useHoverPanel() {
  const [open, setOpen] = useState(false);
  const closing = usePending();
  const enter = () => {
    closing.cancel();
    setOpen(true);
  };
  const hover = { onPointerEnter: enter, onPointerLeave: () => closing.plan(() => setOpen(false), HOVER_CLOSE_DELAY) };
  const press = (event: MouseEvent) => {
    if (!isPlainPress(event)) return;
    event.preventDefault();
    enter();
  };
  return { open, setOpen, hover, press };
}

export function useTitleHint() {
  const [shown, setShown] = useState(false);
  const showing = usePending();
  const show = () => showing.plan(() => setShown(true), HINT_DELAY);
  const hide = () => {
    showing.cancel();
    setShown(false);
  };
  const focus = ({ target }: FocusEvent) => {
    if (target.matches(':focus-visible')) show();
  };
  return { shown, show, hide, focus };
}
