import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ERROR_SPEAKER_CHANGED, ERROR_SPEAKER_UNNAMED } from '../../common/server/errors.ts';
import { ServiceContext } from '../context.ts';
import { speakerNames } from '../dictionary/speaker-names.ts';
import { Contributions } from '../listening/contributions.ts';
import type { Session } from '../listening/sessions.ts';
import type { Speech, Transcripts } from '../listening/transcripts.ts';
import type { Recaps } from '../recaps/recaps.ts';
import type { People } from './people.ts';
import { SpeakerQuestions } from './questions.ts';
import type { SpeakerRef, Speakers } from './speakers.ts';

let directory: string;
let context: ServiceContext;
let account: number;
let session: Session;
let transcripts: Transcripts;
let recaps: Recaps;
let people: People;
let speakers: Speakers;
let questions: SpeakerQuestions;
let asked: Record<string, unknown>[];

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-people-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada Byron' }, 'email'));
  ({ transcripts, recaps, people, speakers } = context);
  asked = [];
  const conversations = { say: (_: unknown, { cardsJson = [] as string[] }) => asked.push(JSON.parse(cardsJson[0] ?? '').dataSource) };
  const contributions = new Contributions(() => 0);
  questions = new SpeakerQuestions({ ...context, contributions, conversations: conversations as never });
  const device = { id: 'desktop', type: 'desktop', name: 'Desktop' };
  session = context.listenings.begin({ account, run: 'a', device, title: 'Today', proactiveVariant: '', meetingOccurrenceId: '' });
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

let second = 0;
const say = (source: Speech['source'], words: string, speaker?: number) =>
  transcripts.add(session, [{ words, startMs: ++second * 1000, endMs: second * 1000 + 500, source, speaker }]);
const voices = () => transcripts.page(session, 9).paragraphs.map(({ speaker }) => speaker ?? '?');
const paragraph = (index: number): SpeakerRef => ({
  label: 'speaker_unknown',
  paragraph: transcripts.page(session, 9).paragraphs[index]?.id,
});
const write = (label: string | SpeakerRef, key: string = crypto.randomUUID()) => ({
  session,
  speaker: typeof label === 'string' ? { label } : label,
  key,
});
const assign = (label: string | SpeakerRef, name: string, key?: string) =>
  speakers.assign(write(label, key), () => people.add(account, name));
const names = () => {
  const { bySpeaker, byParagraph } = speakers.names(session);
  return [...bySpeaker.values(), ...byParagraph.values()].map(({ name }) => name);
};
const found = (text: string) => people.search(account, text, 9, null).people.map(({ name }) => name);

it('tells voices apart once both channels have brought words, and keeps the speakers that came with the words', () => {
  say('microphone', 'hello');
  const { revision } = transcripts.page(session, 9);
  expect(voices()).toEqual(['?']);
  say('systemAudio', 'hi');
  expect([voices(), transcripts.page(session, 9).revision === revision]).toEqual([[1, 2], false]);
  say('systemAudio', 'good morning', 3);
  expect(voices()).toEqual(['?', '?', 3]);
});

it('names all that a speaker has said and will say, and takes the name back', () => {
  say('microphone', 'hello');
  assign(paragraph(0), 'Somebody');
  expect(names()).toEqual(['Somebody']);
  say('systemAudio', 'hi');
  assign('speaker_2', 'Jonas');
  // The paragraph's own name doesn't outlast that of its speaker.
  assign('speaker_1', 'Ana');
  expect(names()).toEqual(['Jonas', 'Ana']);
  speakers.unassign(write('speaker_2'));
  expect(names()).toEqual(['Ana']);
  expect(() => speakers.unassign(write('speaker_2'))).toThrow(expect.objectContaining({ code: ERROR_SPEAKER_UNNAMED }));
});

it('answers a repeated key as the first time, and makes one person', () => {
  say('microphone', 'hello');
  say('systemAudio', 'hi');
  const first = assign('speaker_2', 'Jonas', 'key');
  assign('speaker_2', 'Ben');
  expect(assign('speaker_2', 'Jonas', 'key')).toEqual(first);
  expect([found('jonas'), names()]).toEqual([['Jonas'], ['Ben']]);
});

