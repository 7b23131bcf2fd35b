import { type BridgeResult, failure } from '../../common/bridge-result.ts';
import type { TimelineCapture } from '../../common/services/timeline.ts';
import type { CaptureFile } from './picked-files.ts';

/** How captures reach the listening of a chat. */

export interface NewQuickCapture {
  readonly captureType: 'highlight' | 'note';
  readonly text?: string;
  readonly title?: string;
  /** In milliseconds since 1970. */
  readonly highlightedAtMs?: number;
}

type Answer = BridgeResult<{ capture: TimelineCapture }>;

const UNAVAILABLE = failure('unavailable', 'Timeline is unavailable.');

export const createQuickCapture = async (chatId: number, capture: NewQuickCapture): Promise<Answer> =>
  (await window.zelu?.timeline?.createCapture({ ...capture, chatId: String(chatId) })) ?? UNAVAILABLE;

export async function uploadQuickCapture(chatId: number, { blob, captureType, fileName }: CaptureFile): Promise<Answer> {
  const timeline = window.zelu?.timeline;
  if (!timeline) return UNAVAILABLE;
  const content = new Uint8Array(await blob.arrayBuffer());
  return timeline.uploadCapture({ chatId: String(chatId), captureType, fileName, content });
}
