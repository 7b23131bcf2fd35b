import { Disposers } from '../../common/concurrency/disposers.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';

/** A page that has sent a text, but doesn't commit it, holds up the others no longer than this. */
const PATIENCE_MS = 10_000;

interface Saving {
  readonly page: PageDocument;
  readonly ended: Promise<void>;
  readonly end: () => void;
}

/**
 * To save a file, a page replaces the text of the draft, and then commits it. All pages share the draft, so what another page
 * did in between would cost one of them its text. It waits until the first one is done, has failed or has gone.
 */
export class SavingPages {
  readonly #savings = new Map<string, Saving>();

  /** Replaces the text. The page's turn goes on until it finishes the draft. */
  async write<T extends { readonly error: string }>(file: string, page: PageDocument, write: () => Promise<T>): Promise<T> {
    const { end } = await this.#begin(file, page);
    let isWritten = false;
    try {
      const answer = await write();
      isWritten = !answer.error;
      return answer;
    } finally {
      if (!isWritten) end();
    }
  }

  /** Commits or discards the draft. */
  async finish<T>(file: string, page: PageDocument, finish: () => Promise<T>): Promise<T> {
    const { end } = await this.#begin(file, page);
    try {
      return await finish();
    } finally {
      end();
    }
  }

  async #begin(file: string, page: PageDocument): Promise<Saving> {
    for (let other = this.#savings.get(file); other; other = this.#savings.get(file)) {
      if (other.page === page) return other;
      await other.ended;
    }
    const turn = new Disposers();
    const ended = new Promise<void>((resolve) => turn.add(resolve));
    const saving = { page, ended, end: () => turn.dispose() };
    this.#savings.set(file, saving);
    turn.add(() => this.#savings.delete(file));
    const timer = setTimeout(saving.end, PATIENCE_MS).unref();
    turn.add(() => clearTimeout(timer));
    turn.add(page.onEnd(saving.end));
    return saving;
  }
}
