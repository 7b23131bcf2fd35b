import { useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { currentUser } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import type { FileEditorControls } from '../editing/file-editor-controls.ts';
import { type TextEditorOptions, useTextEditorControls } from '../editing/use-text-editor-controls.ts';
import { fileActionErrorMessage } from '../file-action-error.ts';
import type { AudioControls, FileAction, FileActionControls, MediaControls } from '../file-controls.ts';
import type { MediaDescriptor, ResourceActions } from '../file-view.ts';
import { downloadResource, exportResourcePdf, openResourceShareLink } from './resource-requests.ts';
import { useAudioPreviewControls } from './use-audio-preview-controls.ts';
import { useMediaPreviewControls } from './use-media-preview-controls.ts';

export interface FileResourceControlsOptions extends Pick<TextEditorOptions, 'resourceId' | 'refreshDetail' | 'onEditAction'> {
  readonly previewMedia: MediaDescriptor | undefined;
  /** With another number, the contents are read again. */
  readonly reloadNonce?: number;
}

export interface FileResourceControls {
  readonly resource: FileActionControls;
  readonly media: MediaControls;
  readonly audio: AudioControls;
  readonly editor: FileEditorControls;
}

const ACTIONS = {
  open: {
    run: ({ resourceId }: ResourceActions) => openResourceShareLink(resourceId),
    origin: 'file-open',
    failed: 'memory.files.open.failed',
  },
  download: {
    run: downloadResource,
    origin: 'file-download',
    saved: 'memory.files.download.saved',
    failed: 'memory.files.download.failed',
  },
  'export-pdf': {
    run: exportResourcePdf,
    origin: 'file-pdf-export',
    saved: 'memory.files.exportPdf.saved',
    failed: 'memory.files.exportPdf.failed',
  },
} as const;

/** All that can be done with the file of a page, one thing at a time. Another file needs a page of its own, by its key. */
export function useFileResourceControls(options: FileResourceControlsOptions): FileResourceControls {
  const { resourceId, previewMedia, refreshDetail, onEditAction, reloadNonce } = options;
  const [running, setRunning] = useState<keyof typeof ACTIONS | null>(null);
  const { controls: media, getLoadedText } = useMediaPreviewControls(previewMedia, reloadNonce);
  const audio = useAudioPreviewControls(() => latestBusy.current !== null);
  const ownBusy = running ?? (audio.state?.status === 'loading' ? 'audio' : null);
  const editor = useTextEditorControls({ resourceId, isBusy: ownBusy !== null, refreshDetail, onEditAction, getLoadedText });
  const busy: FileAction | null = ownBusy ?? editor.busy;
  const latestBusy = useLatest(busy);

  const run = (name: keyof typeof ACTIONS) => async (resource: ResourceActions) => {
    if (latestBusy.current) return;
    const action = ACTIONS[name];
    const isSameUser = currentUser();
    setRunning(name);
    try {
      const isSaved = await action.run(resource);
      if (isSaved && 'saved' in action && isSameUser()) notify.success(i18n.t(action.saved));
    } catch (failure) {
      captureRendererException(failure, { error_origin: action.origin });
      if (isSameUser()) notify.error(i18n.t(action.failed), { description: fileActionErrorMessage(failure) });
    }
    setRunning(null);
  };

  return {
    resource: { busy, onOpen: run('open'), onDownload: run('download'), onExportPdf: run('export-pdf') },
    media,
    audio,
    editor: editor.controls,
  };
}
