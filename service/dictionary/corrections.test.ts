import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  CorrectTextError,
  CorrectTextRequest,
  CorrectTextScope,
  DictionaryCorrectionStatus,
  MarkdownContentState,
} from '../../common/services/dictionary.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { Files } from '../files/files.ts';
import { ApiFailure } from '../http.ts';
import { Insights } from '../insights/insights.ts';
import { ListeningSessions } from '../listening/sessions.ts';
import { Recaps } from '../recaps/recaps.ts';
import { openStore, type Store } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { correctStoredText } from './corrections.ts';
import { Dictionary } from './dictionary.ts';

let directory: string;
let store: Store;
let files: Files;
let dictionary: Dictionary;
let account: number;
let id: string;
let broker: Broker;
let recaps: Recaps;

beforeEach(async () => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-corrections-'));
  store = openStore(directory);
  broker = new Broker(store, () => {});
  recaps = new Recaps(store, broker, new Timelines(store, broker));
  dictionary = new Dictionary(store, broker);
  files = new Files(join(directory, 'files'), store, broker);
  account = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  const content = Buffer.from('# Zorint\n\nZorint called.');
  id = await files.add(account, { name: 'Calls.md', type: 'md', source: 'uploads', source_id: '', tag: '', content });
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const correct = (markdownResource: object = {}, request: Partial<CorrectTextRequest> = {}, who = account) => {
  const target = {
    kind: { $case: 'markdownResource' as const, markdownResource: { resourceId: id, contentState: 1, ...markdownResource } },
  };
  const texts = {
    originalText: 'Zorint',
    correctedText: 'Zorinth',
    scope: CorrectTextScope.CORRECT_TEXT_SCOPE_ALL,
    saveToDictionary: true,
  };
  const insights = new Insights(store, broker, new Chats(store, broker));
  return correctStoredText(who, CorrectTextRequest.create({ target, ...texts, ...request }), {
    files,
    dictionary,
    insights,
    recaps,
    broker,
  });
};
const find = () => files.find(account, id)!;
const text = async () => String(await files.read(account, find()));

it('corrects a file and learns the term, and keeps the former text', async () => {
  expect(await correct({ expectedActiveVersion: 1 }, { requestId: 'r' })).toMatchObject({
    error: CorrectTextError.CORRECT_TEXT_ERROR_OK,
    requestId: 'r',
    correctedCount: 2,
    dictionaryStatus: DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_SAVED,
    currentActiveVersion: 2,
  });
  expect([await text(), dictionary.terms(account)]).toEqual(['# Zorinth\n\nZorinth called.', ['Zorinth']]);
  expect(files.texts.search(account, ['called'], 9)).toMatchObject([{ text: expect.stringContaining('Zorinth called.') }]);
  expect(String(await files.read(account, { ...find(), version: 1 }))).toBe('# Zorint\n\nZorint called.');
  expect((await correct({ expectedActiveVersion: 1 }, { originalText: 'called' })).error).toBe(
    CorrectTextError.CORRECT_TEXT_ERROR_CONFLICT,
  );
  // A restart keeps all versions.
  files = new Files(join(directory, 'files'), store, new Broker(store, () => {}));
  expect(readdirSync(join(directory, 'files', String(account))).sort()).toEqual([id, `${id}.2`]);
});

it('lets one of two corrections win that were made at once', async () => {
  const answers = await Promise.all([correct(), correct({}, { originalText: 'called', correctedText: 'wrote' })]);
  const { CORRECT_TEXT_ERROR_OK: OK, CORRECT_TEXT_ERROR_CONFLICT: CONFLICT } = CorrectTextError;
  // Either may be the first to have read the file.
  const isFirst = answers[0]?.error === OK;
  expect(answers.map(({ error }) => error)).toEqual(isFirst ? [OK, CONFLICT] : [CONFLICT, OK]);
  const [corrected, term] = isFirst ? ['# Zorinth\n\nZorinth called.', 'Zorinth'] : ['# Zorint\n\nZorint wrote.', 'wrote'];
  expect([await text(), dictionary.terms(account)]).toEqual([corrected, [term]]);
});

it.each([
  ['is full', new ApiFailure(1, 'full'), 'Zorinth', DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_FAILED],
  ['has no use for a sentence', undefined, 'x'.repeat(129), DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_SKIPPED_TOO_LONG],
])('corrects also when the dictionary %s', async (_, failure, correctedText, dictionaryStatus) => {
  vi.spyOn(dictionary, 'save').mockImplementation(() => {
    throw failure;
  });
  expect(await correct({}, { correctedText })).toMatchObject({ correctedCount: 2, dictionaryStatus });
});

it('changes neither the file nor the dictionary when one of them can not be stored', async () => {
  vi.spyOn(dictionary, 'save').mockImplementation(() => {
    throw new Error('disk full');
  });
  await expect(correct()).rejects.toThrow('disk full');
  expect([find().version, await text()]).toEqual([1, '# Zorint\n\nZorint called.']);
  expect(readdirSync(join(directory, 'files', String(account)))).toEqual([id]);
});

it.each<[string, () => ReturnType<typeof correct>, keyof typeof CorrectTextError]>([
  ['nothing', () => correct({}, { target: undefined }), 'CORRECT_TEXT_ERROR_INVALID_INPUT'],
  ["another account's file", () => correct({}, {}, account + 1), 'CORRECT_TEXT_ERROR_NOT_FOUND'],
  ['a draft', () => correct({ contentState: MarkdownContentState.MARKDOWN_CONTENT_STATE_DRAFT }), 'CORRECT_TEXT_ERROR_NOT_FOUND'],
  [
    'an insight that is not there',
    () => correct({}, { target: { kind: { $case: 'insight', insight: { insightId: '1' } } } }),
    'CORRECT_TEXT_ERROR_NOT_FOUND',
  ],
  ['a text that is not there', () => correct({}, { originalText: 'Bo' }), 'CORRECT_TEXT_ERROR_NOT_FOUND'],
])('refuses to correct %s', async (_, act, error) => {
  expect(await act()).toMatchObject({ error: CorrectTextError[error], message: expect.stringMatching(/\w/) });
});

/** A finished recap of a session; answers how it is named. */
function addRecap() {
  const sessions = new ListeningSessions(store, broker, new Chats(store, broker), new Timelines(store, broker));
  const device = { id: 'desktop', type: 'desktop', name: 'Desktop' };
  const session = sessions.begin({ account, run: 'a', device, title: 'Today', proactiveVariant: '', meetingOccurrenceId: '' });
  const recap = recaps.begin(session, { id: '', kind: 'session_full', started_at: 1, end_at: 2 });
  recaps.change(recap, {
    status: 'ready',
    title: 'Call with Ann',
    summary: 'Ann called.',
    body: '## Plan\n\nAnna and [Ann](zelu://people?name=Ann) met. Ann left.',
    chapters: [{ title: 'Ann', points: ['Ann and Annette'] }],
    next_steps: ['Write to Ann'],
  });
  return session.chat;
}

const correctRecap = (listeningChatId: number, request: Partial<CorrectTextRequest>, who = account) =>
  correct(
    {},
    { target: { kind: { $case: 'listeningRecap', listeningRecap: { listeningChatId } } }, correctedText: 'Anne', ...request },
    who,
  );

it('corrects a name everywhere in a recap, and leaves longer names and addresses alone', async () => {
  const chat = addRecap();
  const before = recaps.find(account, { chat });
  const selected = { fieldPath: '/body', originalText: 'Ann', occurrenceIndex: 3, contextBefore: 'met. ', contextAfter: ' left.' };
  expect(await correctRecap(chat, selected)).toMatchObject({ error: CorrectTextError.CORRECT_TEXT_ERROR_OK, correctedCount: 7 });
  const after = recaps.find(account, { chat });
  expect(after).toMatchObject({
    title: 'Call with Anne',
    summary: 'Anne called.',
    body: '## Plan\n\nAnna and [Anne](zelu://people?name=Ann) met. Anne left.',
    chapters: [{ title: 'Anne', points: ['Anne and Annette'] }],
    next_steps: ['Write to Anne'],
  });
  expect(after?.updated_at).toBeGreaterThan(before?.updated_at ?? 0);
  expect(dictionary.terms(account)).toEqual(['Anne']);
});

it('says that a recap has changed when the selected words are gone, and shows it to nobody else', async () => {
  const chat = addRecap();
  const gone = { fieldPath: '/summary', originalText: 'Bo' };
  expect((await correctRecap(chat, gone)).error).toBe(CorrectTextError.CORRECT_TEXT_ERROR_CONFLICT);
  expect((await correctRecap(chat, gone, account + 1)).error).toBe(CorrectTextError.CORRECT_TEXT_ERROR_NOT_FOUND);
  expect(dictionary.terms(account)).toEqual([]);
});
