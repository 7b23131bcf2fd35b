import Camera from 'lucide-react/icons/camera';
import FileText from 'lucide-react/icons/file-text';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { zeluAgentSdk } from '../../common/server/runtime.ts';
import { Markdown } from '../content/markdown/markdown.tsx';
import { FilePreviewArea } from '../files/preview/preview-area.tsx';
import { MemorySection } from '../memory/memory-section.tsx';
import { useServerRoute } from '../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { captureDetailRevalidation } from '../server/revalidation-options.ts';
import { Button } from '../ui/controls/button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { SkeletonLine } from '../ui/surfaces/skeleton.tsx';
import { useWorkspaceContentTitle } from '../workspace/content-titles.tsx';
import type { WorkspaceOpenTarget } from '../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../workspace/page-props.ts';
import { resolveLoadStatus } from '../workspace/page-state/load-status.ts';
import { RouteState } from '../workspace/page-state/route-state.tsx';
import { type CaptureDetail, captureState, mapCaptureDetail } from './capture-detail.ts';
import styles from './capture-page.module.css';

/** A single capture, on a page of its own. */
export function CapturePage({ detailTarget, onOpenRoute }: WorkspacePageProps) {
  const { t } = useTranslation();
  const captureId = detailTarget?.routeId === 'capture' ? detailTarget.captureId : '';
  const { state, detail, recordTitle, retry } = useCaptureDetail(captureId);
  useWorkspaceContentTitle(captureId ? { routeId: 'capture', captureId } : null, recordTitle);

  if (state === 'missing') return <RouteState text={t('capture.missing')} />;
  if (state === 'loading') return <RouteState text={t('common.loading')} busy />;
  if (!detail) return <RouteState text={t('capture.loadFailed')} onRetry={retry} />;
  if (detail.note === 'plain' && !detail.processing) {
    return <MemorySection section="files" detailActive contentNode={<PlainNote {...detail} />} />;
  }
  return (
    <div className={styles.page}>
      <article className={styles.column}>
        <Detail {...detail} onOpenRoute={onOpenRoute} />
      </article>
    </div>
  );
}

function useCaptureDetail(captureId: string) {
  const { enabled, locale } = useServerRoute();
  const isAsked = enabled && captureId !== '';
  const query = useZeluQuery(
    zeluAgentSdk.capture.detail,
    captureId,
    zeluQueryOptions({
      enabled: isAsked,
      revalidate: captureDetailRevalidation(captureId),
      cacheSettings: { revalidateOnFocus: false },
    }),
  );
  const { data, mutate } = query;
  const status = resolveLoadStatus(isAsked, query, { whenDisabled: 'unavailable' });
  const state = captureState(captureId, status, data !== undefined);
  const detail = useMemo(() => data && mapCaptureDetail(data, locale), [data, locale]);
  return { state, detail: state === 'ready' ? detail : undefined, recordTitle: data?.title, retry: () => void mutate().catch(() => {}) };
}

function PlainNote({ heading, text }: CaptureDetail) {
  const { t } = useTranslation();
  const modeLabel = t('memory.files.kind.note');
  return <FilePreviewArea preview={{ mode: 'text', modeLabel, renderable: true, heading, text, textFormat: 'prose', highlights: [] }} />;
}

interface DetailProps extends CaptureDetail {
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
}

function Detail({ title, meta, summary, text, note, processing, resourceId, onOpenRoute }: DetailProps) {
  const { t } = useTranslation();
  return (
    <>
      <header className={styles.header}>
        <Camera {...iconStroke(20)} aria-hidden />
        <h1>{title}</h1>
        <p className={styles.meta}>{meta}</p>
      </header>
      {processing && <SkeletonLine width="80%" height={20} />}
      {!processing && summary && (
        <p className={styles.text} data-text-selectable="true">
          {summary}
        </p>
      )}
      {resourceId && (
        <Button className={styles.open} onClick={() => onOpenRoute({ routeId: 'resource', resourceId })}>
          <FileText {...iconStroke(14)} aria-hidden />
          {t('capture.openResource')}
        </Button>
      )}
      {text && note === 'markdown' && <Markdown text={text} typography="document" appear={false} />}
      {text && note === 'plain' && (
        <p className={styles.text} data-text-selectable="true">
          {text}
        </p>
      )}
    </>
  );
}
