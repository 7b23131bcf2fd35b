import { setImmediate as nextTurn } from 'node:timers/promises';
import { othersOf } from '../calendar/people.ts';
import { fold } from '../language/stem.ts';
import { othersIn } from '../people/speakers.ts';
import { isAnsweredLater } from '../recaps/answered-later.ts';
import { openQuestions, understoodIn } from '../recaps/speech.ts';
import type { Assignment, JobSources, Section } from './jobs.ts';
import { promisedIn, userIn } from './promised.ts';
import { isAbout } from './subjects.ts';

/** What is still open between the user and whom they are about to meet: what each owes the other, and what nobody has answered. */

const MOST_LINES = 5;

const toSection = (lead: string, texts: readonly string[]): Section[] => {
  const lines = [...new Set(texts)].slice(-MOST_LINES).map((text) => ({ text }));
  return lines.length > 0 ? [{ lead, lines }] : [];
};

export async function openMatters({ account, recaps, meeting, about = '' }: Assignment, sources: JobSources): Promise<Section[]> {
  const others = meeting ? othersOf(account, meeting, sources).flatMap(({ name }) => name || []) : [];
  // Who asks before they see Anna means her, whoever else comes.
  const meant = others.filter((name) => about !== '' && isAbout(name, about));
  const met = meant.length > 0 ? meant : others;
  const isMet = (name: string) => met.some((each) => fold(each).split(' ')[0] === fold(name).split(' ')[0]);
  const owed: string[] = [];
  const owing: string[] = [];
  /** Where nobody knows which of the speakers the user is, nobody knows who owes it either. */
  const promised: string[] = [];
  const unanswered: string[] = [];
  for (const recap of recaps.toReversed()) {
    await nextTurn();
    const session = sources.listenings.find(account, { listeningId: recap.listening });
    if (!session || !othersIn(sources.speakers.names(session)).some(isMet)) continue;
    const all = sources.transcripts.of(account, session.id);
    const clear = understoodIn(all);
    const isKnown = userIn(session, sources) !== undefined;
    (isKnown ? owed : promised).push(...(await promisedIn(session, clear, sources, { whose: 'others', met })));
    if (isKnown) owing.push(...(await promisedIn(session, clear, sources, { whose: 'user' })));
    unanswered.push(...(await openQuestions(clear, all)).filter((question) => !isAnsweredLater(question, session, sources)));
  }
  return [
    ...toSection('You’re still waiting for this:', owed),
    ...toSection('You still owe this:', owing),
    ...toSection('This was promised or asked for:', promised),
    ...toSection('Nobody has answered this:', unanswered),
  ];
}
