import { Fragment, memo, type ReactNode } from 'react';
import { DynamicConnectorCard } from '../../../connectors/dynamic-connector-card.tsx';
import { DynamicTopicCard, getDynamicTopicCardId } from '../../../memory/dynamic-topic-card.tsx';
import { DynamicPeopleCard } from '../../../people/dynamic-people-card.tsx';
import { DynamicListeningRecapCard } from '../../../recaps/cards/dynamic-recap-card.tsx';
import { DynamicSidekickCard } from '../../../routines/dynamic-sidekick-card.tsx';
import { DynamicTaskCard } from '../../../tasks/dynamic-task-card.tsx';
import { DynamicTodoCard } from '../../../todos/dynamic-todo-card.tsx';
import { AgentCard } from '../agent-card.tsx';
import type { CardPayload } from '../model/card-payload.ts';
import {
  getDynamicConnectorToolkit,
  getDynamicListeningRecapRef,
  getDynamicPeopleCardRef,
  getDynamicSidekickCardId,
  getDynamicTaskCardId,
  getDynamicTodoCardIds,
} from '../model/card-references.ts';
import type { DynamicCardProps } from './queried-card.tsx';

/** Draws a card of one kind, or answers nothing when the card names no object of this kind. */
type DynamicCardKind = (payload: CardPayload | undefined, props: DynamicCardProps) => ReactNode | undefined;

/** Pairs the reader of a reference with the component that draws what it names. Another object in the same place begins anew. */
export const dynamicCardKind =
  <Reference,>(
    read: (payload: CardPayload | undefined) => Reference | undefined,
    draw: (reference: Reference, props: DynamicCardProps) => ReactNode,
  ): DynamicCardKind =>
  (payload, props) => {
    const reference = read(payload);
    return reference === undefined ? undefined : <Fragment key={JSON.stringify(reference)}>{draw(reference, props)}</Fragment>;
  };

/** All that a card can name. The first one that it does name counts. */
const DYNAMIC_CARD_KINDS: readonly DynamicCardKind[] = [
  dynamicCardKind(getDynamicTaskCardId, (taskId, props) => <DynamicTaskCard taskId={taskId} {...props} />),
  dynamicCardKind(getDynamicConnectorToolkit, (toolkit, props) => <DynamicConnectorCard toolkit={toolkit} {...props} />),
  dynamicCardKind(getDynamicTopicCardId, (topicId, props) => <DynamicTopicCard topicId={topicId} {...props} />),
  dynamicCardKind(getDynamicListeningRecapRef, (recapRef, props) => <DynamicListeningRecapCard recapRef={recapRef} {...props} />),
  dynamicCardKind(getDynamicTodoCardIds, (todoIds, props) => <DynamicTodoCard todoIds={todoIds} {...props} />),
  dynamicCardKind(getDynamicSidekickCardId, (sidekickId, props) => <DynamicSidekickCard sidekickId={sidekickId} {...props} />),
  dynamicCardKind(getDynamicPeopleCardRef, (peopleRef, props) => <DynamicPeopleCard peopleRef={peopleRef} {...props} />),
];

/** A card that names an object of the server in place of holding content. */
export const DynamicChatCard = memo(function DynamicChatCard(props: DynamicCardProps) {
  const { card, ctx, busy, appearance } = props;
  for (const kind of DYNAMIC_CARD_KINDS) {
    const drawn = kind(card.payload, props);
    if (drawn !== undefined) return drawn;
  }
  return <AgentCard card={{ ...card, status: 'unsupported' }} ctx={ctx} busy={busy} appearance={appearance} />;
});
