import type { LanguageReader } from '../../service/language/reader.ts';
import { readWhole } from '../../service/language/talk/spoken-sentences.ts';
import type { Speech } from '../../service/listening/transcripts.ts';
import type { TestService } from './service.ts';

/** What people said in a meeting about three things, as it is recognised. */

export const BUDGET = `so let us begin with the budget for next year
the marketing budget was too small this year
we spent most of the money on advertising in spring
advertising costs more every year so the budget has to grow
how much money is left for the rest of the year
about ten thousand but the agency sends one more invoice
the agency invoice is always late
i would cut the advertising and keep the money for the fair
the fair costs money too and the invoice for the stand is high
then the budget for the fair and the agency stays as it is
okay the budget is final and i will send the numbers to the bank`.split('\n');
export const HIRING = `now about the new developer
we had four candidates and two of them were very strong
the first candidate has worked with databases for years
the second candidate asked for a higher salary
the salary is fine if the developer can start in march
did both candidates do the interview with the team
the team liked the first candidate more in the interview
then we offer the job to the first candidate
can you write the contract for the developer
i will write the contract and call the candidate tomorrow
the interview with the other candidate was nice but the salary is too high`.split('\n');
export const TRAVEL = `the last thing is the trip to lisbon
the flight to lisbon leaves at seven in the morning
that flight is early so we need a taxi to the airport
the hotel is close to the river and has breakfast
is the hotel booked for three nights
yes three nights and the flight back is on sunday
the taxi from the airport to the hotel takes half an hour
does the hotel have a room where we can meet
the hotel has a small room with a view of the river
then we meet at the airport and take the flight together
please bring your passport to the airport`.split('\n');

export const MEETING = [...BUDGET, ...HIRING, ...TRAVEL];

/** Each text as somebody says it one second after the one before. */
export const spoken = (texts: readonly string[], reader: Pick<LanguageReader, 'read'>, second = 0): Promise<Speech[]> =>
  readWhole(
    texts.map((words, place) => ({ words, startMs: (second + place) * 1000, endMs: (second + place) * 1000 + 900, source: 'microphone' })),
    reader,
  );

export interface StoredSession {
  readonly chatId: number;
  readonly listeningId: number;
}

/** Gives the first account a session that has just ended, in which somebody has said something every ten seconds. */
export function storeSessionOf(service: TestService, texts: readonly string[], title = 'Planning'): Promise<StoredSession> {
  const utterances = texts.map((words, place) => ({
    words,
    startMs: place * 10_000,
    endMs: place * 10_000 + 5000,
    speaker: 1 + (place % 3),
  }));
  return service.control('finished-session', { account: 1, title, utterances });
}

/** Gives it a session that was so many days ago. */
export function storePastSession(service: TestService, title: string, days: number, ...texts: string[]): Promise<StoredSession> {
  const utterances = texts.map((words, place) => ({ words, startMs: place * 5000, endMs: place * 5000 + 4000 }));
  const startedAt = Math.floor(Date.now() / 1000) - days * 24 * 3600;
  return service.control('finished-session', { account: 1, title, startedAt, utterances });
}
