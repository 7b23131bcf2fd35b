import { type KeyboardEvent, type MouseEvent, type PointerEvent, useCallback, useEffect, useId, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { MenuActivation } from '../../ui/menus/use-menu.ts';
import { useFloatingPanelDismiss } from '../../ui/panels/use-floating-panel-dismiss.ts';
import { usePresence } from '../../ui/transitions/presence.ts';
import styles from './effort-control.module.css';
import { EffortPopover, focusSlider } from './effort-popover.tsx';
import { clampIndex } from './slider/detent-state.ts';
import type { ActionBarEffort } from './use-listening-effort.ts';

export interface ListeningEffortControlProps extends ActionBarEffort {
  triggerActivation: MenuActivation;
  onOpenChange: (open: boolean) => void;
}

/** How much the assistant does, on a button that opens the choice above it. */
export function ListeningEffortControl({
  content,
  disabled,
  triggerActivation,
  onSelectLevel,
  onSelectModel,
  onOpenChange,
}: ListeningEffortControlProps) {
  const { t } = useTranslation();
  const popoverId = useId();
  const trigger = useRef<HTMLButtonElement>(null);
  const popover = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  const isOpenedByKey = useRef(false);
  const isDisabled = disabled || !content;
  const isOpen = open && !isDisabled;
  const presence = usePresence(isOpen, 'tooltip');

  const close = useCallback(() => {
    // The popover may have the focus, which would be lost when it closes.
    if (popover.current?.contains(document.activeElement)) trigger.current?.focus({ preventScroll: true });
    setOpen(false);
  }, []);
  useEffect(() => {
    if (open && isDisabled) close();
  }, [open, isDisabled, close]);
  useEffect(() => {
    if (!isOpen) return;
    onOpenChange(true);
    return () => onOpenChange(false);
  }, [isOpen, onOpenChange]);
  // The popover is drawn at the end of the page, so Tab doesn't lead from the button into it by itself.
  useEffect(() => {
    if (isOpen && presence.mounted && isOpenedByKey.current) focusSlider(popover.current);
  }, [isOpen, presence.mounted]);
  useFloatingPanelDismiss({
    open: isOpen,
    triggerRef: trigger,
    panelRef: popover,
    onClose: close,
    ownedPortalSelector: '[data-zelu-dropdown-menu-content="true"]',
  });

  const name = t('listening.workspace.aiEffort');
  if (!content) {
    return (
      <button type="button" className={styles.trigger} disabled aria-label={name}>
        {name}
      </button>
    );
  }
  const { levels, modelName } = content;
  const selectedIndex = clampIndex(content.selectedIndex, levels.length);
  const summary = { index: selectedIndex, level: levels[selectedIndex]?.triggerLabel ?? '', model: modelName };

  const toggle = () => (isOpen ? close() : setOpen(true));
  const press = (event: PointerEvent) => {
    if (triggerActivation === 'pointerDown' && event.button === 0 && !event.ctrlKey) toggle();
  };
  const click = (event: MouseEvent) => {
    const isKey = event.detail === 0;
    isOpenedByKey.current = isKey;
    if (!event.defaultPrevented && (triggerActivation === 'click' || isKey)) toggle();
  };
  const tabIn = (event: KeyboardEvent) => {
    if (!isOpen || event.key !== 'Tab' || event.shiftKey) return;
    event.preventDefault();
    focusSlider(popover.current);
  };
  return (
    <>
      <button
        ref={trigger}
        type="button"
        className={styles.trigger}
        disabled={isDisabled}
        aria-label={`${name}: ${summary.model} ${summary.level}`}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        aria-controls={presence.mounted ? popoverId : undefined}
        data-action="effort"
        onPointerDown={press}
        onClick={click}
        onKeyDown={tabIn}
      >
        <TriggerSummary {...summary} levelCount={levels.length} isOpen={isOpen} />
      </button>
      {presence.mounted && (
        <EffortPopover
          id={popoverId}
          ref={popover}
          presence={presence}
          open={isOpen}
          content={content}
          selectedIndex={selectedIndex}
          onSelectLevel={onSelectLevel}
          onSelectModel={onSelectModel}
          onTabOut={close}
        />
      )}
    </>
  );
}

interface Summary {
  readonly index: number;
  readonly level: string;
  readonly model: string;
}

/** While the popover is open, the value stays as it was, out of sight, so that the button keeps its width. */
function TriggerSummary({ levelCount, isOpen, ...current }: Summary & { levelCount: number; isOpen: boolean }) {
  const { t } = useTranslation();
  const [frozen, setFrozen] = useState<Summary>();
  if (isOpen && !frozen) setFrozen(current);
  if (!isOpen && frozen) setFrozen(undefined);
  const { index, level, model } = frozen ?? current;
  return (
    <>
      <span className={styles.value} aria-hidden={isOpen || undefined}>
        <span className={styles.glyph} aria-hidden>
          {Array.from({ length: levelCount }, (_, bar) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: bars have no other name
            <i key={bar} style={{ height: `${((bar + 1) / levelCount) * 100}%` }} data-filled={bar <= index || undefined} />
          ))}
        </span>
        {level}
        <span className={styles.model}>{model}</span>
      </span>
      {isOpen && <span className={styles.prompt}>{t('listening.workspace.aiEffortSelect')}</span>}
    </>
  );
}
