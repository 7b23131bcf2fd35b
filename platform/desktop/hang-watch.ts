/** How often a page is asked, and how many times in a row it must not have answered to count as hanging. */
const INTERVAL_MS = 10_000;
const SILENT_INTERVALS = 3;

/**
 * Notices when a page hangs: a question that takes it no time stays unanswered for half a minute. Time is counted in intervals,
 * so that what passes while this process doesn't run, as in a computer's sleep, is none of the page's.
 */
export class HangWatch {
  /** An open dialog keeps the page from answering, and that is no hanging. */
  isDialogOpen = false;
  readonly #ask: () => Promise<unknown>;
  readonly #onHang: () => void;
  #timer: NodeJS.Timeout | undefined;
  #question: symbol | undefined;
  #silentIntervals = 0;

  constructor(ask: () => Promise<unknown>, onHang: () => void) {
    this.#ask = ask;
    this.#onHang = onHang;
  }

  /** Begins to watch a new document. */
  start(): void {
    this.stop();
    this.#timer = setInterval(() => this.#look(), INTERVAL_MS).unref();
  }

  stop(): void {
    clearInterval(this.#timer);
    this.isDialogOpen = false;
    this.#answered();
  }

  #look(): void {
    if (this.isDialogOpen) this.#silentIntervals = 0;
    else if (!this.#question) this.#put();
    // Once until it answers.
    else if (++this.#silentIntervals === SILENT_INTERVALS) this.#onHang();
  }

  #put(): void {
    const question = Symbol();
    this.#question = question;
    const answered = () => this.#question === question && this.#answered();
    this.#ask().then(answered, answered);
  }

  #answered(): void {
    this.#question = undefined;
    this.#silentIntervals = 0;
  }
}
