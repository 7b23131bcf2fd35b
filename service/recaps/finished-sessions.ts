import { setImmediate as nextTurn } from 'node:timers/promises';
import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { integer, optionalInteger, text } from '../input.ts';

const Utterance = v.object({
  words: text,
  startMs: integer,
  endMs: integer,
  source: v.optional(v.picklist(['microphone', 'systemAudio']), 'microphone'),
  speaker: optionalInteger,
});

/** `startedAt` is in seconds, and the utterances' times count from it. Without it, the session has ended just now. */
const FinishedSession = v.object({
  account: integer,
  title: v.optional(text, 'Meeting'),
  startedAt: optionalInteger,
  utterances: v.array(Utterance),
});

const MOST_BYTES = 16 * 1024 * 1024;
/** How many texts the recogniser would bring at once. */
const BATCH = 50;

/** Lets those who try the service have a past session at once, with all that comes of one. */
export function finishedSessions({ store, chats, listenings, transcripts, api }: ServiceContext): void {
  /** Dates the timeline as if its rows had come while the words were said. A chapter's id ends with the time of its begin. */
  const dateRows = store.prepare(
    `UPDATE timeline_row SET created_at = CASE object_type
       WHEN 'chapter' THEN :started_at + CAST(substr(object_id, instr(object_id, '-') + 1) AS INTEGER) / 1000
       ELSE min(created_at, :end_at) END WHERE listening = :id`,
  );

  const finish = async ({ account, title, startedAt, utterances }: v.InferOutput<typeof FinishedSession>) => {
    const seconds = Math.ceil((utterances.at(-1)?.endMs ?? 0) / 1000);
    const session = listenings.addEnded(account, title, startedAt ?? Math.floor(Date.now() / 1000) - seconds, seconds);
    for (let start = 0; start < utterances.length; start += BATCH) {
      transcripts.add(session, utterances.slice(start, start + BATCH));
      await nextTurn();
    }
    dateRows.run(session);
    const chat = chats.find(session.account, session.chat);
    if (chat) chats.close(chat);
    return { chatId: session.chat, listeningId: session.id };
  };
  api.onPrivate('POST /control/finished-session', FinishedSession, ({ body }) => finish(body), MOST_BYTES);
}
