import { type ReactNode, useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import {
  type MemoryImportBatches,
  type MemoryImportCompletion,
  type MemoryImportOptions,
  type MemoryImportSource,
  SOURCES,
} from '../../../common/memory-import.ts';
import { useLatest } from '../../use-latest.ts';
import { getMemoryImportBridge } from './import-bridge.ts';
import { isMemoryImportInFlight, MemoryImportContext, type MemoryImportTracker, toProgress } from './import-status.ts';
import { showResult } from './show-result.ts';

type Dismissed = Readonly<Partial<Record<MemoryImportSource, string>>>;

export interface MemoryImportStatusProviderProps {
  /** The user sees the document to which imports add. */
  isAboutYouOpen?: boolean;
  onOpenAboutYou?: () => void;
  children: ReactNode;
}

/** Follows the imports of the signed-in user, and tells when one has ended. */
export function MemoryImportStatusProvider({ isAboutYouOpen = false, onOpenAboutYou, children }: MemoryImportStatusProviderProps) {
  const [batches, setBatches] = useState<MemoryImportBatches>({});
  const [options, setOptions] = useState<MemoryImportOptions>();
  const [dismissed, setDismissed] = useState<Dismissed>({});
  const dialogBatch = useRef<string>(undefined);
  const openAboutYou = useLatest(onOpenAboutYou);

  const complete = useEffectEvent((completion: MemoryImportCompletion) => {
    const offersView = onOpenAboutYou && !isAboutYouOpen && dialogBatch.current !== completion.batchId;
    showResult(completion, offersView ? () => openAboutYou.current?.() : undefined);
  });

  useEffect(() => {
    const bridge = getMemoryImportBridge();
    if (!bridge) return;
    let isMounted = true;
    let hasPush = false;
    const unsubscribe = bridge.onChanged(({ batches, completed }) => {
      hasPush = true;
      setBatches(batches);
      if (completed) complete(completed);
    });
    // What was pushed meanwhile is newer.
    const take = (snapshot: MemoryImportBatches) => isMounted && !hasPush && setBatches(snapshot);
    bridge.getSnapshot().then(take, () => {});
    bridge.getOptions().then(
      (answer) => isMounted && setOptions(answer),
      () => {},
    );
    return () => {
      isMounted = false;
      unsubscribe();
    };
  }, []);

  const tracked = useMemo(() => trackedOf(batches, dismissed), [batches, dismissed]);
  const latest = useLatest(tracked);
  const clear = useCallback(
    (source: MemoryImportSource) => {
      const settled = latest.current[source];
      if (settled && !isMemoryImportInFlight(settled.progress)) setDismissed((others) => ({ ...others, [source]: settled.batchId }));
    },
    [latest],
  );
  const registerDialogBatch = useCallback((batchId: string) => {
    dialogBatch.current = batchId;
    return () => {
      if (dialogBatch.current === batchId) dialogBatch.current = undefined;
    };
  }, []);
  const tracker = useMemo(() => ({ tracked, clear, options, registerDialogBatch }), [tracked, clear, options, registerDialogBatch]);
  return <MemoryImportContext value={tracker}>{children}</MemoryImportContext>;
}

const trackedOf = (batches: MemoryImportBatches, dismissed: Dismissed): MemoryImportTracker['tracked'] =>
  Object.fromEntries(
    SOURCES.flatMap((source) => {
      const batch = batches[source];
      return batch && batch.batchId !== dismissed[source] ? [[source, { ...batch, progress: toProgress(batch.status) }]] : [];
    }),
  );
