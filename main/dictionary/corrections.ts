import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import {
  CorrectTextError,
  type CorrectTextRequest,
  type CorrectTextResponse,
  CorrectTextScope,
  type CorrectTextTarget,
  DictionaryCorrectionStatus,
  MarkdownContentState,
} from '../../common/services/dictionary.ts';
import type { CorrectionTarget, TextCorrection, TextCorrectionAnswer } from '../../common/text-correction.ts';

/** Translates a page's correction into the service's request, and the service's response into the page's answer. */

const REASONS: Readonly<Record<number, string>> = {
  [CorrectTextError.CORRECT_TEXT_ERROR_NOT_FOUND]: 'not-found',
  [CorrectTextError.CORRECT_TEXT_ERROR_CONFLICT]: 'conflict',
  [CorrectTextError.CORRECT_TEXT_ERROR_REJECTED]: 'rejected',
  [CorrectTextError.CORRECT_TEXT_ERROR_UNAVAILABLE]: 'unavailable',
};

export function toCorrectTextRequest({ target, scope, ...correction }: TextCorrection): CorrectTextRequest {
  const { CORRECT_TEXT_SCOPE_ALL, CORRECT_TEXT_SCOPE_SELECTION } = CorrectTextScope;
  return { ...correction, target: toTarget(target), scope: scope === 'all' ? CORRECT_TEXT_SCOPE_ALL : CORRECT_TEXT_SCOPE_SELECTION };
}

function toTarget(target: CorrectionTarget): CorrectTextTarget {
  switch (target.kind) {
    case 'listeningRecap':
      return { kind: { $case: target.kind, listeningRecap: target } };
    case 'insight':
      return { kind: { $case: target.kind, insight: target } };
    case 'markdownResource': {
      const { MARKDOWN_CONTENT_STATE_ACTIVE, MARKDOWN_CONTENT_STATE_DRAFT } = MarkdownContentState;
      const contentState = target.contentState === 'active' ? MARKDOWN_CONTENT_STATE_ACTIVE : MARKDOWN_CONTENT_STATE_DRAFT;
      return { kind: { $case: target.kind, markdownResource: { ...target, contentState } } };
    }
    default:
      return {};
  }
}

export function toCorrectionAnswer(response: CorrectTextResponse): TextCorrectionAnswer | BridgeFailure {
  const { error, message, requestId, correctedCount, dictionaryStatus, currentActiveVersion, currentTurnSeq } = response;
  const { CORRECT_TEXT_ERROR_OK, CORRECT_TEXT_ERROR_UNSPECIFIED } = CorrectTextError;
  if (error !== CORRECT_TEXT_ERROR_OK && error !== CORRECT_TEXT_ERROR_UNSPECIFIED) return failure(REASONS[error] ?? 'invalid', message);
  const isSaved = dictionaryStatus === DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_SAVED;
  return {
    ok: true,
    requestId,
    correctedCount,
    dictionaryStatus: isSaved ? 'saved' : 'not-saved',
    currentActiveVersion,
    currentTurnSeq,
  };
}
