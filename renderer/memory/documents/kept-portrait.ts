import { useEffect, useState } from 'react';
import { onAccountChange } from '../../store.ts';
import type { MemorySummary, PortraitView } from './document-model.ts';

/** Keeps the paragraph of a document's page quiet: while it is rewritten, and until what was kept from the last start is confirmed. */

const lastWritten = new Map<string, Extract<MemorySummary, { state: 'ready' }>>();
/** The documents that the service has answered since the page began. */
const readThisLaunch = new Set<string>();
onAccountChange(() => {
  lastWritten.clear();
  readThisLaunch.clear();
});

/** A summary that is being rewritten keeps its last words, also when the service sends none. */
export function heldMemorySummary(pageKey: string, summary: MemorySummary): MemorySummary {
  if (summary.state === 'ready') lastWritten.set(pageKey, summary);
  if (summary.state === 'none') lastWritten.delete(pageKey);
  const last = lastWritten.get(pageKey);
  return summary.state === 'stale' && summary.text === null && last ? { ...last, state: 'stale' } : summary;
}

const REWRITING_MS = 2000;

/** Asks for a summary that is being rewritten until it is there. Nobody tells when that is. */
export function useRewrittenSummary(summary: MemorySummary | undefined, readAgain: () => Promise<unknown>): void {
  const isRewritten = summary?.state === 'stale';
  useEffect(() => {
    if (!isRewritten) return;
    const timer = setInterval(() => void readAgain().catch(() => {}), REWRITING_MS);
    return () => clearInterval(timer);
  }, [isRewritten, readAgain]);
}

/** Call it once a document was read from the service. */
export const markMemoryPageRead = (readKey: string): void => void readThisLaunch.add(readKey);

/** A service that answers late mustn't keep it back for longer. */
const KEPT_PARAGRAPH_WAIT_MS = 3000;

/** Whether the paragraph may be out of date. Whoever asks looks at `validating` too, so that the end of a read draws it anew. */
export function useKeptParagraphHeld(readKey: string, { failed }: { readonly validating: boolean; readonly failed: boolean }): boolean {
  const [givenUp, giveUp] = useState<string>();
  const isHeld = !readThisLaunch.has(readKey) && !failed && givenUp !== readKey;
  useEffect(() => {
    if (!isHeld) return;
    const timer = setTimeout(() => giveUp(readKey), KEPT_PARAGRAPH_WAIT_MS);
    return () => clearTimeout(timer);
  }, [isHeld, readKey]);
  return isHeld;
}

export const heldPortraitView = (view: PortraitView | undefined, isHeld: boolean): PortraitView | undefined =>
  view && isHeld ? { ...view, status: 'checking' } : view;
