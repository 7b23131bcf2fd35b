import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import type { CardAction } from '../../content/cards/card-context.ts';
import { getDynamicListeningRecapRef, type ListeningRecapRef } from '../../content/cards/model/card-references.ts';
import type { LocalCard } from '../../content/cards/model/local-card.ts';
import { queryCache } from '../../server/query-cache.ts';
import { createZeluQueryKey, serializeKey } from '../../server/query-keys.ts';
import type { ListeningRecapCardData } from './recap-data.ts';
import { listeningRecapDetailData, recapRequest } from './recap-request.ts';

/** What the user decides about the recap of a listening, or of one part of it. */

/** By what the card's form says. */
const ACTIONS = { confirm: 'create_episode_recap', cancel: 'skip_episode_recap', retry: 'retry_episode_recap' } as const;

/** Reports a decision. Answers the recap that it sets going, if it does. */
export function noteRecapAction({ cardId, payload }: LocalCard, { form }: CardAction): ListeningRecapRef | undefined {
  const recap = getDynamicListeningRecapRef(payload);
  const word = form?.episode_recap_action;
  if (!recap?.recapId || typeof word !== 'string' || !Object.hasOwn(ACTIONS, word)) return undefined;
  trackEvent(ANALYTICS_EVENTS.LISTENING_RECAP_ACTION, {
    action: ACTIONS[word as keyof typeof ACTIONS],
    chat_id: String(recap.listeningChatId),
    card_id: cardId,
    recap_id: recap.recapId,
    surface: recap.isArtifact ? 'episode_artifact_card' : 'episode_interaction_card',
  });
  return word === 'cancel' ? undefined : recap;
}

export async function retryListeningRecap(recap: ListeningRecapRef): Promise<void> {
  trackEvent(ANALYTICS_EVENTS.LISTENING_RECAP_ACTION, { action: 'retry', chat_id: String(recap.listeningChatId) });
  await zeluServerSdk.chat.listeningRecapRetry(recap.listeningChatId, recap.recapId);
}

/** Shows a recap as being made, before the service says so. */
export function markListeningRecapGenerating(recap: ListeningRecapRef): void {
  const id = serializeKey(createZeluQueryKey(listeningRecapDetailData, recapRequest(recap)));
  queryCache.patch(
    (key) => serializeKey(key) === id,
    (data) => {
      const { shell, ...others } = data as ListeningRecapCardData;
      return { ...others, shell: { ...shell, status: 'processing', ...(recap.recapId && { episode_recap_status: 'generating' }) } };
    },
  );
}
