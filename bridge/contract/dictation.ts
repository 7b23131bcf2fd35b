import type { BridgeResult } from '../../common/bridge-result.ts';
import type { DictationAudioSource, DictationDiagnostics, DictationFailure, DictationTranscript } from '../../common/dictation.ts';
import type { TextCorrection, TextCorrectionAnswer } from '../../common/text-correction.ts';
import { push, request } from '../rows.ts';

export const dictation = {
  dictation: {
    /** Answers when recording has begun. There is one dictation at a time in the whole application. */
    start: request<() => BridgeResult<{ audioSource: DictationAudioSource }>>(),
    /** Answers when all that was said is recognised. */
    stop: request<() => void>(),
    /** Recognises nothing more. */
    cancel: request<() => void>(),
    onTranscript: push<DictationTranscript>(),
    /** The peak of each 120 ms, from 0 to 1. */
    onLevel: push<number>(),
    onDiagnostics: push<DictationDiagnostics>(),
    onError: push<DictationFailure>(),
    /** The dictation has ended by itself, or after a stop. */
    onStopped: push(),
  },
  dictionary: {
    /** Lets the user save the text as a file. */
    exportCsv: request<(file: { csv: string; defaultFileName?: string }) => BridgeResult<{ path: string }>>(),
    correctText: request<(correction: TextCorrection) => TextCorrectionAnswer>(),
  },
};
