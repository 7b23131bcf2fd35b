import type { BridgeResult } from '../../common/bridge-result.ts';
import type { TextCorrection, TextCorrectionAnswer } from '../../common/text-correction.ts';
import { later, request } from '../rows.ts';

export const dictation = {
  dictation: {
    start: later.request(),
    stop: later.request<() => void>(),
    cancel: later.request<() => void>(),
    onTranscript: later.push(),
    onLevel: later.push(),
    onDiagnostics: later.push(),
    onError: later.push(),
    onStopped: later.push(),
  },
  dictionary: {
    /** Lets the user save the text as a file. */
    exportCsv: request<(file: { csv: string; defaultFileName?: string }) => BridgeResult<{ path: string }>>(),
    correctText: request<(correction: TextCorrection) => TextCorrectionAnswer>(),
  },
};
