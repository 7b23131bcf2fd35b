import { type FileEditorControls, fileEditorState } from '../../files/editing/file-editor-controls.ts';
import { useKeptEdit } from '../../files/editing/kept-edit.ts';
import type { EditableDocument, MemoryDocumentEdit } from './document-edit.ts';

/** The editing of a document for its page, which may not have read it yet. */
export function useDocumentEditor<Document extends EditableDocument, Answer extends { readonly document: Document }>(
  edit: MemoryDocumentEdit<Document, Answer>,
  document: Document | undefined,
): FileEditorControls {
  const kept = useKeptEdit(edit);
  const { draft, progress } = kept;
  return {
    state: fileEditorState(kept),
    dirty: progress.isChanged,
    history: { ...progress, onUndo: () => draft?.editing.undo(), onRedo: () => draft?.editing.redo() },
    onStart: () => document && void edit.start(document),
    onSave: () => void edit.save(),
    onCancel: () => void edit.cancel(),
  };
}
