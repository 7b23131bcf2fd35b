import type { RequestOptions } from '../../../common/server/http-client.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import type { ListeningRecapRef } from '../../content/cards/model/card-references.ts';
import { normalizeListeningRecapCardData } from './recap-data.ts';

export interface RecapRequest {
  readonly listening_chat_id: number;
  /** Without it, the recap of the whole session. */
  readonly recap_id?: string;
}

export const recapRequest = ({ listeningChatId, recapId }: Omit<ListeningRecapRef, 'isArtifact'>): RecapRequest => ({
  listening_chat_id: listeningChatId,
  ...(recapId && { recap_id: recapId }),
});

/** Nothing where there is no recap yet. */
export const listeningRecapDetailData = defineZeluQueryOperation(
  'listening.recapCard',
  async (request: RecapRequest, options?: RequestOptions) => {
    const { listening_chat_id: chat, recap_id } = request;
    const { chat: api } = zeluServerSdk;
    return normalizeListeningRecapCardData(await (recap_id ? api.listeningRecapRef(request, options) : api.listeningRecap(chat, options)));
  },
);
