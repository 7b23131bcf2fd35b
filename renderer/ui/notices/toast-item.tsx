/*
 * Draws one notice of the stack and runs what the user starts from it. The parent hands down
 * place, offset and front size; the item reports its own size back, from which the parent works
 * out the offsets of the others. Closing goes through the shared queue, after which the item stays
 * mounted with open false until its exit is over, and then reports that it has left. Commands run
 * one at a time, and their success closes the notice only if its content is still the one they
 * were started from.
 */
import CircleAlert from 'lucide-react/icons/circle-alert';
import CircleCheck from 'lucide-react/icons/circle-check';
import CircleX from 'lucide-react/icons/circle-x';
import Info from 'lucide-react/icons/info';
import { type CSSProperties, type KeyboardEvent, type MouseEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { createLogger } from '../../../common/logger.ts';
import { animateValue, snapValue } from '../animate-value.ts';
import { Button } from '../controls/button.tsx';
import { CloseButton } from '../controls/icon-button.tsx';
import { iconStroke } from '../controls/icon-stroke.ts';
import { Spinner } from '../controls/spinner.tsx';
import { usePresence } from '../transitions/presence.ts';
import type { RenderedToast } from './rendered-toasts.ts';
import { type QueuedToast, type ToastTone, toastQueue } from './toast-queue.ts';
import styles from './toaster.module.css';

const logger = createLogger('notices');

/** From this place of the stack on, notices wait out of sight. */
export const MAX_VISIBLE_TOASTS = 3;
/** What a notice loses of its size with each place behind the front. */
const STACK_SCALE_FACTOR = 0.05;
const STACK_Y_CHANNEL = 'toastStackY';

export interface ToastSize {
  readonly height: number;
  readonly width: number;
}

interface ToastItemProps extends RenderedToast {
  /** How many notices the stack holds. */
  stackDepth: number;
  /** The notices stand one below the other, all to be read. */
  expanded: boolean;
  offset: number;
  /**
   * Undefined until the front notice has been measured; the two front properties are then left
   * unset.
   */
  frontSize: ToastSize | undefined;
  onSizeChange: (key: string, size: ToastSize) => void;
  onSizeRemove: (key: string) => void;
  onLeft: (key: string) => void;
}

export function ToastItem({
  toast,
  open,
  stackIndex,
  stackDepth,
  expanded,
  offset,
  frontSize,
  onSizeChange,
  onSizeRemove,
  onLeft,
}: ToastItemProps) {
  const { t } = useTranslation();
  const { key, content } = toast;
  const { title, description, tone, isLoading, action, closable, onActivate } = content;
  const element = useRef<HTMLDivElement>(null);
  const { mounted, state, onTransitionEnd } = usePresence(open, 'contentSwap');
  const { busy, activate, runAction } = useToastCommands(toast);

  // The exit is over: the parent now drops the entry, which unmounts this item.
  useEffect(() => {
    if (!open && !mounted) onLeft(key);
  }, [open, mounted, key, onLeft]);

  // Behind the front of a collapsed stack nothing is measured, and the size reported last stays in
  // use.
  const isMeasured = open && (stackIndex === 0 || expanded);
  useLayoutEffect(() => {
    const item = element.current;
    if (!item || !isMeasured) return;
    // The offset sizes leave out the scale set below, so a notice further back isn't reported
    // smaller than it is laid out.
    const measure = () => onSizeChange(key, { height: item.offsetHeight, width: item.offsetWidth });
    // Measures before the first paint, so that the parent can correct the offsets without a
    // visible jump; the observer covers later changes.
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(item);
    return () => observer.disconnect();
  }, [key, isMeasured, onSizeChange]);
  // Kept apart from the measuring, because the size must outlast a collapse of the stack and go
  // only with the notice.
  useEffect(() => () => onSizeRemove(key), [key, onSizeRemove]);

  // False until the first offset is set. A new notice has no earlier place to move from, so its
  // first offset is snapped and later ones are animated.
  const hasOffset = useRef(false);
  useLayoutEffect(() => {
    const item = element.current;
    if (!item) return;
    const apply = (y: number) => item.style.setProperty('--toast-stack-y', `${y}px`);
    if (hasOffset.current) animateValue(item, STACK_Y_CHANNEL, offset, 'contentSwap', apply);
    else snapValue(item, STACK_Y_CHANNEL, offset, apply);
    hasOffset.current = true;
  }, [offset]);

  const isFront = open && stackIndex === 0;
  const isHidden = stackIndex >= MAX_VISIBLE_TOASTS;
  // A front notice that is leaving drops out of the tab order as well, unless the stack is
  // expanded.
  const tabIndex = !isHidden && (isFront || expanded) ? 0 : -1;
  const onClick = ({ target, currentTarget }: MouseEvent<HTMLElement>) => {
    // Clicks on the inner buttons and on links in the title bubble up to here and must not
    // activate the notice too. A control that encloses the notice doesn't count.
    const control = (target as Element).closest('button, a');
    if (!control || !currentTarget.contains(control)) activate();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Keys pressed on an inner button bubble up as well; that button handles them itself.
    if (!onActivate || event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
    // Keeps the space bar from scrolling.
    event.preventDefault();
    activate();
  };
  // Collapsed, the notice at place 2 is drawn at 1 - 2 * 0.05 = 0.9 of its size; in a stack of 4
  // its z-index is 2, below the front's 4.
  return (
    <div
      ref={element}
      className={styles.toast}
      role={onActivate ? 'button' : 'status'}
      aria-live="polite"
      aria-atomic
      aria-hidden={isHidden || undefined}
      tabIndex={tabIndex}
      data-zelu-toast=""
      data-tone={tone}
      data-state={state}
      data-expanded={expanded || undefined}
      data-frontmost={isFront || undefined}
      data-hidden={isHidden || undefined}
      style={
        {
          scale: expanded ? 1 : 1 - stackIndex * STACK_SCALE_FACTOR,
          zIndex: stackDepth - stackIndex,
          '--front-width': frontSize && `${frontSize.width}px`,
          '--front-height': frontSize && `${frontSize.height}px`,
        } as CSSProperties
      }
      onClick={onClick}
      onKeyDown={onKeyDown}
      onTransitionEnd={onTransitionEnd}
    >
      <span className={styles.indicator} aria-hidden>
        {isLoading ? <Spinner size={16} /> : <ToneIcon tone={tone} />}
      </span>
      <div className={styles.text}>
        <div className={styles.title}>{title}</div>
        {description && <div className={styles.description}>{description}</div>}
      </div>
      {(action || closable) && (
        <div className={styles.controls}>
          {action && (
            <Button size="sm" disabled={busy} tabIndex={tabIndex} onClick={runAction}>
              {action.label}
            </Button>
          )}
          {closable && <CloseButton label={t('common.dismiss')} tabIndex={tabIndex} onClick={() => toastQueue.close(key)} />}
        </div>
      )}
    </div>
  );
}

/** What the user can start from a notice, one at a time. A failure leaves the notice, so that they can try again. */
function useToastCommands(toast: QueuedToast) {
  const { action, onActivate } = toast.content;
  const [busy, setBusy] = useState(false);
  /** The notice whose action waits for the user's return. */
  const [awaited, setAwaited] = useState<QueuedToast>();

  // Awaits plain values and promises alike, and catches a command that throws at once. If it
  // fails, onDone is skipped and the notice stays.
  const run = async (command: () => unknown, onDone: () => void) => {
    if (busy) return;
    setBusy(true);
    try {
      await command();
      onDone();
    } catch (failure) {
      logger.warn('A command of a notice failed:', failure);
    } finally {
      setBusy(false);
    }
  };

  useEffect(() => {
    // A replacement under the same key is another object, so the wait ends with the content that
    // it was started for.
    const check = awaited === toast && toast.content.action?.checkOnReturn;
    if (!check) return;
    // A check can still be pending when the effect is cleaned up; its late answer must then close
    // nothing.
    let isCurrent = true;
    // An answer of false or a failure leaves the listener in place, so the next return to the
    // window asks again.
    const onReturn = () =>
      check().then(
        (done) => done && isCurrent && toastQueue.closeIfUnchanged(toast),
        (failure) => logger.warn('The check of a notice failed:', failure),
      );
    window.addEventListener('focus', onReturn);
    return () => {
      isCurrent = false;
      window.removeEventListener('focus', onReturn);
    };
  }, [awaited, toast]);

  return {
    busy,
    activate() {
      if (onActivate) void run(onActivate, () => toastQueue.closeIfUnchanged(toast));
    },
    runAction() {
      if (!action) return;
      void run(action.onClick, () => {
        // Set only after the click has succeeded, so a failed action waits for nothing. With
        // checkOnReturn given, keepOpen has no effect.
        if (action.checkOnReturn) setAwaited(toast);
        else if (!action.keepOpen) toastQueue.closeIfUnchanged(toast);
      });
    },
  };
}

/**
 * Needs an entry for every tone, since ToneIcon looks the glyph up without a fallback. A loading
 * notice shows the spinner instead.
 */
const TONE_GLYPHS = { success: CircleCheck, error: CircleX, warning: CircleAlert, info: Info, default: Info };

function ToneIcon({ tone }: { tone: ToastTone }) {
  const Glyph = TONE_GLYPHS[tone];
  return <Glyph {...iconStroke(16)} />;
}
