import { expect, it } from 'vitest';
import {
  isDecimalId,
  isNonEmptyString,
  isRecord,
  MAX_PAGE_SIZE,
  nonNegativeIntegerArray,
  optionalBoundedNonNegativeInteger,
  optionalNumber,
  optionalString,
  stringArray,
  toSubscriptionId,
  valid,
} from './payload.ts';

it.each<[string, (value: unknown) => unknown, accepted: unknown[], refused: unknown[]]>([
  ['isRecord', (value) => valid(isRecord, value), [{}, []], [null, 'text']],
  ['isNonEmptyString', (value) => valid(isNonEmptyString, value), [' '], ['', 7]],
  ['isDecimalId', (value) => valid(isDecimalId, value), ['007', '9007199254740991'], ['9007199254740992', '', '-1', '1 ', '1e3', 7]],
  ['optionalString', optionalString, [undefined, ''], [null, 7]],
  ['optionalNumber', optionalNumber, [undefined, -2.5], [null, Number.NaN, '1']],
  ['a page size', optionalBoundedNonNegativeInteger(MAX_PAGE_SIZE), [undefined, 0, 4294967295], [4294967296, -1, 2.5, '1']],
  ['nonNegativeIntegerArray', nonNegativeIntegerArray, [[], [0, 7]], [null, '1', [1, -1]]],
  ['stringArray', stringArray, [[], ['', 'a']], [null, {}, ['a', 1]]],
  ['toSubscriptionId', toSubscriptionId, ['a'.repeat(128)], ['a'.repeat(129), '', 7]],
])('%s', (_, check, accepted, refused) => {
  expect(accepted.map(check)).toEqual(accepted);
  for (const value of refused) expect(() => check(value), String(value)).toThrow('InvalidPayload');
});

it('takes an absent list for an empty one', () => {
  expect([nonNegativeIntegerArray(undefined), stringArray(undefined)]).toEqual([[], []]);
});
