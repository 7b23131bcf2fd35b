import type { JsonRecord } from '../../../../common/loose-values.ts';
import { AgentCard } from '../../../../renderer/content/cards/agent-card.tsx';
import type { CardContext } from '../../../../renderer/content/cards/card-context.ts';
import { agentCardToLocal } from '../../../../renderer/content/cards/model/local-card.ts';
import { TaskCardDetailRenderer } from '../../../../renderer/tasks/task-card.tsx';
import { Row } from '../row.tsx';

const CONTEXT: CardContext = { onNavigate: () => {}, onAction: () => {}, formatTimestamp: () => '2m ago' };

const button = (label: string, variant?: string) => ({ label, action: label, variant });
const cancel = button('Cancel');
const places = ['Your messages', 'Your files', 'Your to-dos'];
const progress = (...values: string[]) => ({
  type: 'KVRowGroup',
  props: { rows: places.map((label, index) => ({ label, value: values[index] })) },
});

const where = {
  id: 'places',
  label: 'Where should I look?',
  mode: 'multi',
  required: true,
  options: places.map((label) => ({ id: label, label })),
  value: places.slice(0, 2),
};
const words = {
  id: 'words',
  label: 'I found nothing about “Atlantis”. Which other words should I look for?',
  mode: 'text',
  required: true,
};
const file = { type: 'Note', props: { title: 'Lisbon.md', url: 'zelu://resource/detail?id=1' } };

const task = (status: string, components: readonly object[], more: JsonRecord = {}) =>
  agentCardToLocal(
    {
      cardId: `task-${status}-${Object.keys(more)}`,
      type: 'TaskCard',
      props: { id_str: '1', headline: 'Collect everything about Lisbon', status, timestamp: 1 },
      components,
      ...more,
    },
    'kit',
    0,
  );

const suggested = { form: { fields: [where] }, cta: { buttons: [button('Accept', 'primary'), button('Dismiss')] } };

const CARDS = [
  task('suggested', [], suggested),
  task('in_progress', [progress('3 found', 'In progress', 'Not yet')], { cta: { buttons: [button('Pause'), cancel] } }),
  task('needs_you', [], { form: { fields: [words] }, cta: { buttons: [button('Look again', 'primary'), cancel] } }),
  task('paused', [progress('3 found', 'Not yet', 'Not yet')], { cta: { buttons: [button('Resume', 'primary'), cancel] } }),
  task('failed', [progress('3 found', 'Not yet', 'Not yet')], { cta: { buttons: [button('Retry', 'primary'), cancel] } }),
  task('done', [file, progress('3 found', '1 found', 'Nothing found')]),
  task('cancelled', [progress('3 found', 'Not yet', 'Not yet')], { cta: { buttons: [button('Restore')] } }),
  task('scheduled', []),
];
const expired = task('suggested', [], { ...suggested, form: { fields: [where], expiresAt: 1 } });

export function TaskCards() {
  const [first] = CARDS;
  return (
    <>
      <Row label="In each state">
        <div className="kit-message-cards">
          {CARDS.map((card) => (
            <AgentCard key={card.cardId} card={card} ctx={CONTEXT} />
          ))}
        </div>
      </Row>
      <Row label="Busy and expired">
        <div className="kit-message-cards">
          {first && <AgentCard card={first} ctx={CONTEXT} busy />}
          <AgentCard card={expired} ctx={CONTEXT} />
        </div>
      </Row>
      <Row label="On the task’s page">
        <div className="kit-message-cards">
          {first && (
            <TaskCardDetailRenderer
              card={first}
              props={first.payload?.props ?? {}}
              ctx={CONTEXT}
              actionMode="primary"
              actionsPlacement="after-content"
            />
          )}
        </div>
      </Row>
    </>
  );
}
