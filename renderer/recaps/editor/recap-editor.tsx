import GripVertical from 'lucide-react/icons/grip-vertical';
import { type MouseEvent, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Markdown } from '../../content/markdown/markdown.tsx';
import type { TextPlace } from '../../files/editing/text-place.ts';
import { MarkdownEditor } from '../../files/markdown-editor/markdown-editor.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { splitRecapBody } from '../page/recap-body.ts';
import pageStyles from '../page/recap-detail.module.css';
import { BLOCK_HANDLE_HIT_SIZE } from './editable-block.ts';
import type { RecapDraft } from './recap-editing.ts';
import styles from './recap-editor.module.css';
import { useBlockSelection } from './use-block-selection.ts';

interface RecapEditorProps {
  draft: RecapDraft;
  saving: boolean;
  textPlace: TextPlace;
}

/** The recap's text to write in, in the place where the page has it to read. */
export function RecapEditor({ draft, saving, textPlace }: RecapEditorProps) {
  const { t } = useTranslation();
  const { title, summary, body, editing } = draft;
  const page = useRef<HTMLDivElement>(null);
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const block = page.current && textPlace.restore(page.current);
    if (block) editing.beginAt(block);
  }, [editing, textPlace]);
  const { hovered, selected, onScroll, bodyEvents, handleEvents, toggleFormat } = useBlockSelection(place, editing, saving);
  return (
    <div
      ref={page}
      className={pageStyles.page}
      data-text-selectable="true"
      onScroll={({ currentTarget }) => {
        onScroll();
        textPlace.note(currentTarget);
      }}
    >
      <div className={pageStyles.column}>
        <header className={pageStyles.header}>
          <h1>{title}</h1>
        </header>
        {summary && splitRecapBody(body).length === 0 && <Markdown className={styles.summary} text={summary} typography="document" />}
        <div ref={place} className={styles.body} data-recap-text="true" data-saving={saving || undefined} {...bodyEvents}>
          <MarkdownEditor editing={editing} readOnly={saving} className={styles.text} />
          {hovered && (
            <button
              type="button"
              data-block-tools="true"
              className={styles.handle}
              aria-label={t('recap.edit.selectBlock')}
              style={{ left: hovered.left - BLOCK_HANDLE_HIT_SIZE, top: hovered.handleTop }}
              onMouseDown={keepFocus}
              {...handleEvents}
            >
              <GripVertical {...iconStroke(12)} aria-hidden />
            </button>
          )}
          {selected && (
            <div
              role="toolbar"
              data-block-tools="true"
              className={styles.menu}
              aria-label={t('recap.edit.blockFormat')}
              style={{ left: selected.left - 5, top: Math.max(0, selected.top - 38) }}
              onMouseDown={keepFocus}
            >
              <button type="button" onClick={toggleFormat}>
                {t(selected.format === 'heading' ? 'recap.edit.setAsBody' : 'recap.edit.setAsTitle')}
              </button>
            </div>
          )}
        </div>
      </div>
    </div>
  );
}

/** The caret stays in the text. */
const keepFocus = (event: MouseEvent) => event.preventDefault();
