import { BinaryReader, BinaryWriter } from '@bufbuild/protobuf/wire';

/**
 * Service messages as tables. A message is declared once, with its type
 * inferred from the table:
 *
 *     export const ChatMessageTool = message('ChatMessageTool', {
 *       id: plain(1, string),
 *       status: plain(7, string),
 *     });
 *     export type ChatMessageTool = Of<typeof ChatMessageTool>;
 *
 * A message that contains itself names its type first, so that the compiler
 * has something to stand on:
 *
 *     export interface Branch { title: string; children: Branch[] }
 *     export const Branch: Message<Branch> = message('Branch', {
 *       title: plain(1, string),
 *       children: repeated(2, () => Branch),
 *     });
 *
 * Fields are written in the order in which they are declared.
 */

const VARINT = 0;
const FIXED64 = 1;
const LENGTH_DELIMITED = 2;
const END_GROUP = 4;

/** What a single value looks like on the wire and in memory. */
export interface ValueType<T> {
  readonly wireType: 0 | 1 | 2;
  /** What a plain field of this type holds when the wire says nothing. Messages have none. */
  readonly zero: T | undefined;
  isZero(value: T): boolean;
  read(reader: BinaryReader): T;
  write(writer: BinaryWriter, value: T): void;
  /** A value of this type from one that may lack fields or come in another form. */
  complete(value: unknown): T;
}

export interface Message<T> extends ValueType<T> {
  readonly name: string;
  encode(message: T, writer?: BinaryWriter): BinaryWriter;
  /** Reads `length` bytes from the reader's position, or the whole input. */
  decode(input: BinaryReader | Uint8Array, length?: number): T;
  /** A complete record: what `object` lacks is at its default. */
  fromPartial(object: Partial<T>): T;
  create(object?: Partial<T>): T;
}

/** The record type of a message. */
export type Of<M> = M extends Message<infer T> ? T : never;

// Values

function scalar<T extends string | number | boolean>(
  wireType: 0 | 1 | 2,
  zero: T,
  read: (reader: BinaryReader) => T,
  write: (writer: BinaryWriter, value: T) => void,
  convert: (value: unknown) => T,
): ValueType<T> {
  return { wireType, zero, isZero: (value) => value === zero, read, write, complete: convert };
}

function safeInteger(value: bigint | string): number {
  const number = Number(value);
  if (number > Number.MAX_SAFE_INTEGER) throw new Error('Value is larger than Number.MAX_SAFE_INTEGER');
  if (number < Number.MIN_SAFE_INTEGER) throw new Error('Value is smaller than Number.MIN_SAFE_INTEGER');
  return number;
}

export const string = scalar(
  LENGTH_DELIMITED,
  '',
  (r) => r.string(),
  (w, v) => w.string(v),
  String,
);
export const bool = scalar(
  VARINT,
  false as boolean,
  (r) => r.bool(),
  (w, v) => w.bool(v),
  Boolean,
);
export const int32 = scalar(
  VARINT,
  0,
  (r) => r.int32(),
  (w, v) => w.int32(v),
  Number,
);
export const uint32 = scalar(
  VARINT,
  0,
  (r) => r.uint32(),
  (w, v) => w.uint32(v),
  Number,
);
export const int64 = scalar(
  VARINT,
  0,
  (r) => safeInteger(r.int64()),
  (w, v) => w.int64(v),
  Number,
);
export const uint64 = scalar(
  VARINT,
  0,
  (r) => safeInteger(r.uint64()),
  (w, v) => w.uint64(v),
  Number,
);
export const double = scalar(
  FIXED64,
  0,
  (r) => r.double(),
  (w, v) => w.double(v),
  Number,
);

/** A 64-bit number carried as decimal text, for ids that may use all 64 bits. */
export const int64Text = scalar(
  VARINT,
  '0',
  (r) => String(r.int64()),
  (w, v) => w.int64(v),
  String,
);

export const bytes: ValueType<Uint8Array> = {
  wireType: LENGTH_DELIMITED,
  zero: new Uint8Array(0),
  isZero: (value) => value.length === 0,
  read: (reader) => reader.bytes(),
  write: (writer, value) => writer.bytes(value),
  complete: (value) => value as Uint8Array,
};

type Names = Readonly<Record<string, number>>;

/** Named numbers, readable in both directions. Numbers without a name stay themselves. */
export type Enumeration<N extends Names> = N & { readonly UNRECOGNIZED: -1 } & { readonly [value: number]: string } & ValueType<number>;

export function enumeration<const N extends Names>(names: N): Enumeration<N> {
  const result = Object.create(int32) as Record<string | number, string | number>;
  for (const [name, value] of Object.entries({ ...names, UNRECOGNIZED: -1 })) {
    result[name] = value;
    result[value] = name;
  }
  return Object.freeze(result) as Enumeration<N>;
}

