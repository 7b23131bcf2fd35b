import MessageCircle from 'lucide-react/icons/message-circle';
import { DropdownMenu as Menu } from 'radix-ui';
import { type PointerEvent, useCallback, useRef } from 'react';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { FileArtwork } from '../../ui/files/file-artwork.tsx';
import menuStyles from '../../ui/menus/menu.module.css';
import { panelProps } from '../../ui/menus/use-menu.ts';
import type { BlockPlace } from './block-place.ts';
import styles from './feed-calendar.module.css';
import type { HomeCalendarEntry } from './present-day.ts';

const RECAP_PANEL_MAX_WIDTH = 360;
/** The menu with the one thing that prepares a meeting begins before its block. */
const PREPARE_SHIFT = -32;

export type PanelSide = 'top' | 'bottom' | null;

export interface BlockMenuProps {
  block: HomeCalendarEntry;
  place: BlockPlace | null;
  documentSide: 'top' | 'right' | 'bottom' | 'left';
  /** Heads the documents. */
  groupTitle: string;
  /** The pointer may move from the block into the menu. */
  hover: { onPointerEnter(event: PointerEvent): void; onPointerLeave(event: PointerEvent): void };
  /** Whether it was opened by a key, and gets the focus. */
  openedByKey: { readonly current: boolean };
  isBlock: (target: EventTarget | null) => boolean;
  onSide: (side: PanelSide) => void;
  onOpen: (id: string) => void;
}

/** What can be opened at a block: the recaps of a session, or the preparation of a meeting. */
export function BlockMenu({ block, place, documentSide, groupTitle, hover, openedByKey, isBlock, onSide, onOpen }: BlockMenuProps) {
  const { id, title, documents, prepareTitle } = block;
  const watchSide = useSideWatcher(onSide);
  const focus = useBorrowedFocus(openedByKey);
  const keepAtBlock = (event: Event) => {
    if (isBlock(event.target)) event.preventDefault();
  };
  return (
    <Menu.Portal>
      <Menu.Content
        {...panelProps}
        {...hover}
        {...focus}
        {...(documents ? documentPlace(place, documentSide) : { side: 'bottom', sideOffset: 4, alignOffset: PREPARE_SHIFT })}
        ref={watchSide}
        className={menuStyles.panel}
        align="start"
        aria-label={title}
        aria-labelledby={undefined}
        onPointerDownOutside={keepAtBlock}
        // The focus stays where the user has it, and only the pointer decides.
        onFocusOutside={(event) => event.preventDefault()}
      >
        {documents ? (
          <>
            <Menu.Label className={menuStyles.heading}>{groupTitle}</Menu.Label>
            {documents.map((document) => (
              <Menu.Item key={document.id} className={styles.document} textValue={document.title} onSelect={() => onOpen(document.id)}>
                <FileArtwork file={{ title: document.title, previewKind: 'text' }} kind="recap" size={40} />
                <span>{document.title}</span>
                <span className={styles.detail}>{document.detail}</span>
              </Menu.Item>
            ))}
          </>
        ) : (
          <Menu.Item className={styles.prepare} onSelect={() => onOpen(id)}>
            <MessageCircle {...iconStroke(14)} aria-hidden />
            {prepareTitle}
          </Menu.Item>
        )}
      </Menu.Content>
    </Menu.Portal>
  );
}

/** As wide as the card, and beginning with it. */
function documentPlace(place: BlockPlace | null, side: BlockMenuProps['documentSide']) {
  if (!place) return { side, sideOffset: 8 };
  const { card, anchor } = place;
  const width = Math.min(RECAP_PANEL_MAX_WIDTH, card.right - card.left);
  return { side, sideOffset: 8, style: { width }, ...(side === 'bottom' && { alignOffset: card.left - anchor.left }) };
}

/** Tells on which side of its block the menu has found room. */
function useSideWatcher(onSide: (side: PanelSide) => void) {
  return useCallback(
    (menu: HTMLElement | null) => {
      if (!menu) return;
      const tell = () => {
        const { side } = menu.dataset;
        onSide(side === 'top' || side === 'bottom' ? side : null);
      };
      const frame = requestAnimationFrame(tell);
      const observer = new MutationObserver(tell);
      observer.observe(menu, { attributeFilter: ['data-side'] });
      return () => {
        cancelAnimationFrame(frame);
        observer.disconnect();
        onSide(null);
      };
    },
    [onSide],
  );
}

/** A menu that the pointer has opened takes no focus. Whatever focus it gets while it is used goes back to where it was. */
function useBorrowedFocus(openedByKey: { readonly current: boolean }) {
  const before = useRef<Element>(null);
  return {
    onOpenAutoFocus(event: Event) {
      before.current = document.activeElement;
      if (!openedByKey.current) event.preventDefault();
    },
    onCloseAutoFocus(event: Event) {
      event.preventDefault();
      if (document.activeElement === document.body && before.current instanceof HTMLElement) before.current.focus({ preventScroll: true });
    },
  };
}
