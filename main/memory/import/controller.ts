import type { JsonRecord } from '../../../common/loose-values.ts';
import type {
  MemoryImportAgent,
  MemoryImportBatch,
  MemoryImportBatches,
  MemoryImportPasteAnswer,
  MemoryImportPasteConfig,
  MemoryImportSource,
  MemoryImportStatus,
  MemoryImportUpdate,
} from '../../../common/memory-import.ts';
import { MemoryImportConnectionError, type MemoryImportRequest } from './request.ts';
import { createAgentImportPrompt, type ImportSessionHandle, type LocalMemoryImportServer } from './server.ts';
import { isRunning, parseStatus } from './status.ts';

const STATUS_INTERVAL_MS = 3000;

const ALREADY_RUNNING = 'This memory import source is already running.';

export type CancelOutcome = 'cancelled' | 'too_late' | 'finished';

interface Batch {
  readonly batchId: string;
  status: MemoryImportStatus;
  /** Of an agent's import, until that has ended. */
  readonly session?: ImportSessionHandle;
  /** Raised by a cancellation: what was asked before it counts no more. */
  pollGeneration: number;
  cancelling?: Promise<CancelOutcome>;
}

/** An agent's import that the user has yet to start. */
interface Draft {
  readonly agent: MemoryImportAgent;
  readonly session: ImportSessionHandle;
}

/** What starting an import does on this computer. */
export interface ImportComputer {
  copyText(text: string): Promise<void>;
  /** Answers whether the agent is there for the user. */
  openApp(agent: MemoryImportAgent, signal: AbortSignal): Promise<boolean>;
}

/** The imports of the signed-in user, one from each source. What is asked for one user never counts for the next. */
export class MemoryImportController {
  readonly #server: Pick<LocalMemoryImportServer, 'createSession' | 'stop'>;
  readonly #request: MemoryImportRequest;
  readonly #publish: (update: MemoryImportUpdate) => void;
  readonly #computer: ImportComputer;
  #account = new AbortController();
  readonly #drafts = new Map<string, Draft>();
  readonly #batches = new Map<MemoryImportSource, Batch>();
  #submittingPaste = false;
  #timer: NodeJS.Timeout | undefined;

  constructor(
    server: Pick<LocalMemoryImportServer, 'createSession' | 'stop'>,
    request: MemoryImportRequest,
    publish: (update: MemoryImportUpdate) => void,
    computer: ImportComputer,
  ) {
    this.#server = server;
    this.#request = request;
    this.#publish = publish;
    this.#computer = computer;
  }

  /** Settled imports stay in it until their source begins another one. */
  get snapshot(): MemoryImportBatches {
    return Object.fromEntries([...this.#batches].map(([source, batch]) => [source, shown(batch)]));
  }

  // From an agent

  async prepareAgent(agent: MemoryImportAgent): Promise<{ batchId: string; prompt: string }> {
    this.#requireIdleSource(agent);
    const { signal } = this.#account;
    const session = await this.#server.createSession(agent);
    signal.throwIfAborted();
    const { batchId, startUrl } = session;
    this.#drafts.set(batchId, { agent, session });
    return { batchId, prompt: createAgentImportPrompt(startUrl) };
  }

  discardAgentDraft(batchId: string): void {
    this.#drafts.get(batchId)?.session.discard();
    this.#drafts.delete(batchId);
  }

  async startAgent(batchId: string): Promise<{ appOpenFailed: boolean }> {
    const { agent, session } = this.#draft(batchId);
    this.#requireIdleSource(agent);
    const { signal } = this.#account;
    await this.#computer.copyText(createAgentImportPrompt(session.startUrl));
    signal.throwIfAborted();
    // It may have been discarded meanwhile.
    this.#draft(batchId);
    this.#drafts.delete(batchId);
    session.keepAlive();
    this.#track(agent, { batchId, session, status: { state: 'waiting' }, pollGeneration: 0 });
    const isOpened = await this.#computer.openApp(agent, signal).catch(() => false);
    signal.throwIfAborted();
    return { appOpenFailed: !isOpened };
  }

  #draft(batchId: string): Draft {
    const draft = this.#drafts.get(batchId);
    if (draft && draft.session.state !== 'closed') return draft;
    this.discardAgentDraft(batchId);
    throw new Error('Memory import session has expired.');
  }

  // From a pasted reply

  async getPasteConfig(): Promise<MemoryImportPasteConfig> {
    const { copy_prompt: prompt, max_paste_chars: maxChars } = await this.#ask('config', {});
    if (typeof prompt !== 'string' || !prompt.trim() || !Number.isSafeInteger(maxChars) || Number(maxChars) <= 0) {
      throw new Error('Invalid memory import configuration.');
    }
    return { prompt, maxChars: Number(maxChars) };
  }

  async submitPaste(batchId: string, content: string): Promise<MemoryImportPasteAnswer> {
    if (!content.trim()) return { accepted: false, reason: 'empty' };
    this.#requireIdleSource('paste');
    if (this.#submittingPaste) throw new Error('A paste import is already being submitted.');
    const { signal } = this.#account;
    this.#submittingPaste = true;
    try {
      const answer = await this.#ask('submit', { batch_id: batchId, method: 'paste', content, entry: 'memory' });
      const { status, reason, max_chars: maxChars } = answer;
      if (status === 'rejected' && typeof reason === 'string') {
        return { accepted: false, reason, ...(typeof maxChars === 'number' && { maxChars }) };
      }
      if (status !== 'accepted' || answer.batch_id !== batchId) throw new Error('Invalid memory import response.');
      this.#track('paste', { batchId, status: { state: 'processing' }, pollGeneration: 0 });
      return { accepted: true };
    } finally {
      if (!signal.aborted) this.#submittingPaste = false;
    }
  }

  // All imports

  /** Asked again while it runs, a cancellation has the same outcome. */
  async cancel(batchId: string): Promise<CancelOutcome> {
    const [source, batch] = [...this.#batches].find(([, batch]) => batch.batchId === batchId && isRunning(batch.status)) ?? [];
    if (!source || !batch) return 'finished';
    if (!batch.cancelling) {
      batch.pollGeneration++;
      batch.cancelling = this.#cancelBatch(source, batch);
      this.#push();
    }
    return batch.cancelling;
  }

  /** Forgets everything, when another user or nobody is signed in from now on. */
  reset(): void {
    this.#account.abort();
    this.#account = new AbortController();
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#submittingPaste = false;
    this.#drafts.clear();
    const hadBatches = this.#batches.size > 0;
    this.#batches.clear();
    this.#server.stop();
    if (hadBatches) this.#push();
  }

  async #cancelBatch(source: MemoryImportSource, batch: Batch): Promise<CancelOutcome> {
    const { signal } = this.#account;
    try {
      const status = parseStatus(batch.batchId, await this.#ask('cancel', { batch_id: batch.batchId }));
      if (!status || status.state === 'waiting' || status.state === 'started' || status.state === 'reading') {
        throw new Error('Invalid memory import cancellation response.');
      }
      if (status.state === 'processing') batch.session?.discard();
      this.#applyStatus(source, batch, status);
      if (status.state === 'cancelled') return 'cancelled';
      return status.state === 'processing' ? 'too_late' : 'finished';
    } finally {
      batch.cancelling = undefined;
      if (!signal.aborted && this.#isTracked(source, batch) && isRunning(batch.status)) this.#push();
    }
  }

  #track(source: MemoryImportSource, batch: Batch): void {
    this.#batches.set(source, batch);
    this.#push();
    this.#scheduleStatusCheck();
  }

  #isTracked(source: MemoryImportSource, batch: Batch): boolean {
    return this.#batches.get(source) === batch;
  }

  #requireIdleSource(source: MemoryImportSource): void {
    const batch = this.#batches.get(source);
    if (batch && isRunning(batch.status)) throw new Error(ALREADY_RUNNING);
  }

  /** Fails with the cancellation when the user has changed since. */
  async #ask(...[step, body]: [step: Parameters<MemoryImportRequest>[0], body: JsonRecord]): Promise<JsonRecord> {
    const { signal } = this.#account;
    const answer = await this.#request(step, body, signal);
    signal.throwIfAborted();
    return answer;
  }

