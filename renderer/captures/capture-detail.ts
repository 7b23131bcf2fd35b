import { typedNoteTitle } from '../../common/derived-title.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import type { CaptureRecord } from '../../common/server/api/capture.ts';
import { formatRelativeTime } from '../ui/relative-time.ts';
import type { LoadStatus } from '../workspace/page-state/load-status.ts';

/** A capture as its page shows it. */
export interface CaptureDetail {
  readonly title: string;
  /** The title that the user gave a note. */
  readonly heading: string;
  /** Kind, state and age. */
  readonly meta: string;
  readonly summary: string;
  /** What a note says. */
  readonly text: string;
  /** "plain" for a note that stands by itself, "markdown" for one that is kept as a Markdown file. */
  readonly note: 'plain' | 'markdown' | undefined;
  readonly processing: boolean;
  readonly resourceId: string;
}

const HEADING_MARK = /^[ \t]*#{1,6}[ \t]+/;

export function mapCaptureDetail(capture: CaptureRecord, locale: string | undefined, now = Date.now()): CaptureDetail {
  const { capture_type, title, text, summary, status, updated_at, resource_id_str } = capture;
  const isNote = capture_type === 'note';
  const isMarkdown = isNote && resource_id_str !== '';
  const heading = isNote ? typedNoteTitle(title, isMarkdown ? text.replace(HEADING_MARK, '') : text) : '';
  const isUntitled = isNote && heading === '';
  return {
    title: isUntitled ? i18n.t('memory.files.kind.note') : title || i18n.t('capture.title'),
    heading,
    meta: [isUntitled ? '' : capture_type, status, formatRelativeTime(updated_at, locale, now)].filter(Boolean).join(' · '),
    summary,
    text: isNote ? text : '',
    note: isNote ? (isMarkdown ? 'markdown' : 'plain') : undefined,
    processing: status === 'processing',
    resourceId: resource_id_str,
  };
}

export type CapturePageState = 'missing' | 'loading' | 'failed' | 'ready';

export function captureState(captureId: string, status: LoadStatus | 'unavailable', hasRecord: boolean): CapturePageState {
  if (!captureId) return 'missing';
  if (status === 'loading') return 'loading';
  return status === 'error' || !hasRecord ? 'failed' : 'ready';
}
