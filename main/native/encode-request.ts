import { setImmediate } from 'node:timers/promises';
import { BinaryWriter } from '@bufbuild/protobuf/wire';
import type { Message } from '../../common/messages.ts';

/** More than this is copied in steps: writing to much fresh memory at once would keep all other requests waiting. */
const STEP_BYTES = 1024 * 1024;

/** Leaves out large byte arrays of the message itself, to be put in their places afterwards. */
class PartWriter extends BinaryWriter {
  readonly parts: Uint8Array[] = [];
  #depth = 0;

  override fork(): this {
    this.#depth++;
    return super.fork();
  }

  override join(): this {
    this.#depth--;
    return super.join();
  }

  override bytes(value: Uint8Array): this {
    if (this.#depth > 0 || value.length <= STEP_BYTES) return super.bytes(value);
    this.uint32(value.length);
    this.parts.push(this.finish(), value);
    return this;
  }
}

/** The byte form of a request: at once, unless it holds a file. */
export function encodeRequest<Q>(type: Message<Q>, request: Q): Uint8Array | Promise<Uint8Array> {
  const writer = new PartWriter();
  type.encode(request, writer);
  const last = writer.finish();
  return writer.parts.length === 0 ? last : joinInSteps([...writer.parts, last]);
}

async function joinInSteps(parts: readonly Uint8Array[]): Promise<Uint8Array> {
  const joined = new Uint8Array(parts.reduce((size, { length }) => size + length, 0));
  let end = 0;
  for (const part of parts) {
    for (let at = 0; at < part.length; at += STEP_BYTES) {
      joined.set(part.subarray(at, at + STEP_BYTES), end + at);
      await setImmediate();
    }
    end += part.length;
  }
  return joined;
}
