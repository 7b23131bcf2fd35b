import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import type { ServiceContext } from '../context.ts';

const logger = createLogger('service');

/**
 * Renews, one after the other, what is outdated once a chat was deleted. It begins at once, for what was left by a service that
 * had no time for it. What fails stays outdated until the next time.
 */
export function renewAfterDeletions<Each>(
  { chats, store }: Pick<ServiceContext, 'chats' | 'store'>,
  outdated: () => readonly Each[],
  renew: (each: Each) => Promise<void>,
): void {
  const queue = new SerialQueue();
  const renewAll = async () => {
    for (const each of store.open ? outdated() : []) {
      if (!store.open) return;
      try {
        await renew(each);
      } catch (failure) {
        logger.error('What tells of a deleted chat could not be written anew:', failure);
      }
    }
  };
  chats.onDeleted(() => void queue.run(renewAll));
  void queue.run(renewAll);
}
