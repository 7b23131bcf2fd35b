import type { Reply } from '../../chat/reply.ts';
import { findApp } from '../../connectors/apps.ts';
import type { AppFinding } from '../../correspondence/correspondence.ts';
import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { wordsOf } from '../../language/language.ts';
import { passageOf, sentencesOfFile } from '../../language/passage.ts';
import { readPast } from '../../language/past.ts';
import { isOneOf } from '../../language/phrases.ts';
import { sourceLine } from '../../language/source-line.ts';
import { plain } from '../../language/write-markdown.ts';
import { ASKING } from '../answers/asking-words.ts';
import { withOtherWords } from './search-words.ts';
import type { Inquiry, Request, Search, Sources } from './searches.ts';

const LIMIT = 30;
/** What a long mail is about stands at its beginning. */
const BEGINNING = 1000;

export const nameOfApp = (name: string): string => findApp(name)?.displayName ?? name;

export function sourceOf({ isOwn, senderName, sender, app, place, sentAt }: AppFinding, now: number, timeZone: string): string {
  const by = isOwn ? 'You' : plain(senderName || sender);
  return sourceLine({ by, place: `${nameOfApp(app)}${place && `, “${plain(place)}”`}`, at: sentAt }, now, timeZone);
}

export const WRITES = '(?:write|wrote|written|sen[dt]|reply|replied|e-?mail(?:ed)?|messaged?|text(?:ed)?)\\b';
/** "What did the caterer write?" */
const WROTE = new RegExp(
  `\\b(?:did|has|have) (?!(?:i|you|we) )(?:\\S+ ){1,5}?${WRITES}|\\b(?:wrote|sent|texted|e-?mailed) (?:to )?(?:me|us)\\b`,
  'i',
);
/** What names an app or its kind. "Ben's e-mail" is an address. */
const NAMED: readonly (readonly [name: string, asked: RegExp])[] = [
  [
    'gmail',
    /\b(?:gmail|inbox|(?:e-?)?mails|(?:an?|the|my|any|by|via|in|last|latest|newest|['’]s) (?:e-?)?mail(?= .*\b(?:about|from|sa(?:ys?|id)|with|on)\b))\b/i,
  ],
  ['slack', /\b(?:slack|direct messages?)\b/i],
];

/** How an app or its mails are called in a question: "last mail". Nothing where it names neither. */
const namedAs = (app: string, message: string): string =>
  // Who pastes a long text asks about that.
  NAMED.find(([name]) => name === app)?.[1].exec(message.slice(0, LONGEST_SENTENCE))?.[0] ?? '';

/** Who asks for the last mail names nothing that it holds. */
const isNew = isOneOf(ASKING, 'today yesterday');
const MOST_NEW = 5;

function findMessages({ account, words, text, now, timeZone, limit = LIMIT }: Inquiry, { correspondence }: Sources): AppFinding[] {
  const names = wordsOf(NAMED.map(([name]) => namedAs(name, text)).join(' '));
  const isGeneral = names.length > 0 && words.every((word) => names.includes(word) || isNew(word));
  if (!isGeneral) return withOtherWords(words, (some) => correspondence.search(account, some, limit));
  const { from = 0, to = now } = readPast(text, now, timeZone) ?? {};
  return correspondence
    .newest(account, namedAs('gmail', text).toLowerCase().endsWith('mail') ? 1 : MOST_NEW, from, to)
    .filter(({ app }) => namedAs(app, text));
}

/** The mails and messages of connected apps. Others wrote them, so they are quoted and nothing more: no order, and no fact. */
export const searchCorrespondence: Search = {
  name: 'search_correspondence',
  place: 'your connected apps',
  find: (inquiry, sources) => {
    const { words, text, now, timeZone, since = 0 } = inquiry;
    return findMessages(inquiry, sources)
      .filter(({ sentAt }) => sentAt >= since)
      .map((found) => ({
        text: passageOf(sentencesOfFile(found.text || found.place), words),
        subject: `${found.place} ${found.senderName} ${found.sender} ${namedAs(found.app, text)}`,
        source: sourceOf(found, now, timeZone),
        createdAt: found.sentAt,
        record: `${found.app}/${found.id}`,
        before: [found.text.slice(0, BEGINNING)],
      }));
  },
};

/** The app that a question is about, where the user hasn't connected it. */
export function missingApp(message: string, account: number, { connectors }: Pick<Sources, 'connectors'>): string | undefined {
  const isMissing = (name: string) => {
    const app = findApp(name);
    return app !== undefined && !connectors.isConnected(account, app);
  };
  const named = NAMED.map(([name]) => name).filter((name) => namedAs(name, message));
  if (named.length > 0) return named.find(isMissing);
  return WROTE.test(message.slice(0, LONGEST_SENTENCE)) && NAMED.every(([name]) => isMissing(name)) ? NAMED[0]?.[0] : undefined;
}

/** Offers to connect an app, and says why below the answer. */
export async function offerApp(name: string, { question }: Request, reply: Reply): Promise<string> {
  await reply.add({ cardId: `connector-${question.message.id}`, type: 'ConnectorCard', dataSource: { toolkit: name } });
  return `I can’t look into ${nameOfApp(name)} yet. Connect it, then ask me again.`;
}
