import { withoutAbsent } from '../../../common/loose-values.ts';
import { isRecord } from '../../../common/server/answers.ts';
import { readEntry, readJsonEntry, writeEntry } from '../../storage-copies.ts';

/** What the page's local storage keeps of messages that aren't sent yet. A storage that can't be used keeps nothing. */

export const MAIN_CHAT_DRAFT_STORAGE_KEY = 'zelu.chat.main.draft.v1';
export const MAIN_CHAT_ATTACHMENTS_STORAGE_KEY = 'zelu.chat.main.attachments.v1';
export const CHAT_DRAFTS_STORAGE_KEY = 'zelu.chat.drafts.v1';
export const MAX_PERSISTED_CHAT_ATTACHMENTS = 9;

// The chat in front

export const restoreMainChatDraft = (): string => readEntry(MAIN_CHAT_DRAFT_STORAGE_KEY) ?? '';

export const persistMainChatDraft = (text: string): void => void writeEntry(MAIN_CHAT_DRAFT_STORAGE_KEY, text);

/** A file of a message that is being written, as it outlives a reload. */
export interface PersistedAttachment {
  readonly localId: string;
  readonly fileName: string;
  readonly contentType: string;
  readonly isImage: boolean;
  readonly isAudio: boolean;
  /** The stored file, once it is uploaded. */
  readonly resIdStr?: string;
  readonly resUrl?: string;
  readonly previewUrl?: string;
  /** The bytes, from which an upload can begin anew. */
  readonly sourceDataUrl?: string;
}

const SAFE_PREVIEW_URL = /^(data:image\/(png|jpe?g|gif|webp|avif|bmp);|https?:\/\/)/i;
const SAFE_SOURCE_DATA_URL = /^data:[a-z0-9.+-]+\/[a-z0-9.+-]+;/i;

const textOf = (value: unknown) => (typeof value === 'string' && value.trim() ? value : undefined);
const matching = (value: unknown, pattern: RegExp) => (typeof value === 'string' && pattern.test(value) ? value : undefined);

function toPersistedAttachment(value: unknown): PersistedAttachment | undefined {
  if (!isRecord(value)) return undefined;
  const localId = textOf(value.localId);
  const fileName = textOf(value.fileName);
  const contentType = textOf(value.contentType);
  const resIdStr = textOf(value.resIdStr);
  const sourceDataUrl = matching(value.sourceDataUrl, SAFE_SOURCE_DATA_URL);
  if (!localId || !fileName || !contentType || !(resIdStr || sourceDataUrl)) return undefined;
  return withoutAbsent({
    localId,
    fileName,
    contentType,
    isImage: value.isImage === true,
    isAudio: value.isAudio === true,
    resIdStr,
    resUrl: textOf(value.resUrl),
    previewUrl: matching(value.previewUrl, SAFE_PREVIEW_URL),
    sourceDataUrl,
  });
}

const toPersistedAttachments = (values: unknown): PersistedAttachment[] =>
  (Array.isArray(values) ? values : [])
    .map(toPersistedAttachment)
    .filter((attachment) => attachment !== undefined)
    .slice(0, MAX_PERSISTED_CHAT_ATTACHMENTS);

export const restoreMainChatAttachments = (): PersistedAttachment[] =>
  toPersistedAttachments(readJsonEntry(MAIN_CHAT_ATTACHMENTS_STORAGE_KEY));

export function persistMainChatAttachments(attachments: readonly PersistedAttachment[]): void {
  const valid = toPersistedAttachments(attachments);
  writeEntry(MAIN_CHAT_ATTACHMENTS_STORAGE_KEY, valid.length > 0 ? JSON.stringify(valid) : '');
}

// The unsent text of every chat

/** A chat by its id, or one that isn't created yet: that of new chat pages, or of another place with a conversation of its own. */
export type DraftOwner = number | 'new' | `new:${string}`;

interface StoredDrafts {
  readonly accountId: string;
  readonly texts: Readonly<Record<string, string>>;
  /** The chat whose files are stored. */
  readonly filesOf?: string;
}

/** Drafts of another account go, with everything else that is stored of them. */
function readDrafts(accountId: string): StoredDrafts {
  const stored = readJsonEntry(CHAT_DRAFTS_STORAGE_KEY);
  if (isRecord(stored) && stored.accountId === accountId && isRecord(stored.texts)) return stored as unknown as StoredDrafts;
  clearStoredDrafts();
  return { accountId, texts: {} };
}

/** A full storage that has no room for what is new still has some for all that was there. */
function writeDrafts(drafts: StoredDrafts, withoutNew: StoredDrafts): void {
  if (!writeEntry(CHAT_DRAFTS_STORAGE_KEY, JSON.stringify(drafts))) writeEntry(CHAT_DRAFTS_STORAGE_KEY, JSON.stringify(withoutNew));
}

export function clearStoredDrafts(): void {
  for (const key of [CHAT_DRAFTS_STORAGE_KEY, MAIN_CHAT_DRAFT_STORAGE_KEY, MAIN_CHAT_ATTACHMENTS_STORAGE_KEY] as const) writeEntry(key, '');
}

export function restoreChatDraft(accountId: string, chat: DraftOwner): string {
  const { texts } = readDrafts(accountId);
  const text = Object.hasOwn(texts, chat) ? texts[chat] : '';
  return typeof text === 'string' ? text : '';
}

export function persistChatDraft(accountId: string, chat: DraftOwner, text: string): void {
  const drafts = readDrafts(accountId);
  const { [chat]: last = '', ...others } = drafts.texts;
  if (last === text) return;
  writeDrafts({ ...drafts, texts: text ? { ...others, [chat]: text } : others }, { ...drafts, texts: others });
}

/** For a chat that is deleted, whichever account the drafts belong to. */
export function forgetChatDraft(chatId: number): void {
  const stored = readJsonEntry(CHAT_DRAFTS_STORAGE_KEY);
  if (isRecord(stored) && typeof stored.accountId === 'string') persistChatDraft(stored.accountId, chatId, '');
}

export const ownsStoredFiles = (accountId: string, chat: DraftOwner): boolean => readDrafts(accountId).filesOf === `${chat}`;

export const setOwnerOfStoredFiles = (accountId: string, chat: DraftOwner): void => {
  const { filesOf, ...drafts } = readDrafts(accountId);
  if (filesOf !== `${chat}`) writeDrafts({ ...drafts, filesOf: `${chat}` }, drafts);
};
