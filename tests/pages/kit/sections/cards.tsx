import { AgentCard, CardFallback, CardSkeleton } from '../../../../renderer/content/cards/agent-card.tsx';
import type { CardContext } from '../../../../renderer/content/cards/card-context.ts';
import { cardWidth } from '../../../../renderer/content/cards/card-width.ts';
import { agentCardsToLocal } from '../../../../renderer/content/cards/model/local-card.ts';
import { Row } from '../row.tsx';

const actions = [
  { label: 'Open', action: 'open', variant: 'primary' },
  { label: 'Later', action: 'later' },
];

const TYPED = [
  {
    type: 'TopicCard',
    props: { title: 'Lisbon office', summary: 'The move, the lease and who sits where.', topic_id: '7', timestamp: 1_790_000_000 },
  },
  {
    type: 'SuggestionCard',
    props: { title: 'Ask Anna about the lease', quote: 'We need an answer by Friday.', author: 'Anna', topic: 'Lisbon', actions },
  },
  {
    type: 'SidekickCard',
    props: {
      id: '1',
      name: 'Morning brief',
      tagline: 'What the day holds',
      triggerText: 'Every day at 8:00',
      icon: 'sunrise',
      status: 'draft',
    },
  },
  { type: 'SidekickCard', props: { id: '2', name: 'Weekly review', status: 'closed' } },
  {
    type: 'MeetingCard',
    props: { headline: 'Design review', timeRange: '10:00 – 11:00', participants: ['Ana', 'Joana', 'Miguel'], actions },
  },
  {
    type: 'AlertCard',
    props: { severity: 'critical', headline: 'The backup failed', message: 'No room left on the disk', timestamp: 1_790_000_000, actions },
  },
  {
    type: 'StatusCard',
    props: {
      headline: 'New website',
      progress: 42.6,
      meta: { owner: 'Joana', deadline: '12 May' },
      milestones: [{ label: 'Draft', status: 'done' }, { label: 'Texts', status: 'in_progress' }, { label: 'Launch' }],
    },
  },
  {
    type: 'MessageCard',
    props: { unread: true, sender: 'Miguel', content: 'Can we move the call to three?', time: 1_790_000_000, actions },
  },
  { type: 'WeatherCard', props: { city: 'Lisbon', temperature: 21, high: 24, low: 15, aqi: 32, condition: 'sunny' } },
  { type: 'AudioCard', props: { name: 'Interview.m4a', duration: '12:40' } },
  { type: 'ResearchCard', props: { headline: 'Office space', status: 'running', probes: ['Reading three listings'] } },
  {
    type: 'TodoCard',
    props: {
      todos: [
        { id_str: '1', content: 'Send Ana the drop-off figures', flagged: true, deadline_at: 1_790_000_000 },
        { id_str: '2', content: 'File the travel expenses', deadline_at: 1_790_000_000, overdue: true, recurrence: 'weekly' },
        { id_str: '3', content: 'Book the workshop room in Lisbon', completed: true },
        { content: 'Only to be read' },
      ],
    },
  },
  { type: 'TodoCard', props: { todos: [{ id_str: '4', content: 'Ask Leah about the second round', stage: 'suggestion' }] } },
  { type: 'TodoCard', props: { todos: [] } },
  { type: 'UnknownCard', props: { title: 'From tomorrow' } },
];

const accept = async () => true;
const CONTEXT: CardContext = {
  onNavigate: () => {},
  onAction: () => {},
  onPromoteTodo: accept,
  onToggleTodo: accept,
  onFlagTodo: accept,
  onDeleteTodo: accept,
  formatTimestamp: () => '2h ago',
};

export function Cards() {
  return (
    <Row label="Typed cards">
      <div className="kit-message-cards">
        {agentCardsToLocal(TYPED, 'kit').map((card) => (
          <div key={card.cardId} data-card-width={cardWidth(card)}>
            <AgentCard card={card} ctx={CONTEXT} />
          </div>
        ))}
        <CardSkeleton />
        <CardFallback message="This card could not be displayed." />
      </div>
    </Row>
  );
}
