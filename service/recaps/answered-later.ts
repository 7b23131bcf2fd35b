import type { ServiceContext } from '../context.ts';
import { marksIn } from '../insights/marks.ts';
import { isSameMatter, stemsOf } from '../insights/read-session.ts';
import { readTalk } from '../language/talk/read-talk.ts';
import { isAnswered, isSpokenQuestion } from '../language/talk/spoken-questions.ts';
import { type Sentence, written } from '../language/talk/spoken-sentences.ts';
import { type Saying, sayingsIn } from '../listening/transcripts.ts';
import { tellingWords } from '../timeline/topics.ts';
import type { Recap } from './recaps.ts';

type Sources = Pick<ServiceContext, 'listenings' | 'transcripts'>;

const MOST_PASSAGES = 20;
/** "We still don't know who presents" answers nothing. */
const OPEN = 0.5;
const ASKS_FIGURE = /^(?:(?:until |by |since )?when|what (?:time|day|date)|which day|how (?:much|many|long))\b/iu;

/** Whether a session has answered a question that stayed open in an earlier one: somebody told it, or it was asked again and somebody knew. */
export function isAnsweredLater(question: string, { account, end_at }: Pick<Recap, 'account' | 'end_at'>, sources: Sources): boolean {
  const stems = stemsOf(question);
  const isAbout = (sentence: Sentence) => {
    const own = stemsOf(written(sentence));
    // "When do we launch?" has one telling word only.
    return isSameMatter(own, stems) || (own.length === 1 && stems.length === 1 && own[0] === stems[0]);
  };
  const isAnswer = (said: Saying, sentence: Sentence) => {
    if (isSpokenQuestion(sentence.words)) return isAnsweredThere(account, said, sentence, sources);
    return readTalk(sentence).open < OPEN && (!ASKS_FIGURE.test(question) || marksIn(sentence.words).length > 0);
  };
  const later = sources.transcripts.search(account, tellingWords(question), MOST_PASSAGES, undefined, end_at);
  return later.some((said) => said.sentences.some((sentence) => isAbout(sentence) && isAnswer(said, sentence)));
}

function isAnsweredThere(account: number, { chat }: Saying, { startMs }: Sentence, { listenings, transcripts }: Sources): boolean {
  const session = listenings.find(account, { chatId: chat });
  const sayings = session ? sayingsIn(transcripts.of(account, session.id)) : [];
  const asked = sayings.find((said) => said.startMs === startMs);
  return asked !== undefined && isAnswered(asked, sayings);
}
