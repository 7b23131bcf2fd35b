import { later } from '../rows.ts';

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
    exportCsv: later.request(),
    correctText: later.request(),
  },
};
