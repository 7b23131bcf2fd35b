import { asWord, type JsonRecord, recordOf } from '../../../common/loose-values.ts';
import type { MemoryImportStatus, RunningMemoryImportStatus } from '../../../common/memory-import.ts';

/** What the agent server says of an import. */

const RUNNING = ['waiting', 'started', 'reading', 'processing'] as const;
const PLAIN = [...RUNNING, 'nothing_new', 'unrecognized', 'stalled', 'cancelled'] as const;
const FAILURES = ['content_expired', 'organize_failed'] as const;

export const isRunning = (status: MemoryImportStatus): status is RunningMemoryImportStatus =>
  RUNNING.some((state) => state === status.state);

const isNumber = (value: unknown): value is number => typeof value === 'number';

/** Nothing where the answer is about another import, or says nothing that is known. */
export function parseStatus(batchId: string, answer: JsonRecord): MemoryImportStatus | { readonly state: 'cancelled' } | undefined {
  const { batch_id, state, result, failure } = answer;
  if (batch_id !== batchId) return undefined;
  if (state === 'written' || state === 'partial') return { state, written: countWritten(recordOf(result)) };
  if (state === 'failed') {
    const known = asWord(failure, FAILURES);
    return { state, ...(known && { failure: known }) };
  }
  const plain = asWord(state, PLAIN);
  return plain && { state: plain };
}

function countWritten({ written_total, written, merged }: JsonRecord): number {
  const sum = () =>
    Object.values(recordOf(written))
      .filter(isNumber)
      .reduce((total, count) => total + count, 0);
  return (isNumber(written_total) ? written_total : sum()) + (isNumber(merged) ? merged : 0);
}
