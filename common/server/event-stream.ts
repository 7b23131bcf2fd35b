/** Reads streams of server-sent events. */

export interface EventStreamMessage {
  /** "message" where the server names none. */
  readonly event: string;
  readonly data: string;
  readonly id?: string;
}

export interface ReadingOptions {
  /** Called first, whatever the status of the answer. */
  readonly onOpen?: () => void;
  /** The longest silence between two pieces of the body; without a limit where it isn't above 0. */
  readonly staleTimeoutMs?: number;
  /** Ends the reading. The client has let go of its own signal once the answer has begun. */
  readonly signal?: AbortSignal;
}

type Consumer = (message: EventStreamMessage) => void;

class StaleStreamError extends Error {
  override readonly name = 'StaleStreamError';
}

/** Whether a stream failed because nothing came for too long. */
export const isStaleStreamError = (failure: unknown): boolean => failure instanceof StaleStreamError;

/** Hands on every message of a body, in order, until the body ends. Whatever else ends the reading closes the connection. */
export async function consumeSse(
  response: Response,
  onMessage: Consumer,
  { onOpen, staleTimeoutMs, signal }: ReadingOptions = {},
): Promise<void> {
  const reader = response.body?.getReader();
  const cancel = (reason: unknown) => void reader?.cancel(reason).catch(() => {});
  const onAbort = () => cancel(signal?.reason);
  signal?.addEventListener('abort', onAbort);
  try {
    signal?.throwIfAborted();
    onOpen?.();
    if (!response.ok) throw new Error(`SSE request failed with HTTP ${response.status}`);
    if (!reader) throw new Error('SSE response does not expose a readable body');
    const decoder = new TextDecoder();
    const frames = new Frames();
    for (let done = false; !done; ) {
      const chunk = await readOrStale(reader, staleTimeoutMs);
      // A cancelled body ends like a complete one.
      signal?.throwIfAborted();
      done = chunk.done;
      flushFrames(frames, decoder.decode(chunk.value, { stream: !done }), onMessage);
    }
    const { rest } = frames;
    if (rest.trim()) parseFrame(rest, onMessage);
  } catch (failure) {
    cancel(failure);
    throw failure;
  } finally {
    signal?.removeEventListener('abort', onAbort);
  }
}

type Reader = ReadableStreamDefaultReader<Uint8Array>;

async function readOrStale(reader: Reader, staleTimeoutMs = 0): ReturnType<Reader['read']> {
  if (!(staleTimeoutMs > 0)) return reader.read();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const staleness = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new StaleStreamError(`The stream was silent for ${staleTimeoutMs} ms`)), staleTimeoutMs);
  });
  try {
    return await Promise.race([reader.read(), staleness]);
  } finally {
    clearTimeout(timer);
  }
}

/** An empty line between two line ends of the same kind. */
const SEPARATOR = /\n\n|\r\n\r\n/;

/**
 * Splits a growing text into frames. An unfinished frame stays in pieces, and only the newest is searched: to search
 * the whole text each time would copy a large frame for every piece that comes.
 */
class Frames {
  #pieces: string[] = [];
  /** The last characters, with which a separator may have begun. */
  #end = '';

  get rest(): string {
    return this.#pieces.join('');
  }

  /** Answers the frames that this text completes. */
  add(text: string): string[] {
    this.#pieces.push(text);
    const searched = this.#end + text;
    const frames = SEPARATOR.test(searched) ? this.rest.split(SEPARATOR) : [searched];
    const unfinished = frames.pop() ?? '';
    if (frames.length > 0) this.#pieces = [unfinished];
    this.#end = unfinished.slice(-3);
    return frames;
  }
}

function flushFrames(frames: Frames, text: string, onMessage: Consumer): void {
  for (const frame of frames.add(text)) parseFrame(frame, onMessage);
}

function parseFrame(frame: string, onMessage: Consumer): void {
  let event = '';
  let id: string | undefined;
  const data: string[] = [];
  for (const line of frame.split(/\r?\n/)) {
    const [, name, value = ''] = /^([^:]*)(?:: ?(.*))?$/s.exec(line) ?? [];
    if (name === 'event') event = value;
    else if (name === 'id') id = value;
    else if (name === 'data') data.push(value);
  }
  if (data.length > 0) onMessage({ event: event || 'message', data: data.join('\n'), id });
}
