/*
 * Defines a message for each thing that can happen to a chat or a turn, and gathers them as the
 * cases of ChatEvent. `moduleEvent` adds the shared header and a fallback case for unknown kinds.
 */
import { bool, int64, member, message, type Of, optional, plain, string } from '../../messages.ts';
import { moduleEvent } from './module-event.ts';

/** What happens to chats and their turns. */

export const ChatCreated = message('ChatCreated', { chatType: plain(1, string), status: plain(2, string), chatId: plain(3, string) });

/**
 * Has no chat id of its own, unlike ChatCreated; the chat has to be taken from `objectId` in the
 * header.
 */
export const ChatClosed = message('ChatClosed', { chatType: plain(1, string), status: plain(2, string), endAt: plain(3, int64) });

export const ChatTurnStarted = message('ChatTurnStarted', {
  chatId: plain(1, string),
  messageId: plain(2, string),
  startedBy: plain(3, string),
  fromChatId: plain(4, string),
  fromRoutineId: optional(5, string),
});

/**
 * `outcome` and `error` can be absent here, while ChatTurnMemoryReady has both as plain fields.
 */
export const ChatTurnFinished = message('ChatTurnFinished', {
  chatId: plain(1, string),
  messageId: plain(2, string),
  startedBy: plain(3, string),
  outcome: optional(4, string),
  error: optional(5, string),
});

export const ChatTurnMemoryReady = message('ChatTurnMemoryReady', {
  chatId: plain(1, string),
  userMessageId: plain(2, string),
  assistantMessageId: plain(3, string),
  outcome: plain(4, string),
  error: plain(5, string),
  assistantRole: plain(6, string),
  contextSnapshotJson: plain(7, string),
});

export const ChatMessageReady = message('ChatMessageReady', { chatId: plain(1, string), messageId: plain(2, string) });

export const ChatRenamed = message('ChatRenamed', {
  chatType: plain(1, string),
  status: plain(2, string),
  title: plain(3, string),
  auto: plain(4, bool),
});

export const ChatDeleted = message('ChatDeleted', { chatType: plain(1, string), status: plain(2, string), deletedAt: plain(3, int64) });

/**
 * Case numbers begin at 2 because the header holds 1, and they must also keep clear of 100, the
 * number of the fallback case.
 */
export const ChatEvent = moduleEvent('ChatEvent', {
  created: member(2, ChatCreated),
  closed: member(3, ChatClosed),
  turnStarted: member(4, ChatTurnStarted),
  turnFinished: member(5, ChatTurnFinished),
  turnMemoryReady: member(6, ChatTurnMemoryReady),
  messageReady: member(7, ChatMessageReady),
  renamed: member(8, ChatRenamed),
  deleted: member(9, ChatDeleted),
});
export type ChatEvent = Of<typeof ChatEvent>;