it.each([
  ['a speaker', () => assign('speaker_7', 'Jonas')],
  ['a paragraph', () => assign({ label: 'speaker_unknown', paragraph: 999 }, 'Jonas')],
  ['a person', () => speakers.assign(write(paragraph(0)), () => people.find(account, 999))],
])('refuses %s that is gone, and leaves nothing behind', (_, attempt) => {
  say('microphone', 'hello');
  expect(attempt).toThrow(expect.objectContaining({ code: ERROR_SPEAKER_CHANGED }));
  expect([names(), found('jonas')]).toEqual([[], []]);
});

it('tells other windows of a name, for the session and for each of its episodes', () => {
  say('microphone', 'hello');
  recaps.begin(session, { id: 'morning', kind: 'episode', started_at: 1, end_at: 2 });
  const events: unknown[] = [];
  context.broker.subscribe(account, ({ case: name, payload }) => events.push([name, (payload as { recapId?: string }).recapId]));
  assign(paragraph(0), 'Jonas');
  expect(events).toEqual([
    ['messageReady', undefined],
    ['summaryReady', 'morning'],
  ]);
});

it('finds people without regard to case and accents, in pages, and the user among them', () => {
  for (const name of ['Inês Prata', 'Zoë', 'ines', 'Ben']) people.add(account, name);
  expect([found('INES'), found('byron'), found('')]).toEqual([
    ['ines', 'Inês Prata'],
    ['Ada Byron'],
    ['Ada Byron', 'Ben', 'ines', 'Inês Prata', 'Zoë'],
  ]);
  const pages: string[][] = [];
  let next: string | null = null;
  do {
    const page = people.search(account, '', 3, next);
    pages.push(page.people.map(({ name }) => name));
    next = page.next;
  } while (next);
  expect(pages).toEqual([['Ada Byron', 'Ben', 'ines', 'Inês Prata'], ['Zoë']]);
});

it('asks once who a speaker is when they say a name that the user knows', async () => {
  people.add(account, 'Jonas Weber');
  const { id } = people.add(account, 'Jonas');
  say('systemAudio', 'hi i am sorry my name is jonas weber by the way');
  expect(asked).toEqual([]);
  // Only now they can be told from the user.
  say('microphone', 'hello i am early');
  say('systemAudio', 'as i said i am jonas');
  // On a slow machine, questions come a moment later.
  await expect.poll(() => asked).toHaveLength(1);
  const [question = {}] = asked;
  expect(question).toMatchObject({ asr_label: 'speaker_2', speaker_index: 2, name: 'Jonas Weber', label_id: String(id - 1) });

  say('microphone', "i'm ada");
  await expect.poll(() => asked[1]).toMatchObject({ speaker_index: 1, name: 'Ada Byron', target_kind: 'people_self' });
  const isOpen = (label = 'speaker_2') => questions.isOpen(session, String(question.proposal_id), label);
  expect([isOpen(), isOpen('speaker_1')]).toEqual([true, false]);
  assign('speaker_2', 'Ben');
  expect(isOpen()).toBe(false);
});

it('asks in the next meeting for whom the user had corrected the name, and for nobody else', () => {
  const hear = (name: string) => {
    const said = { words: 'the office is bright', startMs: ++second * 1000, endMs: second * 1000 + 500, name };
    transcripts.add(session, [{ ...said, source: 'systemAudio' }]);
  };
  const meet = () => ['Ana Weber', 'Ben', 'Carla (Guest)'].forEach(hear);
  meet();
  assign('speaker_3', 'Anna Weber');
  assign('speaker_5', 'Carla');
  context.listenings.close(session);
  const device = { id: 'desktop', type: 'desktop', name: 'Desktop' };
  session = context.listenings.begin({ account, run: 'b', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
  meet();
  meet();
  expect(asked).toEqual([expect.objectContaining({ asr_label: 'speaker_3', name: 'Anna Weber', quote: 'The office is bright.' })]);
  assign('speaker_3', 'Anna Weber');
  expect(names()).toEqual(['Anna Weber']);
});

it('teaches the dictionary who speaks, and nothing that the user has deleted there', () => {
  const { dictionary } = context;
  speakerNames(context);
  say('systemAudio', 'Good morning.', 1);
  assign('speaker_1', 'Chidi Okafor');
  const [entry] = dictionary.list(account, {}).items;
  expect(entry).toMatchObject({ term: 'Chidi Okafor', source: 2 });
  dictionary.delete(account, [entry!.id]);
  assign('speaker_1', 'Priya');
  assign('speaker_1', 'Chidi Okafor');
  expect(dictionary.terms(account)).toEqual(['Priya']);
});
