import { queryCache } from '../server/query-cache.ts';
import { AccountStore } from '../store.ts';

/** How many answers the chats have got. Each may have changed what a page shows. */
export const chatSuccesses = new AccountStore(0);

export function noteChatSuccesses(count: number): void {
  queryCache.noteChange();
  chatSuccesses.set(count);
}
