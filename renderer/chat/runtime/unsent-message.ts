import { useEffect, useLayoutEffect, useRef } from 'react';
import { type ComposerAttachment, composerAttachmentToDraft } from '../composer/attachment-files.ts';
import type { ComposerChoice } from '../composer/composer-model.ts';
import {
  type DraftOwner,
  ownsStoredFiles,
  type PersistedAttachment,
  persistChatDraft,
  restoreChatDraft,
  restoreMainChatAttachments,
  setOwnerOfStoredFiles,
} from '../composer/stored-drafts.ts';
import type { ChatRuntime } from './chat-runtime.ts';

/** What is written in a conversation and not sent yet. It is kept under its chat, for whoever opens that again, and for the next start. */

interface UnsentMessage {
  readonly draft: string;
  readonly attachments: readonly ComposerAttachment[];
  /** Lasts no longer than the window. */
  readonly choice?: ComposerChoice | undefined;
}

export type UnsentMessages = Map<string, UnsentMessage>;

export const unsentMessageKey = (accountId: string, chat: DraftOwner): string => `${accountId}:${chat}`;

export interface LeftMessage {
  readonly draft: string;
  readonly attachments: readonly PersistedAttachment[];
  readonly choice?: ComposerChoice | undefined;
}

/** What was left in the chat, in this window or before the last reload. */
export function leftMessage(accountId: string, chat: DraftOwner, messages: UnsentMessages): LeftMessage {
  const left = messages.get(unsentMessageKey(accountId, chat));
  // A file that can't go on shows as failed: the user mustn't believe that the message never had it.
  if (left) return { ...left, attachments: left.attachments.map((file) => composerAttachmentToDraft(file) ?? file) };
  const attachments = ownsStoredFiles(accountId, chat) ? restoreMainChatAttachments() : [];
  return { draft: restoreChatDraft(accountId, chat), attachments };
}

const isEmpty = ({ draft, attachments, choice }: UnsentMessage | LeftMessage) =>
  draft === '' && attachments.length === 0 && !choice?.selectedRoutine;

function keepMessage(accountId: string, chat: DraftOwner, messages: UnsentMessages, message: UnsentMessage): void {
  const key = unsentMessageKey(accountId, chat);
  if (isEmpty(message)) messages.delete(key);
  else messages.set(key, message);
  persistChatDraft(accountId, chat, message.draft);
}

const NOTHING: UnsentMessage = { draft: '', attachments: [] };

export interface UnsentMessageOptions extends UnsentMessage {
  /** Null where nothing is kept. */
  readonly accountId: string | null;
  readonly messages: UnsentMessages;
  readonly runtime: ChatRuntime;
  /** Where the text belongs before there is a chat. */
  readonly firstOwner: DraftOwner;
  /** Null keeps it where it was. */
  readonly chatId: number | null;
  /** The user writes here just now. */
  readonly isInFront: boolean;
  /** The storage has room for the files of one chat. */
  readonly persistsFiles: boolean;
}

export function useUnsentMessage(options: UnsentMessageOptions): void {
  const { accountId, messages, runtime, firstOwner, chatId, draft, attachments, choice, isInFront, persistsFiles } = options;
  const lastOwner = useRef(firstOwner);
  const lastKept = useRef<UnsentMessage>(undefined);
  const owner = chatId ?? lastOwner.current;

  useLayoutEffect(() => {
    if (accountId === null) return;
    const previous = lastOwner.current;
    lastOwner.current = owner;
    if (owner !== previous) {
      const left = leftMessage(accountId, owner, messages);
      // What is unsent goes into the chat that begins with it. A chat that was there before has its own.
      const isCarried = typeof previous !== 'number' && isEmpty(left);
      if (!isCarried) {
        lastKept.current = messages.get(unsentMessageKey(accountId, owner));
        return runtime.showUnsent(left);
      }
      // New pages share one place, where the user may have gone on with another text while this chat was being created.
      const isStillThere = messages.get(unsentMessageKey(accountId, previous))?.draft === lastKept.current?.draft;
      if (isStillThere) keepMessage(accountId, previous, messages, NOTHING);
    }
    const message = { draft, attachments, choice };
    keepMessage(accountId, owner, messages, message);
    lastKept.current = isEmpty(message) ? undefined : message;
  }, [accountId, messages, runtime, owner, draft, attachments, choice]);

  const wasInFront = useRef(isInFront);
  useLayoutEffect(() => {
    const hasCome = isInFront && !wasInFront.current;
    wasInFront.current = isInFront;
    if (!hasCome || accountId === null) return;
    // The same chat may stand in another place, too, where the user has gone on with the text or sent it.
    const kept = messages.get(unsentMessageKey(accountId, owner));
    const isUploading = kept?.attachments.some(({ status }) => status === 'uploading');
    if (kept !== lastKept.current && !isUploading) runtime.showUnsent(leftMessage(accountId, owner, messages));
  }, [isInFront, accountId, messages, runtime, owner]);

  useEffect(() => {
    if (accountId === null || !persistsFiles || (attachments.length === 0 && !ownsStoredFiles(accountId, owner))) return;
    setOwnerOfStoredFiles(accountId, owner);
    runtime.store.persistComposerAttachments();
  }, [accountId, persistsFiles, runtime, owner, attachments]);
}
