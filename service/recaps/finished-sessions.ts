import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { integer, optionalInteger, text } from '../input.ts';
import { readWhole } from '../language/talk/spoken-sentences.ts';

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
export function finishedSessions({ store, chats, listenings, transcripts, reader, api }: ServiceContext): void {
  /** Nothing came after the end. */
  const dateRows = store.prepare('UPDATE timeline_row SET created_at = min(created_at, :end_at) WHERE listening = :id');

  const finish = async ({ account, title, startedAt, utterances }: v.InferOutput<typeof FinishedSession>) => {
    const seconds = Math.ceil((utterances.at(-1)?.endMs ?? 0) / 1000);
    const session = listenings.addEnded(account, title, startedAt ?? Math.floor(Date.now() / 1000) - seconds, seconds);
    for (let start = 0; start < utterances.length; start += BATCH) {
      transcripts.add(session, await readWhole(utterances.slice(start, start + BATCH), reader));
    }
    dateRows.run(session);
    const chat = chats.find(session.account, session.chat);
    if (chat) chats.close(chat, session.end_at);
    return { chatId: session.chat, listeningId: session.id };
  };
  api.onPrivate('POST /control/finished-session', FinishedSession, ({ body }) => finish(body), MOST_BYTES);
}