  #scheduleStatusCheck(): void {
    if (this.#timer || ![...this.#batches.values()].some(({ status }) => isRunning(status))) return;
    this.#timer = setTimeout(() => void this.#checkAll(), STATUS_INTERVAL_MS).unref();
  }

  async #checkAll(): Promise<void> {
    const { signal } = this.#account;
    const running = [...this.#batches].filter(([, { status, cancelling }]) => isRunning(status) && !cancelling);
    await Promise.all(running.map(([source, batch]) => this.#checkStatus(source, batch)));
    if (signal.aborted) return;
    this.#timer = undefined;
    this.#scheduleStatusCheck();
  }

  async #checkStatus(source: MemoryImportSource, batch: Batch): Promise<void> {
    const { batchId, pollGeneration } = batch;
    const isCurrent = () => this.#isTracked(source, batch) && batch.pollGeneration === pollGeneration;
    try {
      const status = parseStatus(batchId, await this.#ask('status', { batch_id: batchId }));
      if (status && isCurrent()) this.#applyStatus(source, batch, status);
    } catch (failure) {
      // Every other failure leaves the import as it was, to be asked for again.
      if (!(failure instanceof MemoryImportConnectionError) || !isCurrent()) return;
      const { state } = batch.status;
      if (state === 'started' || state === 'reading' || state === 'processing') this.#applyStatus(source, batch, { state, offline: true });
    }
  }

  #applyStatus(source: MemoryImportSource, batch: Batch, status: MemoryImportStatus | { readonly state: 'cancelled' }): void {
    const { batchId, session } = batch;
    if (status.state === 'cancelled') {
      session?.discard();
      this.#batches.delete(source);
      this.#push();
    } else if (isRunning(status)) {
      if (status.state === batch.status.state && isOffline(status) === isOffline(batch.status)) return;
      batch.status = status;
      this.#push();
    } else if (status.state !== 'stalled' || !isHandingOver(session)) {
      session?.discard();
      batch.cancelling = undefined;
      batch.status = status;
      this.#publish({ batches: this.snapshot, completed: { source, batchId, status } });
    }
  }

  #push(): void {
    this.#publish({ batches: this.snapshot });
  }
}

const isOffline = (status: MemoryImportStatus): boolean => isRunning(status) && status.offline === true;

/** The agent server may not have heard yet of what the agent is sending. */
const isHandingOver = (session: ImportSessionHandle | undefined) => session?.state === 'receiving' || session?.state === 'submitted';

function shown({ batchId, status, session, cancelling }: Batch): MemoryImportBatch {
  return {
    batchId,
    status,
    ...(status.state === 'waiting' && session && { prompt: createAgentImportPrompt(session.startUrl) }),
    ...(cancelling && { cancelling: true }),
  };
}
