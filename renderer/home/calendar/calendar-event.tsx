import FileCheck from 'lucide-react/icons/file-check-corner';
import { DropdownMenu as Menu } from 'radix-ui';
import { type CSSProperties, type KeyboardEvent, type PointerEvent, useCallback, useRef, useState } from 'react';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { OnHomeAction } from '../records.ts';
import { BlockMenu, type BlockMenuProps, type PanelSide } from './block-menu.tsx';
import { useBlockPlace } from './block-place.ts';
import styles from './feed-calendar.module.css';
import { type CalendarLayout, type EventPlacement, eventBox, isUnderWay } from './geometry.ts';
import { useHoverPanel, useTitleHint } from './hover.ts';
import type { HomeCalendarCard, HomeCalendarEntry } from './present-day.ts';
import { TitleHint } from './title-hint.tsx';

/** A lower block has room for its title only. */
const DETAIL_HEIGHT = 50;

export interface CalendarEventProps {
  block: HomeCalendarEntry;
  calendar: HomeCalendarCard;
  onAction: OnHomeAction;
  documentSide: BlockMenuProps['documentSide'];
  layout: CalendarLayout;
  placement?: EventPlacement | undefined;
  card: HTMLElement | null;
  hours?: HTMLElement | null;
  /** It stands above the hours. */
  allDay?: boolean;
}

/** A meeting or a session on the day's card. */
export function CalendarEvent({
  block,
  calendar,
  onAction,
  documentSide,
  layout,
  placement = { ...eventBox(block, layout), slot: 0, slots: 1 },
  card,
  hours = null,
  allDay = false,
}: CalendarEventProps) {
  const { id, title, detail, column, available, hasPrep } = block;
  const hasMenu = Boolean(block.documents ?? block.prepareTitle);
  const panel = useHoverPanel();
  const hint = useTitleHint();
  const button = useRef<HTMLButtonElement>(null);
  const pointerY = useRef<number>(null);
  const openedByKey = useRef(false);
  const [panelSide, setPanelSide] = useState<PanelSide>(null);
  const isOpen = hasMenu && panel.open;
  const place = useBlockPlace({ block: button, card, hours, pointerY, hasMenuOpen: isOpen, hasHint: hint.shown });
  const isBlock = useCallback((target: EventTarget | null) => target instanceof Node && Boolean(button.current?.contains(target)), []);
  const open = (eventId: string) => onAction({ type: 'openCalendarEvent', eventId });

  const comeByPointer = (event: PointerEvent) => {
    pointerY.current = event.clientY;
    openedByKey.current = false;
  };
  const openByKey = (event: KeyboardEvent) => {
    if (!['Enter', ' ', 'ArrowDown'].includes(event.key)) return;
    event.preventDefault();
    pointerY.current = null;
    openedByKey.current = true;
    panel.setOpen(true);
  };

  const { top, height, slot, slots } = placement;
  const isCompact = allDay || height < DETAIL_HEIGHT;
  const position = { top, height, '--slot': slot, '--slots': slots } as CSSProperties;
  const face = (
    <button
      ref={button}
      type="button"
      className={styles.event}
      style={allDay ? undefined : position}
      data-column={column}
      data-compact={isCompact || undefined}
      data-narrow={(layout === 'rail' && slots > 2) || undefined}
      data-under-way={isUnderWay(block, calendar.nowOffset) || undefined}
      disabled={!available}
      {...(hasMenu
        ? { 'aria-haspopup': 'menu' as const, 'aria-expanded': isOpen, onPointerDown: panel.press, onKeyDown: openByKey }
        : { onClick: () => open(id) })}
      onPointerEnter={(event) => {
        comeByPointer(event);
        hint.show();
        if (hasMenu) panel.hover.onPointerEnter();
      }}
      onPointerLeave={() => {
        hint.hide();
        if (hasMenu) panel.hover.onPointerLeave();
      }}
      onFocus={(event) => {
        if (event.target.matches(':focus-visible')) pointerY.current = null;
        hint.focus(event);
      }}
      onBlur={hint.hide}
    >
      <span className={styles.title}>{title}</span>
      {!isCompact && <span className={styles.detail}>{detail}</span>}
      {hasPrep && <FileCheck {...iconStroke(12)} className={styles.prepared} aria-hidden />}
      {hasMenu && (
        <Menu.Trigger asChild>
          <span
            className={styles.anchor}
            aria-hidden
            style={
              place ? { top: place.anchor.top - place.block.top, height: Math.max(1, place.anchor.bottom - place.anchor.top) } : undefined
            }
          />
        </Menu.Trigger>
      )}
    </button>
  );

  return (
    <>
      {hasMenu ? (
        <Menu.Root modal={false} open={isOpen} onOpenChange={panel.setOpen}>
          {face}
          <BlockMenu
            {...{ block, place, documentSide, openedByKey, isBlock }}
            groupTitle={calendar.recapGroupTitle}
            hover={panel.hover}
            onSide={setPanelSide}
            onOpen={open}
          />
        </Menu.Root>
      ) : (
        face
      )}
      {hint.shown && place && <TitleHint title={title} place={place} panelSide={panelSide} />}
    </>
  );
}
