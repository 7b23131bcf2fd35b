import { FileEditorActions } from '../../files/markdown-editor/file-editor-actions.tsx';
import { WorkspacePanelActions } from '../../ui/workspace/panel-actions.tsx';
import type { RecapEdit } from './use-recap-edit.ts';

/** Stands in the title bar while a recap is edited. */
export function RecapEditorActions({ edit: { draft, saving, progress, cancel, save } }: { edit: RecapEdit }) {
  if (!draft) return null;
  const { undo, redo } = draft.editing;
  return (
    <WorkspacePanelActions>
      <FileEditorActions
        status={saving ? 'saving' : 'ready'}
        history={{ ...progress, onUndo: undo, onRedo: redo }}
        onCancel={cancel}
        onSave={save}
      />
    </WorkspacePanelActions>
  );
}
