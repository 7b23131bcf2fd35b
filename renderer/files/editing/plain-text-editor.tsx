import { MarkdownEditor } from '../markdown-editor/markdown-editor.tsx';
import type { PlainTextEditing } from './file-editing.ts';

/** A text as it stands in its file. Its editor is placed like one for Markdown. */
export const PlainTextEditor = ({ editing, saving }: { editing: PlainTextEditing; saving: boolean }) => (
  <MarkdownEditor editing={editing.body} readOnly={saving} />
);
