import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { CaptureIntake } from '../../common/capture-intake.ts';
import { FILE_PART_BYTES, FileIntake } from '../../common/file-intake.ts';
import { type Call, Status } from '../../common/service.ts';
import { type Implementation, StatusError } from '../../common/service-host.ts';
import type { Resource } from '../../common/services/resource/resource.ts';
import type { Timeline } from '../../common/services/timeline.ts';
import type { SignedInLine } from './signed-in-line.ts';

/** How long a capture waits for the answer of a service that has gone meanwhile. */
const ANSWER_DELAYS_MS = [1000, 2000, 4000];

const NO_CONTENT = new Uint8Array();

async function ask<Q, A>(line: SignedInLine, serviceId: number, method: Call<Q, A>, request: Q): Promise<A> {
  const { status, payload } = await line.call(serviceId, method.id, method.request.encode(request).finish());
  if (status !== Status.OK) throw new StatusError(status);
  return method.answer.decode(payload ?? NO_CONTENT);
}

/** Sends a file part by part, and answers the name of its upload. */
async function send(line: SignedInLine, content: Uint8Array): Promise<string> {
  const upload = randomUUID();
  for (let offset = 0; offset < content.length; offset += FILE_PART_BYTES) {
    const part = content.subarray(offset, offset + FILE_PART_BYTES);
    await ask(line, FileIntake.serviceId, FileIntake.methods.append, { upload, offset, content: part });
  }
  return upload;
}

/** Should another user sign in before all parts are sent, the service misses those before, and refuses the rest. */
export function fileMethods(line: SignedInLine): Implementation<typeof Resource, void> {
  return {
    async uploadResource({ content, ...fields }) {
      const upload = await send(line, content);
      const request = { upload, size: content.length, file: { ...fields, content: NO_CONTENT } };
      return ask(line, FileIntake.serviceId, FileIntake.methods.store, request);
    },
  };
}

/** Captures go the same way: a clip of an hour in one piece would hold up the live words. */
export function captureMethods(line: SignedInLine, answerDelays = ANSWER_DELAYS_MS): Implementation<typeof Timeline, void> {
  return {
    async uploadQuickCapture({ content, ...fields }) {
      const upload = await send(line, content);
      const request = { upload, size: content.length, capture: { ...fields, content: NO_CONTENT } };
      const store = () => ask(line, CaptureIntake.serviceId, CaptureIntake.methods.store, request);
      for (const delay of answerDelays) {
        try {
          return await store();
        } catch (failure) {
          // It may be stored already, with the answer lost.
          if ((failure as StatusError).status !== Status.UNREACHABLE) throw failure;
          await sleep(delay);
        }
      }
      return store();
    },
  };
}
