import { later } from '../rows.ts';

export const files = {
  resource: {
    upload: later.request(),
    download: later.request(),
    exportPdf: later.request(),
    previewHtml: later.request(),
    readBytes: later.request(),
    screenshot: later.request(),
    detail: later.request(),
    delete: later.request(),
    versions: later.request(),
    activateVersion: later.request(),
    editStart: later.request(),
    updateContent: later.request(),
    editCommit: later.request(),
    editDiscard: later.request(),
    createShare: later.request(),
  },
};
