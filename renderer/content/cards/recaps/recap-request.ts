import { defineZeluQueryOperation } from '../../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../../common/server/runtime.ts';
import type { ListeningRecapRef } from '../model/card-references.ts';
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
export const listeningRecapDetailData = defineZeluQueryOperation('listening.recapCard', async (request: RecapRequest) =>
  normalizeListeningRecapCardData(
    await (request.recap_id ? zeluServerSdk.chat.listeningRecapRef(request) : zeluServerSdk.chat.listeningRecap(request.listening_chat_id)),
  ),
);
