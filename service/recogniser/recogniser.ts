import { join } from 'node:path';
import type { Dictionary } from '../dictionary/dictionary.ts';
import { findRecogniser } from './find.mjs';
import { textOf, type Utterance } from './heard.ts';
import { Hearing } from './hearing.ts';
import { RecogniserProcess } from './recogniser-process.ts';
import type { Urgency } from './turns.ts';

const PART_BYTES = 32_000;

/** Who talks to Zelu says its name. Among people who talk to each other, it would be heard in place of other words. */
const OWN_NAME = 'Zelu';

export interface RecogniserOptions {
  readonly program?: string;
  /** Has each user's own terms. */
  readonly dictionary?: Pick<Dictionary, 'terms' | 'onChange'>;
}

export interface Opening {
  readonly isForZelu?: boolean;
  readonly urgency?: Urgency;
}

/** Understands spoken English, and the terms of each user. All sound is made of 16-bit samples, mono, 16,000 a second. */
export class Recogniser {
  readonly #program: string;
  readonly #dictionary: RecogniserOptions['dictionary'];
  #process: RecogniserProcess | undefined;
  #sounds = 0;

  constructor({ program = join(import.meta.dirname, 'recogniser.js'), dictionary }: RecogniserOptions = {}) {
    this.#program = program;
    this.#dictionary = dictionary;
  }

  /** Its packages may be missing, and come while the service runs. */
  get isAvailable(): boolean {
    return findRecogniser() !== undefined;
  }

  /** Begins to follow a sound of an account. Words are drafted only where they are waited for now. Fails where there is no recogniser. */
  open(account: number, { isForZelu = false, urgency = 'now' }: Opening = {}): Hearing {
    const terms = () => [...(isForZelu ? [OWN_NAME] : []), ...(this.#dictionary?.terms(account) ?? [])];
    const hearing = new Hearing({
      sound: this.#sounds++,
      urgency,
      terms: terms(),
      process: () => this.#living(),
      onClose: this.#dictionary?.onChange((changed) => {
        if (changed === account) hearing.learn(terms());
      }),
    });
    return hearing;
  }

  /** The words of a clip, which may be none. Fails where there is no recogniser. */
  async recognise(account: number, pcm: Uint8Array): Promise<string> {
    const hearing = this.open(account, { urgency: 'soon' });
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

  /** One process follows all sounds, while there are any. */
  #living(): RecogniserProcess {
    if (this.#process && !this.#process.hasEnded) return this.#process;
    const place = findRecogniser();
    if (!place) throw new Error('There is no recogniser');
    this.#process = new RecogniserProcess(this.#program, place);
    return this.#process;
  }
}
