import { getZeluQueryOperationKey } from '../../common/server/operations.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { queryCache } from '../server/query-cache.ts';
import { serializeKey } from '../server/query-keys.ts';

/**
 * Reads the cards of a task that the page knows, and settles when they show it. Events alone would bring the answer to a
 * button up to two seconds later, and until then the button would offer itself again.
 */
export async function readTaskCards(taskId: string): Promise<void> {
  const { cardData } = zeluServerSdk.tasks;
  const operation = getZeluQueryOperationKey(cardData);
  const keys = queryCache.patch(
    ([, asked, [id]]) => asked === operation && id === taskId,
    // What is shown stays, and no read that began earlier can replace it any more.
    (data) => data,
  );
  const reads = keys.map((key) => queryCache.read(serializeKey(key), () => cardData(taskId, key[2][1] as string)));
  await Promise.allSettled(reads);
}
