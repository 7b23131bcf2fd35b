/**
 * Structured values as text: what `JSON` loses (byte arrays, `undefined`, maps, dates, big and special numbers)
 * crosses unchanged. Byte arrays from `LARGE_BYTES` on are handed to `extract` and travel by another road.
 */

export const LARGE_BYTES = 64 * 1024;

/** The one key of a packed special value, which holds its kind and content. Records that have such a key themselves are packed as well. */
const MARK = '$zelu';

export function packValue(value: unknown, extract?: (bytes: Uint8Array) => number): string {
  return JSON.stringify(pack(value, extract)) ?? 'null';
}

export function unpackValue(text: string, extracted: readonly Uint8Array[] = []): unknown {
  return unpack(JSON.parse(text), extracted);
}

const marked = (kind: string, content?: unknown) => ({ [MARK]: [kind, content] });

function pack(value: unknown, extract: ((bytes: Uint8Array) => number) | undefined): unknown {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return value;
    case 'number':
      return Number.isFinite(value) && !Object.is(value, -0) ? value : marked('number', Object.is(value, -0) ? '-0' : String(value));
    case 'undefined':
      return marked('undefined');
    case 'bigint':
      return marked('bigint', String(value));
    case 'object':
      break;
    default:
      throw new TypeError(`A ${typeof value} can't cross between page and main process`);
  }
  if (value === null) return null;
  if (Array.isArray(value)) return value.map((element) => pack(element, extract));
  if (value instanceof Uint8Array) {
    return extract && value.length >= LARGE_BYTES ? marked('extracted', extract(value)) : marked('bytes', toBase64(value));
  }
  if (value instanceof ArrayBuffer) return marked('buffer', pack(new Uint8Array(value), extract));
  if (value instanceof Map)
    return marked(
      'map',
      [...value].map((entry) => pack(entry, extract)),
    );
  if (value instanceof Set)
    return marked(
      'set',
      [...value].map((element) => pack(element, extract)),
    );
  if (value instanceof Date) return marked('date', value.getTime());
  const entries = Object.entries(value).flatMap(([key, member]) => (member === undefined ? [] : [[key, pack(member, extract)]]));
  return MARK in value ? marked('record', entries) : Object.fromEntries(entries);
}

function unpack(value: unknown, extracted: readonly Uint8Array[]): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map((element) => unpack(element, extracted));
  if (!(MARK in value)) return unpackRecord(Object.entries(value), extracted);
  const [kind, content] = (value as Record<string, [string, never]>)[MARK] as [string, never];
  switch (kind) {
    case 'undefined':
      return undefined;
    case 'number':
      return Number(content);
    case 'bigint':
      return BigInt(content);
    case 'bytes':
      return fromBase64(content);
    case 'extracted':
      return extracted[content];
    case 'buffer':
      return (unpack(content, extracted) as Uint8Array).slice().buffer;
    case 'map':
      return new Map(unpack(content, extracted) as [unknown, unknown][]);
    case 'set':
      return new Set(unpack(content, extracted) as unknown[]);
    case 'date':
      return new Date(content);
    case 'record':
      return unpackRecord(content, extracted);
    default:
      throw new TypeError(`Unknown packed value "${kind}"`);
  }
}

function unpackRecord(entries: readonly [string, unknown][], extracted: readonly Uint8Array[]): Record<string, unknown> {
  return Object.fromEntries(entries.map(([key, member]) => [key, unpack(member, extracted)]));
}

const CHUNK = 0x8000;

export function toBase64(bytes: Uint8Array): string {
  let text = '';
  for (let at = 0; at < bytes.length; at += CHUNK) text += String.fromCharCode(...bytes.subarray(at, at + CHUNK));
  return btoa(text);
}

export function fromBase64(text: string): Uint8Array {
  return Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0));
}
