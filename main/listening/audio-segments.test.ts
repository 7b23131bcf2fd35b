import { beforeEach, expect, it, vi } from 'vitest';
import { idleAudioSegmentState } from '../../common/capture.ts';
import { TimelineCapture, type TimelineProxy, UploadQuickCaptureResponse } from '../../common/services/timeline.ts';
import { AudioSegments } from './audio-segments.ts';
import { CaptureRecords } from './capture-records.ts';
import type { LocalCapture } from './local-capture.ts';

type Uploading = ReturnType<TimelineProxy['uploadQuickCapture']>;

const SAVED = UploadQuickCaptureResponse.create({ capture: TimelineCapture.create() });
const CLIP = new Uint8Array(46);

let recorded: Uint8Array | null;
let states: string[];
let records: CaptureRecords;
let segments: AudioSegments;
const capture = { startAudioSegment: () => true, stopAudioSegment: () => recorded } as LocalCapture;
const uploadQuickCapture = vi.fn(async (_: object) => SAVED);

beforeEach(() => {
  recorded = CLIP;
  states = [];
  records = new CaptureRecords({ broadcast: () => {} });
  records.audioSegment.onChanged(({ phase, saveFailed }) => void states.push(saveFailed ? 'failed' : phase));
  Object.assign(records, { isSessionActive: true, sessionChatId: 42 });
  uploadQuickCapture.mockReset().mockResolvedValue(SAVED);
  segments = new AudioSegments({ records, capture, timeline: { uploadQuickCapture } });
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

/** Records a clip, and begins to save it with this outcome. */
function record(outcome: () => Uploading = async () => SAVED): void {
  uploadQuickCapture.mockImplementationOnce(outcome);
  segments.start();
  segments.stop();
}

/** An upload that goes on until it is refused by hand. */
function pending() {
  let refuse = () => {};
  const uploading: Uploading = new Promise((resolve) => (refuse = () => resolve(UploadQuickCaptureResponse.create({ error: 'full' }))));
  return { upload: () => uploading, refuse };
}

it('saves a clip in the chat that it was begun in', async () => {
  segments.start();
  records.sessionChatId = null;
  segments.stop();
  await segments.settled();
  expect(uploadQuickCapture).toHaveBeenCalledExactlyOnceWith({
    listeningId: '',
    chatId: '42',
    captureType: 'recording',
    fileName: 'Audio recording.wav',
    content: CLIP,
  });
  expect(states).toEqual(['recording', 'saving', 'idle']);
});

it('saves no silence of 44 bytes, and begins nothing without a session or while it saves', () => {
  recorded = new Uint8Array(44);
  record();
  expect([states, uploadQuickCapture.mock.calls.length]).toEqual([['recording', 'idle'], 0]);
  records.isSessionActive = false;
  segments.start();
  records.isSessionActive = true;
  recorded = CLIP;
  record(pending().upload);
  segments.start();
  expect(states.slice(2)).toEqual(['recording', 'saving']);
});

it.each<[string, () => Uploading]>([
  ['is refused', async () => UploadQuickCaptureResponse.create({ error: 'full', capture: TimelineCapture.create() })],
  ['gets an empty answer', async () => UploadQuickCaptureResponse.create()],
  ['finds no service', () => Promise.reject(new Error('status 4'))],
])('keeps a clip that %s until it is saved, also beyond the session', async (_, outcome) => {
  record(outcome);
  await segments.settled();
  records.isSessionActive = false;
  expect(records.audioSegment.value).toEqual({ ...idleAudioSegmentState, saveFailed: true });
  segments.retry();
  segments.retry();
  await segments.settled();
  expect(states).toEqual(['recording', 'saving', 'failed', 'saving', 'idle']);
  expect(uploadQuickCapture).toHaveBeenCalledTimes(2);
  segments.retry();
  expect(uploadQuickCapture).toHaveBeenCalledTimes(2);
});

it('gives a failed clip up for the next one', async () => {
  record(pending().upload);
  segments.discard();
  record(() => Promise.reject(new Error('status 4')));
  await segments.settled();
  segments.start();
  segments.retry();
  expect(uploadQuickCapture).toHaveBeenCalledTimes(2);
});

it('leaves nothing of a user who has signed out', async () => {
  const { upload, refuse } = pending();
  record(upload);
  segments.discard();
  refuse();
  await segments.settled();
  segments.start();
  segments.discard();
  segments.retry();
  expect(states).toEqual(['recording', 'saving', 'idle', 'recording', 'idle']);
  expect(uploadQuickCapture).toHaveBeenCalledOnce();
});

it('lets nobody who quits wait for ever', async () => {
  vi.useFakeTimers();
  record(pending().upload);
  const settled = expect(segments.settled()).rejects.toThrow('in time');
  await vi.advanceTimersByTimeAsync(5000);
  await settled;
  vi.useRealTimers();
});
