import { useContext, useLayoutEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { frontMatterOf } from '../../../common/front-matter.ts';
import { CorrectionField } from '../../content/correction/correction-scope.tsx';
import { documentTitleClass, markdownDocumentClass } from '../../content/markdown/document-class.ts';
import { isReadableMarkdown, Markdown } from '../../content/markdown/markdown.tsx';
import { classNames } from '../../ui/class-names.ts';
import { SegmentedTabs } from '../../ui/controls/segmented-tabs.tsx';
import { PlainText } from './plain-text.tsx';
import { PreviewNotice } from './preview-notice.tsx';
import { FilePreviewSourceContext } from './preview-source.ts';
import styles from './text-content.module.css';

export const MARKDOWN_RENDER_MAX_CHARS = 200_000;
export const CODE_HIGHLIGHT_MAX_CHARS = 50_000;

export interface FileTextContentProps {
  text: string;
  /** The title that the user gave a note. */
  heading?: string;
  format: 'markdown' | 'code' | 'plain' | 'prose';
  /** Only of code. */
  language?: string;
  truncated?: boolean;
  /** Single line ends of Markdown are kept, as in notes. */
  keepLineBreaks?: boolean;
}

/** The text of a file. What is too long to be drawn as Markdown or in colours stands there as it is written. */
export function FileTextContent({ text, heading, format, language, truncated = false, keepLineBreaks }: FileTextContentProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.text}>
      {drawn()}
      {truncated && <PreviewNotice>{t('memory.files.preview.textTruncated')}</PreviewNotice>}
    </div>
  );

  function drawn() {
    if (format === 'markdown' && text.length <= MARKDOWN_RENDER_MAX_CHARS)
      return <MarkdownText {...{ text, heading, truncated, keepLineBreaks }} />;
    const code = format === 'code' && text.length <= CODE_HIGHLIGHT_MAX_CHARS && fencedCode(text, language);
    const isProse = format === 'prose';
    return (
      <div className={isProse ? markdownDocumentClass : undefined} {...DOCUMENT_TEXT}>
        {code && isReadableMarkdown(code) ? (
          <Markdown text={code} appear={false} className={styles.code} />
        ) : (
          <>
            {heading && <h1 className={documentTitleClass}>{heading}</h1>}
            <PlainText text={text} prose={isProse} />
          </>
        )}
      </div>
    );
  }
}

const DOCUMENT_TEXT = { 'data-file-preview-document': 'true', 'data-text-selectable': 'true' } as const;

type MarkdownTextProps = Pick<FileTextContentProps, 'text' | 'heading' | 'truncated' | 'keepLineBreaks'>;

function MarkdownText({ text, heading, truncated, keepLineBreaks }: MarkdownTextProps) {
  const { t } = useTranslation();
  const chosenOutside = useContext(FilePreviewSourceContext);
  const [showsSource, setShowsSource] = useState(false);
  const hasOwnChoice = chosenOutside === null;
  // Facts for programs, which the source shows.
  const front = frontMatterOf(text);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Another text begins as it is to be read.
  useLayoutEffect(() => setShowsSource(false), [text, hasOwnChoice]);
  return (
    <>
      {hasOwnChoice && (
        <SegmentedTabs
          size="sm"
          className={styles.views}
          label={t('memory.files.preview.viewToggle')}
          tabs={[
            { id: 'rendered', label: t('memory.files.preview.viewRendered') },
            { id: 'source', label: t('memory.files.preview.viewSource') },
          ]}
          activeId={showsSource ? 'source' : 'rendered'}
          onChange={(view) => setShowsSource(view === 'source')}
        />
      )}
      <div {...DOCUMENT_TEXT}>
        {(chosenOutside ?? showsSource) ? (
          <PlainText text={text} />
        ) : (
          <>
            {heading && <h1 className={classNames(documentTitleClass, styles.heading)}>{heading}</h1>}
            {/* Corrections are made in the whole text. */}
            <CorrectionField descriptor={{ fieldPath: '/content', sourceText: text, prefix: front }} disabled={truncated}>
              <Markdown text={text.slice(front.length)} typography="document" appear={false} keepLineBreaks={keepLineBreaks} isForeign />
            </CorrectionField>
          </>
        )}
      </div>
    </>
  );
}

/** Code for Markdown, whatever fences it has of its own. */
function fencedCode(text: string, language = ''): string {
  const longest = (text.match(/`+/g) ?? []).reduce((most, { length }) => Math.max(most, length), 2);
  const fence = '`'.repeat(longest + 1);
  return `${fence}${language}\n${text}\n${fence}`;
}
