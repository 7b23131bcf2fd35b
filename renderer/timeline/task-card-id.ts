import { textOf } from '../../common/loose-values.ts';
import { getDynamicTaskCardId } from '../content/cards/model/card-references.ts';
import type { LocalCard } from '../content/cards/model/local-card.ts';

/** The card's own id isn't among them: it names the card, not the task. */
const TASK_ID_PROP_KEYS = ['id_str', 'taskId', 'task_id'];

/** The task that an agent's card stands for. */
export function listeningTaskCardId({ status, payload }: Pick<LocalCard, 'status' | 'payload'>): string | undefined {
  const dynamicId = getDynamicTaskCardId(payload);
  if (dynamicId || status !== 'ready' || payload?.type !== 'TaskCard') return dynamicId;
  return TASK_ID_PROP_KEYS.map((key) => textOf(payload.props?.[key])).find(Boolean);
}
