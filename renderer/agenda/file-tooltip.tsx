import { type RefObject, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { Button } from '../ui/controls/button.tsx';
import styles from './agenda-card.module.css';
import type { CalendarFile } from './calendar-files.ts';

const TOOLTIP_DELAY_MS = 350;
const HIDE_DELAY_MS = 200;
const TOOLTIP_GAP_PX = 4;
/** Its middle stays so far from both edges of the window. */
const EDGE_MARGIN_PX = 128;

interface Shown {
  readonly file: CalendarFile;
  readonly left: number;
  readonly top: number;
}

export interface FileTooltipState {
  readonly state: Shown | undefined;
  schedule(target: HTMLElement, file: CalendarFile): void;
  hide(): void;
  keepOpen(): void;
  dismissSoon(): void;
}

const PINNED = 'data-files-pinned';

/** One hint for all files of the card. While it is open, its row stays spread out. */
export function useFileTooltip(): FileTooltipState {
  const [state, setState] = useState<Shown>();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const pinned = useRef<Element>(undefined);
  const keepOpen = useCallback(() => clearTimeout(timer.current), []);
  const release = useCallback(() => {
    clearTimeout(timer.current);
    pinned.current?.removeAttribute(PINNED);
    pinned.current = undefined;
  }, []);
  const hide = useCallback(() => {
    release();
    setState(undefined);
  }, [release]);
  useEffect(() => release, [release]);
  return useMemo(
    () => ({
      ...{ state, hide, keepOpen },
      schedule(target, file) {
        hide();
        timer.current = setTimeout(() => {
          if (!target.isConnected) return;
          const { left, width, top } = target.getBoundingClientRect();
          const middle = Math.min(Math.max(left + width / 2, EDGE_MARGIN_PX), window.innerWidth - EDGE_MARGIN_PX);
          pinned.current = target.closest('[data-calendar-event-id]') ?? undefined;
          pinned.current?.setAttribute(PINNED, '');
          setState({ file, left: middle, top: top - TOOLTIP_GAP_PX });
        }, TOOLTIP_DELAY_MS);
      },
      dismissSoon() {
        keepOpen();
        timer.current = setTimeout(hide, HIDE_DELAY_MS);
      },
    }),
    [state, hide, keepOpen],
  );
}

export function FileTooltip({ tooltip: { state, hide, keepOpen, dismissSoon } }: { tooltip: FileTooltipState }) {
  const { t } = useTranslation();
  const hint = useRef<HTMLDivElement>(null);
  useTopLayer(hint, state);
  if (!state) return null;
  const { file, left, top } = state;
  const { failure, onAction } = file;
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: it stays while somebody is about to press its button
    <div
      ref={hint}
      className={styles.tooltip}
      role={failure ? 'group' : 'tooltip'}
      data-action={failure ? true : undefined}
      popover="manual"
      style={{ left, top }}
      onPointerEnter={keepOpen}
      onPointerLeave={dismissSoon}
      onFocus={keepOpen}
      onBlur={dismissSoon}
      onKeyDown={({ key }) => key === 'Escape' && hide()}
    >
      <span>{failure?.message ?? file.tooltip}</span>
      {onAction && (
        <Button
          size="compact"
          onClick={() => {
            onAction();
            hide();
          }}
        >
          {t('common.retry')}
        </Button>
      )}
    </div>,
    document.body,
  );
}

function useTopLayer(hint: RefObject<HTMLElement | null>, state: unknown): void {
  useEffect(() => {
    if (state) hint.current?.showPopover?.();
  }, [hint, state]);
}
