import { setImmediate as nextTurn } from 'node:timers/promises';
import { inquiryOutsideOfChats } from '../assistant/searches/inquiry.ts';
import { type Finding, SEARCHES, type Sources } from '../assistant/searches/searches.ts';
import { wordsIn, wordsOf } from '../language/language.ts';
import { writtenAll } from '../language/talk/spoken-sentences.ts';
import { readSigns, withSpeaker } from '../language/write-markdown.ts';
import { speakerInWords } from '../people/speakers.ts';
import { titleOf } from '../recaps/recaps.ts';

/** What agents outside of Zelu read of a user's memory. They can change nothing. */

/** A passage, with the id by which all around it can be read. */
export interface Memory {
  readonly ref_id: string;
  readonly text: string;
  readonly source: string;
  readonly date: string;
}

const MOST_WORDS = 20;
const MOST_OF_EACH = 30;
const MOST_MEMORIES = 20;
/** A long meeting must not hide all else. */
const MOST_OF_ONE = 3;

/** A source as people read it, without links that open only in Zelu. */
export const withoutMarks = (markdown: string) => readSigns(markdown.replace(/\[([^\]]*)\]\([^)]*\)/g, '“$1”'));

const toMemory = (finding: Finding): Memory => ({
  ref_id: finding.record,
  text: [finding, ...(finding.replies ?? [])].map(withSpeaker).join('\n'),
  source: withoutMarks(finding.source),
  date: new Date(finding.createdAt * 1000).toISOString(),
});

/** What holds most of the words, the best first. */
export const searchMemory = async (sources: Sources, account: number, query: string): Promise<Memory[]> =>
  (await findInMemory(sources, account, query)).map(toMemory);

/** The same, as answers quote it. Nothing of it comes from connected apps. */
export async function findInMemory(sources: Sources, account: number, query: string): Promise<Finding[]> {
  const words = wordsOf(query).slice(0, MOST_WORDS);
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  const inquiry = inquiryOutsideOfChats(account, words, timeZone, MOST_OF_EACH);
  const found: { finding: Finding; held: number }[] = [];
  for (const { find } of SEARCHES) {
    // The service has others to answer.
    await nextTurn();
    for (const finding of find(inquiry, sources)) {
      const held = wordsIn(`${finding.subject ?? ''} ${finding.text}`, words).length;
      if (finding.text !== '' && held > 0 && !finding.isOfApps) found.push({ finding, held });
    }
  }
  const best = found.toSorted((a, b) => b.held - a.held || b.finding.createdAt - a.finding.createdAt);
  const counts = new Map<string, number>();
  const some = best.filter(({ finding: { record } }) => {
    const count = (counts.get(record) ?? 0) + 1;
    counts.set(record, count);
    return count <= MOST_OF_ONE;
  });
  return some.slice(0, MOST_MEMORIES).map(({ finding }) => finding);
}

type Read = (sources: Sources, account: number, id: string, part: string) => string | undefined | Promise<string | undefined>;

const paragraphs = (...texts: readonly string[]) => texts.filter(Boolean).join('\n\n');

/** By the first part of a record's name. */
const READERS: Readonly<Record<string, Read>> = {
  message: ({ chats }, account, id) => chats.messages.note(account, id),
  recap({ recaps }, account, chat, id) {
    const recap = recaps.find(account, { chat: Number(chat), id });
    return recap && paragraphs(`# ${titleOf(recap)}`, recap.summary, recap.body);
  },
  session({ listenings, transcripts, speakers }, account, chat) {
    const session = listenings.find(account, { chatId: Number(chat) });
    if (!session) return undefined;
    const names = speakers.names(session);
    const said = transcripts.of(account, session.id).map((speech) => `${speakerInWords(names, speech.speaker)}: ${writtenAll(speech)}`);
    return said.join('\n');
  },
  capture({ timelines }, account, id) {
    const capture = timelines.captures.find(account, id);
    return capture && paragraphs(capture.title, capture.text, capture.summary);
  },
  file({ files }, account, id) {
    const file = files.find(account, id);
    return file && files.readText(account, file);
  },
  fact: ({ aboutYou }, account, id) => aboutYou.facts(account).find((fact) => String(fact.id) === id)?.text,
  person({ people, personDocuments }, account, id) {
    const person = people.details(account, Number(id));
    if (!person?.is_listed) return undefined;
    const { headline, sections, entries } = personDocuments.read(account, person.id);
    const parts = sections.flatMap(({ key, title }) => {
      // The user let Zelu read their calendars, and nobody else.
      const lines = entries.filter(({ section, source }) => section === key && source !== 'calendar').map(({ text }) => `- ${text}`);
      return lines.length > 0 ? [`## ${title}`, lines.join('\n')] : [];
    });
    return headline || parts.length > 0 ? paragraphs(`# ${person.name}`, headline, ...parts) : undefined;
  },
  todo({ todos }, account, id) {
    const [todo] = todos.some(account, [id]);
    return todo && `${todo.completed ? '[x]' : '[ ]'} ${todo.content}`;
  },
};

/** The whole text of what a search has named. Nothing where it is gone, or belongs to somebody else. */
export async function readMemory(sources: Sources, account: number, record: string): Promise<string | undefined> {
  const [kind = '', id = '', part = ''] = record.split('/');
  return Object.hasOwn(READERS, kind) ? READERS[kind]?.(sources, account, id, part) : undefined;
}
