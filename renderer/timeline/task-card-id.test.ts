/*
 * Checks where a card's task id is read from, one case per line with the expected id last. The
 * ready card also fixes order and trimming: the blank `id_str` is passed over, ` 17 ` becomes
 * `17`, and `task_id` isn't reached.
 */
import { expect, it } from 'vitest';
import type { CardPayload } from '../content/cards/model/card-payload.ts';
import type { LocalCard } from '../content/cards/model/local-card.ts';
import { listeningTaskCardId } from './task-card-id.ts';

const TaskCard = (content: Partial<CardPayload>): CardPayload => ({ type: 'TaskCard', ...content });

// In the fourth case `taskId` is a number, which doesn't count.
it.each<[string, LocalCard['status'], CardPayload, string | undefined]>([
  ['a live card', 'dynamic', TaskCard({ dataSource: { id_str: '4' } }), '4'],
  ['a ready card', 'ready', TaskCard({ props: { id_str: ' ', taskId: ' 17 ', task_id: '5' } }), '17'],
  ['a card that isn’t ready', 'streaming', TaskCard({ props: { taskId: '17' } }), undefined],
  ['a card with an id of its own alone', 'ready', TaskCard({ props: { id: 'card-1', taskId: 17 } }), undefined],
  ['another card', 'ready', { type: 'GenericCard', props: { taskId: '17' } }, undefined],
])('knows the task of %s', (_, status, payload, id) => {
  expect(listeningTaskCardId({ status, payload })).toBe(id);
});
