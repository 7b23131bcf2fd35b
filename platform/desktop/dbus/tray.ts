import dbus from 'dbus-next';
import type { Logger } from '../../../common/logger.ts';
import type { Tray, TrayItem } from '../api.ts';
import { type Bitmap, readIcon, toArgb } from '../png.ts';
import type { Bus } from './bus.ts';
import { MenuInterface } from './menu.ts';

const WATCHER = 'org.kde.StatusNotifierWatcher';
const ITEM_PATH = '/StatusNotifierItem';
const MENU_PATH = '/MenuBar';
/** Twice what panels usually show, for dense displays. */
const ICON_WIDTH = 64;

type Pixmap = [width: number, height: number, pixels: Buffer];

class ItemInterface extends dbus.interface.Interface {
  readonly Category = 'ApplicationStatus';
  readonly Id = 'zelu';
  readonly Status = 'Active';
  readonly IconName = '';
  readonly Menu = MENU_PATH;
  readonly IconPixmap: Pixmap[];
  readonly ItemIsMenu: boolean;
  Title = '';
  readonly #onClick: (() => void) | undefined;

  constructor(icon: Pixmap[], onClick: (() => void) | undefined) {
    super('org.kde.StatusNotifierItem');
    this.IconPixmap = icon;
    this.#onClick = onClick;
    this.ItemIsMenu = onClick === undefined;
  }

  get ToolTip(): unknown[] {
    return ['', [], this.Title, ''];
  }

  Activate(): void {
    this.#onClick?.();
  }

  NewToolTip(): void {}

  NewTitle(): void {}
}

ItemInterface.configureMembers({
  properties: {
    Category: { signature: 's', access: 'read' },
    Id: { signature: 's', access: 'read' },
    Title: { signature: 's', access: 'read' },
    Status: { signature: 's', access: 'read' },
    IconName: { signature: 's', access: 'read' },
    IconPixmap: { signature: 'a(iiay)', access: 'read' },
    ToolTip: { signature: '(sa(iiay)ss)', access: 'read' },
    ItemIsMenu: { signature: 'b', access: 'read' },
    Menu: { signature: 'o', access: 'read' },
  },
  methods: { Activate: { inSignature: 'ii', outSignature: '' } },
  signals: { NewToolTip: { signature: '' }, NewTitle: { signature: '' } },
});

/** Whether a panel shows tray icons. It is asked once, and later changes are heard. */
export class TrayHost {
  isThere = false;
  readonly #bus: Bus;
  readonly #logger: Logger;
  #nextItem = 1;

  static async find(bus: Bus, logger: Logger): Promise<TrayHost> {
    const host = new TrayHost(bus, logger);
    bus.onOwnerChanged(WATCHER, (isThere) => (host.isThere = isThere));
    host.isThere = await bus.hasOwner(WATCHER);
    return host;
  }

  private constructor(bus: Bus, logger: Logger) {
    this.#bus = bus;
    this.#logger = logger;
  }

  create(icon: string, onClick: (() => void) | undefined): Tray {
    const item = new ItemInterface(loadIcon(icon, this.#logger), onClick);
    const menu = new MenuInterface();
    const { bus } = this.#bus;
    const name = `org.kde.StatusNotifierItem-${process.pid}-${this.#nextItem++}`;
    bus.export(ITEM_PATH, item);
    bus.export(MENU_PATH, menu);
    const register = async () => {
      await bus.requestName(name, 0);
      const call = { destination: WATCHER, path: '/StatusNotifierWatcher', interface: WATCHER, member: 'RegisterStatusNotifierItem' };
      await this.#bus.call({ ...call, signature: 's', body: [name] });
    };
    const tryToRegister = () =>
      void register().catch((failure) => this.#logger.warn('The desktop does not take the tray icon:', failure.message));
    if (this.isThere) tryToRegister();
    // A panel that was started anew has forgotten its icons.
    const stopFollowing = this.#bus.onOwnerChanged(WATCHER, (isThere) => isThere && tryToRegister());
    return {
      setToolTip(text) {
        item.Title = text;
        item.NewTitle();
        item.NewToolTip();
      },
      setMenu: (items: readonly (TrayItem | null)[]) => menu.setItems(items),
      dispose() {
        stopFollowing();
        bus.releaseName(name).catch(() => {});
        bus.unexport(ITEM_PATH, item);
        bus.unexport(MENU_PATH, menu);
      },
    };
  }
}

function loadIcon(file: string, logger: Logger): Pixmap[] {
  try {
    const icon = readIcon(file).find(({ width }) => width <= ICON_WIDTH) as Bitmap;
    const pixels = Buffer.alloc(icon.pixels.length);
    for (const [index, pixel] of toArgb(icon).entries()) pixels.writeUInt32BE(pixel, index * 4);
    return [[icon.width, icon.height, pixels]];
  } catch (failure) {
    logger.warn('The tray icon can not be read:', failure);
    return [];
  }
}
