import type { BridgeResult } from './bridge-result.ts';

/** How pages have a text corrected that Zelu keeps. */

export type CorrectionTarget =
  | { readonly kind: 'listeningRecap'; readonly listeningChatId: number; readonly recapId?: string | undefined }
  | { readonly kind: 'insight'; readonly insightId: string }
  | {
      readonly kind: 'markdownResource';
      readonly resourceId: string;
      readonly contentState: 'active' | 'draft';
      /** What the page shows; when there is a newer one, the correction is a conflict. */
      readonly expectedActiveVersion?: number | undefined;
      readonly expectedTurnSeq?: number | undefined;
    };

export interface TextCorrection {
  /** Comes back with the answer. */
  readonly requestId: string;
  readonly target: CorrectionTarget;
  /** Which field of the target holds the text, such as "/summary". */
  readonly fieldPath: string;
  readonly originalText: string;
  readonly correctedText: string;
  readonly scope: 'selection' | 'all';
  /** Which occurrence of the original text was selected, counted from 0 without overlaps. */
  readonly occurrenceIndex: number;
  /** The text right before and after it. */
  readonly contextBefore: string;
  readonly contextAfter: string;
  /** Also keep the corrected text as a term. */
  readonly saveToDictionary: boolean;
}

/** A failure's reason is "not-found", "conflict", "rejected", "unavailable" or "invalid". */
export type TextCorrectionAnswer = BridgeResult<{
  readonly requestId: string;
  readonly correctedCount: number;
  readonly dictionaryStatus: 'saved' | 'not-saved';
  readonly currentActiveVersion?: number | undefined;
  readonly currentTurnSeq?: number | undefined;
}>;
