import Copy from 'lucide-react/icons/copy';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../../common/i18n/i18n.ts';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { CopyButton } from './copy-button.tsx';
import { isMemoryImportInFlight, type MemoryImportProgress } from './import-status.ts';
import type { AgentStep } from './import-step.ts';
import { type StepItem, Steps } from './numbered-steps.tsx';
import { PromptWell } from './prompt-well.tsx';

const isSettledBadly = ({ kind }: MemoryImportProgress) => kind === 'failed' || kind === 'unrecognized';

const FAILURE_KEY = {
  interrupted: 'memory.import.reason.interrupted',
  contentExpired: 'memory.import.reason.contentExpired',
  organizeFailed: 'memory.import.reason.organizeFailed',
} as const;

/** What is wrong with the import, in one sentence. */
export function troubleNote(progress: MemoryImportProgress | undefined, agent?: string): string | undefined {
  if (progress?.kind === 'failed') {
    const { reason } = progress;
    const isKnown = reason && (reason !== 'interrupted' || agent);
    return isKnown ? i18n.t(FAILURE_KEY[reason], { agent }) : i18n.t('memory.import.incomplete');
  }
  if (progress?.kind === 'unrecognized') return i18n.t('memory.import.unrecognized');
  return progress && 'offline' in progress && progress.offline ? i18n.t('memory.import.note.offline') : undefined;
}

/** What a good end has brought. */
export function resultNote(progress: MemoryImportProgress): string | undefined {
  if ('written' in progress && progress.written > 0) return i18n.t('memory.import.written', { written: progress.written });
  return 'written' in progress || progress.kind === 'nothingNew' ? i18n.t('memory.import.nothingNew') : undefined;
}

/** How the user sends an agent to Zelu, and how far that is. */
export function AgentSteps({ step }: { step: AgentStep }) {
  const { t } = useTranslation();
  const { agent, opensApp, progress } = step;
  const isSent = progress !== undefined && progress.kind !== 'waiting';
  const items: readonly StepItem[] = [
    {
      id: 'copy',
      label: opensApp ? t('memory.import.step.copyOpen', { agent }) : t('memory.import.step.copy'),
      state: progress ? 'done' : 'current',
      content: progress ? (
        progress.kind === 'waiting' && <CopyButton label={t('memory.import.recopy')} onCopy={step.onRecopy} />
      ) : (
        <Start step={step} />
      ),
    },
    {
      id: 'send',
      label: t('memory.import.step.send', { agent }),
      state: isSent ? 'done' : progress ? 'current' : 'todo',
    },
    { id: 'hand-back', label: t('memory.import.step.handBack', { agent }), ...(isSent ? handBack(progress, agent) : { state: 'todo' }) },
  ];
  return <Steps items={items} />;
}

function handBack(progress: MemoryImportProgress, agent: string): Pick<StepItem, 'state' | 'note' | 'warn'> {
  const trouble = troubleNote(progress, agent);
  const state = isSettledBadly(progress) ? 'failed' : isMemoryImportInFlight(progress) ? 'running' : 'done';
  const note = progress.kind === 'writing' ? i18n.t('memory.import.note.writing') : resultNote(progress);
  return { state, note: trouble ?? note, warn: trouble !== undefined };
}

function Start({ step }: { step: AgentStep }) {
  const { t } = useTranslation();
  const { agent, opensApp, prompt, promptError, busy, onRetry, onStart } = step;
  return (
    <>
      <PromptWell
        height="agent"
        prompt={prompt}
        failed={promptError}
        failureText={t('memory.import.prepareFailedLocal')}
        onRetry={onRetry}
      />
      {prompt && (
        <Button size="compact" pending={busy} onClick={onStart}>
          <Copy {...iconStroke(14)} aria-hidden />
          {opensApp ? t('memory.import.copyOpen', { agent }) : t('memory.import.copy')}
        </Button>
      )}
    </>
  );
}

export interface ProgressFooterProps {
  step: AgentStep;
  progress: MemoryImportProgress;
  onClose: () => void;
}

export function ProgressFooter({ step, progress, onClose }: ProgressFooterProps) {
  const { t } = useTranslation();
  const { cancelling = false, onRestart, onStop, onOpenAboutYou } = step;
  if (isSettledBadly(progress)) {
    return (
      <>
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button variant="neutral" onClick={onRestart}>
          {t('common.retry')}
        </Button>
      </>
    );
  }
  if (isMemoryImportInFlight(progress)) {
    return (
      <>
        <Button pending={cancelling} onClick={onStop}>
          {t('memory.import.stop')}
        </Button>
        <Button variant="neutral" onClick={onClose}>
          {t('memory.import.continueInBackground')}
        </Button>
      </>
    );
  }
  return (
    <>
      {onOpenAboutYou && 'written' in progress && progress.written > 0 && (
        <Button onClick={onOpenAboutYou}>{t('memory.import.openAboutYou')}</Button>
      )}
      <Button variant="neutral" onClick={onClose}>
        {t('memory.import.done')}
      </Button>
    </>
  );
}
