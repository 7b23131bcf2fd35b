import { AgentCard, CardFallback, CardSkeleton } from '../../../../renderer/content/cards/agent-card.tsx';
import type { CardContext } from '../../../../renderer/content/cards/card-context.ts';
import { cardWidth } from '../../../../renderer/content/cards/card-width.ts';
import { agentCardsToLocal } from '../../../../renderer/content/cards/model/local-card.ts';
import { SlotBarChart, SlotThreadChart } from '../../../../renderer/content/cards/slots/charts.tsx';
import { SlotActionRow } from '../../../../renderer/content/cards/slots/text.tsx';
import { broken, type CardOptions, componentCards } from '../../../support/card-components.ts';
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

const OPTIONS = [
  { id: 'today', label: 'Today at 6 pm' },
  { id: 'tomorrow', label: 'Tomorrow at 9 am', description: 'Before the first meeting' },
  { id: 'other', label: 'Another time', input: { placeholder: 'Friday at 3' } },
];
const FORM = {
  fields: [
    { id: 'when', label: 'When?', required: true, options: OPTIONS, value: { id: 'other' } },
    { id: 'who', label: 'Who comes along?', mode: 'multi', options: OPTIONS.slice(0, 2), value: ['today'] },
    { id: 'how', label: 'How?', mode: 'multi', style: 'chip', options: OPTIONS, value: ['tomorrow', { id: 'other' }] },
    { id: 'note', label: 'Note', mode: 'text', placeholder: 'Anything else', helper: 'Only you can see it.' },
    { id: 'sum', label: 'Summary', mode: 'confirm', rows: [{ label: 'Rent', value: '€ 2,400' }] },
  ],
};
const BUTTONS = {
  buttons: [
    { label: 'Book', action: 'book' },
    { label: 'Not now', action: 'later' },
  ],
};
const question = (cardId: string, form: object) => ({
  cardId,
  type: 'GenericCard',
  shell: { headline: 'Book a viewing', context: 'Lisbon office', status: 'needYou' },
  form,
  cta: BUTTONS,
});
const CHOICE = {
  type: 'GenericCard',
  shell: { headline: 'Which one?' },
  cta: { ...BUTTONS, selection: { mode: 'multi', options: OPTIONS } },
};
const FILES = { type: 'GenericCard', components: [{ type: 'Pdf', props: { title: 'Lease', url: 'zelu://resource/detail?id=1' } }] };
const COMPONENTS: Readonly<Record<string, CardOptions>> = {
  Components: { headline: 'All of it' },
  'Components without data': { change: () => ({}) },
  'Components with broken data': { change: broken },
};

const accept = async () => true;
const CONTEXT: CardContext = {
  onNavigate: () => {},
  onAction: () => {},
  onPromoteTodo: accept,
  onToggleTodo: accept,
  onFlagTodo: accept,
  onDeleteTodo: accept,
  formatTimestamp: () => '2h ago',
  standaloneFile: true,
};

const List = ({ cards, busy = false }: { cards: readonly Readonly<Record<string, unknown>>[]; busy?: boolean }) => (
  <div className="kit-message-cards">
    {agentCardsToLocal(cards, 'kit').map((card) => (
      <div key={card.cardId} data-card-width={cardWidth(card)}>
        <AgentCard card={card} ctx={CONTEXT} busy={busy} />
      </div>
    ))}
  </div>
);

export const Cards = () => (
  <>
    <Row label="Typed cards">
      <List cards={TYPED} />
    </Row>
    <Row label="Loading, and not to be shown">
      <div className="kit-message-cards">
        <CardSkeleton />
        <CardFallback message="This card could not be displayed." />
      </div>
    </Row>
    {Object.entries(COMPONENTS).map(([label, options]) => (
      <Row key={label} label={label}>
        <List cards={componentCards(label, options)} />
      </Row>
    ))}
    <Row label="Forms: open, expired, and options to choose from">
      <List cards={[question('open', FORM), question('expired', { ...FORM, expiresAt: 1 }), CHOICE, FILES]} />
    </Row>
    <Row label="Busy">
      <List cards={[question('busy', FORM), CHOICE]} busy />
    </Row>
    <Row label="Slots with all they can show">
      <div className="kit-message-cards">
        <SlotBarChart
          bars={[0.4, { value: 0.8, color: 'var(--zelu-success)' }, { value: 0.6, ghost: true }]}
          summary={{ label: 'Spent', amount: '€ 240', sub: 'of € 400', badge: { tone: 'success', label: 'On track' } }}
        />
        <SlotThreadChart
          points={[0.2, 0.5, 0.4, 0.9]}
          label="Rent"
          value="€ 2,400"
          change={{ label: '−4%', tone: 'danger' }}
          marker={{ index: 1, label: 'May' }}
        />
        <SlotActionRow actions={[{ label: 'Open', kind: 'primary' }, { label: 'Later' }, { label: 'Gone', disabled: true }]} />
      </div>
    </Row>
  </>
);
