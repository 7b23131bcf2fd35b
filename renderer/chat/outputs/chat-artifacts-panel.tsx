/*
 * Shows the files and tasks that a chat's routine has made, in one panel with loading, error,
 * empty and ready states. `ChatArtifactsPanel` only draws what its props hold.
 * `ChatArtifactsFloatingPanel` fetches the same data through `useChatArtifacts` and hands it on,
 * with the hook's `retry` as `onRetry`.
 */
import FileText from 'lucide-react/icons/file-text';
import type { ComponentProps } from 'react';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { useServerRoute } from '../../server/auth-state.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { ArtifactPanelMessage } from '../../ui/panels/artifact-panel.tsx';
import { type OutputFileRow, OutputsFilesSection, OutputsTasksSection } from './output-sections.tsx';
import { OutputError, OutputList, OutputRow, OutputSkeleton, OutputsPanel } from './outputs-panel.tsx';
import { type ChatArtifacts, type ChatArtifactsOptions, useChatArtifacts } from './use-chat-artifacts.ts';

/**
 * Without a handler, the file and task rows are still listed, and the to-do row is left out.
 */
interface Openers {
  onOpenArtifact?: ((file: OutputFileRow) => void) | undefined;
  onOpenTask?: ((taskId: string) => void) | undefined;
  /** Offers the way to the user's own to-dos. */
  onOpenMyTodos?: (() => void) | undefined;
}

/**
 * `retry` is taken out because the panel calls it `onRetry`.
 */
export interface ChatArtifactsPanelProps extends Omit<ChatArtifacts, 'retry'>, Openers {
  id?: string;
  ref?: ComponentProps<'div'>['ref'];
  onRetry: () => void;
}

/** What the routine of a chat has made. */
export function ChatArtifactsPanel(props: ChatArtifactsPanelProps) {
  const { id, ref, status, onRetry, files, activeTasks, completedTasks, onOpenArtifact, onOpenTask, onOpenMyTodos } = props;
  const { t } = useTranslation();
  // Called even when an `id` is given, since hooks must run in the same order on each render.
  const ownId = useId();
  // Matters only once the status is `ready`. With the to-do row present the panel isn't bare, so
  // the empty message stays away; the two sections draw nothing for empty lists.
  const isEmpty = files.length + activeTasks.length + completedTasks.length === 0;
  return (
    <OutputsPanel id={id ?? ownId} ref={ref} aria-label={t('chat.outputs.title')} busy={status === 'loading'} solid>
      {onOpenMyTodos && (
        <OutputList
          rows={[
            <OutputRow
              key="my-todos"
              title={t('task.tabs.my')}
              icon={<FileText {...iconStroke(16)} aria-hidden />}
              onOpen={onOpenMyTodos}
            />,
          ]}
        />
      )}
      {status === 'loading' && <OutputSkeleton />}
      {status === 'error' && <OutputError onRetry={onRetry}>{t('resource.loadFailed')}</OutputError>}
      {status === 'ready' && isEmpty && !onOpenMyTodos && <ArtifactPanelMessage>{t('chat.outputs.empty')}</ArtifactPanelMessage>}
      {status === 'ready' && (
        <>
          <OutputsFilesSection files={files} showCount onOpen={onOpenArtifact} />
          <OutputsTasksSection active={activeTasks} completed={completedTasks} showCount onOpen={onOpenTask} />
        </>
      )}
    </OutputsPanel>
  );
}

/**
 * `enabled` isn't the caller's to set: it comes from the server route.
 */
export interface ChatArtifactsFloatingPanelProps extends Omit<ChatArtifactsOptions, 'enabled'>, Openers {
  id: string;
  ref?: ComponentProps<'div'>['ref'];
}

/** Reads what it shows. */
export function ChatArtifactsFloatingPanel({ routineId, refreshNonce, ...panel }: ChatArtifactsFloatingPanelProps) {
  const { enabled } = useServerRoute();
  // `retry` is split off so that the spread below passes only props that the panel knows.
  const { retry, ...artifacts } = useChatArtifacts({ routineId, enabled, refreshNonce });
  // The fetched values are spread after the caller's props, so they win where names coincide.
  return <ChatArtifactsPanel {...panel} {...artifacts} onRetry={retry} />;
}
