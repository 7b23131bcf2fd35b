import * as v from 'valibot';
import { expect, it } from 'vitest';
import {
  decimalId,
  MAX_PAGE_SIZE,
  nonBlankString,
  nonEmptyString,
  nonNegativeIntegerArray,
  optionalBoundedNonNegativeInteger,
  optionalNumber,
  optionalString,
  stringArray,
  subscriptionId,
} from './payload.ts';

it.each<[string, v.GenericSchema, accepted: unknown[], refused: unknown[]]>([
  ['a payload', v.object({}), [{}], [null, undefined, 'text']],
  ['nonEmptyString', nonEmptyString, [' '], ['', 7]],
  ['nonBlankString', nonBlankString, [' a '], [' \n', 7]],
  ['decimalId', decimalId, ['007', '9007199254740991'], ['9007199254740992', '', '-1', '1 ', '1e3', '٣', 7]],
  ['optionalString', optionalString, [undefined, ''], [null, 7]],
  ['optionalNumber', optionalNumber, [undefined, -2.5], [null, Number.NaN, Number.POSITIVE_INFINITY, '1']],
  ['a page size', optionalBoundedNonNegativeInteger(MAX_PAGE_SIZE), [undefined, 0, 4294967295], [4294967296, -1, 2.5, '1']],
  ['nonNegativeIntegerArray', nonNegativeIntegerArray, [[], [0, 7]], [null, '1', [1, -1]]],
  ['stringArray', stringArray, [[], ['', 'a']], [null, {}, ['a', 1]]],
  ['subscriptionId', subscriptionId, ['a'.repeat(128)], ['a'.repeat(129), '', 7]],
])('%s', (_, schema, accepted, refused) => {
  expect(accepted.map((value) => v.parse(schema, value))).toEqual(accepted);
  for (const value of refused) expect(v.is(schema, value), String(value)).toBe(false);
});

it('takes an absent list for an empty one', () => {
  expect([v.parse(nonNegativeIntegerArray, undefined), v.parse(stringArray, undefined)]).toEqual([[], []]);
});
