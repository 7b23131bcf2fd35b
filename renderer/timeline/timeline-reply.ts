/*
 * Turns a timeline row into the reference that a reply carries: a title, the ids of what is meant,
 * and the title again as quoted text. Tasks are referred to by object id and messages by output
 * id, while other rows give null. Both paths end in one helper, which adds the routine's id when a
 * routine made the row.
 */
import type { PageReference } from '../chat/composer/composer-model.ts';
import { markdownToSingleLine } from '../content/markdown/single-line.ts';
import { cardTitle } from './timeline-cards.ts';
import { type TimelineRow, timelineRowIsPlaceholder } from './timeline-rows.ts';

/** A row as the next message to Zelu refers to it. */
export interface TimelineReplyReference extends PageReference {
  readonly kind: 'timeline';
  readonly chatId: number;
}

/** How many characters of a message are quoted. */
const EXCERPT_LENGTH = 120;

/** Nothing for a row that can't be replied to. */
export function timelineReplyReference(row: TimelineRow, chatId: number, fallbackTitle: string): TimelineReplyReference | null {
  const routineId = row.actorType === 'sidekick' ? row.actorId.trim() : '';
  const refer = (title: string, ids: { task_ids: string[] } | { output_ids: string[] }): TimelineReplyReference => ({
    kind: 'timeline',
    chatId,
    title,
    refer: { ...(routineId && { routine_ids: [routineId] }), ...ids, quoted_text: title },
  });
  // A task with a blank id falls through to the next check, which gives null for it.
  if (row.kind === 'task' && row.objectId.trim())
    return refer(cardTitle([row.card]) || row.title.trim() || fallbackTitle, { task_ids: [row.objectId] });
  if (row.kind !== 'listening_message' || !row.outputId?.trim() || timelineRowIsPlaceholder(row)) return null;
  // Spreading splits the text by code point, so the cut can't halve a surrogate pair: 130 emoji of
  // two units each leave 120 whole ones.
  const excerpt = [...markdownToSingleLine(row.text)].slice(0, EXCERPT_LENGTH).join('');
  const title = () => cardTitle(row.cards) || markdownToSingleLine(row.outputTitle) || markdownToSingleLine(row.title);
  return refer(excerpt || title() || fallbackTitle, { output_ids: [row.outputId] });
}
