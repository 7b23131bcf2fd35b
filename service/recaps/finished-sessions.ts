import { setImmediate as nextTurn } from 'node:timers/promises';
import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { integer, optionalInteger, text } from '../input.ts';
import type { Session } from '../listening/sessions.ts';
import { prepareWrite } from '../store.ts';

const Utterance = v.object({
  words: text,
  startMs: integer,
  endMs: integer,
  source: v.optional(v.picklist(['microphone', 'systemAudio']), 'microphone'),
  speaker: optionalInteger,
});

/** Times count from the start. That is in seconds; without it, the session has ended just now. */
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
export function finishedSessions({ store, broker, chats, transcripts, api }: ServiceContext): void {
  const add = ({ account, title, startedAt, utterances }: v.InferOutput<typeof FinishedSession>): Session => {
    const seconds = Math.ceil((utterances.at(-1)?.endMs ?? 0) / 1000);
    const started_at = startedAt ?? Math.floor(Date.now() / 1000) - seconds;
    const insert = prepareWrite<[object], Session>(
      store,
      `INSERT INTO listening (account, chat, run, device_id, device_type, device_name, link_stage_at,
         proactive_variant, meeting_occurrence_id, started_at, updated_at, end_at, stored_ms)
       VALUES (:account, :chat, '', '', '', '', :started_at, '', '', :started_at, :end_at, :end_at, :stored_ms) RETURNING *`,
    );
    return broker.commit(() => {
      const chat = chats.create(account, { type: 'listening_chat', title, isListed: true });
      chats.change(chat, { start_at: started_at });
      const session = insert({ account, chat: chat.id, started_at, end_at: started_at + seconds, stored_ms: seconds * 1000 });
      if (!session) throw new Error('The session was not written');
      return session;
    });
  };

  /** What came of the words came at their time: of a chapter, the end of its id tells it. */
  const dateRows = store.prepare(
    `UPDATE timeline_row SET created_at = CASE object_type
       WHEN 'chapter' THEN :started_at + CAST(substr(object_id, instr(object_id, '-') + 1) AS INTEGER) / 1000
       ELSE min(created_at, :end_at) END WHERE listening = :id`,
  );

  const finish = async (request: v.InferOutput<typeof FinishedSession>) => {
    const session = add(request);
    for (let start = 0; start < request.utterances.length; start += BATCH) {
      transcripts.add(session, request.utterances.slice(start, start + BATCH));
      await nextTurn();
    }
    dateRows.run(session);
    const chat = chats.find(session.account, session.chat);
    if (chat) chats.close(chat);
    return { chatId: session.chat, listeningId: session.id };
  };
  api.onPrivate('POST /control/finished-session', FinishedSession, ({ body }) => finish(body), MOST_BYTES);
}
