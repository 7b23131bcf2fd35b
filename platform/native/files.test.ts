import { expect, it } from 'vitest';
import { CaptureIntake } from '../../common/capture-intake.ts';
import { FILE_PART_BYTES } from '../../common/file-intake.ts';
import { Status } from '../../common/service.ts';
import { TimelineCapture, UploadQuickCaptureRequest, UploadQuickCaptureResponse } from '../../common/services/timeline.ts';
import { captureMethods } from './files.ts';
import type { SignedInLine } from './signed-in-line.ts';

const { store } = CaptureIntake.methods;

/** Uploads a capture of three parts; the service answers its last requests with these statuses. */
async function upload(...statuses: number[]) {
  const uploads: string[] = [];
  let parts = 0;
  const call: SignedInLine['call'] = async (serviceId, _, payload) => {
    if (serviceId !== CaptureIntake.serviceId) {
      parts++;
      return { status: Status.OK };
    }
    uploads.push(store.request.decode(payload).upload);
    const capture = TimelineCapture.create({ captureId: 'a' });
    return { status: statuses.shift() ?? Status.OK, payload: UploadQuickCaptureResponse.encode({ error: '', capture }).finish() };
  };
  const methods = captureMethods({ call } as SignedInLine, [1, 1]);
  const request = UploadQuickCaptureRequest.create({ chatId: '7', content: new Uint8Array(2 * FILE_PART_BYTES + 1) });
  const answer = await Promise.resolve(methods.uploadQuickCapture?.(request)).catch((failure) => failure);
  return { answer, parts, uploads };
}

it('asks for the same capture again when the answer gets lost, and sends no part twice', async () => {
  const { answer, parts, uploads } = await upload(Status.UNREACHABLE, Status.UNREACHABLE);
  expect(answer).toMatchObject({ capture: { captureId: 'a' } });
  expect([parts, uploads.length, new Set(uploads).size]).toEqual([3, 3, 1]);
});

it('gives up when the service refuses the capture, or stays away', async () => {
  expect(await upload(Status.FAILED)).toMatchObject({ answer: { status: Status.FAILED }, uploads: { length: 1 } });
  expect(await upload(...Array(9).fill(Status.UNREACHABLE))).toMatchObject({ answer: { status: Status.UNREACHABLE } });
});
