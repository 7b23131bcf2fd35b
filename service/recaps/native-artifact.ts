import type { Implementation } from '../../common/service-host.ts';
import {
  FetchRecapArtifactSelectionResponse,
  type Recap as RecapService,
  RecapTranscriptPage,
  RecapTranscriptSegment,
} from '../../common/services/recap.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure } from '../http.ts';
import { readArtifact } from '../listening/artifact.ts';
import { NO_SUCH_LISTENING } from '../listening/sessions.ts';

type Artifact = ReturnType<typeof readArtifact>;

const toIdentity = ({ speakers, speaker_bindings }: NonNullable<Artifact['transcript']>) => ({
  speakers: new Map(Object.entries(speakers)),
  speakerBindings: speaker_bindings.map(({ asr_label: asrLabel, label_id: labelId }) => ({ asrLabel, labelId })),
});

function toTranscript(page: NonNullable<Artifact['transcript']>) {
  const { items = [], offset = 0, limit = 0, total = 0, format, revision } = page;
  return RecapTranscriptPage.create({
    ...{ offset, limit, total, format, revision, hasMore: offset + items.length < total },
    ...toIdentity(page),
    items: items.map((item) =>
      RecapTranscriptSegment.create({
        ...{ text: item.text, absoluteStartMs: item.absolute_start_ms, absoluteEndMs: item.absolute_end_ms },
        ...{ segmentId: item.segment_id, segmentIds: item.segment_ids, segmentCount: item.segment_ids.length },
        ...{ sourceSeq: item.source_seq, src: item.lane, speaker: item.speaker },
        ...{ speakerIndex: item.speaker_index, speakerIsUnknown: item.speaker_is_unknown },
        ...{ speakerName: item.speaker_name, speakerLabelId: item.speaker_label_id },
      }),
    ),
  });
}

/** The parts of a listening's artifact, as native clients read them. */
export const nativeArtifact = (
  context: ServiceContext,
): Pick<Implementation<typeof RecapService, Caller>, 'fetchRecapArtifactSelection'> => ({
  fetchRecapArtifactSelection({ listeningId, chatId, recapId, include, ...window }, { accessToken }) {
    const session = context.listenings.find(context.accountOf(accessToken), { listeningId, chatId });
    if (!session) return FetchRecapArtifactSelectionResponse.create({ error: NO_SUCH_LISTENING });
    const { transcriptTail: transcript_tail, transcriptOffset: transcript_offset, transcriptLimit: transcript_limit } = window;
    const request = { recap_id: recapId, include, transcript_tail, transcript_offset, transcript_limit };
    try {
      const { transcript, summary, chat } = readArtifact(context, session, request);
      return FetchRecapArtifactSelectionResponse.create({
        recapId,
        chatJson: chat && JSON.stringify(chat),
        summary: summary && { chatId: String(summary.chat_id), updatedAt: summary.updated_at, tree: summary.tree },
        transcript: transcript?.items && toTranscript(transcript),
        speakerIdentity: transcript && include.includes('speaker_identity') ? toIdentity(transcript) : undefined,
      });
    } catch (failure) {
      if (!(failure instanceof ApiFailure)) throw failure;
      return FetchRecapArtifactSelectionResponse.create({ error: failure.message });
    }
  },
});
