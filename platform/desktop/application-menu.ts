import { i18n } from '../../common/i18n/i18n.ts';
import type { Menu, MenuItem, MenuRole } from './api.ts';
import { type DrawnMenu, MENU_BAR, type MenuMessage } from './page/protocol.ts';
import type { PageWindow } from './page-window.ts';
import { platform } from './system.ts';

/** What the shell does for an item of that role. Nothing stands here for what only macOS can do. */
const ROLES: Partial<Record<MenuRole, { readonly keys?: string; readonly run: (window: PageWindow, host: MenuHost) => unknown }>> = {
  undo: { keys: 'CommandOrControl+Z', run: (window) => window.edit('undo') },
  redo: { keys: 'CommandOrControl+Shift+Z', run: (window) => window.edit('redo') },
  cut: { keys: 'CommandOrControl+X', run: (window) => window.edit('cut') },
  copy: { keys: 'CommandOrControl+C', run: (window) => window.edit('copy') },
  paste: { keys: 'CommandOrControl+V', run: (window) => window.edit('paste') },
  pasteAndMatchStyle: { keys: 'CommandOrControl+Shift+V', run: (window) => window.edit('pasteAndMatchStyle') },
  delete: { run: (window) => window.edit('delete') },
  selectAll: { keys: 'CommandOrControl+A', run: (window) => window.edit('selectAll') },
  close: { keys: 'CommandOrControl+W', run: (window) => window.close() },
  quit: { keys: 'CommandOrControl+Q', run: (_, { quit }) => quit() },
  minimize: { run: (window) => window.minimize() },
  zoom: { run: (window) => (window.isMaximized ? window.unmaximize() : window.maximize()) },
  front: { run: (_, { windows }) => windows().map((window) => window.isVisible && window.focus()) },
  reload: { keys: 'CommandOrControl+R', run: (window) => window.reloadByUser() },
  forceReload: { keys: 'CommandOrControl+Shift+R', run: (window) => window.reloadByUser({ ignoreCache: true }) },
  devTools: { run: (window) => window.openDevTools() },
  toggleFullScreen: { keys: 'F11', run: (window) => window.setFullScreen(!window.isFullScreen) },
};

export interface MenuHost {
  readonly windows: () => readonly PageWindow[];
  readonly quit: () => void;
  /** The source of what draws the menu bar in a page. */
  readonly script: () => string;
}

/** The menus of the application, which each of its windows shows over its page when the user asks for them. */
export class ApplicationMenu {
  menus: readonly Menu[] = [];
  readonly #host: MenuHost;

  constructor(host: MenuHost) {
    this.#host = host;
  }

  /** Does what the user has done with the menu bar of a window. */
  receive(window: PageWindow, message: MenuMessage): void {
    if (message.type === 'menu') return this.#toggle(window);
    const items = this.menus.find(({ label }) => label === message.menu)?.items;
    const item = items?.find((each) => each?.label === message.item);
    if (!item || !isEnabled(item)) return;
    if (item.role) ROLES[item.role]?.run(window, this.#host);
    item.click?.(window);
  }

  #toggle({ document }: PageWindow): void {
    // The page gets the code only when somebody wants to see menus.
    const show = `(menus) => { if (!globalThis.${MENU_BAR}) {${this.#host.script()}\n} ${MENU_BAR}(menus); }`;
    document?.call(show, this.menus.map(drawn)).catch(() => {}); // The document has just gone.
  }
}

const isEnabled = ({ role, isEnabled = true }: MenuItem) => isEnabled && (role === undefined || ROLES[role] !== undefined);

const drawn = ({ label, items }: Menu): DrawnMenu => ({
  label,
  items: items.map((item) => {
    if (!item) return null;
    const keys = item.keys ?? (item.role && ROLES[item.role]?.keys);
    return { label: item.label, isEnabled: isEnabled(item), keys: keys ? keysText(keys) : '' };
  }),
});

const MAC_SIGNS: Readonly<Record<string, string>> = { CommandOrControl: '⌘', Shift: '⇧' };

/** The keys as people of that system know them. */
function keysText(keys: string): string {
  if (platform() !== 'darwin')
    return keys.replace('CommandOrControl', i18n.t('desktop.key.control')).replace('Shift', i18n.t('desktop.key.shift'));
  return keys
    .split('+')
    .map((word) => MAC_SIGNS[word] ?? word)
    .join('');
}
