import { useEffect, useRef, useState } from 'react';
import type { MemoryImportAgent } from '../../../common/memory-import.ts';
import { copyPrompt } from './copy-prompt.ts';
import type { MemoryImportBridge } from './import-bridge.ts';
import { memoryImportAgentLabels, useMemoryImportTracker } from './import-status.ts';
import type { AgentStep } from './import-step.ts';

export interface AgentImportOptions {
  bridge: MemoryImportBridge;
  /** The one whose steps the open dialog shows. */
  agent: MemoryImportAgent | undefined;
  opensApp: boolean;
  onOpenAboutYou?: () => void;
  onStop: () => void;
}

interface Prepared {
  readonly batchId: string;
  readonly prompt: string;
}

/** Prepares an agent's import as soon as its steps are shown, and discards it when they are left before it was started. */
export function useAgentImport({ bridge, agent, opensApp, onOpenAboutYou, onStop }: AgentImportOptions): AgentStep | undefined {
  const { tracked, clear } = useMemoryImportTracker();
  const started = agent && tracked[agent];
  const isStarted = started !== undefined;
  const [prepared, setPrepared] = useState<Prepared>();
  const [failed, setFailed] = useState(false);
  const [busy, setBusy] = useState(false);
  const [attempt, setAttempt] = useState(0);
  /** The prepared import, until its steps are left. */
  const draft = useRef<string>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt prepares anew
  useEffect(() => {
    if (!agent || isStarted) return;
    let isCurrent = true;
    const discard = (batchId: string) => void bridge.discardAgentDraft(batchId).catch(() => {});
    setPrepared(undefined);
    setFailed(false);
    bridge.prepareAgent(agent).then(
      (answer) => {
        if (!isCurrent) return discard(answer.batchId);
        draft.current = answer.batchId;
        setPrepared(answer);
      },
      () => isCurrent && setFailed(true),
    );
    return () => {
      isCurrent = false;
      if (draft.current) discard(draft.current);
      draft.current = undefined;
    };
  }, [bridge, agent, isStarted, attempt]);

  if (!agent) return undefined;

  async function start() {
    if (!prepared || busy) return;
    const { batchId } = prepared;
    setBusy(true);
    try {
      await bridge.startAgent(batchId);
    } catch {
      // Its address must not go on working.
      bridge.discardAgentDraft(batchId).catch(() => {});
      if (draft.current !== batchId) return;
      draft.current = undefined;
      setPrepared(undefined);
      setFailed(true);
    } finally {
      setBusy(false);
    }
  }

  return {
    kind: 'agent',
    agent: memoryImportAgentLabels[agent],
    opensApp,
    prompt: started ? started.prompt : prepared?.prompt,
    promptError: failed,
    busy,
    progress: started?.progress,
    cancelling: started?.cancelling,
    onRetry: () => setAttempt(attempt + 1),
    onStart: () => void start(),
    onRecopy: () => copyPrompt(started?.prompt ?? ''),
    onRestart: () => clear(agent),
    onStop,
    onOpenAboutYou,
  };
}
