import type { ZeluMethods } from '../../bridge/contract.ts';

/** What a page needs to name a chat, and to say what a message in it is about. */

export interface ChatSession {
  readonly chatId: number;
  readonly chatType: string;
}

export type NewChatSession = Parameters<ZeluMethods['chat']['createSession']>[0];

export interface RoutineAttribution {
  readonly id?: string;
  readonly name?: string;
}

export interface SkillItem {
  readonly id: string;
  readonly title: string;
  readonly icon?: string;
  readonly iconUrl?: string;
  /** Begins with "/". */
  readonly command: string;
  readonly description?: string;
}

/** What a message is about, as the pages build and read it. */
export interface MessageRefer {
  readonly quoted_text?: string;
  readonly home_content?: HomeContent;
  /** Also the files of the message. */
  readonly resource_ids?: string[];
  readonly todo_ids?: string[];
  readonly task_ids?: string[];
  readonly routine_ids?: string[];
  readonly output_ids?: string[];
  readonly topic_ids?: string[];
  readonly event_ids?: string[];
  readonly profile_ids?: string[];
  readonly skill_ids?: string[];
  readonly skill_edit_id?: string | null;
  /** The page from which the user wrote. */
  readonly view?: { readonly page: string; readonly snapshot: unknown } | null;
  readonly editor?: { readonly view: unknown; readonly selection: unknown; readonly quick_action: string } | null;
}

export const HOME_CONTENT_KINDS = ['recap', 'routine_delivery', 'task_result'] as const;

export interface HomeContent {
  readonly kind: (typeof HOME_CONTENT_KINDS)[number];
  readonly [field: string]: unknown;
}
