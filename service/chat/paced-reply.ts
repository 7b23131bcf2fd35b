import { setImmediate as nextTurn } from 'node:timers/promises';
import { type ChatMessage, ChatMessageTool } from '../../common/services/chat/chat.ts';
import type { Card, Reply } from './reply.ts';

const BATCH_MS = 50;
/** How long a step can be read, where there is time for it. */
const STEP_MS = 300;
/** A search takes a few milliseconds, and the answer mustn't wait for its steps to be read. This is for all of them together. */
const STEPS_MS = 400;
/** How many characters come at once, at least. */
const SHORTEST_PART = 16;
/** A long text speeds up: this share of what waits comes at once. */
const PART_OF_REST = 1 / 40;

/** An answer so far. */
export type Draft = Pick<ChatMessage, 'text' | 'tools' | 'cardsJson'>;

export interface ReplyOptions {
  /** Hands the answer so far to its readers. What it throws ends the run. */
  readonly publish: (draft: Draft) => void;
  /** How many characters come at once, where a test wants to say it. */
  readonly pace?: () => number | undefined;
}

interface Waiting {
  readonly length: number;
  readonly resolve: () => void;
}

/** Whether a card follows the text of its answer. */
export const isBelow = (card: string): boolean => JSON.parse(card)?.isBelow === true;

/** An answer that comes at a speed at which it can be read. */
export class PacedReply implements Reply {
  readonly #options: ReplyOptions;
  readonly #stop = new AbortController();
  readonly #tools = new Map<string, ChatMessageTool>();
  /** So many of them are shown. The others follow one by one, and then the words. */
  #shownTools = 0;
  /** When the next one may be shown, and by when all are to be. */
  #stepEnd = 0;
  #stepsEnd = 0;
  readonly #cards: string[] = [];
  #shownCards = 0;
  /** They come with the end of the answer. */
  readonly cardsBelow: string[] = [];
  /** Resolves when the run was stopped. */
  readonly stopped = new Promise<void>((resolve) => this.signal.addEventListener('abort', () => resolve()));
  #failure: unknown;
  #text = '';
  #rest = '';
  #waiting: Waiting[] = [];
  #timer: NodeJS.Timeout | undefined;

  constructor(options: ReplyOptions) {
    this.#options = options;
  }

  get signal(): AbortSignal {
    return this.#stop.signal;
  }

  /** Why it was stopped, when that was a failure. */
  get failure(): unknown {
    return this.#failure;
  }

  readonly write: Reply['write'] = (text) => {
    this.#rest += text;
    return this.#published(this.#text.length + this.#rest.length);
  };

  readonly show: Reply['show'] = (tool) => {
    this.#tools.set(tool.id, ChatMessageTool.create(tool));
    void this.#published(0);
    return nextTurn();
  };

  readonly add: Reply['add'] = (card: Card) => {
    this.#cards.push(JSON.stringify(card));
    return this.#published(0);
  };

  readonly addBelow: Reply['addBelow'] = (card) => void this.cardsBelow.push(JSON.stringify({ ...card, isBelow: true }));

  /** Resolves when all that was written is out. */
  end(): Promise<void> {
    return this.#rest === '' && !this.#timer ? Promise.resolve() : this.#published(this.#text.length + this.#rest.length);
  }

  /** Takes nothing more, and lets nobody wait. */
  stop(failure?: unknown): void {
    this.#failure ??= failure;
    this.#stop.abort();
    clearTimeout(this.#timer);
    this.#resolve(() => true);
  }

  #published(length: number): Promise<void> {
    if (this.signal.aborted) return Promise.resolve();
    this.#timer ??= setTimeout(() => this.#publish(), BATCH_MS);
    return new Promise((resolve) => this.#waiting.push({ length, resolve }));
  }

  #publish(): void {
    this.#timer = undefined;
    const stepMs = this.#showSteps();
    const part = stepMs > 0 ? '' : this.#nextPart();
    if (part) this.#stepsEnd = 0;
    this.#text += part;
    this.#rest = this.#rest.slice(part.length);
    if (stepMs === 0) this.#shownCards = this.#cards.length;
    const tools = [...this.#tools.values()].slice(0, this.#shownTools);
    const last = tools.at(-1);
    // Its name is still being read.
    if (stepMs > 0 && last && last.status !== 'calling') tools.splice(-1, 1, { ...last, status: 'calling' });
    try {
      this.#options.publish({ text: this.#text, tools, cardsJson: this.#cards.slice(0, this.#shownCards) });
    } catch (failure) {
      return this.stop(failure);
    }
    if (stepMs > 0) this.#timer = setTimeout(() => this.#publish(), stepMs);
    else {
      if (this.#rest) this.#timer = setTimeout(() => this.#publish(), BATCH_MS);
      this.#resolve(({ length }) => length <= this.#text.length);
    }
  }

  /** Shows the next step when its time has come. Answers how long the present one still keeps back what follows. */
  #showSteps(): number {
    const now = Date.now();
    while (now >= this.#stepEnd && this.#shownTools < this.#tools.size) {
      this.#stepsEnd ||= now + STEPS_MS;
      const share = Math.max(0, this.#stepsEnd - now) / (this.#tools.size - this.#shownTools);
      this.#stepEnd = now + Math.min(STEP_MS, share);
      this.#shownTools++;
    }
    return Math.max(0, this.#stepEnd - now);
  }

  /** Ends with a whole character. */
  #nextPart(): string {
    const length = this.#options.pace?.() ?? Math.max(SHORTEST_PART, Math.ceil(this.#rest.length * PART_OF_REST));
    const isCut = /[\ud800-\udbff]/.test(this.#rest.charAt(length - 1));
    return this.#rest.slice(0, isCut ? length + 1 : length);
  }

  #resolve(isDone: (waiting: Waiting) => boolean): void {
    const done = this.#waiting.filter(isDone);
    this.#waiting = this.#waiting.filter((waiting) => !done.includes(waiting));
    for (const { resolve } of done) resolve();
  }
}