// Fields

interface Member {
  readonly tag: number;
  read(reader: BinaryReader, record: Record<string, unknown>): void;
}

/** One entry of a message's table; `T` is the type of its member, `undefined` included when it may be missing. */
export interface Field<T, Missing extends boolean = false> {
  readonly missing: Missing;
  /** A fresh default; absent fields have none. */
  initial?(): T;
  members(name: string): Member[];
  write(writer: BinaryWriter, value: T | undefined): void;
  /** A copy with everything filled in, or `undefined` when there is nothing to keep. */
  complete(value: unknown): T | undefined;
}

type Lazy<T> = ValueType<T> | (() => ValueType<T>);

/** Lets a table name a message that is declared further down, or the message itself. */
function later<T>(type: Lazy<T>): () => ValueType<T> {
  return typeof type === 'function' ? type : () => type;
}

const tagOf = (number: number, wireType: number) => number * 8 + wireType;
const wireTypeOf = <T>(type: Lazy<T>) => (typeof type === 'function' ? LENGTH_DELIMITED : type.wireType);

/** Always holds a value; a default value is not written. */
export function plain<T extends string | number | boolean | Uint8Array>(number: number, type: ValueType<T>): Field<T> {
  const tag = tagOf(number, type.wireType);
  const zero = type.zero as T;
  return {
    missing: false,
    initial: () => zero,
    members: (name) => [
      {
        tag,
        read: (reader, record) => {
          record[name] = type.read(reader);
        },
      },
    ],
    write(writer, value) {
      if (value === undefined || type.isZero(value)) return;
      writer.uint32(tag);
      type.write(writer, value);
    },
    complete: (value) => (value === undefined || value === null ? zero : type.complete(value)),
  };
}

/** A value that may be missing, and every single nested message. A present default is written. */
export function optional<T>(number: number, type: Lazy<T>): Field<T, true> {
  const tag = tagOf(number, wireTypeOf(type));
  const resolve = later(type);
  return {
    missing: true,
    members: (name) => [
      {
        tag,
        read: (reader, record) => {
          record[name] = resolve().read(reader);
        },
      },
    ],
    write(writer, value) {
      if (value === undefined || value === null) return;
      writer.uint32(tag);
      resolve().write(writer, value);
    },
    complete: (value) => (value === undefined || value === null ? undefined : resolve().complete(value)),
  };
}

/** A list. Numbers are written packed, also when there are none, and read in both forms. */
export function repeated<T>(number: number, type: Lazy<T>): Field<T[]> {
  const wireType = wireTypeOf(type);
  const resolve = later(type);
  const single = tagOf(number, wireType);
  const packed = tagOf(number, LENGTH_DELIMITED);
  const isPacked = wireType !== LENGTH_DELIMITED;
  const members = (name: string): Member[] => {
    const one: Member = {
      tag: single,
      read: (reader, record) => {
        (record[name] as T[]).push(resolve().read(reader));
      },
    };
    if (!isPacked) return [one];
    const many: Member = {
      tag: packed,
      read(reader, record) {
        const end = reader.uint32() + reader.pos;
        while (reader.pos < end) (record[name] as T[]).push(resolve().read(reader));
      },
    };
    return [many, one];
  };
  return {
    missing: false,
    initial: () => [],
    members,
    write(writer, values = []) {
      if (isPacked) {
        writer.uint32(packed).fork();
        for (const value of values) resolve().write(writer, value);
        writer.join();
        return;
      }
      for (const value of values) {
        writer.uint32(single);
        resolve().write(writer, value);
      }
    },
    complete: (value) => ((value as unknown[] | undefined) ?? []).map((element) => resolve().complete(element)),
  };
}

/** A map from text keys to values, in the order in which they were added. */
export function map<T>(number: number, type: Lazy<T>): Field<Map<string, T>> {
  const tag = tagOf(number, LENGTH_DELIMITED);
  const resolve = later(type);
  const valueTag = tagOf(2, wireTypeOf(type));
  return {
    missing: false,
    initial: () => new Map(),
    members: (name) => [
      {
        tag,
        read(reader, record) {
          let key = '';
          let value = resolve().zero;
          readFields(reader, reader.uint32(), (entryTag) => {
            if (entryTag === tagOf(1, LENGTH_DELIMITED)) key = reader.string();
            else if (entryTag === valueTag) value = resolve().read(reader);
            else return false;
            return true;
          });
          if (value !== undefined) (record[name] as Map<string, T>).set(key, value);
        },
      },
    ],
    write(writer, entries = new Map()) {
      for (const [key, value] of entries) {
        writer.uint32(tag).fork();
        if (key !== '') writer.uint32(tagOf(1, LENGTH_DELIMITED)).string(key);
        if (!resolve().isZero(value)) {
          writer.uint32(valueTag);
          resolve().write(writer, value);
        }
        writer.join();
      }
    },
    complete(value) {
      const result = new Map<string, T>();
      for (const [key, entry] of (value as Map<string, unknown> | undefined) ?? []) {
        if (entry !== undefined) result.set(key, resolve().complete(entry));
      }
      return result;
    },
  };
}

