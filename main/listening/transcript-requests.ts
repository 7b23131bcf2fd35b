import * as v from 'valibot';
import type { ListeningTranscriptEvent } from '../../common/services/listening.ts';
import { answerRequest } from '../bridge/answers.ts';
import { PageStreams } from '../bridge/page-streams.ts';
import { subscriptionId } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

const Subscribe = v.object({ subscriptionId });

/** Shows pages the words that are being spoken, until they are final. Disposing of it closes all streams. */
export function registerListeningTranscriptIpc(requests: RequestRegistry, { listening }: Pick<ZeluClient, 'listening'>) {
  const streams = new PageStreams<ListeningTranscriptEvent>('listening.onTranscriptEvent', 'listening-transcript-subscribe', {
    toPush: ({ partialTail, systemPartialTail = null }) => ({
      type: 'partial',
      drafts: { primary: partialTail, system: systemPartialTail },
    }),
  });
  answerRequest(requests, 'listening.subscribeTranscript', Subscribe, 'invalid transcript subscription', ({ subscriptionId }, page) =>
    streams.subscribe(page, subscriptionId, (callback) => listening.subscribeTranscript({}, callback)),
  );
  requests.handle('listening.unsubscribeTranscript', streams.unsubscribe);
  return streams;
}
