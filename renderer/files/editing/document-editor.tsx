import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useStore } from '../../store.ts';
import { isComposing } from '../../ui/input-method.ts';
import { MarkdownEditor } from '../markdown-editor/markdown-editor.tsx';
import type { DocumentEditing } from './file-editing.ts';
import styles from './file-editor-page.module.css';

export interface DocumentEditorProps {
  editing: DocumentEditing;
  saving: boolean;
  /** Places the field for the title, which otherwise stands above the text. */
  renderTitle?: ((field: ReactNode) => ReactNode) | undefined;
}

/** A document in Markdown: its title in one line, and its text below. */
export function DocumentEditor({ editing: { title, body }, saving, renderTitle = (field) => field }: DocumentEditorProps) {
  const { t } = useTranslation();
  const label = t('memory.files.editor.titlePlaceholder');
  const field = (
    <input
      className={styles.title}
      autoComplete="off"
      value={useStore(title)}
      disabled={saving}
      placeholder={label}
      aria-label={label}
      onChange={({ target }) => title.set(target.value.replace(/[\r\n]+/g, ' '))}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return;
        event.preventDefault();
        body.focus();
      }}
    />
  );
  return (
    <>
      {renderTitle(field)}
      <MarkdownEditor editing={body} readOnly={saving} className={styles.body} />
    </>
  );
}
