import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { integer, optionalBoolean, optionalInteger, optionalText, sessionName, text } from '../input.ts';
import { writtenAll } from '../language/talk/spoken-sentences.ts';
import { labelIdOf, type Person } from '../people/people.ts';
import { type SpeakerNames, speakerLabel } from '../people/speakers.ts';
import { type Recap, titleOf, toTree, wholeOf } from '../recaps/recaps.ts';
import { stretchOf } from '../recaps/stretches.ts';
import type { Session } from './sessions.ts';
import type { TranscriptPage } from './transcripts.ts';

const USUAL_PAGE = 100;
const LONGEST_PAGE = 500;

const ArtifactRequest = v.object({
  recap_id: optionalText,
  include: v.optional(v.array(text)),
  /** The version of the recap that somebody has seen and wants to read. */
  expected_display_revision: v.nullish(v.union([text, integer])),
  transcript_tail: optionalBoolean,
  transcript_offset: optionalInteger,
  transcript_limit: optionalInteger,
});
type ArtifactRequest = v.InferOutput<typeof ArtifactRequest>;

function toTranscript(
  account: number,
  { offset, paragraphs, total, revision }: TranscriptPage,
  { byParagraph, bySpeaker, ofUser, inMeeting }: SpeakerNames,
) {
  // A name that the user has given always wins.
  const namedByMeeting = new Map([...inMeeting].filter(([label]) => !bySpeaker.has(label) && !ofUser.has(label)));
  return {
    format: 'paragraphs_v1',
    // Readers keep the paragraphs of a revision, and with them the names that stand there.
    revision: JSON.stringify([revision, ...[...byParagraph].map(([paragraph, { id, name }]) => [paragraph, id, name]), ...namedByMeeting]),
    offset,
    total,
    items: paragraphs.map(({ id, sentences, startMs, endMs, source, speaker, name }) => ({
      segment_id: String(id),
      segment_ids: [String(id)],
      text: writtenAll({ sentences }),
      absolute_start_ms: startMs,
      absolute_end_ms: endMs,
      source_seq: id,
      speaker: speakerLabel(speaker),
      speaker_is_unknown: speaker === undefined,
      speaker_index: speaker,
      ...(name && { speaker_name: namedByMeeting.get(speakerLabel(speaker)) }),
      ...toItemName(account, byParagraph.get(id)),
      lane: source === 'microphone' ? 'microphone' : 'system',
    })),
  };
}

const toItemName = (account: number, person: Person | undefined) =>
  person && { speaker_name: person.name, speaker_label_id: labelIdOf(account, person) };

const toSpeakers = (account: number, { bySpeaker, ofUser }: SpeakerNames) => ({
  speakers: Object.fromEntries([...ofUser, ...[...bySpeaker].map(([label, { name }]) => [label, name] as const)]),
  speaker_bindings: [...bySpeaker].map(([asr_label, person]) => ({ asr_label, label_id: labelIdOf(account, person) })),
});

/** As the home page shows it, which knows it by its version. */
function toReadable(recap: Recap | undefined) {
  if (recap?.status !== 'ready') throw new ApiFailure(NOT_FOUND, 'there is no such recap', { data: { reason: 'stale_target' } });
  return { title: titleOf(recap), body: wholeOf(recap), display_revision: recap.content_version };
}

type Sources = Pick<ServiceContext, 'transcripts' | 'speakers' | 'recaps'>;

/** What a listening or one of its recaps has brought forth, in the parts that are asked for. */
export function readArtifact({ transcripts, speakers, recaps }: Sources, session: Session, request: ArtifactRequest) {
  const { recap_id: id, expected_display_revision: revision, transcript_tail, transcript_offset, transcript_limit } = request;
  const { include = revision == null ? ['transcript', 'summary', 'chat'] : ['recap', 'chat'] } = request;
  const { account, chat: chat_id, started_at: start_at, end_at } = session;
  const recap = recaps.find(account, { chat: chat_id, id });
  if (id && !recap) throw new ApiFailure(NOT_FOUND, 'there is no such recap');
  const stretch = recap && stretchOf(session, recap);
  const limit = Math.min(Math.max(transcript_limit || USUAL_PAGE, 1), LONGEST_PAGE);
  const from = transcript_tail ? undefined : Math.max(0, transcript_offset ?? 0);
  const names = speakers.names(session);
  return {
    ...((include.includes('transcript') || include.includes('speaker_identity')) && {
      // Who asks for paragraphs gets the names of their speakers, too.
      transcript: {
        ...(include.includes('transcript') && { limit, ...toTranscript(account, transcripts.page(session, limit, from, stretch), names) }),
        ...toSpeakers(account, names),
      },
    }),
    ...(include.includes('recap') && { recap: toReadable(recap) }),
    ...(include.includes('summary') && {
      summary: { chat_id, updated_at: recap?.updated_at ?? 0, tree: recap ? toTree(recap) : [] },
    }),
    ...(include.includes('chat') && { chat: { chat_id, start_at, end_at, status: end_at ? 'closed' : 'active' } }),
  };
}

export function listeningArtifact(context: ServiceContext): void {
  const Named = v.object({ ...sessionName, ...ArtifactRequest.entries });
  context.agent.on('POST /agent/chat-listening-artifact', Named, ({ account, body }) => {
    const session = context.listenings.require(account, { listeningId: body.listening_id, chatId: body.chat_id });
    return readArtifact(context, session, body);
  });
}
