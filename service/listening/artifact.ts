import * as v from 'valibot';
import { withCapitals } from '../../common/spoken-words.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { integer, optionalBoolean, optionalInteger, text } from '../input.ts';
import { findSession } from './sessions.ts';
import type { TranscriptPage } from './transcripts.ts';

const USUAL_PAGE = 100;
const LONGEST_PAGE = 500;

const ArtifactRequest = v.object({
  chat_id: integer,
  include: v.optional(v.array(text), ['transcript', 'speaker_identity']),
  transcript_tail: optionalBoolean,
  transcript_offset: optionalInteger,
  transcript_limit: optionalInteger,
});

/** Nobody knows yet who speaks: all voices are the same unknown one. */
const toTranscript = ({ offset, paragraphs, total, revision }: TranscriptPage) => ({
  format: 'paragraphs_v1',
  revision,
  offset,
  total,
  items: paragraphs.map(({ id, words, startMs, endMs, source }) => ({
    segment_id: String(id),
    segment_ids: [String(id)],
    text: withCapitals(words),
    absolute_start_ms: startMs,
    absolute_end_ms: endMs,
    source_seq: id,
    speaker: 'speaker_unknown',
    speaker_is_unknown: true,
    lane: source === 'microphone' ? 'microphone' : 'system',
  })),
});

const NO_SPEAKERS = { speakers: {}, speaker_bindings: [] };

/** Hands out what a listening has brought forth, in the parts that are asked for. */
export function listeningArtifact({ agent, store, transcripts }: ServiceContext): void {
  agent.on('POST /agent/chat-listening-artifact', ArtifactRequest, ({ account, body }) => {
    const { chat_id, include, transcript_tail, transcript_offset, transcript_limit } = body;
    const session = findSession(store, account, { chatId: String(chat_id) });
    if (!session) throw new ApiFailure(NOT_FOUND, 'there is no such listening');
    const limit = Math.min(Math.max(transcript_limit ?? USUAL_PAGE, 1), LONGEST_PAGE);
    const from = transcript_tail ? undefined : Math.max(0, transcript_offset ?? 0);
    return {
      ...(include.includes('transcript') && {
        transcript: {
          ...toTranscript(transcripts.page(session, limit, from)),
          ...(include.includes('speaker_identity') && NO_SPEAKERS),
        },
      }),
      ...(include.includes('chat') && { chat: { chat_id, start_at: session.started_at, end_at: session.end_at } }),
    };
  });
}
