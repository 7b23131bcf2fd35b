import { useCallback } from 'react';
import { normaliseTerm } from '../../../common/dictionary-term.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { CorrectionTarget } from '../../../common/text-correction.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { currentUser } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import { correctionOverlay } from './overlay.ts';
import type { CorrectionSubmission } from './types.ts';

export interface TextCorrectionOptions {
  /** What the page shows now, if it can be corrected. */
  readonly getTarget: () => CorrectionTarget | null;
  /** Reads the page's data anew. */
  readonly refresh: () => void;
}

/** Sends what the user corrects in a page, and says what has become of it. Give the answer to the page's `CorrectionScope`. */
export function useTextCorrection(options: TextCorrectionOptions): {
  onSubmitCorrection: (submission: CorrectionSubmission) => Promise<void>;
} {
  const latest = useLatest(options);
  const onSubmitCorrection = useCallback(
    async (submission: CorrectionSubmission) => {
      const target = latest.current.getTarget();
      const isSameUser = currentUser();
      try {
        const settle = target && (await correct(target, submission));
        // The corrected text must not show to the next user.
        if (!isSameUser()) return;
        if (!settle) return notifyFailure();
        settle();
        latest.current.refresh();
      } catch (failure) {
        captureRendererException(failure, { error_origin: 'text-correction' });
        if (isSameUser()) notifyFailure();
      }
    },
    [latest],
  );
  return { onSubmitCorrection };
}

/** The notices about corrections take each other's place. */
const CORRECTION_TOAST_ID = 'text-correction';

const notifyFailure = () => void notify.error(i18n.t('correction.errorGeneric'), { id: CORRECTION_TOAST_ID });

export const notifyConflict = () => void notify.error(i18n.t('correction.errorConflict'), { id: CORRECTION_TOAST_ID });

/** A misheard name is corrected everywhere in what Zelu has written, but in the user's own files only where they say so. */
const correctionScopeForTarget = ({ kind }: CorrectionTarget) => (kind === 'markdownResource' ? 'selection' : 'all');

/** Answers what is to be said and kept of the outcome; nothing when the correction failed and the page's data are as they were. */
async function correct(target: CorrectionTarget, submission: CorrectionSubmission): Promise<(() => void) | undefined> {
  const { field, selectedText: originalText, renderedOccurrenceIndex, correctedText } = submission;
  const { resolveCorrection } = await import('./resolve-correction.ts');
  const resolved = resolveCorrection(field, originalText, renderedOccurrenceIndex);
  if (!resolved) return undefined;
  const { wholeWords, ...place } = resolved;
  const scope = correctionScopeForTarget(target);
  const answer = await window.zelu?.dictionary.correctText({
    requestId: crypto.randomUUID(),
    target,
    fieldPath: field.fieldPath,
    originalText,
    correctedText,
    scope,
    ...place,
    saveToDictionary: true,
  });
  if (!answer?.ok) return answer?.reason === 'conflict' ? notifyConflict : undefined;
  return () => {
    if (scope === 'all' && answer.correctedCount > 0) {
      correctionOverlay.record(target, { original: originalText, corrected: correctedText, wholeWords });
    }
    if (answer.dictionaryStatus === 'saved') {
      notify.success(i18n.t('correction.addedToDictionary', { term: normaliseTerm(correctedText) }), { id: CORRECTION_TOAST_ID });
    }
  };
}
