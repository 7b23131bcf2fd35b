import { expect, it } from 'vitest';
import { readOrders } from '../../../tests/support/everyday/new-todos.ts';
import { languageReader } from '../../language/reader.ts';
import { markOf } from '../new-todos/learn-new-todos.ts';
import { isSure } from './how-sure.ts';
import weights from './weights.json' with { type: 'json' };

/** Of one order, what was understood rightly and what wasn't. */
it.each([
  ['remind me at 9 tonight to oil the gate', { thing: 'Oil the gate', time: 'at 9 tonight' }, true],
  ['remind me at 9 tonight to oil the gate', { thing: 'Oil the gate', time: 'at 9 tomorrow' }, false],
  ['the gate is creaking, oil it on monday', { thing: 'Creaking', time: 'on monday' }, false],
  ['please remind me on sunday to water the ferns', { thing: 'Water the ferns', time: 'on sunday' }, true],
])('tells whether “%s” was surely understood as %j: %s', async (text, task, sure) => {
  expect(await isSure([{ ...task, isReminder: true }], text, languageReader)).toBe(sure);
});

it('has learned from all examples there are', () => {
  expect(weights, 'run scripts/learn-orders.mjs').toHaveProperty(markOf(readOrders()));
});
