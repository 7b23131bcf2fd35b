import { beforeEach, expect, it, vi } from 'vitest';
import { DictationLine, HearDictationRequest, RecognisedDictation } from '../../../common/dictation-line.ts';
import { type RuntimeEvent, Status } from '../../../common/service.ts';
import { type DictationEvent, DictationIssueCode, DictationPhase } from '../../../common/services/dictation.ts';
import type { MicrophoneListener } from '../capture/microphone-tap.ts';
import { dictationMethods } from './dictation.ts';

const { recognise, hear } = DictationLine.methods;

let microphone: MicrophoneListener | undefined;
let answer: (event: RuntimeEvent) => void;
let hasLine: boolean;
let status: number;
let sent: { bytes: number; isLast: boolean }[];
let told: string[];
let end: () => void;
let cancel: () => void;
let sessionId: string;

const recognised = (news: Partial<RecognisedDictation> = {}) =>
  answer({ event: 0, payload: recognise.answer.encode(RecognisedDictation.create(news)).finish() });
const speak = () => microphone?.pcm(new Uint8Array(100));

const methods = dictationMethods({
  session: { id: 'session', onChange: () => () => {} },
  captureHost: () => ({
    hearMicrophone(listener) {
      microphone = listener;
      return () => {
        microphone = undefined;
      };
    },
  }),
  line: {
    subscribe(_service, _method, _payload, emit) {
      answer = emit;
      hasLine = true;
      return () => {
        hasLine = false;
      };
    },
    async call(_service, method, payload) {
      const { pcm, isLast } = HearDictationRequest.decode(payload);
      if (method === hear.id) sent.push({ bytes: pcm.length, isLast });
      return { status };
    },
  },
});

const describe = ({ event }: DictationEvent): string => {
  switch (event?.$case) {
    case 'started':
      sessionId = event.started.sessionId;
      return 'started';
    case 'phaseChanged':
      return String(DictationPhase[event.phaseChanged.phase]).replace('DICTATION_PHASE_', '');
    case 'transcript':
      return `${event.transcript.committedText}|${event.transcript.partialText}`;
    case 'ended':
      return String(DictationIssueCode[event.ended.issueCode]).replace('DICTATION_ISSUE_CODE_', '');
    default:
      return '?';
  }
};

beforeEach(() => {
  [status, sent, told, end] = [Status.OK, [], [], vi.fn()];
  cancel = methods.start!({}, (event) => void told.push(describe(event)), undefined, end);
});

it('records once the service has taken the session, sends what came before too, and ends when all is recognised', async () => {
  speak();
  speak();
  expect(told).toEqual(['started']);
  recognised();
  expect(told.at(-1)).toBe('RECORDING');
  await vi.waitFor(() => expect(sent).toEqual([{ bytes: 200, isLast: false }]));
  recognised({ partialText: 'the meat' });
  expect(await methods.stop!({ sessionId }, undefined)).toMatchObject({ error: 0 });
  expect(microphone).toBeUndefined();
  await vi.waitFor(() => expect(sent.at(-1)).toEqual({ bytes: 0, isLast: true }));
  recognised({ committedText: 'the meeting', issueCode: DictationIssueCode.DICTATION_ISSUE_CODE_OK });
  expect(told.slice(2)).toEqual(['|the meat', 'STOPPING', 'the meeting|', 'OK']);
  expect(end).toHaveBeenCalledTimes(1);
  expect(hasLine).toBe(false);
});

it.each<[string, () => void, string]>([
  ['the line is lost', () => answer({ event: 2, status: Status.UNREACHABLE }), 'RECOGNIZER_UNAVAILABLE'],
  ['the microphone fails', () => microphone?.failed(), 'CAPTURE_INTERRUPTED'],
  ['the service takes no more sound', () => speak(), 'RECOGNIZER_UNAVAILABLE'],
])('frees the microphone and says why when %s', async (_, fail, issue) => {
  recognised();
  status = Status.FAILED;
  fail();
  await vi.waitFor(() => expect(told.at(-1)).toBe(issue));
  expect([microphone, hasLine]).toEqual([undefined, false]);
});

it('tells nothing more once it is cancelled', () => {
  recognised();
  cancel();
  expect([microphone, hasLine, told]).toEqual([undefined, false, ['started']]);
  expect(methods.stop!({ sessionId }, undefined)).toMatchObject({ error: 1 });
});
