import { useEffect } from 'react';
import { captureRendererException } from '../../analytics/analytics.ts';
import { useSignedInAccountId } from '../../server/auth-state.tsx';
import { useLatest } from '../../use-latest.ts';
import { fileEdit } from './file-edit.ts';
import { type EditableResource, type FileEditorControls, fileEditorState } from './file-editor-controls.ts';
import { useKeptEdit } from './kept-edit.ts';

export interface TextEditorOptions {
  /** The file that the page shows. */
  readonly resourceId: string | undefined;
  /** Another action of the page is at work, beside which none begins. */
  readonly isBusy: boolean;
  readonly refreshDetail: () => Promise<unknown>;
  readonly onEditAction?: ((action: 'edit_started' | 'edits_saved') => void) | undefined;
  /** The whole text of the file, if the preview has read this very revision. */
  readonly getLoadedText: (resourceId: string, revisionKey: string) => string | undefined;
}

/** The editing of the file that a page shows, and whether it is at work. A text that was changed is still there when the user comes back. */
export function useTextEditorControls(options: TextEditorOptions): { controls: FileEditorControls; busy: 'edit' | 'save' | null } {
  const edit = fileEdit(useSignedInAccountId(), options.resourceId ?? '');
  const kept = useKeptEdit(edit);
  const { draft, loading, saving, progress } = kept;
  const latest = useLatest(options);
  useEffect(
    () =>
      edit.saved.add(() => {
        const { onEditAction, refreshDetail } = latest.current;
        onEditAction?.('edits_saved');
        refreshDetail().catch((failure: unknown) => captureRendererException(failure, { error_origin: 'file-refresh' }));
      }),
    [edit, latest],
  );

  const onStart = async ({ resourceId, editFormat }: EditableResource) => {
    const { isBusy, getLoadedText, onEditAction } = latest.current;
    if (isBusy || edit.getSnapshot().draft) return;
    await edit.start({ editFormat, getLoadedText: (revisionKey) => getLoadedText(resourceId, revisionKey) });
    if (edit.getSnapshot().draft) onEditAction?.('edit_started');
  };
  const onSave = async () => {
    if (!latest.current.isBusy) await edit.save();
  };

  return {
    busy: saving ? 'save' : loading ? 'edit' : null,
    controls: {
      state: fileEditorState(kept),
      dirty: progress.isChanged,
      history: { ...progress, onUndo: () => draft?.editing.undo(), onRedo: () => draft?.editing.redo() },
      onStart,
      onSave,
      onCancel: edit.cancel,
    },
  };
}