type Case<T> = readonly [number: number, type: Lazy<T>];
/** The cases of an alternative, by name. */
export type Members = Readonly<Record<string, Case<unknown>>>;
type Selected<C extends Members> = {
  [K in keyof C & string]: { $case: K } & { [P in K]: C[K] extends Case<infer T> ? T : never };
}[keyof C & string];

/** One case of an alternative. */
export const member = <T>(number: number, type: Lazy<T>): Case<T> => [number, type];

/** At most one of several cases: `{ $case: 'created', created: … }`. The selected case is always written. */
export function oneOf<C extends Members>(cases: C): Field<Selected<C>, true> {
  type Value = Selected<C>;
  return {
    missing: true,
    members: (name) =>
      Object.entries(cases).map(([$case, [number, type]]) => ({
        tag: tagOf(number, wireTypeOf(type)),
        read: (reader, record) => {
          record[name] = { $case, [$case]: later(type)().read(reader) };
        },
      })),
    write(writer, value) {
      const selected = value && cases[value.$case];
      if (!selected) return;
      const [number, type] = selected;
      writer.uint32(tagOf(number, wireTypeOf(type)));
      later(type)().write(writer, (value as Record<string, unknown>)[value.$case]);
    },
    complete(value) {
      const { $case, [($case ?? '') as string]: content } = (value ?? {}) as Record<string, unknown>;
      const selected = cases[$case as string];
      if (!selected || content === undefined || content === null) return undefined;
      return { $case, [$case as string]: later(selected[1])().complete(content) } as Value;
    },
  };
}

// Messages

type Flat<T> = { [K in keyof T]: T[K] };
type RecordOf<F> = Flat<
  { [K in keyof F as F[K] extends { missing: true } ? never : K]: F[K] extends Field<infer T, boolean> ? T : never } & {
    [K in keyof F as F[K] extends { missing: true } ? K : never]?: F[K] extends Field<infer T, boolean> ? T | undefined : never;
  }
>;

/**
 * Reads tags until `length` bytes are used up. `take` reads the value of a tag that it knows; all others are skipped.
 * A tag of 0 or the end of a group ends the message there.
 */
function readFields(reader: BinaryReader, length: number, take: (tag: number) => boolean): void {
  const end = reader.pos + length;
  while (reader.pos < end) {
    const tag = reader.uint32();
    if (take(tag)) continue;
    if (tag === 0 || (tag & 7) === END_GROUP) return;
    reader.skip(tag & 7);
  }
}

// biome-ignore lint/suspicious/noExplicitAny: a table's fields differ in type; RecordOf recovers each of them
export function message<const F extends Readonly<Record<string, Field<any, boolean>>>>(name: string, fields: F): Message<RecordOf<F>> {
  type T = RecordOf<F>;
  type Loose = Record<string, unknown>;
  const table = Object.entries(fields) as [string, Field<unknown, boolean>][];
  const readers: Member['read'][] = [];
  const constants: Loose = {};
  const containers: [string, () => unknown][] = [];
  for (const [key, field] of table) {
    for (const { tag, read } of field.members(key)) readers[tag] = read;
    if (!field.initial) continue;
    const initial = field.initial();
    if (Array.isArray(initial) || initial instanceof Map) containers.push([key, field.initial]);
    else constants[key] = initial;
  }

  const empty = (): Loose => {
    const record = { ...constants };
    for (const [key, initial] of containers) record[key] = initial();
    return record;
  };

  const codec: Message<T> = {
    name,
    wireType: LENGTH_DELIMITED,
    zero: undefined,
    isZero: () => false,
    encode(record, writer = new BinaryWriter()) {
      for (const [key, field] of table) field.write(writer, (record as Loose)[key]);
      return writer;
    },
    decode(input, length) {
      const reader = input instanceof Uint8Array ? new BinaryReader(input) : input;
      const record = empty();
      readFields(reader, length ?? reader.len - reader.pos, (tag) => {
        const read = readers[tag];
        if (!read) return false;
        read(reader, record);
        return true;
      });
      return record as T;
    },
    fromPartial(object) {
      const record: Loose = {};
      for (const [key, field] of table) {
        const value = field.complete((object as Loose)[key]);
        if (value !== undefined) record[key] = value;
      }
      return record as T;
    },
    create: (object = {}) => codec.fromPartial(object),
    read: (reader) => codec.decode(reader, reader.uint32()),
    write(writer, record) {
      codec.encode(record, writer.fork()).join();
    },
    complete: (value) => codec.fromPartial(value as Partial<T>),
  };
  return codec;
}
