/*
 * Splits the orders of one JSON file by `cannot`, and hands each part to `countRight` with its own
 * number.
 */
import { countRight } from '../../tests/support/everyday/answers.ts';
import type { Everyday } from '../../tests/support/everyday/everyday.ts';
import unseen from '../../tests/support/everyday/unseen.json' with { type: 'json' };

/**
 * The cast checks nothing while the tests run.
 */
const orders: readonly Everyday[] = unseen as readonly Everyday[];

countRight(
  'orders of people whom nobody knows',
  orders.filter(({ cannot }) => !cannot),
  92,
);
countRight(
  'what they ask for that nobody here can do',
  orders.filter(({ cannot }) => cannot),
  18,
);
