import type { RandR } from 'x11';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import type { Logger } from '../../../common/logger.ts';
import type { Display, Point, Rectangle } from '../api.ts';
import type { ScreenPicture } from '../page/protocol.ts';
import { ask, type XConnection } from './connection.ts';
import { readScale, toDisplay } from './geometry.ts';

const IN_PIXELS = 2;
const ALL_PLANES = 0xffff_ffff;

/** Displays and pointer of an X server. */
export class XScreen {
  /** Physical pixels for each device-independent one. */
  readonly scale: number;
  displays: readonly [Display, ...Display[]];
  /**
   * As it was when the user last went to another window, which tells the display that they work at: the X server tells of no pointer
   * outside one's own windows, and to ask all the time would keep this process awake.
   */
  pointer: Point = { x: 0, y: 0 };
  readonly #connection: XConnection;
  readonly #randr: RandR | undefined;
  readonly #changes: Listeners<[]>;

  static async open(connection: XConnection, logger: Logger): Promise<XScreen> {
    const { client, root } = connection;
    const scale = readScale(await connection.text(root, 'RESOURCE_MANAGER'));
    const randr = await ask<RandR>((answer) => client.require('randr', answer)).catch(() => undefined);
    const screen = new XScreen(connection, scale, randr, logger);
    await Promise.all([screen.#readDisplays(), screen.refreshPointer()]);
    randr?.SelectInput(root, randr.NotifyMask.ScreenChange);
    connection.onEvent(({ name, wid, atom }) => {
      if (wid === root && atom === connection.atoms._NET_ACTIVE_WINDOW) screen.refreshPointer().catch(() => {}); // The X server has gone.
      if (name !== 'RRScreenChangeNotify' && !(wid === root && atom === connection.atoms._NET_WORKAREA)) return;
      screen.#readDisplays().catch((failure) => logger.warn('The displays could not be read:', failure));
    });
    return screen;
  }

  private constructor(connection: XConnection, scale: number, randr: RandR | undefined, logger: Logger) {
    this.#changes = new Listeners((failure) => logger.error('A listener to the displays failed:', failure));
    this.#connection = connection;
    this.#randr = randr;
    this.scale = scale;
    const whole = { x: 0, y: 0, ...connection.screenSize };
    this.displays = [toDisplay('screen', whole, whole, scale)];
  }

  /** Tells when the displays have been read anew. */
  onChange(listener: () => void): Disposer {
    return this.#changes.add(listener);
  }

  async refreshPointer(): Promise<void> {
    const { x, y } = await this.#connection.pointer();
    this.pointer = { x: Math.round(x / this.scale), y: Math.round(y / this.scale) };
  }

  displayAt({ x, y }: Point): Display {
    const isThere = ({ bounds }: Display) => x >= bounds.x && y >= bounds.y && x < bounds.x + bounds.width && y < bounds.y + bounds.height;
    return this.displays.find(isThere) ?? this.displays[0];
  }

  /** What a display shows at this moment, without the pointer. */
  async photograph({ bounds }: Display): Promise<ScreenPicture> {
    const [x = 0, y = 0, width = 0, height = 0] = [bounds.x, bounds.y, bounds.width, bounds.height].map((length) =>
      Math.round(length * this.scale),
    );
    const { client, root } = this.#connection;
    const { data } = await ask<{ data: Buffer }>((answer) => client.GetImage(IN_PIXELS, root, x, y, width, height, ALL_PLANES, answer));
    if (data.length !== width * height * 4) throw new Error('The screen has colours of another depth');
    return { width, height, pixels: data };
  }

  /** Reads the displays, the primary one first. */
  async #readDisplays(): Promise<void> {
    const { client, root } = this.#connection;
    const [x = 0, y = 0, width = 1e6, height = 1e6] = await this.#connection.words(root, '_NET_WORKAREA');
    const outputs = this.#randr ? await readOutputs(this.#randr, root) : [];
    if (outputs.length === 0) {
      const whole = await ask<{ width: number; height: number }>((answer) => client.GetGeometry(root, answer));
      outputs.push({ name: 'screen', area: { x: 0, y: 0, width: whole.width, height: whole.height } });
    }
    const [primary, ...others] = outputs.map(({ name, area }) => toDisplay(name, area, { x, y, width, height }, this.scale));
    if (!primary) return;
    this.displays = [primary, ...others];
    this.#changes.emit();
  }
}

async function readOutputs(randr: RandR, root: number): Promise<{ name: string; area: Rectangle }[]> {
  const [{ outputs, config_timestamp: time }, primary] = await Promise.all([
    ask<{ outputs: number[]; config_timestamp: number }>((answer) => randr.GetScreenResourcesCurrent(root, answer)),
    ask<number>((answer) => randr.GetOutputPrimary(root, answer)),
  ]);
  const found = await Promise.all(
    outputs.map(async (output) => {
      const { name, crtc } = await ask<{ name: string; crtc: number }>((answer) => randr.GetOutputInfo(output, time, answer));
      if (crtc === 0) return [];
      const { x, y, width, height } = await ask<Rectangle>((answer) => randr.GetCrtcInfo(crtc, time, answer));
      return [{ name, area: { x, y, width, height }, isPrimary: output === primary }];
    }),
  );
  return found.flat().sort((one, other) => Number(other.isPrimary) - Number(one.isPrimary));
}
