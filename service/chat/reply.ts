import type { ChatMessage, ChatMessageTool } from '../../common/services/chat/chat.ts';
import type { Chat } from './chats.ts';

/** A card as pages read it from a message. */
export type Card = { readonly cardId: string; readonly type: string } & Readonly<Record<string, unknown>>;

/** An option that was chosen, alone or with what the user wrote into it. */
export type CardChoice = string | { readonly id: string; readonly text?: string | undefined };

/** What the user has filled in on a card, by field. */
export type CardForm = Readonly<Record<string, CardChoice | readonly CardChoice[]>>;

/** What answers the user's messages. One is created with the service and serves all accounts. */
export interface Assistant {
  /** Answers one message, and remembers what the user tells in it. What it throws ends the run as failed; the text so far stays. */
  answer(question: Question, reply: Reply): Promise<void>;
}

/** One message of the user, with what is known of its sender. */
export interface Question {
  /** As it was before the message; `account` in it is whose data may be read. */
  readonly chat: Chat;
  /** As it was stored: the user's own words in `text`, what they refer to in `refer`, files in `refer.resourceIds`. */
  readonly message: ChatMessage;
  /** Comes with the message and isn't shown as the user's words. */
  readonly hiddenText: string;
  /** Such as "Europe/Lisbon"; empty where the device doesn't say. */
  readonly timezone: string;
}

/** Where an answer is written. All promises also resolve when the run was stopped, and never reject. */
export interface Reply {
  /** Aborted when the user stops the run, or its chat is gone. Whatever is written afterwards is dropped. */
  readonly signal: AbortSignal;
  /**
   * Adds Markdown to the answer. Resolves once the readers have all of it; long texts need to wait for it between their parts.
   * What `isInTone` speaks as the user has asked for it already.
   */
  write(text: string, isInTone?: boolean): Promise<void>;
  /**
   * Shows a tool call, or the new state of the one with that id. What is written waits until the readers have seen it;
   * the work doesn't, and lets the rest of the service have its turn.
   */
  show(tool: Partial<ChatMessageTool> & Pick<ChatMessageTool, 'id' | 'name' | 'status'>): Promise<void>;
  /** Adds a card, which stands above the text: so it comes before the words. Resolves once the readers have it. */
  add(card: Card): Promise<void>;
  /** Adds a card that comes below the text once the answer is complete. */
  addBelow(card: Card): void;
}
