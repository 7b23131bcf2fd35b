import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { Desktop, DesktopWindow } from './api.ts';
import { CARDS, CARDS_CHANNEL, type CardPress, type DrawnCards } from './page/protocol.ts';
import type { LoadedDocument } from './page-document.ts';

/**
 * Plays the cards that some systems let an application lay over its pages: the shell draws them in the page, in its own
 * script world.
 */
export class PermissionCards {
  #script = () => '';
  #document: LoadedDocument | undefined;
  #onPress: (press: CardPress) => void = () => {};

  serve(desktop: Pick<Desktop, 'handle'>, script: () => string): Disposer {
    this.#script = script;
    return desktop.handle(CARDS_CHANNEL, (press: CardPress, sender) => {
      if (sender === this.#document) this.#onPress(press);
    });
  }

  attach(window: DesktopWindow, onPress: (press: CardPress) => void): void {
    this.#document = window.document as LoadedDocument | undefined;
    this.#onPress = onPress;
    this.#call(`() => {${this.#script()}\n}`);
  }

  update(state: DrawnCards): void {
    this.#call(`(state) => ${CARDS}(state)`, state);
  }

  detach(fadeMs: number): void {
    this.update({ cards: [], isVisible: false, isInteractive: false, fadeMs });
    this.#document = undefined;
  }

  #call(functionDeclaration: string, ...values: readonly unknown[]): void {
    this.#document?.call(functionDeclaration, ...values).catch(() => {}); // The document has just gone.
  }
}

/** Those of the shell that runs. The native module lays them. */
export const permissionCards = new PermissionCards();
