import { join } from 'node:path';
import { findRecogniser } from './find.mjs';
import { textOf, type Utterance } from './heard.ts';
import { Hearing, type Loaded } from './hearing.ts';
import { RecogniserProcess } from './recogniser-process.ts';
import type { Vocabularies } from './vocabularies.ts';
import { createVocabulary, withOwnName } from './vocabulary.ts';

/** How often a clip is tried whose recogniser dies. */
const ATTEMPTS = 3;
const PART_BYTES = 32_000;

const WITHOUT_TERMS: Pick<Vocabularies, 'of' | 'onChange'> = { of: () => createVocabulary([], []), onChange: () => () => {} };

export interface RecogniserOptions {
  readonly program?: string;
  /** What each account's recognisers know beside English. */
  readonly vocabularies?: Pick<Vocabularies, 'of' | 'onChange'>;
}

/** Understands spoken English, and the terms of each user. All sound is made of 16-bit samples, mono, 16,000 a second. */
export class Recogniser {
  readonly #program: string;
  readonly #vocabularies: Pick<Vocabularies, 'of' | 'onChange'>;

  constructor({ program = join(import.meta.dirname, 'recogniser.js'), vocabularies = WITHOUT_TERMS }: RecogniserOptions = {}) {
    this.#program = program;
    this.#vocabularies = vocabularies;
  }

  /** Its packages may be missing, and come while the service runs. */
  get isAvailable(): boolean {
    return findRecogniser() !== undefined;
  }

  /** Begins to follow a sound of an account, of people or of a user who talks to Zelu. Fails where there is no recogniser. */
  open(account: number, { isForZelu = false } = {}): Hearing {
    let unfollow = () => {};
    const hearing = new Hearing(
      (onReady) => this.#start(account, isForZelu, onReady),
      () => unfollow(),
    );
    unfollow = this.#vocabularies.onChange((changed) => {
      if (changed === account) hearing.renew();
    });
    return hearing;
  }

  /** The words of a clip, which may be none. Fails where there is no recogniser. */
  async recognise(account: number, pcm: Uint8Array): Promise<string> {
    for (let attempt = 1; ; attempt++) {
      try {
        return await this.#recognise(account, pcm);
      } catch (failure) {
        if (attempt === ATTEMPTS || !this.isAvailable) throw failure;
      }
    }
  }

  #start(account: number, isForZelu: boolean, onReady: () => void): Loaded {
    const place = findRecogniser();
    if (!place) throw new Error('There is no recogniser');
    const known = this.#vocabularies.of(account);
    const vocabulary = isForZelu ? withOwnName(known) : known;
    return { vocabulary, process: new RecogniserProcess(this.#program, place, vocabulary.words, onReady) };
  }

  async #recognise(account: number, pcm: Uint8Array): Promise<string> {
    const hearing = this.open(account);
    try {
      const utterances: Utterance[] = [];
      for (let at = 0; at < pcm.length; at += PART_BYTES) {
        utterances.push(...(await hearing.hear(pcm.subarray(at, at + PART_BYTES))).utterances);
      }
      utterances.push(...(await hearing.finish()).utterances);
      return utterances.map(textOf).join(' ');
    } finally {
      hearing.close();
    }
  }
}
