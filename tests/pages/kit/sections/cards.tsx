import { AgentCard, CardFallback, CardSkeleton } from '../../../../renderer/content/cards/agent-card.tsx';
import type { CardContext } from '../../../../renderer/content/cards/card-context.ts';
import { cardWidth } from '../../../../renderer/content/cards/card-width.ts';
import { agentCardsToLocal } from '../../../../renderer/content/cards/model/local-card.ts';
import { SlotBarChart, SlotThreadChart } from '../../../../renderer/content/cards/slots/charts.tsx';
import { SlotActionRow } from '../../../../renderer/content/cards/slots/text.tsx';
import { broken, type CardOptions, componentCards } from '../../../support/card-components.ts';
import { Row } from '../row.tsx';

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
  onRetryListeningRecap: () => {},
  onPromoteTodo: accept,
  onToggleTodo: accept,
  onFlagTodo: accept,
  onDeleteTodo: accept,
  formatTimestamp: () => '2h ago',
  standaloneFile: true,
};

export const List = ({ cards, busy = false }: { cards: readonly Readonly<Record<string, unknown>>[]; busy?: boolean }) => (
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
