/*
 * Builds cards from a routine's fields or from a detail in JSON, and finds a title among cards.
 * Task and to-do cards are 'dynamic' and carry ids in `dataSource`, while the routine card is
 * 'ready' and carries its contents in `props`. Card ids derive from the identity, so the same
 * identity gives the same id again.
 */
import { asRecord, cleanText, listOf, parseRecord } from '../../common/loose-values.ts';
import type { Of } from '../../common/messages.ts';
import type { TimelineRoutine } from '../../common/services/timeline.ts';
import type { LocalCard } from '../content/cards/model/local-card.ts';
import { markdownToSingleLine } from '../content/markdown/single-line.ts';

/** The cards that stand for tasks, to-dos and routines of a listening. Tasks and to-dos name only what is fetched for them. */

const dynamicCard = (type: string, cardId: string, messageId: string, dataSource: object): LocalCard => ({
  localId: cardId,
  cardId,
  messageId,
  type,
  status: 'dynamic',
  raw: {},
  payload: { type, dataSource: { ...dataSource } },
});

export function timelineRoutineCard(identity: string, routine: Of<typeof TimelineRoutine>, rowIconUrl: string): LocalCard {
  const { routineId: id, name, goal, tagline, status, iconUrl, triggerText } = routine;
  const cardId = `${identity}:routine`;
  // The routine's own icon wins; the row's fills in when that is empty.
  const props = { id, name, goal, tagline, status, iconUrl: iconUrl || rowIconUrl, triggerText };
  const type = 'SidekickCard';
  return { localId: cardId, cardId, messageId: identity, type, status: 'ready', raw: {}, payload: { type, props } };
}

/** Nothing for what can't be drawn as a task or as to-dos. */
export function listeningDetailLocalCard(
  objectType: string,
  detailJson: string,
  identity: string,
  messageId = identity,
): LocalCard | undefined {
  const detail = parseRecord(detailJson);
  const shell = asRecord(detail?.shell);
  if (objectType === 'task') {
    const id = typeof detail?.id_str === 'string' ? cleanText(detail.id_str) : '';
    if (!id) return undefined;
    // The shell is kept in `raw`, where `cardTitle` looks for a headline. A task does without one.
    return { ...dynamicCard('TaskCard', `${identity}:task`, messageId, { id_str: id }), raw: shell ? { shell } : {} };
  }
  // Of `["a", "", 7]` only `a` remains. To-dos need at least one such id and a shell.
  const ids = listOf(detail?.todo_id_strs).filter((id) => typeof id === 'string' && id.trim() !== '');
  if (objectType !== 'todo' || !shell || ids.length === 0) return undefined;
  return dynamicCard('TodoCard', `${identity}:todo`, messageId, { todo_id_strs: ids });
}

export const timelineTodoCard = (identity: string, todoId: string): LocalCard =>
  dynamicCard('TodoCard', `${identity}:todo`, identity, { todo_id_strs: [todoId] });

/** The first headline of the cards, in one line; empty without one. */
export function cardTitle(cards: readonly LocalCard[]): string {
  for (const { raw } of cards) {
    const props = asRecord(raw.props);
    // `??` passes over only null and undefined. An empty headline in the shell therefore ends the
    // search in this card, and the loop goes on to the next.
    const headline = asRecord(raw.shell)?.headline ?? props?.headline ?? props?.title;
    const title = typeof headline === 'string' ? markdownToSingleLine(headline) : '';
    if (title) return title;
  }
  return '';
}
