import { memo, useEffect, useRef } from 'react';
import { SingleFlight } from '../../../common/concurrency/single-flight.ts';
import { createLogger } from '../../../common/logger.ts';
import { isTooDeep } from '../../../common/markdown-depth.ts';
import { Store, useStore } from '../../store.ts';
import { classNames } from '../../ui/class-names.ts';
import styles from './markdown.module.css';
import { MarkdownBoundary, PlainMarkdownFallback } from './markdown-boundary.tsx';
import type { RenderImage } from './markdown-components.tsx';
import type { MarkdownRenderer } from './markdown-renderer.tsx';
import { type StreamingCache, stabilizeStreamingMarkdown } from './streaming-source.ts';

const logger = createLogger('markdown');

const renderer = new Store<typeof MarkdownRenderer | null>(null);
const loading = new SingleFlight<void>();

/**
 * A text is shown as written when one of its paragraphs, lists or tables has more characters, or more that mean something in
 * markdown. It would be parsed anew with each word that arrives, and block the page for so long that it counts as hanging.
 */
const LONGEST_BLOCK = 30_000;
const MOST_SIGNS = 3000;

const SIGNS = [/[|[*_`~]/, ']'];

export const isReadableMarkdown = (source: string) =>
  !isTooDeep(source) &&
  (source.length <= MOST_SIGNS ||
    source
      .split(/\n[ \t]*\n/)
      .every((block) => block.length <= LONGEST_BLOCK && SIGNS.every((signs) => block.split(signs).length <= MOST_SIGNS)));

/** Fetches what draws markdown. A page that is about to show some may do so ahead of time. */
export function loadMarkdownRenderer(): Promise<void> {
  return loading.run(async () => {
    if (!renderer.getSnapshot()) renderer.set((await import('./markdown-renderer.tsx')).MarkdownRenderer);
  });
}

export interface MarkdownProps {
  text: string;
  /** "document" is for texts that fill a page; others look as what is around them. */
  typography?: 'inherit' | 'document';
  highlightCode?: boolean;
  appear?: boolean;
  /** The text is still growing. */
  isStreaming?: boolean;
  selectable?: boolean;
  /** Single line ends are kept, as in notes. */
  keepLineBreaks?: boolean;
  /** False for texts that mean "about" by a tilde. Not together with `keepLineBreaks`. */
  strikeThrough?: boolean;
  /** Anybody may have written the text, so its links open what the user has, and do nothing in the user's name. */
  isForeign?: boolean;
  className?: string;
  /** Draws safe pictures in the caller's way. */
  renderImage?: RenderImage;
}

/** Draws every text of an assistant, also while it arrives. */
export const Markdown = memo(function Markdown({
  text,
  typography = 'inherit',
  highlightCode = true,
  appear = true,
  isStreaming = false,
  selectable = true,
  keepLineBreaks = false,
  strikeThrough = true,
  isForeign = false,
  className,
  renderImage,
}: MarkdownProps) {
  const Renderer = useStore(renderer);
  useEffect(() => {
    loadMarkdownRenderer().catch((error) => logger.error('The renderer did not load:', error));
  }, []);

  const source = useStableMarkdownSource(text, isStreaming);
  const resetKey = useBoundaryResetKey(source, highlightCode);
  const rootClass = classNames(
    styles.markdown,
    typography === 'document' ? styles.markdownDocument : undefined,
    appear ? styles.markdownAppear : undefined,
    selectable ? undefined : styles.markdownNotSelectable,
    className,
  );
  const fallback = <PlainMarkdownFallback text={source} className={rootClass} />;
  if (!Renderer) return <PlainMarkdownFallback text={source} className={classNames(rootClass, styles.markdownLoading)} />;
  if (!isReadableMarkdown(source)) return fallback;
  return (
    <MarkdownBoundary resetKey={resetKey} fallback={fallback}>
      <Renderer
        source={source}
        className={rootClass}
        isStreaming={isStreaming}
        highlightCode={highlightCode}
        keepLineBreaks={keepLineBreaks}
        strikeThrough={strikeThrough}
        isForeign={isForeign}
        renderImage={renderImage}
      />
    </MarkdownBoundary>
  );
});

function useStableMarkdownSource(text: string, isStreaming: boolean): string {
  const last = useRef<StreamingCache | null>(null);
  if (!isStreaming) {
    last.current = null;
    return text;
  }
  const { source, cache } = stabilizeStreamingMarkdown(text, last.current);
  last.current = cache;
  return source;
}

/** Changes with the text and with the choice of colours, after which a text that failed may be drawn. */
function useBoundaryResetKey(source: string, highlightCode: boolean): string {
  const last = useRef({ source, highlightCode, version: 0 });
  if (last.current.source !== source || last.current.highlightCode !== highlightCode) {
    last.current = { source, highlightCode, version: last.current.version + 1 };
  }
  return `${highlightCode ? 'highlight' : 'plain'}:${last.current.version}`;
}
