import BookmarkPlus from 'lucide-react/icons/bookmark-plus';
import FileChartColumn from 'lucide-react/icons/file-chart-column';
import Plus from 'lucide-react/icons/plus';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import type { Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { isListeningCaptureImage, listeningCapturePreviewKind } from '../../captures/capture-kind.ts';
import type { NoteView } from '../../captures/note-view-dialog.tsx';
import type { QuickCaptureControls } from '../../captures/quick-capture-controls.ts';
import { QuickCaptureMenu } from '../../captures/quick-capture-menu.tsx';
import { OutputFileIcon, outputFileIconKind } from '../../chat/outputs/output-file-icon.tsx';
import { OutputsFilesSection, OutputsTasksSection } from '../../chat/outputs/output-sections.tsx';
import {
  OutputAction,
  OutputError,
  OutputList,
  OutputRow,
  OutputSection,
  OutputSkeleton,
  OutputSkeletonRow,
  OutputsPanel,
} from '../../chat/outputs/outputs-panel.tsx';
import type { ChatArtifacts } from '../../chat/outputs/use-chat-artifacts.ts';
import { openImageViewer } from '../../content/images/image-viewer.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { CaptureRow, ListeningArtifacts, RecapRow } from './use-listening-artifacts.ts';

export const LISTENING_OUTPUTS_BUTTON_ID = 'listening-artifacts-button';
export const LISTENING_OUTPUTS_PANEL_ID = 'listening-artifacts-panel';

export interface CaptureOpeners {
  onOpenCapture: (captureId: string) => void;
  onOpenResource: (resourceId: string) => void;
  onOpenNote: (note: NoteView) => void;
}

/** What a press on a capture does; nothing for one that can't be opened. */
export function captureOpenHandler(capture: CaptureRow, openers: CaptureOpeners): (() => void) | undefined {
  const { status, note, resourceId, captureId, title: name } = capture;
  if (status !== 'ready') return undefined;
  if (note) return () => openers.onOpenNote(note);
  if (resourceId && isListeningCaptureImage(capture)) return () => openImageViewer({ resourceId, name });
  if (resourceId && listeningCapturePreviewKind(capture) === 'audio') return () => openers.onOpenResource(resourceId);
  return captureId ? () => openers.onOpenCapture(captureId) : undefined;
}

export interface ListeningOutputsPanelProps extends CaptureOpeners {
  ref?: Ref<HTMLDivElement>;
  outputs: ChatArtifacts;
  artifacts: ListeningArtifacts;
  quickCapture: QuickCaptureControls;
  onOpenTask: (taskId: string) => void;
  /** Without an id, it is the recap of the whole session. */
  onOpenRecap: (recapId?: string) => void;
  onRequestClose: () => void;
}

/** Everything that a listening has brought forth: what routines have made, its recaps, and what the user has captured. */
export function ListeningOutputsPanel({
  ref,
  outputs: { status, files, activeTasks, completedTasks, retry },
  artifacts,
  quickCapture,
  onOpenTask,
  onOpenRecap,
  onRequestClose,
  ...openers
}: ListeningOutputsPanelProps) {
  const { t } = useTranslation();
  const { captureStatus, capturesLoaded, captures, refreshCaptures, recapNowDisabled, recapNow } = artifacts;
  const areRecapsLoading = !artifacts.loaded && artifacts.status !== 'error';
  const areCapturesLoading = !capturesLoaded && captureStatus !== 'error';
  return (
    <OutputsPanel
      ref={ref}
      id={LISTENING_OUTPUTS_PANEL_ID}
      labelledBy={LISTENING_OUTPUTS_BUTTON_ID}
      busy={status === 'loading' || areRecapsLoading || areCapturesLoading}
      solid
    >
      {status === 'loading' && <OutputSkeleton />}
      {status === 'error' && <OutputError onRetry={retry}>{t('resource.loadFailed')}</OutputError>}
      {status === 'ready' && (
        <>
          <OutputsTasksSection active={activeTasks} completed={completedTasks} onOpen={onOpenTask} />
          <OutputsFilesSection files={files} onOpen={({ id }) => openers.onOpenResource(id)} />
        </>
      )}
      <OutputSection title={t('listening.artifacts.recaps')}>{recapList()}</OutputSection>
      <OutputSection title={t('listening.artifacts.captures')}>{captureList()}</OutputSection>
    </OutputsPanel>
  );

  function recapList() {
    if (areRecapsLoading) return <OutputSkeleton />;
    if (artifacts.status === 'error') return <OutputError onRetry={artifacts.refresh}>{t('listening.artifacts.loadFailed')}</OutputError>;
    if (artifacts.items.length > 0)
      return <OutputList rows={artifacts.items.map((recap) => <Recap key={recap.id} recap={recap} onOpen={onOpenRecap} />)} />;
    return (
      <OutputAction disabled={recapNowDisabled} onClick={recapNow}>
        <Plus {...iconStroke(16)} aria-hidden />
        {t('listening.artifacts.recapSoFar')}
      </OutputAction>
    );
  }

  function captureList() {
    if (areCapturesLoading) return <OutputSkeleton />;
    if (captureStatus === 'error')
      return <OutputError onRetry={refreshCaptures}>{t('listening.artifacts.capturesLoadFailed')}</OutputError>;
    if (captures.length > 0)
      return <OutputList rows={captures.map((capture) => <Capture key={capture.id} capture={capture} {...openers} />)} />;
    const controls: QuickCaptureControls = {
      ...quickCapture,
      onEntrySelected(entry) {
        quickCapture.onEntrySelected(entry);
        // The field that takes the files goes with the panel.
        if (entry !== 'files') onRequestClose();
      },
      onPickedFiles(...files) {
        quickCapture.onPickedFiles(...files);
        onRequestClose();
      },
    };
    return (
      <QuickCaptureMenu
        controls={controls}
        generateRecap={{ disabled: recapNowDisabled, onSelect: recapNow }}
        trigger={
          <OutputAction disabled={!quickCapture.visible || quickCapture.busy}>
            <BookmarkPlus {...iconStroke(16)} aria-hidden />
            {t('listening.artifacts.captureMoment')}
          </OutputAction>
        }
      />
    );
  }
}

function Recap({ recap: { recapId, status, title }, onOpen }: { recap: RecapRow; onOpen: (recapId?: string) => void }) {
  const { t } = useTranslation();
  if (status === 'processing') return <OutputSkeletonRow />;
  const hasFailed = status === 'failed';
  const Icon = hasFailed ? TriangleAlert : FileChartColumn;
  return (
    <OutputRow
      title={title}
      icon={<Icon {...iconStroke(16)} aria-hidden />}
      onOpen={hasFailed ? undefined : () => onOpen(recapId)}
      {...(hasFailed && { status: t('task.status.failed') })}
    />
  );
}

function Capture({ capture, ...openers }: CaptureOpeners & { capture: CaptureRow }) {
  const { t } = useTranslation();
  const { status, title, fileType, captureType } = capture;
  if (status === 'processing') return <OutputSkeletonRow />;
  const hasFailed = status === 'failed';
  return (
    <OutputRow
      title={title}
      icon={
        hasFailed ? (
          <TriangleAlert {...iconStroke(16)} aria-hidden />
        ) : (
          <OutputFileIcon kind={outputFileIconKind(fileType || captureType, title)} />
        )
      }
      onOpen={captureOpenHandler(capture, openers)}
      {...(hasFailed && { status: t('task.status.failed') })}
    />
  );
}
