import type { FileEditing } from './file-editing.ts';
import type { KeptEditState } from './kept-edit.ts';

/** What the page of a file knows of its editor. */

export type FileEditorState =
  | { readonly status: 'closed' | 'loading' }
  | { readonly status: 'ready' | 'saving'; readonly editing: FileEditing }
  /** It couldn't be opened. */
  | { readonly status: 'error'; readonly message: string };

/** For an editing that outlives the page. */
export function fileEditorState({ draft, loading, saving, failure }: KeptEditState<{ readonly editing: FileEditing }>): FileEditorState {
  if (draft) return { status: saving ? 'saving' : 'ready', editing: draft.editing };
  if (loading) return { status: 'loading' };
  return failure === null ? { status: 'closed' } : { status: 'error', message: failure };
}

/** A file whose text can be edited. */
export interface EditableResource {
  readonly resourceId: string;
  /** "plain" for a text that is edited as it stands, any other for a document in Markdown. */
  readonly editFormat?: string | undefined;
}

export interface FileEditorControls {
  readonly state: FileEditorState;
  /** The text isn't the one that was opened. */
  readonly dirty: boolean;
  readonly history: { readonly canUndo: boolean; readonly canRedo: boolean; readonly onUndo: () => void; readonly onRedo: () => void };
  readonly onStart: (resource: EditableResource) => void;
  readonly onSave: () => void;
  /** Asks first when something would be lost. */
  readonly onCancel: () => void;
}
