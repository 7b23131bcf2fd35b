import type { ChatSession, MessageRefer, NewChatSession, SkillItem } from './chat-records.ts';

/** How any page opens the chat beside it, and what it hands over. */

/** A draft that another page hands over. Its number grows with each. */
export interface PendingDraft {
  readonly nonce: number;
  readonly text?: string;
  readonly selectedSkill?: SkillItem;
  readonly refer?: MessageRefer;
  readonly referenceTitle?: string;
  readonly sendImmediately?: boolean;
}

/** The item of the home page that a chat is about. */
export interface HomeContext {
  readonly title: string;
  /** The name of the routine's glyph, where it has no picture. */
  readonly icon?: string;
  readonly iconUrl?: string;
  /** Where in the window the chat rises from. */
  readonly anchor?: { readonly left: number; readonly top: number };
  /** Reads the item again; nothing when it is no longer there. */
  readonly refreshReference?: () => Promise<HomeReference | undefined>;
}

export interface HomeReference {
  readonly title: string;
  readonly refer: MessageRefer;
}

export interface AskZeluOptions extends Omit<PendingDraft, 'nonce' | 'text'> {
  /** The chat to go on with. */
  readonly session?: ChatSession;
  /** What a new chat is created for. */
  readonly sessionRequest?: NewChatSession;
  /** An open panel stays open, whatever it shows. */
  readonly ensureOpen?: boolean;
  readonly onPresented?: () => void;
  /** Lets the chat rise from an item of the home page. */
  readonly home?: HomeContext;
}

/** Opens the chat beside the page that is shown, with this text in its composer. */
export type AskZelu = (text: string, options?: AskZeluOptions) => void;

/** Opens a chat on its own page, with this text in its composer. */
export type PrefillChat = (text: string, draft?: Pick<PendingDraft, 'refer' | 'referenceTitle' | 'selectedSkill'>) => void;
