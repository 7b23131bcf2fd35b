import type { ReactNode } from 'react';
import { RouteState } from '../../workspace/page-state/route-state.tsx';
import { DocumentEditor } from './document-editor.tsx';
import type { EditableResource, FileEditorControls } from './file-editor-controls.ts';
import styles from './file-editor-page.module.css';
import { PlainTextEditor } from './plain-text-editor.tsx';

export interface FileEditorPageProps {
  resource: EditableResource;
  controls: FileEditorControls;
  /** Places the field for a document's title, which otherwise stands above the text. */
  renderTitle?: ((field: ReactNode) => ReactNode) | undefined;
}

/** Stands in the place of a file's preview while its text is edited. */
export function FileEditorPage({ resource, controls: { state, onStart }, renderTitle }: FileEditorPageProps) {
  if (state.status === 'error') {
    return (
      <div role="alert">
        <RouteState text={state.message} onRetry={() => onStart(resource)} />
      </div>
    );
  }
  if (state.status !== 'ready' && state.status !== 'saving') return null;
  const { editing } = state;
  const saving = state.status === 'saving';
  return (
    <section
      className={styles.document}
      data-file-preview-surface="text"
      data-file-editor="true"
      data-file-editor-document="true"
      data-text-selectable="true"
      data-saving={saving || undefined}
    >
      {editing.kind === 'plain' ? (
        <PlainTextEditor editing={editing} saving={saving} />
      ) : (
        <DocumentEditor editing={editing} saving={saving} renderTitle={renderTitle} />
      )}
    </section>
  );
}
