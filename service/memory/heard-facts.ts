import type { ServiceContext } from '../context.ts';
import { written } from '../language/talk/spoken-sentences.ts';
import { isCall } from '../listening/transcripts.ts';
import { speakerLabel } from '../people/speakers.ts';
import { understoodIn } from '../recaps/speech.ts';
import { migrate } from '../store.ts';
import { readFact } from './fact-forms.ts';
import { clausesTold } from './oneself/clauses-told.ts';
import { toldInPassing } from './oneself/told-in-passing.ts';
import { standingIn, type ToldFact, toldBy } from './personal-facts.ts';

const MIGRATIONS = [
  // What the user has deleted since doesn't come again with the next change of a recap.
  `CREATE TABLE heard_about_you (
    listening INTEGER PRIMARY KEY REFERENCES listening ON DELETE CASCADE,
    account INTEGER NOT NULL
  ) STRICT`,
];

/** Stands for a message where a session has told something: both go with their chat. */
export const sessionOf = (chat: number): string => `session/${chat}`;

/** "I wrestle hedges for a living": among people, that is seldom how somebody tells their job. */
const JOKE = /\bfor a living\b/i;

/** Among colleagues, people grumble, and "we" is the firm. */
function isSure(text: string): boolean {
  const fact = readFact(text);
  return fact !== undefined && !fact.isUnsure && !JOKE.test(text);
}

/** People say more in a meeting than they type, and less of it for good. */
const SURE_IN_SPEECH = 0.8;
/** There, "we" is the firm, "you" somebody in the room, and "this" what they look at. */
const OF_OTHERS = /^(?:we|our)(?!\p{L})|(?<!\p{L})(?:this|you(?:rs?)?)(?!\p{L})/iu;

/** What somebody says of themselves in a sentence, among people. */
export function heardIn(sentence: string): ToldFact[] {
  const outright = toldBy(sentence).filter(({ text }) => isSure(text));
  const inPassing = toldInPassing(clausesTold([sentence]).flat(), outright, SURE_IN_SPEECH);
  return [...outright, ...inPassing.filter(({ text }) => !OF_OTHERS.test(text) && !JOKE.test(text))];
}

/** Learns what users say of themselves in meetings, once each is over. Only what surely is their own voice counts. */
export function learnFromMeetings({ store, aboutYou, listenings, transcripts, speakers, recaps }: ServiceContext): void {
  migrate(store, 'heard about you', MIGRATIONS);
  const begin = store.prepare('INSERT OR IGNORE INTO heard_about_you VALUES (?, ?)');
  recaps.writeAlso(({ account, chat, listening, id, status }) => {
    const session = id === '' && status !== 'processing' ? listenings.find(account, { listeningId: listening }) : undefined;
    if (!session?.end_at || begin.run(listening, account).changes === 0) return;
    const speech = transcripts.of(account, listening);
    const isUserAlone = isCall(speech);
    const { bySpeaker } = speakers.names(session);
    const own = speech.filter(({ source, speaker }) => {
      const named = bySpeaker.get(speakerLabel(speaker));
      return named ? named.is_self === 1 : isUserAlone && source === 'microphone';
    });
    const origin = { date: session.started_at, source: 'listening', source_label: '', message: sessionOf(chat) };
    const said = understoodIn(own).flatMap(({ sentences }) => sentences.map(written));
    for (const { text, section } of standingIn(said).flatMap(heardIn)) aboutYou.learn(account, text, section, origin);
  });
}
