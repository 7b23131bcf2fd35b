/*
 * Finds the id of the task behind a card: a dynamic id wins whatever the card's status, and
 * otherwise a ready TaskCard is searched for one in its properties.
 */
import { getDynamicTaskCardId } from '../../content/cards/model/card-references.ts';
import { firstText } from '../../content/cards/model/card-values.ts';
import type { LocalCard } from '../../content/cards/model/local-card.ts';

const TASK_ID_PROPS = ['id_str', 'idStr', 'task_id', 'taskId', 'id'];

/** The task that an agent's card stands for. */
export function listeningTaskCardId({ status, payload }: LocalCard): string | undefined {
  const dynamicId = getDynamicTaskCardId(payload);
  if (dynamicId || status !== 'ready' || payload?.type !== 'TaskCard') return dynamicId;
  return firstText(payload.props ?? {}, TASK_ID_PROPS) || undefined;
}
