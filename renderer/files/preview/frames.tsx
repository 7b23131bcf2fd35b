import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { FILE_PREVIEW_PLACE_MESSAGE, FILE_PREVIEW_SIZE_MESSAGE } from '../../../common/document-preview.ts';
import { type PdfPageMessage, pdfPageAddress } from '../../../common/pdf-page.ts';
import { isRecord } from '../../../common/server/answers.ts';
import { followOutwardLink } from '../../ui/links/outward-link.tsx';
import { useFilePreviewReady } from '../../ui/workspace/file-preview-ready.tsx';
import styles from './preview-area.module.css';

/** Pages that are shown in frames. None of them reaches the application around it. */

const HIGHEST_DOCUMENT = 10_000_000;

/** The height that a document tells of itself, or null where it speaks of another width than its frame has now. */
export function documentPreviewHeight(data: unknown, frameWidth: number): number | null {
  if (!isRecord(data) || data.type !== FILE_PREVIEW_SIZE_MESSAGE) return null;
  const { height, width } = data;
  const isSize = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value) && value > 0;
  if (!isSize(height) || height > HIGHEST_DOCUMENT || !isSize(width) || Math.abs(width - frameWidth) > 1) return null;
  return Math.ceil(height);
}

/** The page's title bar covers what stands higher, and a heading needs some room. */
const TOP_GAP_PX = 64;

/** Scrolls the page around a frame to a place within it. */
function showPlace(frame: HTMLIFrameElement, top: number): void {
  frame.style.scrollMarginTop = `${TOP_GAP_PX - top}px`;
  frame.scrollIntoView();
  frame.style.scrollMarginTop = '';
}

interface HtmlFrameProps {
  url: string;
  revisionKey?: string | undefined;
  title: string;
  /** The document tells how high it is, and gets that height. */
  measureContent: boolean;
}

export function HtmlFrame({ url, revisionKey = '', title, measureContent }: HtmlFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  // The next version has the height of the last one until it tells its own, so that the page around it stays where it is.
  const [height, setHeight] = useState<number | null>(null);
  const shown = `${url} ${revisionKey}`;
  const [loaded, setLoaded] = useState<string>();
  useFilePreviewReady(loaded === shown);
  useLayoutEffect(() => {
    if (!measureContent) return;
    const listen = ({ origin, source, data }: MessageEvent) => {
      // What runs in the sandbox has no origin.
      if (origin !== 'null' || !frame.current || source !== frame.current.contentWindow) return;
      const measured = documentPreviewHeight(data, frame.current.clientWidth);
      if (measured !== null) setHeight(measured);
      if (isRecord(data) && data.type === FILE_PREVIEW_PLACE_MESSAGE && Number.isFinite(data.top))
        showPlace(frame.current, Number(data.top));
    };
    addEventListener('message', listen);
    return () => removeEventListener('message', listen);
  }, [measureContent]);
  return (
    <iframe
      key={shown}
      ref={frame}
      src={url}
      title={title}
      sandbox="allow-scripts"
      allow="fullscreen"
      referrerPolicy="no-referrer"
      className={styles.frame}
      data-file-preview-sizing={height === null ? 'viewport' : 'content'}
      style={height === null ? undefined : { height }}
      onLoad={() => setLoaded(shown)}
    />
  );
}

interface PdfFrameProps {
  url: string;
  title: string;
}

/** A PDF file on the application's own ground. What can't be drawn there, such as a locked file, is left to the browser's viewer. */
export function PdfFrame({ url, title }: PdfFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [state, setState] = useState<'opening' | 'drawn' | 'failed'>('opening');
  useFilePreviewReady(state === 'drawn');
  useLayoutEffect(() => {
    const listen = ({ origin, source, data }: MessageEvent<PdfPageMessage>) => {
      // What runs in the sandbox has no origin.
      if (origin !== 'null' || !frame.current || source !== frame.current.contentWindow) return;
      if (data.type === 'zelu:pdf-drawn') setState('drawn');
      if (data.type === 'zelu:pdf-failed') setState('failed');
      if (data.type === 'zelu:pdf-link') followOutwardLink(data.url);
    };
    addEventListener('message', listen);
    return () => removeEventListener('message', listen);
  }, []);
  if (state === 'failed') return <BrowserPdfFrame url={url} title={title} />;
  return (
    <iframe
      ref={frame}
      src={pdfPageAddress(url)}
      title={title}
      sandbox="allow-scripts"
      referrerPolicy="no-referrer"
      className={styles.frame}
      data-file-preview-sizing="viewport"
      data-viewer="pdf"
    />
  );
}

/** The browser's own viewer, which doesn't start in a sandbox. */
function BrowserPdfFrame({ url, title }: PdfFrameProps) {
  const [isLoaded, setIsLoaded] = useState(false);
  useFilePreviewReady(isLoaded);
  return (
    <iframe
      src={`${url}#toolbar=0&navpanes=0`}
      title={title}
      className={styles.frame}
      data-file-preview-sizing="viewport"
      data-viewer="browser"
      onLoad={() => setIsLoaded(true)}
    />
  );
}

/** A piece of a page that came without its file. It may run nothing. */
export function FileHtmlSnippet({ html, title }: { html: string; title: string }) {
  const [url, setUrl] = useState<string>();
  const [loadedUrl, setLoadedUrl] = useState<string>();
  useFilePreviewReady(url !== undefined && loadedUrl === url);
  useEffect(() => {
    const url = URL.createObjectURL(new Blob([html], { type: 'text/html' }));
    setUrl(url);
    return () => URL.revokeObjectURL(url);
  }, [html]);
  if (!url) return <div className={styles.frame} data-file-preview-sizing="viewport" aria-hidden />;
  return (
    <iframe
      src={url}
      title={title}
      sandbox=""
      referrerPolicy="no-referrer"
      className={styles.frame}
      data-file-preview-sizing="viewport"
      onLoad={() => setLoadedUrl(url)}
    />
  );
}
