import { Dialog } from 'radix-ui';
import { type ComponentProps, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { classNames } from '../class-names.ts';
import { isComposing } from '../input-method.ts';
import { rememberFocus, returnFocus } from '../row-focus.ts';
import { usePresence } from '../transitions/presence.ts';
import styles from './modal.module.css';

export interface ModalProps extends ComponentProps<typeof Dialog.Content> {
  open: boolean;
  /** The user asks to close: by Escape, or with the pointer outside. */
  onClose: () => void;
  /** Whether such wishes count at the moment. */
  dismissible: boolean;
  overlayClassName?: string;
  'data-layout'?: string;
}

/** Fields that carry this do something of their own with the Escape key. */
const KEEPS_ESCAPE = '[data-keeps-escape]';

const DOUBLE_CLICK_MS = 500;

/** Whoever double-clicks a button wants to see what it opens. Answers whether a press is the second one of that. */
function useDoubleClick(open: boolean): (press: PointerEvent) => boolean {
  const opening = useRef<{ time: number; place: DOMRect | undefined }>(undefined);
  useLayoutEffect(() => {
    const button = document.activeElement === document.body ? undefined : document.activeElement;
    if (open) opening.current = { time: performance.now(), place: button?.getBoundingClientRect() };
  }, [open]);
  return ({ clientX, clientY }) => {
    const { time, place } = opening.current ?? {};
    if (!time || !place || performance.now() - time > DOUBLE_CLICK_MS) return false;
    return clientX >= place.left && clientX <= place.right && clientY >= place.top && clientY <= place.bottom;
  };
}

/** Ask the open dialogs to close, the front one last. */
const openDialogs = new Set<() => void>();

/**
 * A panel in front of the dimmed page, for every kind of dialog. It takes the focus and gives it back as soon as it
 * closes. Notices stay within reach meanwhile. The panel needs a `Dialog.Title`.
 */
export function Modal({
  open,
  onClose,
  dismissible,
  overlayClassName,
  className,
  onEscapeKeyDown,
  onPointerDownOutside,
  onInteractOutside,
  onCloseAutoFocus,
  ...panel
}: ModalProps) {
  const { mounted, state, onTransitionEnd } = usePresence(open, 'contentSwap');
  useReturnedFocus(open && mounted, onCloseAutoFocus);
  const isDoubleClick = useDoubleClick(open);
  const dismiss = useEffectEvent(() => {
    if (dismissible) onClose();
  });
  useEffect(() => {
    if (!open) return;
    const askToClose = () => dismiss();
    openDialogs.add(askToClose);
    return () => void openDialogs.delete(askToClose);
  }, [open]);
  if (!mounted) return null;
  return (
    <Dialog.Root open={open} onOpenChange={(next) => !next && dismissible && onClose()}>
      <Dialog.Portal forceMount>
        <div className={styles.layer}>
          <Dialog.Overlay
            forceMount
            className={classNames(styles.backdrop, overlayClassName)}
            data-state={state}
            data-layout={panel['data-layout']}
          />
          <Dialog.Content
            forceMount
            tabIndex={-1}
            {...panel}
            className={classNames(styles.panel, className)}
            data-state={state}
            onTransitionEnd={onTransitionEnd}
            onEscapeKeyDown={(event) => {
              // The primitive gives the key to the panel in front, also while that one is leaving.
              if (!open) [...openDialogs].at(-1)?.();
              // The dialog hears the key before the field that has the focus.
              const isForField = isComposing(event) || document.activeElement?.matches(KEEPS_ESCAPE);
              if (!open || !dismissible || isForField) event.preventDefault();
              if (open) onEscapeKeyDown?.(event);
            }}
            onPointerDownOutside={(event) => {
              if (isDoubleClick(event.detail.originalEvent)) event.preventDefault();
              onPointerDownOutside?.(event);
            }}
            onInteractOutside={(event) => {
              const isNotice = event.target instanceof Element && event.target.closest('[data-zelu-toast]');
              if (!dismissible || isNotice) event.preventDefault();
              onInteractOutside?.(event);
            }}
            onCloseAutoFocus={(event) => event.preventDefault()}
          />
        </div>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/**
 * Returns the focus when the dialog begins to leave. The primitive would do so only once the panel is gone,
 * and what the user types until then would be lost.
 */
function useReturnedFocus(shown: boolean, onReturn: ((event: Event) => void) | undefined): void {
  const findOrigin = useRef<() => HTMLElement | null>(() => null);
  useLayoutEffect(() => {
    if (shown) findOrigin.current = rememberFocus(document.activeElement);
  }, [shown]);

  const leave = useEffectEvent(() => {
    const event = new Event('returnfocus', { cancelable: true });
    onReturn?.(event);
    if (!event.defaultPrevented) returnFocus(findOrigin.current);
  });
  useEffect(() => {
    if (!shown) return;
    return () => leave();
  }, [shown]);
}
