import { type ChatMessage, PENDING_PREFIX, TOOLS_PREFIX } from '../../../common/services/chat/chat.ts';
import type { MessageAttachment } from '../messages/attachments.ts';
import { type ChatMessageVM, sdkChatMessageToVM } from '../messages/message.ts';

const NO_ATTACHMENTS: readonly MessageAttachment[] = [];

/** Messages that only belong to a run that goes. */
const RUN_PREFIXES = ['thinking:', TOOLS_PREFIX, 'segment:'];

const isPlain = ({ id }: ChatMessage) => ![PENDING_PREFIX, ...RUN_PREFIXES].some((prefix) => id.startsWith(prefix));

const compare = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** Oldest first. */
export const compareSdkMessages = (a: ChatMessage, b: ChatMessage): number =>
  compare(a.sortKey, b.sortKey) || a.createAt - b.createAt || compare(a.id, b.id);

/** The message into which a run writes: the last answer behind the last question. */
export function runOutputMessageId(sorted: readonly ChatMessage[]): string | undefined {
  const question = sorted.findLastIndex(({ role }) => role === 'user');
  return sorted.findLast((message, index) => index > question && message.role === 'assistant' && isPlain(message))?.id;
}

interface Projection {
  readonly source: ChatMessage;
  readonly attachments: readonly MessageAttachment[];
  readonly view: ChatMessageVM;
}

export interface RunProjection {
  readonly isRunning: boolean;
  /** The service has begun with the answer. */
  readonly hasBegun: boolean;
  /** Of the message that is on its way. */
  readonly pendingAttachments: readonly MessageAttachment[];
}

/** The messages of one chat as the service gave them, and as they are drawn. What hasn't changed keeps its view. */
export class SessionMessages {
  readonly #messages = new Map<string, ChatMessage>();
  /** The ids in the order of the messages. A growing answer leaves it as it is, so a long chat isn't sorted for each word. */
  #order: readonly string[] | undefined;
  readonly #projections = new Map<string, Projection>();
  /** Files that were sent from here, by the id under which they are stored. */
  readonly #sentAttachments = new Map<string, MessageAttachment>();

  /** What a new stream tells first: it holds the newest messages whole, and nothing of those before them. */
  beginAnew(newest: readonly ChatMessage[]): void {
    const oldest = newest.toSorted(compareSdkMessages)[0];
    const known = oldest && this.#messages.get(oldest.id);
    for (const message of this.#messages.values()) {
      if (!known || compareSdkMessages(message, known) > 0) this.remove(message.id);
    }
    for (const message of newest) this.set(message);
    // What had been loaded before it is still there, and so is the place from which more can be loaded.
    if (known) this.set({ ...oldest, gapToken: known.gapToken });
  }

  set(message: ChatMessage): void {
    const last = this.#messages.get(message.id);
    if (!last || compareSdkMessages(last, message) !== 0) this.#order = undefined;
    this.#messages.set(message.id, message);
  }

  remove(id: string): void {
    if (this.#messages.delete(id)) this.#order = undefined;
  }

  clear(): void {
    this.#messages.clear();
    this.#order = undefined;
    this.#projections.clear();
    this.#sentAttachments.clear();
  }

  rememberSent(attachments: readonly MessageAttachment[]): void {
    for (const { previewUrl: _preview, ...attachment } of attachments) {
      if (attachment.resIdStr) this.#sentAttachments.set(attachment.resIdStr, attachment);
    }
  }

  #sorted(): ChatMessage[] {
    this.#order ??= [...this.#messages.values()].sort(compareSdkMessages).map(({ id }) => id);
    return this.#order.map((id) => this.#messages.get(id)).filter((message) => message !== undefined);
  }

  oldestGapToken(): string | undefined {
    return this.#sorted().find(({ gapToken }) => gapToken)?.gapToken;
  }

  /** Behind which a message that is sent now will stand. */
  newestSortKey(): string {
    return this.#sorted().findLast(isPlain)?.sortKey ?? '';
  }

  /** What the user said last, and the place behind which it stands. */
  newestQuestion(): { readonly message: ChatMessage; readonly sortKey: string } | undefined {
    const sorted = this.#sorted().filter(isPlain);
    const index = sorted.findLastIndex(({ role }) => role === 'user');
    const message = sorted[index];
    return message && { message, sortKey: sorted[index - 1]?.sortKey ?? '' };
  }

  /** Whether the user's message is stored behind that place. */
  hasUserMessage(text: string, sortKey: string): boolean {
    const isIt = (message: ChatMessage) =>
      message.role === 'user' && isPlain(message) && message.sortKey > sortKey && message.text.trim() === text.trim();
    return [...this.#messages.values()].some(isIt);
  }

  project({ isRunning, hasBegun, pendingAttachments }: RunProjection): ChatMessageVM[] {
    const sorted = this.#sorted();
    const outputId = isRunning && hasBegun ? runOutputMessageId(sorted) : undefined;
    for (const id of this.#projections.keys()) if (!this.#messages.has(id)) this.#projections.delete(id);
    return sorted.map((message) => {
      const { id, role, textStreaming, streamingCardIds } = message;
      const isOutput = id === outputId;
      const streaming = isRunning && role === 'assistant' && (textStreaming || (isOutput && streamingCardIds.length > 0));
      const runActive = streaming || isOutput || (isRunning && RUN_PREFIXES.some((prefix) => id.startsWith(prefix)));
      const attachments = id.startsWith(PENDING_PREFIX) ? pendingAttachments : this.#attachmentsOf(message);
      return this.#view(message, streaming, runActive, attachments);
    });
  }

  #attachmentsOf({ role, refer }: ChatMessage): readonly MessageAttachment[] {
    if (role !== 'user' || !refer || this.#sentAttachments.size === 0) return NO_ATTACHMENTS;
    return refer.resourceIds.map((id) => this.#sentAttachments.get(id)).filter((attachment) => attachment !== undefined);
  }

  #view(source: ChatMessage, streaming: boolean, runActive: boolean, attachments: readonly MessageAttachment[]): ChatMessageVM {
    const last = this.#projections.get(source.id);
    if (
      last?.source === source &&
      last.view.isStreaming === streaming &&
      last.view.traceActive === runActive &&
      last.attachments.length === attachments.length &&
      last.attachments.every((attachment, index) => attachment === attachments[index])
    )
      return last.view;
    const view = sdkChatMessageToVM(source, { streaming, runActive, attachments });
    this.#projections.set(source.id, { source, attachments, view });
    return view;
  }
}
