import { createLogger } from '../../common/logger.ts';
import type { ServiceContext } from '../context.ts';
import type { TalkSentence } from './read-notes.ts';
import type { Recap } from './recaps.ts';
import { takeNotes } from './take-notes.ts';

const logger = createLogger('service');

type Sources = Pick<ServiceContext, 'store' | 'model' | 'recaps'>;

/** Has the language model take notes for recaps, where there is one. Nobody waits for it: a recap is there already. */
export class NoteTaker {
  readonly #sources: Sources;
  readonly #onNoted: (recap: Recap) => void;
  /** How many sentences it was given last, by the recap's key. */
  readonly #given = new Map<number, number>();

  /** `onNoted` hears of each recap that has new notes. */
  constructor(sources: Sources, onNoted: (recap: Recap) => void) {
    this.#sources = sources;
    this.#onNoted = onNoted;
  }

  /** Has notes taken of what a recap covers, unless that is being done. `onFailure` hears when there will be none, and settles that. */
  begin(recap: Recap, sentences: readonly TalkSentence[], onFailure: () => void): void {
    const { model, recaps } = this.#sources;
    const { length } = sentences;
    if (!model || this.#given.get(recap.key) === length) return;
    this.#given.set(recap.key, length);
    recaps.note(recap, { is_noted: 0 });
    const find = () => (this.#sources.store.open ? recaps.find(recap.account, recap) : undefined);
    const isWanted = () => {
      // More may have been said since, or the session goes on; the text may be the user's now, or its chat gone.
      const current = this.#given.get(recap.key) === length ? find() : undefined;
      return current?.status === 'ready' && current.is_edited === 0;
    };
    takeNotes(model, sentences, isWanted)
      .then((notes) => {
        if (notes && isWanted()) recaps.note(recap, { notes: JSON.stringify(notes) });
      })
      .catch((failure) => {
        if (isWanted()) logger.warn('A recap stays as it was written without the language model:', failure);
      })
      .then(() => {
        if (this.#given.get(recap.key) !== length) return;
        this.#given.delete(recap.key);
        const current = find();
        if (!current) return;
        if (current.notes === recap.notes) return onFailure();
        recaps.note(recap, { is_noted: 1 });
        this.#onNoted(current);
      })
      .catch((failure) => logger.error('What was noted of a recap is lost:', failure));
  }
}
