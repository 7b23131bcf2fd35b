import { ListeningMessage } from '../../common/services/timeline.ts';
import { sessionLink, todosLink } from '../assistant/links.ts';
import type { ServiceContext } from '../context.ts';
import { sentencesOf, withRelated, wordsIn } from '../language/language.ts';
import { passageOf } from '../language/passage.ts';
import { type Origin, sourceLine } from '../language/source-line.ts';
import { written } from '../language/talk/spoken-sentences.ts';
import { plain, quoteWithSource } from '../language/write-markdown.ts';
import { whoSays } from '../people/speakers.ts';
import type { ListeningEfforts } from './effort.ts';
import { rareWordsOf } from './everyday-words.ts';
import type { Session } from './sessions.ts';
import type { NewSpeech, Saying } from './transcripts.ts';

/** Fewer are in common by chance. */
const LEAST_WORDS = 2;
/** What comes up in more sessions than this is nothing special any more. */
const MOST_SESSIONS = 3;
const LIMIT = 30;
/** That two things have a price says nothing about either. */
const AMOUNT = /^(?:euros?|dollars?|pounds?|cents?|percent|million)$/i;
const ACTOR = 'zelu.advisor';

/** Something of the user's that the words just said remind of. */
interface Memory {
  readonly id: string;
  readonly text: string;
  /** Names it, as Markdown. */
  readonly source: () => string;
}

export interface RecollectionsOptions
  extends Pick<ServiceContext, 'todos' | 'routines' | 'chats' | 'listenings' | 'transcripts' | 'speakers' | 'timelines' | 'contributions'> {
  /** Knows in which sessions the user wants quick help: only open to-dos and the session's own chat are looked at there. */
  readonly efforts: Pick<ListeningEfforts, 'isQuick'>;
}

/** Names things of the user's in the timeline while people talk about them: each once in a session. */
export class Recollections {
  readonly #options: RecollectionsOptions;

  constructor(options: RecollectionsOptions) {
    this.#options = options;
  }

  hear(session: Session, speech: readonly NewSpeech[]): void {
    for (const { words: said } of speech) {
      const words = rareWordsOf(said).filter((word) => !AMOUNT.test(word));
      if (words.length < LEAST_WORDS || !this.#recall(session, words)) continue;
      this.#options.contributions.offer(session, () => {
        // Meanwhile it may have been named or done.
        const memory = this.#recall(session, words);
        if (memory) this.#name(session, memory);
        return memory !== undefined;
      });
    }
  }

  #name(session: Session, { id, text, source }: Memory): void {
    const listeningMessage = ListeningMessage.create({ outputId: id, text: quoteWithSource({ text, source: source() }), actor: ACTOR });
    this.#options.timelines.put(session, {
      id,
      objectType: 'listening_message',
      objectId: id,
      actorId: ACTOR,
      detail: { $case: 'listeningMessage', listeningMessage },
    });
  }

  /** What has most of the words, unless it was named before. */
  #recall(session: Session, words: readonly string[]): Memory | undefined {
    const { efforts, timelines, transcripts } = this.#options;
    const special = words.filter((word) => transcripts.countSessions(session.account, word) <= MOST_SESSIONS);
    const memories = [
      ...judge(this.#todos(session, words), words),
      ...judge(this.#messages(session, special), special),
      ...(efforts.isQuick(session.chat) ? [] : judge(this.#sayings(session, special), special)),
    ];
    const best = memories.toSorted((one, other) => other.count - one.count);
    return best.find(({ memory }) => !timelines.find(session, memory.id))?.memory;
  }

  #todos({ account }: Session, words: readonly string[]): Memory[] {
    const found = this.#options.todos.search(account, withRelated(words), LIMIT);
    const place = todosLink(account, this.#options, 'To-dos');
    const open = found.filter(({ completed, stage }) => !completed && stage === 'formal');
    return open.map(({ id_str, content, created_at }) => ({
      id: `recalled-todo-${id_str}`,
      text: content,
      source: () => sourceFrom({ place, at: created_at }),
    }));
  }

  /** What the user wrote, cut to the sentence that is meant. */
  #messages(session: Session, words: readonly string[]): Memory[] {
    const { chats, efforts } = this.#options;
    const notes = chats.messages.search(
      session.account,
      withRelated(words),
      LIMIT,
      efforts.isQuick(session.chat) ? session.chat : undefined,
    );
    return notes.map(({ messageId, chatId, chatTitle, text, createdAt }) => {
      const sentences = sentencesOf(text).toSorted((one, other) => wordsIn(other, words).length - wordsIn(one, words).length);
      const place = Number(chatId) === session.chat ? '' : `in “${plain(chatTitle)}”`;
      return {
        id: `recalled-message-${messageId}`,
        text: sentences[0] ?? '',
        source: () => sourceFrom({ by: 'You', place, at: createdAt }),
      };
    });
  }

  /** What was said in earlier sessions. */
  #sayings({ account, chat }: Session, words: readonly string[]): Memory[] {
    const sayings = this.#options.transcripts.search(account, withRelated(words), LIMIT).filter((saying) => saying.chat !== chat);
    return sayings.map((saying) => ({
      id: `recalled-session-${saying.chat}`,
      text: passageOf(saying.sentences.map(written), words),
      source: () =>
        sourceFrom({
          by: plain(this.#speakerOf(account, saying) ?? ''),
          place: sessionLink({ id: saying.chat, title: saying.title }),
          at: saying.sessionStartedAt,
        }),
    }));
  }

  #speakerOf(account: number, { chat, startMs, words }: Saying): string | undefined {
    const { listenings, transcripts, speakers } = this.#options;
    const session = listenings.find(account, { chatId: chat });
    if (!session) return undefined;
    const speech = transcripts.of(account, session.id);
    const said = speech.find((each) => each.startMs === startMs && each.words === words);
    return said && whoSays(speech, speakers.names(session))(said);
  }
}

/** Other words for the same thing don't count: nobody has asked, so what is named has to fit. */
const judge = (memories: readonly Memory[], words: readonly string[]) =>
  memories.map((memory) => ({ memory, count: wordsIn(memory.text, words, false).length })).filter(({ count }) => count >= LEAST_WORDS);

/** By the clock of this computer: a session doesn't know its device's. */
const sourceFrom = (origin: Origin) => sourceLine(origin, Date.now() / 1000, '');
