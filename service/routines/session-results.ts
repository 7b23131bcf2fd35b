import { setImmediate as nextTurn } from 'node:timers/promises';
import { renewAfterDeletions } from '../chat/renew-after-deletions.ts';
import type { ServiceContext } from '../context.ts';
import { now, type Position, writeIfRoom } from '../store.ts';
import { LostSources } from './lost-sources.ts';
import type { Output } from './outputs.ts';
import { retell, wordsOf } from './retell.ts';

/** So many results are looked at before others get their turn. */
const SLICE = 100;
const REWRITTEN = { cause: 'updated', turns: 0, chat: null } as const;

/**
 * What routines have told about a session goes with it: the results, their messages and their files. Those that tell of other
 * things as well keep these, and what the user has written in stays as it is.
 */
export function sessionResults(context: ServiceContext): void {
  const { broker, chats, conversations, files, listenings, preparations, recaps, routines, routineRuns, store } = context;
  const { outputs } = routines;
  const lostSources = new LostSources(store);

  /** Within a write. */
  const withdraw = (gone: readonly Output[]) => {
    for (const { account, routine, type, object_id, message } of gone) {
      if (type === 'file' && !files.isEdited(object_id)) files.delete(account, object_id);
      const chat = message === null ? undefined : chats.findOfRoutine(account, String(routine));
      if (!chat) continue;
      const [last] = chats.messages.recent(chat, 1);
      chats.messages.remove(chat, String(message));
      broker.afterCommit(() => {
        conversations.hide(chat, String(message));
        // Nothing else in the chat was new.
        if (last?.id === String(message) && !outputs.hasUnviewed(routine)) routines.markRead(account, String(routine));
      });
    }
    for (const [routine, account] of new Map(gone.map(({ routine, account }) => [routine, account]))) {
      broker.emit(account, 'sidekick', 'cardUi', String(routine));
    }
  };

  /** Leaves nothing of what is lost in what a run has told. */
  const renew = async (output: Output, isLost: (address: string, toldAt: number) => boolean) => {
    const { account, routine } = output;
    const chat = chats.findOfRoutine(account, String(routine));
    const message = chat && chats.messages.find(chat, String(output.message));
    if (!message) return;
    const file = files.find(account, outputs.fileOf(output) ?? '');
    const filed = file && !files.isEdited(file.id) ? await files.readText(account, file) : undefined;
    const told = { text: message.text, filed };
    const left = retell(told, (address) => isLost(address, output.created_at));
    if (left === told) return;
    const write = () => {
      // The routine's chat may have been deleted meanwhile.
      if (!outputs.find(account, output.id)) return;
      if (left.text === '') return withdraw(outputs.removeOfRun(output));
      if (file && left.filed === '') {
        outputs.removeOfRun(output, 'file');
        files.delete(account, file.id);
      }
      const changed = { ...message, text: left.text };
      chats.messages.change(changed);
      outputs.change(output, { words: wordsOf(left.text) });
      broker.afterCommit(() => conversations.show(chat, changed));
      broker.emit(account, 'sidekick', 'cardUi', String(routine));
    };
    if (file && left.filed && left.filed !== filed) await files.replace(account, file.id, Buffer.from(left.filed), REWRITTEN, write);
    else broker.commit(write);
  };

  const renewAll = async (account: number) => {
    const begun = now();
    const isLost = lostSources.of(account);
    const failures: unknown[] = [];
    let last: Position | undefined = { time: Number.MAX_SAFE_INTEGER, id: Number.MAX_SAFE_INTEGER };
    while (last) {
      await nextTurn();
      if (!store.open) return;
      const results: Output[] = outputs.ofRuns(account, last, SLICE);
      for (const result of results) {
        if (store.open) await renew(result, isLost).catch((failure) => failures.push(failure));
      }
      const end = results.at(-1);
      last = end && { time: end.created_at, id: end.id };
    }
    if (failures.length > 0) throw new AggregateError(failures, 'Some results still tell of deleted sessions');
    writeIfRoom(() => lostSources.forget(account, begun));
  };

  chats.clearAlso(({ account, id: chat }) => {
    const session = listenings.find(account, { chatId: String(chat) });
    const recap = recaps.find(account, { chat });
    if (session) lostSources.add(account, chat, preparations.filesFrom(chat));
    withdraw([...(session ? outputs.ofListening(session) : []), ...(recap ? routineRuns.forgetRecap(account, recap.key) : [])]);
  });
  // A run may have been at work while its session was deleted.
  writeIfRoom(() =>
    broker.commit(() => {
      for (const { account, recap } of routineRuns.lostRecaps()) withdraw(routineRuns.forgetRecap(account, recap));
    }),
  );
  renewAfterDeletions(context, () => lostSources.accounts(), renewAll);
}
