/*
 * Defines the messages and calls by which a client lists, saves, deletes and imports dictionary
 * terms and corrects text that is already written. The service at the end pairs each request
 * message with its response. Smaller messages stand above the ones that nest them, since a `const`
 * cannot be read before its own line has run. The four calls on entries report their result as a
 * bare int32 `error` with a `message`, while a correction has enumerations of its own for its
 * outcome and for the dictionary's.
 */
import {
  bool,
  bytes,
  enumeration,
  int32,
  int64,
  member,
  message,
  type Of,
  oneOf,
  optional,
  plain,
  repeated,
  string,
  uint32,
} from '../messages.ts';
import { call, service } from '../service.ts';

/** The terms whose spelling transcription prefers, and corrections of what Zelu has written. */

/** How much of the target a correction changes. */
export const CorrectTextScope = enumeration({
  CORRECT_TEXT_SCOPE_UNSPECIFIED: 0,
  CORRECT_TEXT_SCOPE_SELECTION: 1,
  CORRECT_TEXT_SCOPE_ALL: 2,
});

export const MarkdownContentState = enumeration({
  MARKDOWN_CONTENT_STATE_UNSPECIFIED: 0,
  MARKDOWN_CONTENT_STATE_ACTIVE: 1,
  MARKDOWN_CONTENT_STATE_DRAFT: 2,
});

/** The outcome of a correction. No code counts as success. */
export const CorrectTextError = enumeration({
  CORRECT_TEXT_ERROR_UNSPECIFIED: 0,
  CORRECT_TEXT_ERROR_OK: 1,
  CORRECT_TEXT_ERROR_INVALID_INPUT: 2,
  CORRECT_TEXT_ERROR_NOT_FOUND: 3,
  /** The target has changed since it was read. */
  CORRECT_TEXT_ERROR_CONFLICT: 4,
  CORRECT_TEXT_ERROR_REJECTED: 5,
  CORRECT_TEXT_ERROR_UNAVAILABLE: 6,
});

/**
 * Reported apart from CorrectTextError, so one response can say that the text was corrected but
 * the term was not stored: `error` 1 with `dictionaryStatus` 3 is such a pair.
 */
export const DictionaryCorrectionStatus = enumeration({
  DICTIONARY_CORRECTION_STATUS_UNSPECIFIED: 0,
  DICTIONARY_CORRECTION_STATUS_NOT_REQUESTED: 1,
  DICTIONARY_CORRECTION_STATUS_SAVED: 2,
  DICTIONARY_CORRECTION_STATUS_SKIPPED_TOO_LONG: 3,
  DICTIONARY_CORRECTION_STATUS_SKIPPED_INVALID: 4,
  DICTIONARY_CORRECTION_STATUS_FAILED: 5,
});

export const DictionaryEntry = message('DictionaryEntry', {
  id: plain(1, int64),
  term: plain(2, string),
  source: plain(3, int32),
  createdAt: plain(4, string),
  updatedAt: plain(5, string),
});

export const DictionaryCounts = message('DictionaryCounts', {
  all: plain(1, int32),
  manual: plain(2, int32),
  auto: plain(3, int32),
});

/**
 * Entries and characters are limited side by side, so room in one is not room in the other: 10 of
 * 100 entries with 5000 of 5000 characters leaves no character to spend.
 */
export const DictionaryQuota = message('DictionaryQuota', {
  usedEntries: plain(1, int32),
  maxEntries: plain(2, int32),
  usedChars: plain(3, int32),
  maxChars: plain(4, int32),
});

export const ListEntriesRequest = message('ListEntriesRequest', {
  query: plain(1, string),
  source: plain(2, int32),
});

/** Counts and quota are those of the whole dictionary, whatever was asked for. */
export const ListEntriesResponse = message('ListEntriesResponse', {
  error: plain(1, int32),
  message: plain(2, string),
  items: repeated(3, DictionaryEntry),
  counts: optional(4, DictionaryCounts),
  quota: optional(5, DictionaryQuota),
});

/**
 * One message serves both adding and replacing, and the presence of `id` decides between them.
 * With `id` 12 the term of entry 12 is replaced; that is why `id` is optional and not plain.
 */
export const SaveEntryRequest = message('SaveEntryRequest', {
  /** The term to replace; without it one is added. */
  id: optional(1, int64),
  term: plain(2, string),
});

/**
 * The entry may be absent, so look for `item` before reading it.
 */
export const SaveEntryResponse = message('SaveEntryResponse', {
  error: plain(1, int32),
  message: plain(2, string),
  item: optional(3, DictionaryEntry),
});

