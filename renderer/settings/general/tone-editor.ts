import { SingleFlight } from '../../../common/concurrency/single-flight.ts';
import type { ToneSetting } from '../../../common/server/api/settings.ts';
import { Store } from '../../store.ts';

/** In characters as the user counts them: an emoji is one. */
const MAX_LENGTH = 2000;

export interface ToneState {
  /** What the field shows. */
  readonly draft: string;
  /** What the server has. */
  readonly confirmed: string;
  readonly loaded: boolean;
  readonly loading: boolean;
  readonly saving: boolean;
  /** Why the last step failed. */
  readonly error?: 'load' | 'save' | 'length';
}

/** The text by which a user tells Zelu how to speak. What the user has typed is only ever replaced by the user. */
export class ToneEditor extends Store<ToneState> {
  readonly #read: () => Promise<ToneSetting>;
  readonly #write: (text: string) => Promise<ToneSetting>;
  readonly #reading = new SingleFlight<void>();
  readonly #writing = new SingleFlight<boolean>();

  constructor(read: () => Promise<ToneSetting>, write: (text: string) => Promise<ToneSetting>) {
    super({ draft: '', confirmed: '', loaded: false, loading: true, saving: false });
    this.#read = read;
    this.#write = write;
  }

  get dirty(): boolean {
    const { draft, confirmed } = this.getSnapshot();
    return draft.trim() !== confirmed.trim();
  }

  readonly change = (draft: string): void => {
    const { loaded, loading, saving } = this.getSnapshot();
    if (loaded && !loading && !saving) this.#update({ draft, error: undefined });
  };

  readonly discard = (): void => {
    const { saving, confirmed } = this.getSnapshot();
    if (!saving) this.#update({ draft: confirmed, error: undefined });
  };

  readonly load = (): Promise<void> =>
    this.#reading.run(async () => {
      if (this.dirty || this.getSnapshot().saving) return;
      this.#update({ loading: true, error: undefined });
      try {
        const { tone_instruction: text = '' } = await this.#read();
        this.#update({ draft: text, confirmed: text, loaded: true, loading: false });
      } catch {
        this.#update({ loaded: false, loading: false, error: 'load' });
      }
    });

  /** Answers whether nothing is left to save. */
  readonly save = (): Promise<boolean> =>
    this.#writing.run(async () => {
      const { draft, loaded, loading } = this.getSnapshot();
      if (!this.dirty) return true;
      if (!loaded || loading) return false;
      const sent = draft.trim();
      if ([...sent].length > MAX_LENGTH) {
        this.#update({ error: 'length' });
        return false;
      }
      this.#update({ saving: true, error: undefined });
      try {
        const { tone_instruction: text = sent } = await this.#write(sent);
        this.#update({ draft: text, confirmed: text, saving: false });
        return true;
      } catch {
        this.#update({ saving: false, error: 'save' });
        return false;
      }
    });

  #update(change: Partial<ToneState>): void {
    this.set({ ...this.getSnapshot(), ...change });
  }
}
