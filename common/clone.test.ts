import { expect, it } from 'vitest';
import { LARGE_BYTES, packValue, unpackValue } from './clone.ts';

it.each<[string, unknown]>([
  ['absent and null', [undefined, null, { a: null }]],
  ['special numbers', [Number.NaN, Number.NEGATIVE_INFINITY, -0, 2n ** 70n]],
  ['byte arrays', { data: new Uint8Array([0, 255, 7]), list: [new Uint8Array()] }],
  [
    'collections and dates',
    new Map<string, unknown>([
      ['a', new Set([1])],
      ['b', new Date(5)],
    ]),
  ],
  ['a record that looks packed', { $zelu: ['undefined'], other: { $zelu: 1 } }],
  ['a member named __proto__', JSON.parse('{"__proto__": {"admin": true}}')],
])('carries %s', (_, value) => {
  const copy = unpackValue(packValue(value));
  expect(copy).toStrictEqual(value);
  expect((copy as { admin?: boolean }).admin).toBeUndefined();
});

it('leaves absent members out and hands large byte arrays over', () => {
  const large = new Uint8Array(LARGE_BYTES);
  const extracted: Uint8Array[] = [];
  const text = packValue({ gone: undefined, large }, (bytes) => extracted.push(bytes) - 1);
  expect(text.length).toBeLessThan(100);
  expect(unpackValue(text, extracted)).toStrictEqual({ large });
  expect(extracted[0]).toBe(large);
});
