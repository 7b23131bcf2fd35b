import { createContext } from 'react';

export const TRIGGER_KINDS = ['listening', 'schedule', 'event'] as const;
export type TriggerKind = (typeof TRIGGER_KINDS)[number];

/** What the page of a routine's chat knows of the routine. Other chats have none. */
export interface RoutineAnchors {
  readonly triggerText?: string;
  readonly triggerKind?: TriggerKind;
  readonly onOpenDetails?: () => void;
}

export const RoutineAnchorsContext = createContext<RoutineAnchors | null>(null);

/** The kind of trigger that the service names in a word of its own. */
export function triggerKind(word: string | undefined): TriggerKind | undefined {
  if (!word) return undefined;
  if (/listen/i.test(word)) return 'listening';
  return /schedule|cron|time|interval/i.test(word) ? 'schedule' : 'event';
}

const CLOCK_TIME = /\d{1,2}(?:[:：]\d{2}|\s?[ap]m\b|\s?点)/i;

/** Whether a routine works while the user listens, by the words for when it runs. Without words, it does nothing else. */
export const runsDuringListening = (triggerText: string): boolean => !triggerText.trim() || /listen|聆[听聽]/i.test(triggerText);

/** The kind of trigger that is described in words for the user. */
export function triggerKindOfText(text: string, nextRunAt: number | null | undefined): TriggerKind {
  if (runsDuringListening(text)) return 'listening';
  return nextRunAt || CLOCK_TIME.test(text) ? 'schedule' : 'event';
}
