import { sameEnds } from '../../../common/common-lines.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { isReadableMarkdown } from '../../content/markdown/markdown.tsx';
import { Store } from '../../store.ts';
import type { EditorProgress } from '../markdown-editor/editor-handle.ts';
import { replaceDocument, splitDocumentTitle } from './document-title.ts';
import type { DocumentEditing, FileChange, FileEditing, PlainTextEditing } from './file-editing.ts';
import { createPlainText } from './plain-text-editing.ts';
import { separateWrittenForm } from './written-form.ts';

type OnProgress = (progress: EditorProgress) => void;

/** The editor of documents takes seconds to open a longer one. */
const LONGEST_DOCUMENT = 64 * 1024;

/** Opens the text of a file in the editor that fits. `isReadable` says whether it can be parsed in reasonable time. */
export function createFileEditing(
  file: string,
  editFormat: string | undefined,
  onProgress: OnProgress,
  isReadable = isReadableMarkdown,
): Promise<FileEditing> {
  const isDocument = editFormat !== 'plain' && file.length <= LONGEST_DOCUMENT && isReadable(file);
  return isDocument ? createDocumentEditing(file, onProgress) : Promise.resolve(createPlainTextEditing(file, onProgress));
}

/** The changed part of a text that isn't there any more. */
export async function writeFileChange(change: FileChange): Promise<string> {
  const editing = await createFileEditing('', change.kind, () => {});
  const alone = { start: 0, end: 0 };
  editing.applyChange(change.kind === 'plain' ? { ...change, ...alone } : { ...change, body: change.body && { ...change.body, ...alone } });
  const { text } = editing.read();
  editing.destroy();
  return text;
}

const otherEditor = () => new TypeError('The change comes from another editor');

function createPlainTextEditing(file: string, onProgress: OnProgress): PlainTextEditing {
  const { text: opened, restore } = separateWrittenForm(file, false);
  const body = createPlainText(opened, onProgress);
  return {
    kind: 'plain',
    body,
    ...body,
    read() {
      const text = body.read();
      return text === opened ? { text: file, pristine: true } : { text: restore(text), pristine: false };
    },
    readChange() {
      const text = body.read();
      if (text === opened) return undefined;
      const [start, end] = sameEnds(opened, text);
      return { kind: 'plain', start, end, text: text.slice(start, text.length - end) };
    },
    applyChange(change) {
      if (change.kind !== 'plain') throw otherEditor();
      body.write(opened.slice(0, change.start) + change.text + opened.slice(opened.length - change.end));
    },
  };
}

async function createDocumentEditing(file: string, onProgress: OnProgress): Promise<DocumentEditing> {
  const { createMarkdownEditing } = await import('../markdown-editor/create-editing.ts');
  const { text, restore } = separateWrittenForm(file, true);
  const opened = splitDocumentTitle(text);
  const title = new Store(opened.title);
  let progress: EditorProgress = { canUndo: false, canRedo: false, isChanged: false };
  const isTitleChanged = () => title.getSnapshot() !== opened.title;
  const report = () => onProgress({ ...progress, isChanged: progress.isChanged || isTitleChanged() });
  const body = await createMarkdownEditing(opened.body, (next) => {
    progress = next;
    report();
  });
  title.subscribe(report);
  return {
    kind: 'document',
    title,
    body,
    undo: body.undo,
    redo: body.redo,
    destroy: body.destroy,
    readChange() {
      const change = body.readChange();
      return change || isTitleChanged() ? { kind: 'document', title: title.getSnapshot(), body: change } : undefined;
    },
    applyChange(change) {
      if (change.kind !== 'document') throw otherEditor();
      title.set(change.title);
      if (change.body) body.applyChange(change.body);
    },
    read() {
      const { markdown, pristine } = body.read();
      if (pristine && !isTitleChanged()) return { text: file, pristine };
      const edited = { title: title.getSnapshot(), body: markdown };
      return { text: restore(replaceDocument(text, edited, i18n.t('memory.files.editor.untitled'))), pristine: false };
    },
  };
}
