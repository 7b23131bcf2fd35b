import type { Protocol } from 'devtools-protocol';

type Preview = Protocol.Runtime.ObjectPreview;

/** A description says enough of everything else, such as dates and elements. */
const SHOWS_MEMBERS = new Set<string | undefined>([undefined, 'array', 'map', 'set', 'error']);
/** An error's description has these already. */
const ERROR_MEMBERS = ['stack', 'message'];

/** A value of a page as a person wants to read it. Of a record, DevTools tells the first few members. */
export function describeValue({ type, value, unserializableValue, description, preview }: Protocol.Runtime.RemoteObject): string {
  if (type === 'string') return value;
  if (type === 'function') return '[function]';
  return preview ? describeRecord(preview) : (unserializableValue ?? description ?? String(value));
}

function describeRecord({ subtype, description = '', properties, entries, overflow }: Preview): string {
  if (!SHOWS_MEMBERS.has(subtype)) return description;
  const members = entries?.map(describeEntry) ?? properties.flatMap((property) => describeProperty(property, subtype));
  if (overflow) members.push('…');
  const isList = subtype === 'array';
  const title = isList || description === 'Object' ? '' : description;
  if (title && members.length === 0) return title;
  return `${title && `${title} `}${isList ? `[${members.join(', ')}]` : `{${members.join(', ')}}`}`;
}

function describeProperty({ name, type, value = '' }: Protocol.Runtime.PropertyPreview, owner: string | undefined): string | [] {
  if (owner === 'error' && ERROR_MEMBERS.includes(name)) return [];
  const text = type === 'string' ? JSON.stringify(value) : type === 'function' ? '[function]' : value;
  return owner === 'array' ? text : `${name}: ${text}`;
}

const describeEntry = ({ key, value }: Protocol.Runtime.EntryPreview): string =>
  key ? `${describeMember(key)} => ${describeMember(value)}` : describeMember(value);

function describeMember(preview: Preview): string {
  if (preview.type === 'string') return JSON.stringify(preview.description);
  return preview.type === 'object' ? describeRecord(preview) : (preview.description ?? preview.type);
}
