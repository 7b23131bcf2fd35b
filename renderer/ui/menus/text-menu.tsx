import { type CSSProperties, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import styles from './menu.module.css';
import { DropdownMenuRow } from './menu-row.tsx';
import { runTextCommand, type TextCommand, type TextCommands, textCommandsAt } from './text-commands.ts';

interface ShownMenu extends TextCommands {
  readonly x: number;
  readonly y: number;
  /** The theme of the part of the page in which the text stands. */
  readonly theme: string | undefined;
}

/**
 * The menu of every text: to cut, copy, paste and select all where the user types, and to copy what can only be read.
 * Unlike the kit's other menus it leaves the focus in the field, as a system's menu does: many a field takes losing it
 * for the end of editing.
 */
export function TextMenu() {
  const [menu, setMenu] = useState<ShownMenu | null>(null);
  const [active, setActive] = useState<TextCommand>();

  useEffect(() => {
    const open = (event: MouseEvent) => {
      const found = !event.defaultPrevented && event.target instanceof Element && textCommandsAt(event.target);
      if (!found) return setMenu(null);
      event.preventDefault();
      const isByKey = event.button !== 2;
      setActive(isByKey ? possibleOf(found)[0] : undefined);
      const theme = event.target.closest<HTMLElement>('[data-zelu-theme]')?.dataset.zeluTheme;
      setMenu({ ...found, x: event.clientX, y: event.clientY, theme });
    };
    window.addEventListener('contextmenu', open);
    return () => window.removeEventListener('contextmenu', open);
  }, []);

  return menu && <TextMenuPanel menu={menu} active={active} onActivate={setActive} onClose={() => setMenu(null)} />;
}

const possibleOf = ({ possible }: TextCommands) => [...possible].flatMap(([command, isPossible]) => (isPossible ? [command] : []));

interface TextMenuPanelProps {
  menu: ShownMenu;
  active: TextCommand | undefined;
  onActivate: (command: TextCommand | undefined) => void;
  onClose: () => void;
}

function TextMenuPanel({ menu, active, onActivate, onClose }: TextMenuPanelProps) {
  const { t } = useTranslation();
  const id = useId();
  const panel = useRef<HTMLDivElement>(null);
  const place = usePlace(panel, menu);
  useNamedInField(menu.field, id, active && `${id}${active}`);

  const run = (command: TextCommand) => {
    onClose();
    runTextCommand(command);
  };
  const press = (event: KeyboardEvent) => {
    // While the menu is open, no key reaches the field.
    event.preventDefault();
    event.stopImmediatePropagation();
    const commands = possibleOf(menu);
    const at = active ? commands.indexOf(active) : -1;
    if (event.key === 'ArrowDown') onActivate(commands[(at + 1) % commands.length]);
    else if (event.key === 'ArrowUp') onActivate(commands.at(Math.max(at, 0) - 1));
    else if (event.key === 'Home') onActivate(commands[0]);
    else if (event.key === 'End') onActivate(commands.at(-1));
    else if (['Enter', ' '].includes(event.key) && active) run(active);
    else if (['Escape', 'Tab', 'ContextMenu'].includes(event.key)) onClose();
  };
  useWindowWhileOpen(panel, press, onClose);

  return createPortal(
    <div
      ref={panel}
      id={id}
      role="menu"
      tabIndex={-1}
      className={styles.panel}
      style={place}
      data-state="open"
      data-zelu-theme={menu.theme}
      onPointerDown={(event) => event.stopPropagation()}
      onMouseDown={(event) => event.preventDefault()}
      onContextMenu={(event) => {
        event.preventDefault();
        event.stopPropagation();
      }}
    >
      {[...menu.possible].map(([command, isPossible]) => (
        // biome-ignore lint/a11y/useFocusableInteractive: the focus stays in the field, which names the active row
        // biome-ignore lint/a11y/useKeyWithClickEvents: the window takes the keys
        <div
          key={command}
          id={id + command}
          role="menuitem"
          aria-disabled={!isPossible}
          className={styles.row}
          data-disabled={isPossible ? undefined : ''}
          data-highlighted={command === active ? '' : undefined}
          onPointerMove={() => isPossible && onActivate(command)}
          onPointerLeave={() => onActivate(undefined)}
          onClick={() => isPossible && run(command)}
        >
          <DropdownMenuRow label={t(`menu.edit.${command}`)} />
        </div>
      ))}
    </div>,
    document.body,
  );
}

/** Puts the menu at the pointer, and to its other side where the window ends. */
function usePlace(panel: { current: HTMLElement | null }, { x, y }: ShownMenu): CSSProperties {
  const [size, setSize] = useState({ width: 0, height: 0 });
  useLayoutEffect(() => {
    if (panel.current) setSize({ width: panel.current.offsetWidth, height: panel.current.offsetHeight });
  }, [panel]);
  const beside = (at: number, length: number, end: number) => (at + length > end ? Math.max(0, at - length) : at);
  // An open dialog turns pointer events off outside of it, where this menu is drawn.
  return { position: 'fixed', left: beside(x, size.width, innerWidth), top: beside(y, size.height, innerHeight), pointerEvents: 'auto' };
}

/** Tells screen readers, which follow the focus, of the menu and its active row. */
function useNamedInField(field: HTMLElement | null, menu: string, row: string | undefined): void {
  useLayoutEffect(() => {
    const names = { 'aria-controls': menu, 'aria-activedescendant': row };
    const before = Object.keys(names).map((name) => [name, field?.getAttribute(name)] as const);
    for (const [name, value] of Object.entries(names)) if (value) field?.setAttribute(name, value);
    return () => {
      for (const [name, value] of before) {
        if (value == null) field?.removeAttribute(name);
        else field?.setAttribute(name, value);
      }
    };
  }, [field, menu, row]);
}

/** While the menu is open, it gets all keys. A press elsewhere, scrolling and leaving the window close it. */
function useWindowWhileOpen(panel: { current: HTMLElement | null }, press: (event: KeyboardEvent) => void, close: () => void): void {
  const latest = useRef({ press, close });
  useLayoutEffect(() => {
    latest.current = { press, close };
  });
  useEffect(() => {
    const ending = new AbortController();
    const options = { capture: true, signal: ending.signal };
    const closeOutside = (event: Event) => {
      if (!(event.target instanceof Node && panel.current?.contains(event.target))) latest.current.close();
    };
    window.addEventListener('keydown', (event) => latest.current.press(event), options);
    for (const type of ['pointerdown', 'wheel', 'blur', 'resize'])
      window.addEventListener(type, closeOutside, { ...options, passive: true });
    return () => ending.abort();
  }, [panel]);
}
