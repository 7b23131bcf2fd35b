import type { XInput } from 'x11';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import type { Point } from '../api.ts';
import { ask, type XConnection } from './connection.ts';

const LEFT_BUTTON = 1;

/**
 * Where the left mouse button was pressed last, in whichever window. Chromium keeps a press in its own to itself, and by the
 * time that a page calls it a drag, the pointer has gone on.
 */
export class XLastPress {
  readonly #connection: XConnection;
  readonly #input: Promise<XInput | undefined>;
  readonly #stopListening: Disposer;
  #place: Promise<Point | undefined> = Promise.resolve(undefined);

  constructor(connection: XConnection) {
    this.#connection = connection;
    this.#input = ask<XInput>((answer) => connection.client.require('xinput', answer)).catch(() => undefined); // This server lacks it.
    this.#stopListening = connection.onEvent(({ name, detail }) => {
      if (name !== 'XIRawButtonPress' || detail !== LEFT_BUTTON) return;
      this.#place = connection.pointer().catch(() => undefined); // The X server has gone.
    });
  }

  /** In physical pixels. Nothing before the first press, and where the X server doesn't tell. */
  get place(): Promise<Point | undefined> {
    return this.#place;
  }

  watch(watches: boolean): void {
    this.#place = Promise.resolve(undefined);
    void this.#input.then((input) =>
      input?.XISelectEvents(this.#connection.root, { deviceId: input.AllMasterDevices, mask: watches ? ['RawButtonPress'] : [] }),
    );
  }

  dispose(): void {
    this.watch(false);
    this.#stopListening();
  }
}
