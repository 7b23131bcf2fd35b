import { later } from '../rows.ts';

export const memory = {
  memoryFile: {
    list: later.request(),
    detail: later.request(),
    artifactVersions: later.request(),
    delete: later.request(),
  },
  /** The one namespace whose requests reject instead of answering failure records. */
  memoryImport: {
    getOptions: later.request(),
    prepareAgent: later.request(),
    discardAgentDraft: later.request(),
    cancel: later.request(),
    startAgent: later.request(),
    getPasteConfig: later.request(),
    submitPaste: later.request('batchId', 'content'),
    getSnapshot: later.request(),
    onChanged: later.push(),
  },
};
