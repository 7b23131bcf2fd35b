import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AGENTS, type MemoryImportOptions, type MemoryImportSource } from '../../../common/memory-import.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import { useLatest } from '../../use-latest.ts';
import type { MemoryImportBridge } from './import-bridge.ts';
import { MemoryImportButton } from './import-button.tsx';
import { MemoryImportDialog } from './import-dialog.tsx';
import { isMemoryImportInFlight, type MemoryImportProgress, memoryImportAgentLabels, useMemoryImportTracker } from './import-status.ts';
import type { MemoryImportSourceRow, MemoryImportStep } from './import-step.ts';
import { concernOf } from './show-result.ts';
import { useAgentImport } from './use-agent-import.ts';
import { usePasteImport } from './use-paste-import.ts';

export interface MemoryImportEntryProps {
  bridge: MemoryImportBridge;
  onOpenAboutYou?: () => void;
}

type Screen = 'source' | MemoryImportSource;

/** One that waits is left out: its steps can still be reached by the button of its row. */
const isWorking = (progress?: MemoryImportProgress) => progress?.kind === 'reading' || progress?.kind === 'writing';
const isOffline = (progress?: MemoryImportProgress) => progress !== undefined && 'offline' in progress && progress.offline;

/** The button that brings in what other AI tools know about the user, and its dialog. */
export function MemoryImportEntry({ bridge, onOpenAboutYou }: MemoryImportEntryProps) {
  const { t } = useTranslation();
  const tracker = useMemoryImportTracker();
  const { tracked, clear, registerDialogBatch } = tracker;
  const [screen, setScreen] = useState<Screen>('source');
  const [open, setOpen] = useState(false);
  const [flow, setFlow] = useState(0);
  const [ownOptions, setOwnOptions] = useState<MemoryImportOptions>();
  const options = tracker.options ?? ownOptions;
  const button = useRef<HTMLButtonElement>(null);
  /** Of the dialog that is open, for answers that come later. */
  const opening = useRef<number>(undefined);
  const isScreenActive = useScreenActive();

  const isPasteWorking = isWorking(tracked.paste?.progress);
  const inFlight = (source: MemoryImportSource) => tracked[source] !== undefined && isMemoryImportInFlight(tracked[source].progress);
  // One that runs can be reached although its application isn't found.
  const visibleAgents = ({ agents }: MemoryImportOptions) => AGENTS.filter((agent) => agents.includes(agent) || inFlight(agent));
  const hasSourceList = (known: MemoryImportOptions) => visibleAgents(known).length > 0 || isPasteWorking;
  const firstScreen = (known: MemoryImportOptions): Screen => (hasSourceList(known) ? 'source' : 'paste');

  const release = () => {
    if (screen !== 'source') clear(screen);
  };
  const close = () => {
    opening.current = undefined;
    setOpen(false);
    release();
  };
  const dismiss = () => {
    if (screen === 'source' || !options || !hasSourceList(options)) return close();
    release();
    setScreen('source');
  };
  /** For the answer to a cancellation: the user may look at something else by then. */
  const shown = useLatest({ screen, dismiss });

  async function openDialog() {
    const own = flow + 1;
    const isCurrent = () => opening.current === own;
    opening.current = own;
    setFlow(own);
    setOpen(true);
    setScreen(options ? firstScreen(options) : 'source');
    if (options) return;
    try {
      const answer = await bridge.getOptions();
      if (!isCurrent()) return;
      setOwnOptions(answer);
      setScreen((shown) => (shown === 'source' ? firstScreen(answer) : shown));
    } catch {
      if (!isCurrent()) return;
      close();
      notify.warning(t('memory.import.prepareFailed'));
    }
  }
  // A notice can lead to another page while the dialog is open.
  useEffect(
    () => () => {
      opening.current = undefined;
      setOpen(false);
    },
    [],
  );

  const select = (source: MemoryImportSource) => {
    clear(source);
    setScreen(source);
  };

  async function stop(source: MemoryImportSource) {
    const running = tracked[source];
    if (!running || running.cancelling) return;
    const wasShown = screen === source;
    try {
      const outcome = await bridge.cancel(running.batchId);
      if (outcome === 'cancelled' && wasShown && shown.current.screen === source) shown.current.dismiss();
      if (outcome === 'too_late') notify.info(t('memory.import.cancelTooLate'), concernOf(running.batchId));
    } catch {
      notify.warning(t('memory.import.cancelFailed'));
    }
  }

  const shownAgent = open && screen !== 'source' && screen !== 'paste' ? screen : undefined;
  const shownBatch = isScreenActive && shownAgent ? tracked[shownAgent]?.batchId : undefined;
  useEffect(() => (shownBatch ? registerDialogBatch(shownBatch) : undefined), [shownBatch, registerDialogBatch]);

  const agentStep = useAgentImport({
    bridge,
    agent: shownAgent,
    opensApp: options?.opensApp ?? false,
    onStop: () => shownAgent && void stop(shownAgent),
    onOpenAboutYou:
      onOpenAboutYou &&
      (() => {
        close();
        onOpenAboutYou();
      }),
  });
  const pasteStep = usePasteImport({ bridge, active: open && screen === 'paste', flow, onSubmitted: () => setScreen('source') });

  const row = (source: MemoryImportSource): MemoryImportSourceRow => {
    const { progress, cancelling } = tracked[source] ?? {};
    const isAgent = source !== 'paste';
    const importing = isWorking(progress);
    return {
      icon: isAgent ? source : 'other',
      label: isAgent ? memoryImportAgentLabels[source] : t('memory.import.other'),
      importing,
      offline: isOffline(progress),
      cancelling,
      onSelect: importing && !isAgent ? undefined : () => select(source),
      onStop: () => void stop(source),
    };
  };
  const step: MemoryImportStep = pasteStep ??
    agentStep ?? { kind: 'sources', sources: options && [...visibleAgents(options), 'paste' as const].map(row) };

  const imports = Object.values(tracked);
  const returnFocus = useCallback((event: Event) => {
    event.preventDefault();
    if (opening.current === undefined) button.current?.focus();
  }, []);
  return (
    <>
      <MemoryImportButton ref={button} importing={imports.some(({ progress }) => isWorking(progress))} onClick={() => void openDialog()} />
      <MemoryImportDialog
        open={open}
        onClose={dismiss}
        onCloseAutoFocus={returnFocus}
        step={step}
        importRunning={imports.some(({ progress }) => isMemoryImportInFlight(progress))}
      />
    </>
  );
}
