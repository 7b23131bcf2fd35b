import type { PendingDraft } from '../../workspace/ask-zelu.ts';
import type { MessageRefer, SkillItem } from '../../workspace/chat-records.ts';
import { ChatValue } from '../chat-value.ts';
import { LOCAL_SENT_MESSAGE_KEY } from '../messages/message.ts';
import { snapshotChatRefer } from '../messages/refer.ts';
import type { ChatControls, SendOptions } from '../runtime/chat-controls.ts';
import { annotationHiddenText, annotationRefer, annotationVisibleText, type DocumentAnnotation } from './annotations.ts';
import { draftKeepsSelectedSkill, type RoutineItem, routineMentionRefer } from './mentions.ts';
import { persistMainChatDraft, restoreMainChatDraft } from './stored-drafts.ts';

/** What the message is about besides its text. */
export interface PageReference {
  readonly title: string;
  readonly refer: MessageRefer;
  readonly kind?: 'timeline' | 'skill';
  /** The title travels as the quoted text. */
  readonly quoteTitle?: boolean;
  /** The listening chat of a timeline entry, in which alone it can be answered. */
  readonly chatId?: number;
}

export interface ComposerOptions {
  readonly accountId: string | null;
  readonly persistDraft?: boolean;
  readonly restoreDraft?: boolean;
  readonly chat: ChatControls;
  readonly pendingDraft?: PendingDraft;
  readonly sidekickFallbackLabel: string;
  readonly skillFallbackLabel: string;
  readonly annotationFallbackMessage: (resourceName: string) => string;
}

interface ComposerContent {
  readonly draft: string;
  readonly selectedSkill: SkillItem | null;
  readonly selectedRoutine: RoutineItem | null;
  readonly pageReference: PageReference | null;
  readonly annotations: readonly DocumentAnnotation[];
}

/** What the message names by a chip. */
export type ComposerChoice = Pick<ComposerContent, 'selectedSkill' | 'selectedRoutine'>;

const CONTENT_FIELDS = ['draft', 'selectedSkill', 'selectedRoutine', 'pageReference', 'annotations'] as const;
const NOTHING_SELECTED = {
  selectedSkill: null,
  selectedRoutine: null,
  pageReference: null,
  annotations: [],
  nextText: '',
  leavingText: '',
};

export interface ComposerSnapshot extends ComposerContent, ComposerOperations {
  /** What the user goes on to write while a message is on its way. */
  readonly nextText: string;
  /** What the user has sent about something of the home page, and the chat hasn't taken yet. Nobody sees it, but it isn't to be lost. */
  readonly leavingText: string;
  /** Each increment asks for the focus. */
  readonly focusNonce?: number;
}

type ComposerOperations = ReturnType<ChatComposerModel['operations']>;

/** A message about something of the home page, until the service shows it. */
interface HomeSend {
  readonly draft: string;
  readonly sentText: string;
  readonly reference: PageReference;
  readonly previousMessageIds: ReadonlySet<string>;
  readonly chatId: number | null;
}

/** What the user is writing in one conversation, and how it becomes a message. */
export class ChatComposerModel {
  readonly value: ChatValue<ComposerSnapshot>;
  #options: ComposerOptions;
  #previousAccountId: string | null;
  #lastDraftNonce = -1;
  #sentDraftNonce = -1;
  #autoSend: PendingDraft | null = null;
  #autoSendAccount: string | null;
  #pendingHomeSend: HomeSend | null = null;

