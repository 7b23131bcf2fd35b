import * as v from 'valibot';
import { parseJson } from '../../common/loose-values.ts';
import type { Recap } from '../recaps/recaps.ts';
import type { Task } from '../tasks/tasks.ts';
import { type Result, readResult } from './results.ts';
import type { HomeSources } from './source.ts';

/** What a routine or a task has brought forth. */
export type DeliveryContent = { readonly kind: 'result'; readonly result: Result } | { readonly kind: 'task'; readonly task: Task };

/** What somebody has before them on the home page and asks about. */
export type HomeContent = DeliveryContent | { readonly kind: 'recap'; readonly recap: Recap };

const Id = v.union([v.string(), v.number()]);
export const Delivery = v.variant('kind', [
  v.object({ kind: v.literal('routine_delivery'), routine_id: v.string(), delivery_id: v.string() }),
  v.object({ kind: v.literal('task_result'), task_id: v.string() }),
]);
const RecapReference = v.object({
  ...{ kind: v.literal('recap'), recording: v.object({ listening_chat_id: v.number() }) },
  ...{ recap_id: v.nullish(v.string()), display_revision: Id },
});

/** Nothing where it has gone. */
export function findDelivery(account: number, delivery: v.InferOutput<typeof Delivery>, sources: HomeSources): DeliveryContent | undefined {
  if (delivery.kind === 'task_result') {
    const [task] = sources.tasks.some(account, [delivery.task_id]);
    return task?.status === 'done' ? { kind: 'task', task } : undefined;
  }
  const output = sources.routines.outputs.find(account, delivery.delivery_id);
  const isMeant = output?.state === 'told' && output.type !== 'file' && String(output.routine) === delivery.routine_id;
  const result = isMeant ? readResult(output, sources) : undefined;
  return result && { kind: 'result', result };
}

/** What the reference of a message names; nothing where that has gone, or says something else by now. */
export function findHomeContent(account: number, json: string, sources: HomeSources): HomeContent | undefined {
  const { output, success } = v.safeParse(v.variant('kind', [...Delivery.options, RecapReference]), parseJson(json));
  if (!success) return undefined;
  if (output.kind !== 'recap') return findDelivery(account, output, sources);
  const recap = sources.recaps.find(account, { chat: output.recording.listening_chat_id, id: output.recap_id ?? '' });
  return recap?.status === 'ready' && recap.content_version === Number(output.display_revision) ? { kind: 'recap', recap } : undefined;
}
