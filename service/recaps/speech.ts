import type { ServiceContext } from '../context.ts';
import { isAnswered, isSpokenQuestion } from '../language/spoken-questions.ts';
import { understood, wordsOf, writtenAsked } from '../language/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import { isCall, type Speech, sayingsIn } from '../listening/transcripts.ts';
import { speakerLabel, speakerName } from '../people/speakers.ts';
import type { SpokenSentence } from './statements.ts';

/** What recaps and routines read in the speech of a session. */

/** Speech with those of its sentences that were understood. */
export function understoodIn(speech: readonly Speech[]): Speech[] {
  const clear = new Set(understood(speech.flatMap(({ sentences }) => sentences)));
  return speech.flatMap((said) => {
    const sentences = said.sentences.filter((sentence) => clear.has(sentence));
    return sentences.length > 0 ? [{ ...said, sentences, words: wordsOf(sentences) }] : [];
  });
}

/** The questions in a part of the speech that nobody answered in all of it. */
export function openQuestions(speech: readonly Speech[], all: readonly Speech[]): string[] {
  const sayings = sayingsIn(all);
  return sayingsIn(speech)
    .filter((said) => isSpokenQuestion(said.words) && !isAnswered(said, sayings))
    .map(writtenAsked);
}

/** All sentences with what to call whoever has said them; the user by their own name where only they are at the microphone. */
export function withSpeakers(
  session: Session,
  speech: readonly Speech[],
  { people, speakers }: Pick<ServiceContext, 'people' | 'speakers'>,
): SpokenSentence[] {
  const names = speakers.names(session);
  const isUserAlone = isCall(speech);
  const nameOf = ({ speaker, source }: Speech) => {
    if (!speaker) return '';
    const own = isUserAlone && source === 'microphone' ? people.nameOfUser(session.account) : '';
    return names.bySpeaker.get(speakerLabel(speaker))?.name || own || speakerName(names, speaker) || `Speaker ${speaker}`;
  };
  return speech.flatMap((said) => said.sentences.map((sentence) => ({ ...sentence, speaker: nameOf(said) })));
}
