import { packValue, unpackValue } from '../../../common/clone.ts';
import type { PagePort } from '../../../common/page-port.ts';
import { BYTE_ROAD_PATH, type ChannelMessage, PAGE_MESSAGE_EVENT, SHELL_MESSAGE_EVENT, type ShellMessage } from './protocol.ts';

interface Waiting {
  readonly resolve: (value: unknown) => void;
  readonly reject: (failure: Error) => void;
  /** Byte arrays that wait until the main process names addresses for them. */
  readonly uploads: readonly Uint8Array[];
}

/** Fetches byte arrays from their one-time addresses, one after another: each piece is copied as it comes, so that the page never stands still for a whole array. */
async function download(tokens: readonly string[]): Promise<Uint8Array[]> {
  const arrays: Uint8Array[] = [];
  for (const token of tokens) {
    const response = await fetch(BYTE_ROAD_PATH + token);
    if (!response.ok || !response.body) throw new Error('The bytes have gone');
    const bytes = new Uint8Array(Number(response.headers.get('Content-Length')));
    const reader = response.body.getReader();
    let at = 0;
    for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
      bytes.set(piece.value, at);
      at += piece.value.length;
    }
    if (at !== bytes.length) throw new Error('The bytes ended early');
    arrays.push(bytes);
  }
  return arrays;
}

/** A Blob crosses to the network process at once, a plain byte array is copied piece by piece. */
async function upload(uploads: readonly Uint8Array[], tokens: readonly string[]): Promise<void> {
  await Promise.all(
    uploads.map((bytes, index) =>
      fetch(BYTE_ROAD_PATH + tokens[index], { method: 'POST', body: new Blob([bytes as Uint8Array<ArrayBuffer>]) }),
    ),
  );
}

/** The page's end of the messaging. The shell hands it to the bridge script. */
function createPagePort(): PagePort {
  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, Set<{ listener: (value: never) => void }>>();
  /** Pushes of one channel keep their order although large ones take longer. */
  const slowPushes = new Map<string, Promise<void>>();
  let nextId = 1;

  const send = (message: ChannelMessage) =>
    void window.dispatchEvent(new CustomEvent(PAGE_MESSAGE_EVENT, { detail: JSON.stringify(message) }));

  async function settle(id: number, answer: () => unknown): Promise<void> {
    const request = waiting.get(id);
    try {
      const value = await answer();
      request?.resolve(value);
    } catch (failure) {
      request?.reject(failure as Error);
    }
    waiting.delete(id);
  }

  function deliver(channel: string, value: unknown): void {
    for (const { listener } of [...(listeners.get(channel) ?? [])]) {
      try {
        listener(value as never);
      } catch (failure) {
        reportError(failure);
      }
    }
  }

  function push({ channel, payload, tokens }: Extract<ShellMessage, { type: 'push' }>): void {
    const before = slowPushes.get(channel);
    if (!before && tokens.length === 0) return deliver(channel, unpackValue(payload));
    const delivered = Promise.all([download(tokens), before])
      .then(([large]) => deliver(channel, unpackValue(payload, large)))
      .catch((failure) => console.error('A push could not be read:', failure))
      .finally(() => {
        if (slowPushes.get(channel) === delivered) slowPushes.delete(channel);
      });
    slowPushes.set(channel, delivered);
  }

  window.addEventListener(SHELL_MESSAGE_EVENT, (event) => {
    const message = JSON.parse((event as CustomEvent<string>).detail) as ShellMessage;
    switch (message.type) {
      case 'push':
        return push(message);
      case 'collect':
        return void upload(waiting.get(message.id)?.uploads ?? [], message.tokens).catch((failure) =>
          settle(message.id, () => Promise.reject(failure)),
        );
      case 'answer':
        return void settle(message.id, async () => unpackValue(message.payload, await download(message.tokens)));
      case 'refusal':
        return void settle(message.id, () => Promise.reject(new Error(message.message)));
    }
  });

  return {
    request: (channel, payload) =>
      new Promise((resolve, reject) => {
        const id = nextId++;
        const uploads: Uint8Array[] = [];
        const text = packValue(payload, (bytes) => uploads.push(bytes) - 1);
        waiting.set(id, { resolve, reject, uploads });
        send({ type: 'request', id, channel, payload: text, sizes: uploads.map((bytes) => bytes.length) });
      }),
    notice: (channel, payload) => send({ type: 'notice', channel, payload: packValue(payload) }),
    listen(channel, listener) {
      const entry = { listener };
      const entries = listeners.get(channel) ?? new Set();
      listeners.set(channel, entries.add(entry));
      return () => void entries.delete(entry);
    },
  };
}

export const port = createPagePort();
