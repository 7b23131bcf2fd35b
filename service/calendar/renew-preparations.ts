import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import type { ServiceContext } from '../context.ts';
import { now } from '../store.ts';
import { renewPreparation } from './prepare-meeting.ts';

const logger = createLogger('service');

/** Has the pages for meetings tell nothing of sessions that were deleted, also after a service that had no time left for it. */
export function renewPreparations(context: ServiceContext): void {
  const { chats, preparations, routines, store } = context;
  const queue = new SerialQueue();
  const renew = async () => {
    for (const each of store.open ? preparations.outdated() : []) {
      if (!store.open) return;
      const timeZone = routines.timeZoneOf(each.account) || Intl.DateTimeFormat().resolvedOptions().timeZone;
      try {
        await renewPreparation(each, { now: now(), timeZone }, context);
      } catch (failure) {
        logger.error('What was prepared for a meeting could not be written anew:', failure);
      }
    }
  };
  chats.onDeleted(() => void queue.run(renew));
  void queue.run(renew);
}
