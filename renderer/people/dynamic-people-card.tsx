import { useLayoutEffect, useMemo } from 'react';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import type { DynamicCardProps } from '../content/cards/dynamic/queried-card.tsx';
import { CARD_QUERY_SETTINGS, useRevalidateOnDwell, useVisibleCardRevalidation } from '../content/cards/dynamic/refresh.ts';
import type { PeopleCardRef } from '../content/cards/model/card-references.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { listeningArtifactEventMatches, listeningRecapEventMatches } from '../server/revalidation-options.ts';
import { PeopleChatCard } from './people-chat-card.tsx';
import { speakerBindingsOfTranscript, speakerChatStatus } from './speaker-bindings.ts';

const SELECTION = { include: ['chat', 'speaker_identity'] };

/** Who the speaker is by now, and whether the session still lets the user say so. */
function useDynamicPeopleCard({ chatId, asrLabel }: PeopleCardRef, { dwelled, visible }: Pick<DynamicCardProps, 'dwelled' | 'visible'>) {
  const { options, bindMutate } = useVisibleCardRevalidation(
    listeningRecapEventMatches(chatId),
    visible,
    // Once the session has ended there is nothing to answer, also out of sight.
    listeningArtifactEventMatches(chatId),
  );
  const { data, error, mutate } = useZeluQuery(
    zeluServerSdk.chat.listeningArtifactSelection,
    chatId,
    SELECTION,
    zeluQueryOptions({ revalidate: options, cacheSettings: CARD_QUERY_SETTINGS }),
  );
  useLayoutEffect(() => bindMutate(mutate), [bindMutate, mutate]);
  useRevalidateOnDwell(mutate, dwelled);
  const binding = useMemo(() => speakerBindingsOfTranscript(data?.transcript).get(asrLabel) ?? null, [data, asrLabel]);
  const chatStatus = speakerChatStatus(data?.chat);
  // Each piece of news about the session reads it again. Who is typing a name meanwhile isn't to lose it: what is out of
  // date by then, the service refuses.
  return { binding, chatStatus, canEdit: chatStatus === 'active' && !error, revalidate: mutate };
}

export function DynamicPeopleCard({ peopleRef, card, appearance, ...gates }: DynamicCardProps & { peopleRef: PeopleCardRef }) {
  return <PeopleChatCard card={card} peopleRef={peopleRef} speakerState={useDynamicPeopleCard(peopleRef, gates)} appearance={appearance} />;
}