  constructor(options: ComposerOptions) {
    this.#options = options;
    this.#previousAccountId = options.accountId;
    this.#autoSendAccount = options.accountId;
    this.value = new ChatValue<ComposerSnapshot>({ draft: this.#restoredDraft(), ...NOTHING_SELECTED, ...this.operations() });
  }

  configure(options: ComposerOptions): void {
    this.#options = options;
  }

  operations() {
    const setDraft = (draft: string) => {
      const { selectedSkill } = this.#content;
      this.#change({ draft, selectedSkill: selectedSkill && draftKeepsSelectedSkill(draft, selectedSkill) ? selectedSkill : null });
      if (this.#options.persistDraft ?? true) persistMainChatDraft(draft);
    };
    return {
      setDraft,
      setNextText: (nextText: string) => this.#change({ nextText }),
      selectSkill: (selectedSkill: SkillItem | null) => this.#change({ selectedSkill, ...(selectedSkill && { pageReference: null }) }),
      selectRoutine: (selectedRoutine: RoutineItem | null) =>
        this.#change({ selectedRoutine, ...(selectedRoutine && { pageReference: null }) }),
      stageTimelineReply: (pageReference: PageReference) => {
        this.#change({ pageReference, selectedRoutine: null, selectedSkill: null });
        this.#requestFocus();
      },
      removePageReference: () => this.#change({ pageReference: null }),
      addAnnotation: (annotation: DocumentAnnotation) => this.#change({ annotations: [...this.#content.annotations, annotation] }),
      updateAnnotation: (id: string, comment: string) =>
        this.#change({ annotations: this.#content.annotations.map((each) => (each.id === id ? { ...each, comment } : each)) }),
      removeAnnotation: (id: string) => this.#change({ annotations: this.#content.annotations.filter((each) => each.id !== id) }),
      clearAnnotations: () => {
        if (this.#content.annotations.length > 0) this.#change({ annotations: [] });
      },
      submit: () => this.#submit(),
      requestFocus: () => this.#requestFocus(),
    };
  }

  get #content(): ComposerSnapshot {
    return this.value.getSnapshot();
  }

  #change(change: Partial<ComposerSnapshot>): void {
    this.value.set({ ...this.#content, ...change });
  }

  #requestFocus(): void {
    this.#change({ focusNonce: (this.#content.focusNonce ?? 0) + 1 });
  }

  #restoredDraft(): string {
    const { accountId, persistDraft = true, restoreDraft = persistDraft } = this.#options;
    return accountId !== null && restoreDraft ? restoreMainChatDraft() : '';
  }

  /** Goes on with the text of another chat. What was chosen beside the last one belongs to that. */
  showDraft(draft: string, choice?: ComposerChoice): void {
    this.#change({ draft, ...NOTHING_SELECTED, ...choice });
  }

  // Sending

  #submit(): void {
    const submitted = this.#content;
    const { annotations, draft, selectedRoutine, pageReference } = submitted;
    const { chat, annotationFallbackMessage } = this.#options;
    const isTimelineReply = pageReference?.kind === 'timeline';
    if (isTimelineReply && pageReference.chatId !== chat.selectedChatId) return;
    const text = annotationVisibleText(annotations, draft, annotationFallbackMessage);
    const hasContent = text !== '' || chat.attachments.length > 0 || selectedRoutine !== null || isTimelineReply;
    if (!hasContent || !chat.canSend) return;

    const refer = annotationRefer(annotations, baseRefer(submitted));
    const hiddenText = annotationHiddenText(annotations);
    const options: SendOptions = { ...(refer && { refer }), ...(hiddenText && { hiddenText }) };
    if (pageReference?.refer.home_content) return this.#submitFromHome(text, options, pageReference);
    this.#pendingHomeSend = null;
    chat.send(text, options, this.#clearAcceptedDraft(submitted));
  }

  /** The reference stays in sight until the message is there, as the home page's content may have changed meanwhile. */
  #submitFromHome(text: string, options: SendOptions, reference: PageReference): void {
    const { chat } = this.#options;
    this.#pendingHomeSend = {
      draft: this.#content.draft,
      sentText: text,
      reference,
      previousMessageIds: new Set(chat.state.messages.map(({ msgId }) => msgId)),
      chatId: chat.selectedChatId,
    };
    this.#change({ leavingText: this.#content.draft });
    chat.send(text, options, () => this.#change({ leavingText: '' }));
    this.#content.setDraft('');
    this.#change({ pageReference: reference, selectedRoutine: null, annotations: [] });
  }

  /** The composer empties itself once the message is accepted, unless the user has gone on writing. */
  #clearAcceptedDraft(submitted: ComposerSnapshot): () => void {
    const { accountId } = this.#options;
    return () => {
      if (accountId !== this.#options.accountId) return;
      if (CONTENT_FIELDS.some((field) => this.#content[field] !== submitted[field])) return;
      this.#content.setDraft(this.#content.nextText);
      this.#change({ pageReference: null, selectedRoutine: null, annotations: [], nextText: '' });
    };
  }

  /** Finds out what became of a message from the home page. */
  reconcileHomeSend(): void {
    const pending = this.#pendingHomeSend;
    if (!pending) return;
    const { selectedChatId, state, creatingSession, submittingMessage } = this.#options.chat;
    if (pending.chatId !== null && pending.chatId !== selectedChatId) {
      this.#endHomeSend();
      return;
    }
    const hasArrived = state.messages.some(
      (message) =>
        message.role === 'user' &&
        !message.pending &&
        message.key !== LOCAL_SENT_MESSAGE_KEY &&
        !pending.previousMessageIds.has(message.msgId) &&
        message.text.trim() === pending.sentText.trim(),
    );
    if (hasArrived) {
      this.#endHomeSend();
      if (this.#content.pageReference === pending.reference) this.#change({ pageReference: null });
    } else if (state.status !== 'streaming' && !creatingSession && !submittingMessage) {
      // Declined, refused or failed.
      this.#endHomeSend();
      if (this.#content.draft === '') this.#content.setDraft(pending.draft);
    }
  }

  #endHomeSend(): void {
    this.#pendingHomeSend = null;
    if (this.#content.leavingText) this.#change({ leavingText: '' });
  }

  // Drafts from elsewhere

  /** Sends a draft that was handed over for it, once the conversation can take it. */
  flushAutoSend(): void {
    const draft = this.#autoSend;
    const { accountId, chat } = this.#options;
    if (!draft || this.#autoSendAccount !== accountId || this.#sentDraftNonce === draft.nonce) return;
    if (!chat.canSend || !chat.state.hydrated || chat.creatingSession || chat.attachments.length > 0) return;
    this.#sentDraftNonce = draft.nonce;
    this.#autoSend = null;
    const refer = snapshotChatRefer(draft.refer);
    chat.send(draft.text ?? '', refer ? { refer } : {}, this.#clearAcceptedDraft(this.#content));
  }

  applyPendingDraft(): void {
    const { pendingDraft, accountId } = this.#options;
    if (!pendingDraft || pendingDraft.nonce === this.#lastDraftNonce) return;
    this.#lastDraftNonce = pendingDraft.nonce;
    this.#autoSendAccount = accountId;
    this.#autoSend = pendingDraft.sendImmediately ? pendingDraft : null;
    const { selectedSkill } = pendingDraft;
    const text = pendingDraft.text || selectedSkill?.command;
    if (text) this.#content.setDraft(selectedSkill ? this.#behindCommand(text) : text);
    const pageReference = selectedSkill ? null : this.#stagedReference(pendingDraft);
    this.#change({
      selectedRoutine: null,
      pageReference,
      ...(selectedSkill && { selectedSkill }),
      ...(!selectedSkill && pendingDraft.refer && { selectedSkill: null }),
    });
    this.#requestFocus();
  }

  /** What the user has begun to write goes on behind the command of a skill. */
  #behindCommand(text: string): string {
    const { draft, selectedSkill } = this.#content;
    return draft.trim() === '' || selectedSkill ? text : `${text.trimEnd()} ${draft}`;
  }

  #stagedReference({ refer: given, referenceTitle }: PendingDraft): PageReference | null {
    const refer = snapshotChatRefer(given);
    if (!refer || Object.keys(refer).length === 0) return null;
    const { sidekickFallbackLabel, skillFallbackLabel } = this.#options;
    if (refer.view) {
      const fallback = refer.view.page === 'sidekick_detail' ? sidekickFallbackLabel : refer.view.page;
      return { title: refer.quoted_text?.trim() || fallback, refer, quoteTitle: true };
    }
    const isSkillEdit = Boolean(refer.skill_edit_id);
    return { title: referenceTitle?.trim() || skillFallbackLabel, refer, quoteTitle: isSkillEdit, ...(isSkillEdit && { kind: 'skill' }) };
  }

  stageHomeReference(reference: PageReference): void {
    this.#autoSend = null;
    this.#change({ selectedSkill: null, selectedRoutine: null, pageReference: ownReference(reference) });
    this.#requestFocus();
  }

  /** Answers false when the user has moved on from the expected reference, or is sending it. */
  replacePageReference(expected: PageReference, replacement: PageReference): boolean {
    if (this.#content.pageReference !== expected || this.#pendingHomeSend) return false;
    this.#change({ pageReference: ownReference(replacement) });
    this.#requestFocus();
    return true;
  }

  /** Begins anew when another user, or nobody, is signed in. */
  resetAccount(): void {
    const { accountId, pendingDraft } = this.#options;
    if (accountId === this.#previousAccountId) return;
    this.#previousAccountId = accountId;
    this.#lastDraftNonce = pendingDraft?.nonce ?? -1;
    this.#autoSend = null;
    this.#autoSendAccount = null;
    this.#pendingHomeSend = null;
    this.#change({ draft: this.#restoredDraft(), ...NOTHING_SELECTED, focusNonce: undefined });
  }
}

const ownReference = (reference: PageReference): PageReference => ({ ...reference, refer: snapshotChatRefer(reference.refer) });

function baseRefer({ selectedSkill, selectedRoutine, pageReference }: ComposerContent): MessageRefer | undefined {
  if (!selectedSkill && !selectedRoutine && !pageReference) return undefined;
  return {
    ...(selectedSkill && { skill_ids: [selectedSkill.id] }),
    ...(selectedRoutine && routineMentionRefer(selectedRoutine)),
    ...pageReference?.refer,
    ...(pageReference?.quoteTitle && { quoted_text: pageReference.title }),
  };
}
