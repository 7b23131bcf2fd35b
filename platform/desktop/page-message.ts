import type { PageMessage } from './page/protocol.ts';

/** Reads what came from a page; undefined when it is no message. Whoever handles a channel checks its payload. */
export function readPageMessage(text: string): PageMessage | undefined {
  try {
    const message = JSON.parse(text);
    return hasShape(message) ? message : undefined;
  } catch {
    return undefined;
  }
}

function hasShape({ type, id, channel, payload, sizes }: Record<string, unknown>): boolean {
  if (type !== 'request' && type !== 'notice') return typeof type === 'string';
  if (typeof channel !== 'string' || typeof payload !== 'string') return false;
  return (
    type === 'notice' || (typeof id === 'number' && Array.isArray(sizes) && sizes.every((size) => Number.isSafeInteger(size) && size >= 0))
  );
}
