import type { Store } from '../../store.ts';
import type { MarkdownEditing, TextEditing } from '../markdown-editor/editor-handle.ts';

interface EditedFile {
  /** The whole file with the last letter typed, and whether that is as it was opened. */
  readonly read: () => { readonly text: string; readonly pristine: boolean };
  readonly undo: () => void;
  readonly redo: () => void;
  readonly destroy: () => void;
}

/** A document in Markdown, with a field for its title above its text. */
export interface DocumentEditing extends EditedFile {
  readonly kind: 'document';
  /** In one line. */
  readonly title: Store<string>;
  readonly body: MarkdownEditing;
}

/** Any other text, as it stands in the file. */
export interface PlainTextEditing extends EditedFile {
  readonly kind: 'plain';
  readonly body: TextEditing;
}

/** The text of a file that is open for editing. It lives on while no page shows it. */
export type FileEditing = DocumentEditing | PlainTextEditing;