export const DeleteEntriesRequest = message('DeleteEntriesRequest', { ids: repeated(1, int64) });

/**
 * `deleted` is a number and not a list: a caller that sent three ids and reads 2 learns that one
 * was not deleted, but not which.
 */
export const DeleteEntriesResponse = message('DeleteEntriesResponse', {
  error: plain(1, int32),
  message: plain(2, string),
  deleted: plain(3, int32),
});

/**
 * The file travels as raw bytes, so this message does not settle its text encoding.
 */
export const ImportEntriesRequest = message('ImportEntriesRequest', {
  csv: plain(1, bytes),
  fileName: plain(2, string),
});

export const ImportEntriesResponse = message('ImportEntriesResponse', {
  error: plain(1, int32),
  message: plain(2, string),
  added: plain(3, int32),
  duplicates: plain(4, int32),
  emptyRows: plain(5, int32),
});

/**
 * The field numbers go from 1 to 3, and `recapId` has to keep its 3 for both ends to agree on it.
 * The chat id is an int64 here, whereas the listening events carry theirs as a string.
 */
export const ListeningRecapTarget = message('ListeningRecapTarget', {
  listeningChatId: plain(1, int64),
  recapId: optional(3, string),
});
/**
 * Types and values have separate namespaces in TypeScript, so the type can share the constant's
 * name and one import brings both. It is derived from the message and follows each change to its
 * fields.
 */
export type ListeningRecapTarget = Of<typeof ListeningRecapTarget>;

export const InsightTarget = message('InsightTarget', { insightId: plain(2, string) });

/**
 * The two expectations are independent: a caller may send either, both or neither. Their
 * counterparts in the response are `currentActiveVersion` and `currentTurnSeq`.
 */
export const MarkdownResourceTarget = message('MarkdownResourceTarget', {
  resourceId: plain(1, string),
  contentState: plain(2, MarkdownContentState),
  /** What the caller has read; the correction fails when there is a newer one. */
  expectedActiveVersion: optional(3, int64),
  expectedTurnSeq: optional(4, int64),
});
export type MarkdownResourceTarget = Of<typeof MarkdownResourceTarget>;

export const CorrectTextTarget = message('CorrectTextTarget', {
  kind: oneOf({
    listeningRecap: member(1, ListeningRecapTarget),
    insight: member(2, InsightTarget),
    markdownResource: member(3, MarkdownResourceTarget),
  }),
});
export type CorrectTextTarget = Of<typeof CorrectTextTarget>;

/**
 * Index and scope work on occurrences of `originalText`. In "aaaa" the text "aa" occurs at
 * positions 0 and 2 when overlaps are left out, so index 1 means the second pair and not the one
 * in the middle.
 */
export const CorrectTextRequest = message('CorrectTextRequest', {
  requestId: plain(1, string),
  target: optional(2, CorrectTextTarget),
  /** Which field of the target holds the text, such as "/summary". */
  fieldPath: plain(3, string),
  originalText: plain(4, string),
  correctedText: plain(5, string),
  scope: plain(6, CorrectTextScope),
  /** Counted from 0, without overlaps. */
  occurrenceIndex: plain(7, int32),
  /** The text right before and after the selected occurrence. */
  contextBefore: plain(8, string),
  contextAfter: plain(9, string),
  saveToDictionary: plain(10, bool),
});
export type CorrectTextRequest = Of<typeof CorrectTextRequest>;

export const CorrectTextResponse = message('CorrectTextResponse', {
  error: plain(1, CorrectTextError),
  message: plain(2, string),
  requestId: plain(3, string),
  correctedCount: plain(4, uint32),
  artifactStatus: plain(5, string),
  dictionaryStatus: plain(6, DictionaryCorrectionStatus),
  dictionaryRevision: plain(7, int64),
  dictionaryLocalCached: plain(8, bool),
  currentActiveVersion: optional(9, int64),
  currentTurnSeq: optional(10, int64),
});
export type CorrectTextResponse = Of<typeof CorrectTextResponse>;

/**
 * Service and calls are identified by number as well as by name, so existing numbers must stay as
 * they are; the next free call number is 6.
 */
export const Dictionary = service(7, 'Dictionary', {
  listEntries: call(1, ListEntriesRequest, ListEntriesResponse),
  saveEntry: call(2, SaveEntryRequest, SaveEntryResponse),
  deleteEntries: call(3, DeleteEntriesRequest, DeleteEntriesResponse),
  importEntries: call(4, ImportEntriesRequest, ImportEntriesResponse),
  correctText: call(5, CorrectTextRequest, CorrectTextResponse),
});
