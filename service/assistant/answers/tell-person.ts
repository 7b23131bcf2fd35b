import { wordsIn } from '../../language/language.ts';
import { readPast } from '../../language/past.ts';
import { mentions } from '../../language/phrases.ts';
import { sourceLine } from '../../language/source-line.ts';
import { fold } from '../../language/stem.ts';
import { plain, quoteWithSource } from '../../language/write-markdown.ts';
import { HANDWRITTEN } from '../../memory/documents.ts';
import type { KnownPerson } from '../../people/people.ts';
import { OWN_PROMISE } from '../../people/person-documents.ts';
import { othersIn } from '../../people/speakers.ts';
import type { Order } from '../abilities.ts';
import { personLink } from '../links.ts';
import { inquiryOf } from '../searches/inquiry.ts';
import { searchMessages } from '../searches/search-messages.ts';
import { type Request, type Sources, searchesFor } from '../searches/searches.ts';
import { withoutRepeated } from './judge-findings.ts';
import { tellOwnPromises } from './own-promises.ts';
import { meetingsOf } from './which-session.ts';

const ASKED =
  /^(?:(?:do you know |tell me )?who(?:['’]s| is| was)?|(?:tell me|what (?:do|did) (?:you|we|i) (?:know|have|remember)) (?:more |something |everything |all )?(?:about|of)) (?<name>\p{L}[\p{L}\p{M}.'’ -]*?)(?: is| was)?[\s?.!]*$/iu;

/** "What did Anna promise?", "What did I promise Anna?", "What have I promised so far?" */
const PROMISED =
  /^what (?:did|has|have) (?<who>(?!(?:we|you|they|s?he|it|(?:any|some|every)(?:body|one))\b)\S+(?: \S+)??) (?:just )?promised?(?: me| us| to(?= ))?(?: (?<whom>.+?))??(?: to do| so far| lately)*[\s?.!]*$/iu;

/** A first name can be that of many. */
const MOST_PEOPLE = 3;
const MOST_LINES = 3;
const MOST_PROMISES = 10;
const MOST_SEARCHED = 100;

const PROMISES = mentions('promise');

/** Who has promised something, and to whom. Of a speaker whom the user has named, the recaps tell it. */
function readPromised(question: string): { readonly who: string; readonly whom: string; readonly isOwn: boolean } | undefined {
  const { who = '', whom = '' } = PROMISED.exec(question)?.groups ?? {};
  const isOwn = who.toLowerCase() === 'i';
  return who && (isOwn || !whom) ? { who, whom, isOwn } : undefined;
}

const nameIn = (sentence: string): string => ASKED.exec(sentence)?.groups?.name ?? '';

/** Those who are called just that, or else those whose first name it is. Each of them has a document. */
function calledSo(account: number, name: string, { people, personDocuments }: Sources, { isFirst = false } = {}): KnownPerson[] {
  const said = fold(name);
  const found = people.search(account, name, MOST_SEARCHED, null).people.flatMap(({ id }) => people.details(account, id) ?? []);
  const namesOf = (person: KnownPerson) => [person.name, ...people.aliases(person)].map(fold);
  const whole = found.filter((person) => namesOf(person).includes(said));
  const meant =
    whole.length > 0 && !isFirst ? whole : found.filter((person) => namesOf(person).some((each) => each.split(' ', 1)[0] === said));
  const latest = meant.toSorted((one, other) => other.met_at - one.met_at);
  return latest.slice(0, MOST_PEOPLE).flatMap((person) => personDocuments.want(account, person) ?? []);
}

/** What somebody has promised in a meeting, or the user there, as the page about them quotes it. */
function promisesOf(person: KnownPerson, { account, now, timeZone }: Request, { personDocuments }: Sources, { isOwn = false } = {}) {
  const { entries } = personDocuments.read(account, person.id);
  const promised = entries.filter(
    ({ section, source, text }) => section === 'promises' && source !== HANDWRITTEN && text.startsWith(OWN_PROMISE) === isOwn,
  );
  return promised.map(({ text, date }) => {
    return { text: text.replace(/^[^“]*“(.*)”$/, '$1'), source: sourceLine({ place: personLink(person), at: date }, now, timeZone) };
  });
}

/** What the page about somebody says, and what the user has told of them elsewhere. */
function quotesFor(person: KnownPerson, request: Request, sources: Sources): string[] {
  const { account, now, timeZone } = request;
  const { entries, headline, summary } = sources.personDocuments.read(account, person.id);
  const page = personLink(person);
  const onPage = [summary.text ?? '', headline].filter(Boolean).map((text) => ({ text, source: page }));
  const own = entries.filter(({ source, section }) => source === HANDWRITTEN && section !== 'names');
  const written = own.slice(0, MOST_LINES).map(({ text, date }) => {
    return { text, source: sourceLine({ by: 'You', place: `about ${personLink(person)}`, at: date }, now, timeZone) };
  });
  // "Your sister": what the user has told by the way.
  const about = entries
    .filter(({ section, source }) => section === 'about' && source !== HANDWRITTEN)
    .map(({ entry_id, text, date }) => {
      const source = sourceLine({ by: 'You', at: date }, now, timeZone);
      return { text, source, createdAt: date, record: `person/${person.id}/${entry_id}` };
    });
  const lines = [...written, ...promisesOf(person, request, sources).slice(0, MOST_LINES)];
  const told = searchMessages.find(inquiryOf(request, person.name.split(' ', 1)), sources).filter(({ text }) => text !== '');
  return [...onPage, ...lines, ...withoutRepeated([...about.slice(0, MOST_LINES), ...told.slice(0, MOST_LINES)])].map(quoteWithSource);
}

/** "Who is Anna?" Whoever is asked for gets a page, also after it was deleted. */
export const tellPerson: Order = {
  takes: ({ sentence }, _, refer) => nameIn(sentence) !== '' && !refer?.resourceIds.length,
  carryOut: async (request, sources, reply) => {
    const { account, wanted } = request;
    const { people, guests, personDocuments } = sources;
    const name = nameIn(wanted.sentence);
    // Whoever asks for "Tom" means a Tom who is there before one who was deleted.
    const isMissed = () => calledSo(account, name, sources).length === 0;
    if (people.recall(account, name) || (isMissed() && people.recall(account, name, { isFirstName: true }))) {
      guests.readAgain(account);
      await guests.settled(account);
      await personDocuments.updateAll(account);
    }
    const found = calledSo(account, name, sources);
    if (found.length === 0) return false;
    const parts = found.map((person) => [`This is what I know about ${personLink(person)}:`, ...quotesFor(person, request, sources)]);
    await reply.write(parts.flat().join('\n\n'));
    return true;
  },
};

/** Whether the user has named who was last called so in a meeting. Else pages about people don't have what was said there. */
function hasNamed(account: number, name: string, sources: Sources): boolean {
  const isCalled = (other: string) => fold(other) === fold(name) || fold(other).split(' ', 1)[0] === fold(name);
  for (const { session } of meetingsOf(account, sources)) {
    const names = sources.speakers.names(session);
    if (othersIn(names).some(isCalled)) return [...names.bySpeaker.values()].some(({ name }) => isCalled(name));
  }
  return false;
}

/** "What did Anna promise?", where the user has named a speaker so, and "What did I promise?" */
export const tellPromises: Order = {
  takes: ({ sentence }, _, refer) => readPromised(sentence) !== undefined && !refer?.resourceIds.length,
  carryOut: async (request, sources, reply) => {
    const { account, wanted, now, timeZone } = request;
    const { who = '', whom = '', isOwn = false } = readPromised(wanted.sentence) ?? {};
    const period = isOwn ? readPast(whom, now, timeZone) : undefined;
    if (isOwn && !(period?.rest ?? whom).trim()) {
      const promised = tellOwnPromises(request, sources, period);
      if (promised) await reply.write(promised);
      return promised !== '';
    }
    const name = isOwn ? whom : who;
    if (!hasNamed(account, name, sources)) return false;
    // A relative of that name has promised nothing in a meeting.
    const parts = calledSo(account, name, sources, { isFirst: !name.includes(' ') }).flatMap((person) => {
      const promises = promisesOf(person, request, sources, { isOwn }).slice(0, MOST_PROMISES);
      const lead = isOwn
        ? `This is what you promised in meetings with ${personLink(person)}:`
        : `This is what ${personLink(person)} promised:`;
      return promises.length > 0 ? [lead, ...promises.map(quoteWithSource)] : [];
    });
    if (parts.length === 0) return false;
    await reply.write(parts.join('\n\n'));
    return true;
  },
};

/** "What did Leah promise?", where no speaker is called so: the dates in the calendar with her are no answer. */
export const tellUnheard: Order = {
  takes: ({ sentence }, _, refer) => readPromised(sentence)?.isOwn === false && !refer?.resourceIds.length,
  carryOut: async (request, sources, reply) => {
    const { account, wanted } = request;
    const { who: name = '' } = readPromised(wanted.sentence) ?? {};
    const inquiry = inquiryOf(request, name.split(' '));
    const findings = searchesFor(account, sources)
      .flatMap(({ find }) => find(inquiry, sources))
      .filter(({ text, subject = '' }) => text !== '' && wordsIn(`${subject} ${text}`, inquiry.words, false).length > 0);
    // Somebody has noted or said it.
    if (findings.some(({ text }) => PROMISES.test(text))) return false;
    const called = calledSo(account, name, sources);
    const people = called.flatMap((person) => quotesFor(person, request, sources));
    const newest = findings.toSorted((one, other) => other.createdAt - one.createdAt);
    const known = people.length > 0 ? people : withoutRepeated(newest).slice(0, MOST_LINES).map(quoteWithSource);
    const unknown = called.some((person) => sources.speakers.sessionsOf(person).length > 0)
      ? `I heard nothing that ${plain(name)} promised.`
      : `I don’t know what ${plain(name)} promised. None of the speakers in your meetings is named ${plain(name)}; you can name them in a transcript.`;
    await reply.write([unknown, ...(known.length > 0 ? ['This is what I know:', ...known] : [])].join('\n\n'));
    return true;
  },
};
