import { bool, bytes, message, type Of, plain, string } from './messages.ts';
import { call, service, stream } from './service.ts';
import { DictationIssueCode } from './services/dictation.ts';

/** How a device that dictates and the service talk with each other. Pages and main process see none of this. */

/** The device names the session. */
export const RecogniseDictationRequest = message('RecogniseDictationRequest', { session: plain(1, string) });

/** The first one, without any text, says that the service has taken the session. */
export const RecognisedDictation = message('RecognisedDictation', {
  /** All that has become final. */
  committedText: plain(1, string),
  /** Follows it, and may still change. */
  partialText: plain(2, string),
  /** Not 0 where nothing follows. */
  issueCode: plain(3, DictationIssueCode),
  message: plain(4, string),
});
export type RecognisedDictation = Of<typeof RecognisedDictation>;

export const HearDictationRequest = message('HearDictationRequest', {
  session: plain(1, string),
  /** 16-bit samples, mono, 16,000 a second. */
  pcm: plain(2, bytes),
  isLast: plain(3, bool),
});

const Nothing = message('Nothing', {});

export const DictationLine = service(1006, 'DictationLine', {
  /** Nothing more is recognised once this is cancelled. */
  recognise: stream(1, RecogniseDictationRequest, RecognisedDictation),
  hear: call(2, HearDictationRequest, Nothing),
});
