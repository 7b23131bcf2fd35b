import { type RefObject, useEffect, useRef } from 'react';
import './tooltip.css';

export interface TooltipProps {
  label: string;
  shortcut?: string;
  /** Draws the hint above everything else on the page, also above open dialogs. */
  topLayer?: boolean;
}

/**
 * The hint of a control. It stands inside its trigger, which carries the class "zelu-tooltip" and a name
 * of its own; the style sheet shows it while the trigger is under the pointer or has the keyboard focus.
 */
export function Tooltip({ label, shortcut, topLayer = false }: TooltipProps) {
  const hint = useRef<HTMLSpanElement>(null);
  useTopLayer(hint, topLayer);
  return (
    <span ref={hint} className="zelu-tooltip-content" aria-hidden popover={topLayer ? 'manual' : undefined}>
      <span className="zelu-tooltip-label">{label}</span>
      {shortcut && <kbd className="zelu-tooltip-shortcut">{shortcut}</kbd>}
    </span>
  );
}

const TRIGGER_EVENTS = ['pointerenter', 'pointerleave', 'focus', 'blur'];

/** Opens the hint as a popover whenever the style sheet would show it. */
function useTopLayer(hint: RefObject<HTMLElement | null>, topLayer: boolean): void {
  useEffect(() => {
    const popover = hint.current;
    const trigger = popover?.parentElement;
    if (!topLayer || !trigger || !('showPopover' in popover)) return;
    const update = () => {
      const wanted = trigger.matches(':hover, :focus-visible');
      if (wanted !== popover.matches(':popover-open')) popover.togglePopover(wanted);
    };
    update();
    for (const event of TRIGGER_EVENTS) trigger.addEventListener(event, update);
    return () => {
      for (const event of TRIGGER_EVENTS) trigger.removeEventListener(event, update);
      if (popover.matches(':popover-open')) popover.hidePopover();
    };
  }, [hint, topLayer]);
}
