import { BinaryReader, BinaryWriter } from '@bufbuild/protobuf/wire';
import { describe, expect, it } from 'vitest';
import {
  bool,
  bytes,
  double,
  enumeration,
  int32,
  int64,
  int64Text,
  type Message,
  map,
  member,
  message,
  type Of,
  oneOf,
  optional,
  plain,
  repeated,
  string,
} from './messages.ts';

const Outcome = enumeration({ OUTCOME_UNSPECIFIED: 0, OUTCOME_OK: 1, OUTCOME_REFUSED: 2 });
const Inner = message('Inner', { a: plain(1, string), b: plain(2, int32) });
const Sample = message('Sample', {
  text: plain(1, string),
  flag: plain(2, bool),
  outcome: plain(3, Outcome),
  maybe: optional(4, bool),
  inner: optional(5, Inner),
  numbers: repeated(6, int32),
  inners: repeated(7, Inner),
  words: map(8, string),
  parts: map(9, Inner),
  kind: oneOf({ on: member(10, bool), size: member(11, int32), part: member(12, Inner) }),
  big: plain(13, int64),
  id: plain(14, int64Text),
  ratio: plain(15, double),
  data: plain(100, bytes),
});
type Sample = Of<typeof Sample>;

interface Branch {
  title: string;
  children: Branch[];
}
const Branch: Message<Branch> = message('Branch', { title: plain(1, string), children: repeated(2, () => Branch) });

const hex = (text: string) => Uint8Array.from(Buffer.from(text.replaceAll(' ', ''), 'hex'));
const encoded = (partial: Partial<Sample>) => Buffer.from(Sample.encode(Sample.create(partial)).finish()).toString('hex');
const EMPTY = '3200';

describe('encoding', () => {
  it.each<[string, Partial<Sample>, string]>([
    ['defaults are left out, a packed list is not', {}, EMPTY],
    ['plain values', { text: 'é', flag: true, outcome: 1 }, `0a02c3a91001180 1${EMPTY}`],
    ['a present optional at its default', { maybe: false }, `2000${EMPTY}`],
    ['an empty nested message', { inner: Inner.create() }, `2a00${EMPTY}`],
    ['a packed list', { numbers: [1, 300] }, '320301ac02'],
    ['empty list elements', { inners: [Inner.create(), Inner.create({ b: 1 })] }, `${EMPTY}3a003a021001`],
    [
      'map entries leave out defaults',
      {
        words: new Map([
          ['k', ''],
          ['', 'v'],
        ]),
      },
      `${EMPTY}42030a016b42031201 76`,
    ],
    ['a selected case at its default', { kind: { $case: 'on', on: false } }, `${EMPTY}5000`],
    ['a 64-bit number as text', { id: '9223372036854775807' }, `${EMPTY}70ffffffffffffffff7f`],
    ['a double', { ratio: -1 }, `${EMPTY}79000000000000f0bf`],
    ['a two-byte tag', { data: hex('ff') }, `${EMPTY}a20601ff`],
  ])('%s', (_, partial, expected) => {
    const text = encoded(partial);
    expect(text).toBe(expected.replaceAll(' ', ''));
    expect(Sample.decode(hex(text))).toEqual(Sample.create(partial));
  });
});

describe('decoding', () => {
  it.each<[string, string, Partial<Sample>]>([
    ['nothing', '', {}],
    ['an enumeration number without a name', '1809', { outcome: 9 }],
    ['a field with another wire type is skipped', '0805 1001', { flag: true }],
    ['tag 0 ends the message', '1001 00 1801', { flag: true }],
    ['the end of a group ends the message', '1001 0c 1801', { flag: true }],
    ['a group is skipped whole', '1b 0805 1c 1001', { flag: true }],
    ['a list in both forms', '3001 32020203 3004', { numbers: [1, 2, 3, 4] }],
    ['a repeated single message replaces', '2a030a0161 2a021007', { inner: { a: '', b: 7 } }],
    ['the last case wins', '5001 5805', { kind: { $case: 'size', size: 5 } }],
    ['a text entry without its value stays', '42030a016b', { words: new Map([['k', '']]) }],
    ['a message entry without its value goes', '4a030a016b', {}],
    ['the largest exact number', '68ffffffffffffff0f', { big: Number.MAX_SAFE_INTEGER }],
  ])('%s', (_, input, expected) => {
    expect(Sample.decode(hex(input))).toEqual(Sample.create(expected));
  });

  it.each([
    ['a number beyond the exact ones', '688080808080808010'],
    ['input that ends inside a field', '0a05 6162'],
    ['a wire type that does not exist', '0e'],
  ])('fails on %s', (_, input) => {
    expect(() => Sample.decode(hex(input))).toThrow();
  });

  it('goes on behind a nested message that ended early', () => {
    expect(Sample.decode(hex('2a03 00 1001'))).toEqual(Sample.create({ inner: Inner.create(), flag: true }));
  });
});

it('completes partial records without sharing their lists', () => {
  const numbers = [1];
  const record = Sample.create({ numbers, inner: { a: 'x' } as Of<typeof Inner>, parts: new Map([['gone', undefined as never]]) });
  expect(record).toMatchObject({ text: '', inner: { a: 'x', b: 0 }, parts: new Map() });
  expect(record.numbers).not.toBe(numbers);
  expect('maybe' in record || 'kind' in record).toBe(false);
});

it('carries messages that contain themselves', () => {
  const tree = Branch.create({ title: 'a', children: [{ title: 'b', children: [] }] });
  expect(Branch.decode(new BinaryReader(Branch.encode(tree, new BinaryWriter()).finish()))).toEqual(tree);
});

it('names enumeration numbers in both directions', () => {
  expect([Outcome.OUTCOME_OK, Outcome[1], Outcome.UNRECOGNIZED, Outcome[9]]).toEqual([1, 'OUTCOME_OK', -1, undefined]);
});
