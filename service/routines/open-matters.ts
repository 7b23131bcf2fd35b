import { setImmediate as nextTurn } from 'node:timers/promises';
import { othersOf } from '../calendar/people.ts';
import { listed } from '../language/wording.ts';
import { plain } from '../language/write-markdown.ts';
import { isAnsweredLater } from '../recaps/answered-later.ts';
import { openQuestions, understoodIn } from '../recaps/speech.ts';
import type { Assignment, JobSources, Section } from './jobs.ts';
import { promisedIn } from './promised.ts';

/** What is still open between the user and whom they are about to meet: what each owes the other, and what nobody has answered. */

const MOST_LINES = 5;

const toSection = (lead: string, texts: readonly string[]): Section[] => {
  const lines = [...new Set(texts)].slice(-MOST_LINES).map((text) => ({ text }));
  return lines.length > 0 ? [{ lead, lines }] : [];
};

export async function openMatters({ account, recaps, meeting }: Assignment, sources: JobSources): Promise<Section[]> {
  const met = meeting ? othersOf(account, meeting, sources).flatMap(({ name }) => name || []) : [];
  const owed: string[] = [];
  const owing: string[] = [];
  const unanswered: string[] = [];
  for (const recap of recaps.toReversed()) {
    await nextTurn();
    const session = sources.listenings.find(account, { listeningId: recap.listening });
    if (!session) continue;
    const all = sources.transcripts.of(account, session.id);
    const clear = understoodIn(all);
    owed.push(...(await promisedIn(session, clear, sources, { whose: 'others', met })));
    owing.push(...(await promisedIn(session, clear, sources, { whose: 'user' })));
    unanswered.push(...(await openQuestions(clear, all)).filter((question) => !isAnsweredLater(question, session, sources)));
  }
  const names = plain(listed(met.map((name) => name.split(' ', 1)[0] ?? '')));
  return [
    ...toSection(names ? `${names} still ${met.length > 1 ? 'owe' : 'owes'} you this:` : 'You were promised this:', owed),
    ...toSection('You still owe this:', owing),
    ...toSection('Nobody has answered this:', unanswered),
  ];
}
