import { isTermTooLong, normaliseTerm } from '../../common/dictionary-term.ts';
import {
  CorrectTextError,
  type CorrectTextRequest,
  CorrectTextResponse,
  CorrectTextScope,
  DictionaryCorrectionStatus,
  type ListeningRecapTarget,
  MarkdownContentState,
  type MarkdownResourceTarget,
} from '../../common/services/dictionary.ts';
import type { ServiceContext } from '../context.ts';
import type { StoredFile } from '../files/files.ts';
import { ApiFailure } from '../http.ts';
import { correctRecap } from './correct-recap.ts';
import { type Correction, type CorrectionRefusal, correctText } from './correct-text.ts';
import type { Dictionary } from './dictionary.ts';

const {
  CORRECT_TEXT_ERROR_OK: OK,
  CORRECT_TEXT_ERROR_INVALID_INPUT: INVALID_INPUT,
  CORRECT_TEXT_ERROR_NOT_FOUND: NOT_FOUND,
  CORRECT_TEXT_ERROR_CONFLICT: CONFLICT,
} = CorrectTextError;

type Stores = Pick<ServiceContext, 'files' | 'dictionary' | 'insights' | 'recaps' | 'broker'>;

type Outcome = Pick<CorrectTextResponse, 'correctedCount' | 'dictionaryStatus' | 'currentActiveVersion'> | CorrectionRefusal;

/** Corrects a stored text, and keeps the new spelling as a term: both are stored, or neither. */
export async function correctStoredText(account: number, request: CorrectTextRequest, stores: Stores): Promise<CorrectTextResponse> {
  const { requestId, target, originalText, correctedText, scope, saveToDictionary } = request;
  const refuse = (error: number, message: string) => CorrectTextResponse.create({ requestId, error, message });
  if (!target?.kind || !originalText || !correctedText) return refuse(INVALID_INPUT, 'The correction lacks its target or a text.');

  const correction = { ...request, everywhere: scope === CorrectTextScope.CORRECT_TEXT_SCOPE_ALL };
  const keepTerm = () =>
    saveToDictionary
      ? saveTerm(account, correctedText, stores.dictionary)
      : DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_NOT_REQUESTED;
  const { kind } = target;
  let outcome: Outcome = 'not-found';
  if (kind.$case === 'markdownResource') outcome = await correctFile(account, kind.markdownResource, correction, keepTerm, stores);
  if (kind.$case === 'listeningRecap') {
    outcome = correctStoredRecap(account, kind.listeningRecap, request.fieldPath, correction, keepTerm, stores);
  }
  if (kind.$case === 'insight') {
    const corrected = stores.insights.correct(account, kind.insight.insightId, request.fieldPath, correction, keepTerm);
    outcome =
      typeof corrected === 'string'
        ? corrected
        : { correctedCount: corrected.count, dictionaryStatus: corrected.also, currentActiveVersion: undefined };
  }
  if (outcome === 'not-found') return refuse(NOT_FOUND, 'The text to correct is no longer there.');
  if (outcome === 'conflict') return refuse(CONFLICT, 'The text has changed. Select it again.');
  const dictionaryRevision = stores.dictionary.revision(account);
  return CorrectTextResponse.create({ error: OK, requestId, artifactStatus: 'active', dictionaryRevision, ...outcome });
}

async function correctFile(
  account: number,
  resource: MarkdownResourceTarget,
  correction: Correction,
  keepTerm: () => number,
  { files }: Stores,
): Promise<Outcome> {
  const file = files.find(account, resource.resourceId);
  const text = file && isCorrectable(resource, file) ? await files.readText(account, file) : undefined;
  if (!file || text === undefined) return 'not-found';
  if (file.version !== (resource.expectedActiveVersion ?? file.version)) return 'conflict';
  const corrected = correctText(text, correction);
  if (typeof corrected === 'string') return corrected;
  let dictionaryStatus = 0;
  const rewritten = await files.rewrite(account, file, corrected.text, () => {
    dictionaryStatus = keepTerm();
  });
  return rewritten ? { correctedCount: corrected.count, dictionaryStatus, currentActiveVersion: rewritten.version } : 'conflict';
}

function correctStoredRecap(
  account: number,
  { listeningChatId: chat, recapId: id }: ListeningRecapTarget,
  fieldPath: string,
  correction: Correction,
  keepTerm: () => number,
  { recaps, broker }: Stores,
): Outcome {
  const recap = recaps.find(account, { chat, id });
  if (recap?.status !== 'ready') return 'not-found';
  const corrected = correctRecap(recap, fieldPath, correction);
  // The user has read the words there, so somebody else has changed them.
  if (typeof corrected === 'string') return 'conflict';
  return broker.commit(() => {
    recaps.change(recap, { ...corrected.texts, is_edited: 1 });
    return { correctedCount: corrected.count, dictionaryStatus: keepTerm(), currentActiveVersion: undefined };
  });
}

/** A draft is corrected where it is being written. */
const isCorrectable = ({ contentState }: MarkdownResourceTarget, { type }: StoredFile) =>
  contentState !== MarkdownContentState.MARKDOWN_CONTENT_STATE_DRAFT && ['md', 'markdown'].includes(type.toLowerCase());

/** A dictionary that can't take the term keeps no text from being corrected. */
function saveTerm(account: number, text: string, dictionary: Dictionary): number {
  const term = normaliseTerm(text);
  if (!term) return DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_SKIPPED_INVALID;
  if (isTermTooLong(term)) return DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_SKIPPED_TOO_LONG;
  try {
    dictionary.save(account, { term });
    return DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_SAVED;
  } catch (failure) {
    if (!(failure instanceof ApiFailure)) throw failure;
    return DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_FAILED;
  }
}
