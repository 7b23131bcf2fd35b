import { setTimeout as sleep } from 'node:timers/promises';
import { vi } from 'vitest';
import type { ServiceContext } from '../../../service/context.ts';
import { features } from '../../../service/features.ts';
import { spokenSentences, wordsOf } from '../../../service/language/talk/spoken-sentences.ts';
import type { Session } from '../../../service/listening/sessions.ts';
import type { NewSpeech } from '../../../service/listening/transcripts.ts';
import { FILES, MEETINGS, type Meeting, NOTES, SPEAKERS, type SpokenLine, TODOS } from './world.ts';

export const ZONE = 'Europe/Berlin';
export const NOW = new Date('2027-01-13T10:00:00+01:00');

const WORD_MS = 350;
/** Between two speakers. */
const TURN_MS = 400;

/** What the recogniser makes of a line that is spoken clearly: its words as they are written, with their times. */
async function heard({ speaker, text }: SpokenLine, startMs: number, { reader }: ServiceContext): Promise<NewSpeech> {
  const words = text.split(' ').map((word, at) => ({
    text: word,
    startMs: startMs + at * WORD_MS,
    endMs: startMs + (at + 1) * WORD_MS,
    certainty: -900,
  }));
  const sentences = await spokenSentences(words, reader);
  const source = speaker === 1 ? 'microphone' : 'systemAudio';
  return { words: wordsOf(sentences), sentences, startMs, endMs: words.at(-1)?.endMs ?? startMs, source, speaker };
}

/** A moment of the world in Berlin, in seconds; a day without a time is due at its end of work. */
function moment(due: string): number {
  const [day, time = '18:00'] = due.split(' ');
  return new Date(`${day}T${time}:00+01:00`).getTime() / 1000;
}

/** Brings a meeting into an account as if it had just ended, with the names of the others, and waits for its recap. Answers its session. */
export async function meet(
  context: ServiceContext,
  account: number,
  { title, startedAt, lines }: Meeting,
  names: Readonly<Record<number, string>> = {},
): Promise<Session> {
  const { listenings, transcripts, chats, people, speakers, recaps } = context;
  const speech: NewSpeech[] = [];
  for (const line of lines) speech.push(await heard(line, (speech.at(-1)?.endMs ?? 0) + TURN_MS, context));
  const started = new Date(startedAt).getTime();
  const seconds = Math.ceil((speech.at(-1)?.endMs ?? 0) / 1000);
  vi.setSystemTime(started + seconds * 1000);
  const session = listenings.addEnded(account, title, started / 1000, seconds);
  transcripts.add(session, speech);
  for (const [speaker, name] of Object.entries(names)) {
    const write = { session, speaker: { label: `speaker_${speaker}` }, key: `${startedAt} ${speaker}` };
    speakers.assign(write, () => people.called(account, [name]) ?? people.add(account, name));
  }
  const chat = chats.find(account, session.chat);
  // Their user has named them all.
  if (chat) chats.close(chats.rename(chat, title));
  while (recaps.find(account, { chat: session.chat })?.status !== 'ready') await sleep(50);
  return session;
}

/** Brings all of `world.ts` into an account, each thing at its time, and sets the clock to the morning on which it is asked about. */
export async function loadWorld(context: ServiceContext, account: number): Promise<void> {
  const { chats, todos, files } = context;
  for (const feature of features) feature(context);
  vi.setSystemTime('2026-12-22T12:00:00+01:00');
  for (const { name, text } of FILES) {
    await files.add(account, { name, type: 'txt', source: 'uploads', source_id: '', tag: '', content: Buffer.from(text) });
  }
  for (const { content, due, done, flagged, repeats } of TODOS) {
    const deadline_at = due ? moment(due) : null;
    const { id_str } = todos.create(account, { content, deadline_at, flagged: Number(flagged ?? false), recurrence: repeats ?? '' });
    if (done) todos.update(account, id_str, { completed: 1 });
  }
  const chat = chats.create(account, { type: 'main_chat', title: 'Things to remember', isListed: true });
  for (const { text, at } of NOTES) {
    vi.setSystemTime(at);
    chats.messages.add(chat, { role: 'user', text }, true);
  }
  for (const meeting of MEETINGS) await meet(context, account, meeting, SPEAKERS[meeting.title]);
  vi.setSystemTime(NOW);
}
