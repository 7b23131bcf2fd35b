import { useEffect, useLayoutEffect, useRef } from 'react';
import type { ComposerAttachment } from '../composer/attachment-files.ts';
import { toPersistedAttachments } from '../composer/composer-attachments.ts';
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
}

export type UnsentMessages = Map<string, UnsentMessage>;

export const unsentMessageKey = (accountId: string, chat: DraftOwner): string => `${accountId}:${chat}`;

export interface LeftMessage {
  readonly draft: string;
  readonly attachments: readonly PersistedAttachment[];
}

/** What was left in the chat, in this window or before the last reload. */
export function leftMessage(accountId: string, chat: DraftOwner, messages: UnsentMessages): LeftMessage {
  const left = messages.get(unsentMessageKey(accountId, chat));
  if (left) return { draft: left.draft, attachments: toPersistedAttachments(left.attachments) };
  const attachments = ownsStoredFiles(accountId, chat) ? restoreMainChatAttachments() : [];
  return { draft: restoreChatDraft(accountId, chat), attachments };
}

const isEmpty = ({ draft, attachments }: UnsentMessage | LeftMessage) => draft === '' && attachments.length === 0;

function keepMessage(accountId: string, chat: DraftOwner, messages: UnsentMessages, { draft, attachments }: UnsentMessage): void {
  const key = unsentMessageKey(accountId, chat);
  if (isEmpty({ draft, attachments })) messages.delete(key);
  else messages.set(key, { draft, attachments });
  persistChatDraft(accountId, chat, draft);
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
  /** The storage has room for the files of one chat. */
  readonly persistsFiles: boolean;
}

export function useUnsentMessage(options: UnsentMessageOptions): void {
  const { accountId, messages, runtime, firstOwner, chatId, draft, attachments, persistsFiles } = options;
  const lastOwner = useRef(firstOwner);
  const owner = chatId ?? lastOwner.current;

  useLayoutEffect(() => {
    if (accountId === null) return;
    const previous = lastOwner.current;
    lastOwner.current = owner;
    if (owner !== previous) {
      const left = leftMessage(accountId, owner, messages);
      // What is unsent goes into the chat that begins with it. A chat that was there before has its own.
      const isCarried = typeof previous !== 'number' && (!isEmpty({ draft, attachments }) || isEmpty(left));
      if (!isCarried) return runtime.showUnsent(left);
      keepMessage(accountId, previous, messages, NOTHING);
    }
    keepMessage(accountId, owner, messages, { draft, attachments });
  }, [accountId, messages, runtime, owner, draft, attachments]);

  useEffect(() => {
    if (accountId === null || !persistsFiles || (attachments.length === 0 && !ownsStoredFiles(accountId, owner))) return;
    setOwnerOfStoredFiles(accountId, owner);
    runtime.store.persistComposerAttachments();
  }, [accountId, persistsFiles, runtime, owner, attachments]);
}
