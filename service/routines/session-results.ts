import type { ServiceContext } from '../context.ts';
import { writeIfRoom } from '../store.ts';
import type { Output } from './outputs.ts';

/** What routines have told about one session goes with it: the results, their messages and their files. */
export function sessionResults({ broker, chats, conversations, files, listenings, recaps, routines, routineRuns }: ServiceContext): void {
  /** Within a write. */
  const withdraw = (outputs: readonly Output[]) => {
    for (const { account, routine, type, object_id, message } of outputs) {
      if (type === 'file') files.delete(account, object_id);
      const chat = message === null ? undefined : chats.findOfRoutine(account, String(routine));
      if (!chat) continue;
      const [last] = chats.messages.recent(chat, 1);
      chats.messages.remove(chat, String(message));
      broker.afterCommit(() => {
        conversations.hide(chat, String(message));
        // Nothing else in the chat was new.
        if (last?.id === String(message) && !routines.outputs.hasUnviewed(routine)) routines.markRead(account, String(routine));
      });
    }
    for (const [routine, account] of new Map(outputs.map(({ routine, account }) => [routine, account]))) {
      broker.emit(account, 'sidekick', 'cardUi', String(routine));
    }
  };

  chats.clearAlso(({ account, id: chat }) => {
    const session = listenings.find(account, { chatId: String(chat) });
    const recap = recaps.find(account, { chat });
    withdraw([...(session ? routines.outputs.ofListening(session) : []), ...(recap ? routineRuns.forgetRecap(account, recap.key) : [])]);
  });
  // A run may have been at work while its session was deleted.
  writeIfRoom(() =>
    broker.commit(() => {
      for (const { account, recap } of routineRuns.lostRecaps()) withdraw(routineRuns.forgetRecap(account, recap));
    }),
  );
}
