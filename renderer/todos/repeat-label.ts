import type { TFunction } from 'i18next';
import { TODO_RECURRENCES } from './todo-draft.ts';

/** Weekdays can be asked for in a chat, but not chosen in the dialog. */
const NAMED = [...TODO_RECURRENCES, 'weekdays'] as const;

/** How often a to-do comes again. What has no text is shown as the server words it. */
export function repeatLabel(stored: string, t: TFunction): string {
  const known = NAMED.find((each) => each === stored.trim());
  return known ? t(`task.create.repeat.${known}`) : stored;
}
