import type { Store } from '../../store.ts';
import type { BlockChange, MarkdownEditing, TextEditing } from '../markdown-editor/editor-handle.ts';

/** What was typed into a file, in a form that can be stored. It means something only with the text that was opened. */
export type FileChange =
  | { readonly kind: 'document'; readonly title: string; readonly body?: BlockChange | undefined }
  /** `start` and `end` are how many letters are the same before and after the text. */
  | { readonly kind: 'plain'; readonly start: number; readonly end: number; readonly text: string };

interface EditedFile {
  /** The whole file with the last letter typed, and whether that is as it was opened. */
  readonly read: () => { readonly text: string; readonly pristine: boolean };
  /** Quick also in a long text. Answers nothing where nothing was changed. */
  readonly readChange: () => FileChange | undefined;
  /** Goes on with a change of the same text. */
  readonly applyChange: (change: FileChange) => void;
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
