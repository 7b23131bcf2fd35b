import { isTermTooLong, normaliseTerm } from '../../common/dictionary-term.ts';
import {
  CorrectTextError,
  type CorrectTextRequest,
  CorrectTextResponse,
  CorrectTextScope,
  DictionaryCorrectionStatus,
  MarkdownContentState,
  type MarkdownResourceTarget,
} from '../../common/services/dictionary.ts';
import type { ServiceContext } from '../context.ts';
import type { StoredFile } from '../files/files.ts';
import { ApiFailure } from '../http.ts';
import { correctText } from './correct-text.ts';
import type { Dictionary } from './dictionary.ts';

const {
  CORRECT_TEXT_ERROR_OK: OK,
  CORRECT_TEXT_ERROR_INVALID_INPUT: INVALID_INPUT,
  CORRECT_TEXT_ERROR_NOT_FOUND: NOT_FOUND,
  CORRECT_TEXT_ERROR_CONFLICT: CONFLICT,
} = CorrectTextError;

const GONE = 'The text to correct is no longer there.';
const CHANGED = 'The text has changed. Select it again.';

type Stores = Pick<ServiceContext, 'files' | 'dictionary'>;

/** Corrects a stored text, and keeps the new spelling as a term. Only Markdown files can be corrected yet. */
export async function correctStoredText(
  account: number,
  request: CorrectTextRequest,
  { files, dictionary }: Stores,
): Promise<CorrectTextResponse> {
  const { requestId, target, originalText, correctedText, scope, saveToDictionary } = request;
  const refuse = (error: number, message: string) => CorrectTextResponse.create({ requestId, error, message });
  if (!target?.kind || !originalText || !correctedText) return refuse(INVALID_INPUT, 'The correction lacks its target or a text.');

  const resource = target.kind.$case === 'markdownResource' ? target.kind.markdownResource : undefined;
  const file = resource && files.find(account, resource.resourceId);
  const text = file && isCorrectable(resource, file) ? await files.readText(account, file) : undefined;
  if (!file || text === undefined) return refuse(NOT_FOUND, GONE);
  if (file.version !== (resource.expectedActiveVersion ?? file.version)) return refuse(CONFLICT, CHANGED);

  const corrected = correctText(text, { ...request, everywhere: scope === CorrectTextScope.CORRECT_TEXT_SCOPE_ALL });
  if (corrected === 'not-found') return refuse(NOT_FOUND, GONE);
  if (corrected === 'conflict') return refuse(CONFLICT, CHANGED);
  let dictionaryStatus: number = DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_NOT_REQUESTED;
  const rewritten = await files.rewrite(account, file, corrected.text, () => {
    if (saveToDictionary) dictionaryStatus = saveTerm(account, correctedText, dictionary);
  });
  if (!rewritten) return refuse(CONFLICT, CHANGED);
  return CorrectTextResponse.create({
    error: OK,
    requestId,
    correctedCount: corrected.count,
    artifactStatus: 'active',
    dictionaryStatus,
    dictionaryRevision: dictionary.revision(account),
    currentActiveVersion: rewritten.version,
  });
}

/** There are no drafts yet. */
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
