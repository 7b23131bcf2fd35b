import { BINDING, type DrawnMenu, MENU_BAR, MENU_LISTENER, type MenuMessage } from './protocol.ts';

/**
 * The menu bar, over the top edge of the page. It never takes the focus: what has it is what "Copy" and "Paste" are for.
 * So it hears keys and clicks before the page does, and finds out by itself what they mean.
 */

const STYLE = `
  :host {
    position: fixed;
    inset: 0;
    z-index: 2147483647;
    color: light-dark(#1f1f1f, #e8e8e8);
    font: 13px/20px system-ui, sans-serif;
    pointer-events: auto;
    user-select: none;
    cursor: default;
  }
  [role="menubar"] {
    display: flex;
    height: 28px;
    padding: 0 4px;
    border-bottom: 1px solid light-dark(#c9c9c9, #1b1b1b);
    background: light-dark(#ececec, #303030);
  }
  section {
    position: relative;
  }
  b {
    display: block;
    padding: 4px 10px;
    font-weight: 400;
  }
  [role="menu"] {
    position: absolute;
    top: 28px;
    left: 0;
    box-sizing: border-box;
    min-width: 220px;
    max-height: calc(100vh - 36px);
    padding: 4px 0;
    overflow-y: auto;
    border: 1px solid light-dark(#c9c9c9, #1b1b1b);
    background: light-dark(#f7f7f7, #383838);
    box-shadow: 0 4px 12px rgb(0 0 0 / 25%);
  }
  [role="menu"] > div {
    display: flex;
    justify-content: space-between;
    gap: 32px;
    padding: 3px 14px;
    white-space: nowrap;
  }
  hr {
    margin: 4px 0;
    border: 0;
    border-top: 1px solid light-dark(#dcdcdc, #4c4c4c);
  }
  i {
    color: light-dark(#6b6b6b, #a8a8a8);
    font-style: normal;
  }
  [aria-disabled="true"],
  [aria-disabled="true"] i {
    color: light-dark(#a3a3a3, #7d7d7d);
  }
  [data-current],
  [data-current] i {
    background: light-dark(#2f6fd0, #3d7bd9);
    color: #fff;
  }
`;

const scope = globalThis as unknown as Record<string, unknown>;
const host = document.createElement('zelu-menu-bar');
const root = host.attachShadow({ mode: 'closed' });
const sheet = new CSSStyleSheet();
sheet.replaceSync(STYLE);
root.adoptedStyleSheets = [sheet];

let menus: readonly DrawnMenu[] = [];
/** The title that is marked. */
let menu = 0;
/** The item that is marked below it: -1 for none yet, nothing while no items show. */
let item: number | undefined;

function element(name: string, role: string, textContent = ''): HTMLElement {
  const created = Object.assign(document.createElement(name), { textContent });
  if (role) created.role = role;
  return created;
}

function draw(): void {
  const bar = element('div', 'menubar');
  bar.append(
    ...menus.map(({ label, items }, index) => {
      const section = document.createElement('section');
      const title = element('b', 'menuitem', label);
      title.dataset.menu = `${index}`;
      title.toggleAttribute('data-current', index === menu);
      section.append(title);
      if (index === menu && item !== undefined) section.append(drawItems(label, items));
      return section;
    }),
  );
  root.replaceChildren(bar);
  root.querySelector('[role="menu"] [data-current]')?.scrollIntoView({ block: 'nearest' });
}

function drawItems(label: string, items: DrawnMenu['items']): HTMLElement {
  const list = element('div', 'menu');
  list.ariaLabel = label;
  list.append(
    ...items.map((each, index) => {
      if (!each) return document.createElement('hr');
      const row = element('div', 'menuitem', each.label);
      row.dataset.item = `${index}`;
      row.ariaDisabled = `${!each.isEnabled}`;
      row.toggleAttribute('data-current', index === item);
      if (each.keys) row.append(element('i', '', each.keys));
      return row;
    }),
  );
  return list;
}

function show(nextMenu: number, nextItem: number | undefined): void {
  if (nextMenu === menu && nextItem === item) return;
  [menu, item] = [nextMenu, nextItem];
  draw();
}

function close(): void {
  host.remove();
  removeEventListener('blur', close);
  delete scope[MENU_LISTENER];
}

function choose(index: number): void {
  const [chosenMenu, chosen] = [menus[menu], menus[menu]?.items[index]];
  if (!chosenMenu || !chosen?.isEnabled) return;
  close();
  const message: MenuMessage = { type: 'menu-item', menu: chosenMenu.label, item: chosen.label };
  (scope[BINDING] as (text: string) => void)(JSON.stringify(message));
}

/** The next item that can be chosen, around the ends. */
function neighbour(step: 1 | -1): number {
  const items = menus[menu]?.items ?? [];
  const { length } = items;
  let next = item === undefined || (item < 0 && step < 0) ? (step > 0 ? -1 : length) : item;
  for (let tries = 0; tries < length; tries++) {
    next = (next + step + length) % length;
    if (items[next]?.isEnabled) return next;
  }
  return -1;
}

function turn(step: 1 | -1): void {
  show((menu + step + menus.length) % menus.length, item === undefined ? undefined : -1);
  if (item !== undefined) show(menu, neighbour(1));
}

const KEYS: Readonly<Record<string, () => void>> = {
  ArrowLeft: () => turn(-1),
  ArrowRight: () => turn(1),
  ArrowDown: () => show(menu, neighbour(1)),
  ArrowUp: () => show(menu, neighbour(-1)),
  Enter: () => (item === undefined || item < 0 ? show(menu, neighbour(1)) : choose(item)),
  Escape: () => (item === undefined ? close() : show(menu, undefined)),
};

function press(event: KeyboardEvent): void {
  // These open and close the bar, or come before another key.
  if (['Alt', 'Control', 'Meta', 'Shift', 'F10'].includes(event.key)) return;
  const act = event.ctrlKey || event.metaKey || event.altKey ? undefined : KEYS[event.key];
  // Who types goes on with the text.
  if (!act) return close();
  event.preventDefault();
  event.stopImmediatePropagation();
  act();
}

function point(event: MouseEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
  const found = root.elementFromPoint(event.clientX, event.clientY);
  const title = found?.closest<HTMLElement>('[data-menu]')?.dataset.menu;
  const row = found?.closest<HTMLElement>('[data-item]')?.dataset.item;
  if (event.type === 'pointermove') {
    if (title && item !== undefined && Number(title) !== menu) show(Number(title), -1);
    if (row) show(menu, Number(row));
  }
  if (event.type !== 'click') return;
  if (row) choose(Number(row));
  else if (title) show(Number(title), item !== undefined && Number(title) === menu ? undefined : -1);
  else if (!found?.closest('[role="menu"]')) close();
}

scope[MENU_BAR] = (newest: readonly DrawnMenu[]) => {
  if (host.isConnected) return close();
  if (newest.length === 0) return;
  [menus, menu, item] = [newest, 0, undefined];
  draw();
  document.documentElement.append(host);
  addEventListener('blur', close);
  scope[MENU_LISTENER] = (event: Event) => (event instanceof KeyboardEvent ? press(event) : point(event as MouseEvent));
};
