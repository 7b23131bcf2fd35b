import type { ServiceContext } from '../context.ts';
import { sayAsPages } from '../i18n/texts.ts';
import { fold } from '../language/stem.ts';
import { type Sentence, written } from '../language/talk/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import type { Speech } from '../listening/transcripts.ts';
import { migrate, prepareWrite } from '../store.ts';
import type { Person } from './people.ts';
import { speakerLabel, speakerName } from './speakers.ts';

const MIGRATIONS = [
  `CREATE TABLE speaker_question (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    speaker INTEGER NOT NULL,
    UNIQUE (listening, speaker)
  ) STRICT`,
];

/** How people say who they are. One can follow in another: "I am sorry, my name is …". */
const INTRODUCTION = /\b(?:my name is|i am|i'm) (?=(\S.*))/i;
/** A sentence in which somebody said who they are, and what they said with it. */
interface Introduction {
  readonly said: Speech;
  readonly sentence: Sentence;
}

const introductionsIn = (said: Speech): Introduction[] =>
  said.sentences.filter(({ words }) => INTRODUCTION.test(words)).map((sentence) => ({ said, sentence }));

/** More words than any name has. */
const LONGEST_NAME = 6;

const namesAfter = ({ words }: Sentence): string[][] => {
  const places = [...words.matchAll(new RegExp(INTRODUCTION, 'gi'))];
  return places.map(([, rest = '']) => rest.split(/\s+/).slice(0, LONGEST_NAME));
};

type Sources = Pick<
  ServiceContext,
  'store' | 'broker' | 'chats' | 'conversations' | 'listenings' | 'transcripts' | 'contributions' | 'people' | 'speakers'
>;

/** Asks in the chat of a running session who a speaker is, once they have said a name that the user knows, or have one that the user corrected before. */
export class SpeakerQuestions {
  readonly #sources: Sources;
  /** Introductions by voices that couldn't be told from others yet, for each session. */
  readonly #early = new Map<number, readonly Introduction[]>();

  constructor(sources: Sources) {
    migrate(sources.store, 'speaker questions', MIGRATIONS);
    this.#sources = sources;
    sources.transcripts.onSaid(({ id, account }, speech) => {
      const session = sources.listenings.find(account, { listeningId: id });
      if (session?.end_at === 0) this.#hear(session, speech);
      else this.#early.delete(id);
    });
  }

  /** Whether the question can still be answered. */
  isOpen(session: Session, id: string, label: string): boolean {
    const find = this.#sources.store.prepare<[string, number], number>(
      'SELECT speaker FROM speaker_question WHERE id = ? AND listening = ?',
    );
    const speaker = find.pluck().get(id, session.id);
    return speaker !== undefined && speakerLabel(speaker) === label && session.end_at === 0 && !this.#isNamed(session, speaker);
  }

  #hear(session: Session, speech: readonly Speech[]): void {
    const { transcripts, people, contributions } = this.#sources;
    const introductions = [...(this.#early.get(session.id) ?? []), ...speech.flatMap(introductionsIn)];
    const early: Introduction[] = [];
    for (const introduction of introductions) {
      const speaker = transcripts.speakerOf(session, introduction.said);
      const person = namesAfter(introduction.sentence).flatMap((words) => people.called(session.account, words) ?? [])[0];
      if (!person) continue;
      if (speaker === undefined) early.push(introduction);
      else if (!this.#isSettled(session, speaker))
        contributions.offer(session, () => this.#ask(session, speaker, person, introduction.sentence));
    }
    this.#early.set(session.id, early);
    for (const said of speech) this.#recognise(session, said);
  }

  /** The meeting may call somebody again as it did when the user corrected that. */
  #recognise(session: Session, { name = '', speaker, sentences: [sentence] }: Speech): void {
    const { speakers, contributions } = this.#sources;
    if (!name || !speaker || !sentence || this.#isSettled(session, speaker)) return;
    const person = speakers.foundBehind(session, name);
    const shown = speakerName(speakers.names(session), speaker) ?? '';
    if (person && fold(person.name) !== fold(shown)) contributions.offer(session, () => this.#ask(session, speaker, person, sentence));
  }

  /** Answers false when there is nothing to ask any more. */
  #ask({ id, account }: Session, speaker: number, person: Person, sentence: Sentence): boolean {
    const { store, broker, chats, conversations, listenings } = this.#sources;
    const session = listenings.find(account, { listeningId: id });
    const chat = session && chats.find(account, session.chat);
    if (!chat || session.end_at !== 0 || this.#isSettled(session, speaker)) return false;
    const insert = prepareWrite<[number, number, number], { id: number }>(
      store,
      'INSERT INTO speaker_question (account, listening, speaker) VALUES (?, ?, ?) RETURNING id',
    );
    broker.commit(() => {
      const question = insert(account, id, speaker);
      const target = person.is_self
        ? { target_kind: 'people_self', target_id: 'self', tag: sayAsPages('listening.peopleCard.badge.me') }
        : { label_id: String(person.id) };
      const dataSource = {
        ...{ chat_id: chat.id, proposal_id: String(question?.id), asr_label: speakerLabel(speaker), speaker_index: speaker },
        ...{ name: person.name, quote: written(sentence), ...target },
      };
      conversations.say(chat, {
        cardsJson: [JSON.stringify({ cardId: `speaker-question-${question?.id}`, type: 'PeopleCard', dataSource })],
      });
    });
    return true;
  }

  /** Whether the speaker has a name, or was asked about already. */
  #isSettled(session: Session, speaker: number): boolean {
    const find = this.#sources.store.prepare('SELECT id FROM speaker_question WHERE listening = ? AND speaker = ?');
    return find.get(session.id, speaker) !== undefined || this.#isNamed(session, speaker);
  }

  #isNamed(session: Session, speaker: number): boolean {
    return this.#sources.speakers.names(session).bySpeaker.has(speakerLabel(speaker));
  }
}
