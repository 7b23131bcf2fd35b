import { Generation } from '../../../common/concurrency/generation.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { Store } from '../../store.ts';

/** What a report may be about, and its names for the server. A category's label is "feedback.category." and its name. */
const SERVER_CATEGORIES = { bugOrCrash: 'bug_or_crash', experience: 'experience', others: 'others' } as const;
export type FeedbackCategory = keyof typeof SERVER_CATEGORIES;
export const CATEGORIES = Object.keys(SERVER_CATEGORIES) as FeedbackCategory[];

export interface FeedbackDraft {
  readonly category: FeedbackCategory;
  readonly description: string;
  readonly screenshot: File | undefined;
}

export type SubmissionOutcome = 'submitted' | 'failed' | 'ignored';

interface FeedbackState {
  readonly open: boolean;
  readonly submitting: boolean;
  readonly failed: boolean;
}

type SupportReport = Parameters<typeof zeluServerSdk.feedback.supportReport>[0];

const CLOSED: FeedbackState = { open: false, submitting: false, failed: false };
const TIMEOUT_MS = 30_000;

const sendReport = (report: SupportReport): Promise<unknown> => zeluServerSdk.feedback.supportReport(report, { timeoutMs: TIMEOUT_MS });

const isSameDraft = (a: FeedbackDraft, b: FeedbackDraft) =>
  a.category === b.category && a.description === b.description && a.screenshot === b.screenshot;

/** The dialog for feedback, which several places open, and the report that it sends. */
export class SupportFeedbackStore extends Store<FeedbackState> {
  readonly #send: (report: SupportReport) => Promise<unknown>;
  /** The server knows a report by its id when it comes again. */
  #attempt: { readonly draft: FeedbackDraft; readonly id: string } | undefined;
  readonly #submissions = new Generation();

  constructor(send = sendReport) {
    super(CLOSED);
    this.#send = send;
  }

  open(): void {
    this.#change({ open: true });
  }

  /** A report that couldn't be sent keeps its id: perhaps the server has it. */
  close(): void {
    if (!this.getSnapshot().submitting) this.set(CLOSED);
  }

  /** For another user. What is on its way for the last one counts no more. */
  reset(): void {
    this.#submissions.next();
    this.#attempt = undefined;
    this.set(CLOSED);
  }

  async submit(draft: FeedbackDraft): Promise<SubmissionOutcome> {
    const { open, submitting } = this.getSnapshot();
    if (submitting || !open) return 'ignored';
    if (!this.#attempt || !isSameDraft(this.#attempt.draft, draft)) this.#attempt = { draft, id: crypto.randomUUID() };
    const isWanted = this.#submissions.next();
    const { category, description, screenshot } = draft;
    this.#change({ submitting: true, failed: false });
    const isSent = await this.#send({
      client_request_id: this.#attempt.id,
      category: SERVER_CATEGORIES[category],
      description,
      screen_route: 'settings.feedback',
      screenshot,
    }).then(
      () => true,
      () => false,
    );
    if (!isWanted()) return 'ignored';
    if (isSent) this.#attempt = undefined;
    this.set(isSent ? CLOSED : { open: true, submitting: false, failed: true });
    return isSent ? 'submitted' : 'failed';
  }

  #change(change: Partial<FeedbackState>): void {
    this.set({ ...this.getSnapshot(), ...change });
  }
}

export const supportFeedback = new SupportFeedbackStore();
