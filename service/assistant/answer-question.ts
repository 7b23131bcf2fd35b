import { titleOf } from '../chat/messages.ts';
import type { Reply } from '../chat/reply.ts';
import type { StoredFile } from '../files/files.ts';
import { namesIn, wordsOf } from '../language/language.ts';
import { passageOf, sentencesOfFile } from '../language/passage.ts';
import { isDateWord } from '../language/when.ts';
import { listed } from '../language/wording.ts';
import { plain, quote, quoteWithSource } from '../language/write-markdown.ts';
import { type Finding, type Inquiry, QUICK_SEARCHES, type Request, SEARCHES, type Search, type Sources } from './abilities.ts';
import { showFileRows } from './file-rows.ts';
import { judge } from './judge-findings.ts';
import { fileLink } from './links.ts';
import { searchFiles } from './search-files.ts';
import { withStep } from './steps.ts';
import { showTodos } from './todo-card.ts';

/** Questions are answered with what the user has told Zelu, in the user's own words. */

/** A question that was pasted can be endless. */
const MOST_WORDS = 20;
/** Looks through all that the user has, and quotes what fits. */
async function search(inquiry: Inquiry & Request, searches: readonly Search[], sources: Sources, reply: Reply): Promise<void> {
  const { words, text, earlier } = inquiry;
  const subject = titleOf(words.join(' '));
  const found: Finding[] = [];
  for (const { name, place, find } of searches) {
    const title = `Searching ${place} for “${subject}”`;
    const summarize = ({ length }: readonly Finding[]) => (length === 0 ? 'Nothing found' : `${length} found`);
    found.push(...(await withStep(reply, { name, title, summarize }, () => find(inquiry, sources))));
  }
  // Another number is another thing.
  const names = [...new Set([...namesIn(words, `${text}\n${earlier}`), ...words.filter((word) => /^\d+$/.test(word))])];
  const own = earlier ? wordsOf(text) : [];
  const { findings, isGood } = judge(found, { question: `${text} ${earlier}`, words, names, own });
  const places = listed(searches.map(({ place }) => place));
  if (findings.length === 0) {
    await reply.write(`I found nothing about “${plain(subject)}”. I looked through ${places}.`);
    return;
  }
  const lead = isGood ? 'Here’s what I found:' : `I found nothing that says this outright in ${places}. This comes closest:`;
  showFileRows(
    findings.flatMap(({ file }) => file ?? []),
    inquiry,
    reply,
  );
  await showTodos(
    findings.flatMap(({ todo }) => todo ?? []),
    inquiry,
    reply,
  );
  await reply.write([lead, ...findings.map(quoteWithSource)].join('\n\n'));
}

/** A file that came with the message, with its text where it can be read. */
export interface Attached {
  readonly file: StoredFile;
  readonly text: string | undefined;
}

/** "What does it say?" is answered by how each file begins. */
function begin({ file, text = '' }: Attached): string {
  const start = passageOf(sentencesOfFile(text.slice(0, 5000).replace(/^#{1,6}[ \t].*$/gm, '')), []);
  return start ? `${fileLink(file)} begins like this:\n\n> ${quote(start)}` : `There is nothing to read in ${fileLink(file)}.`;
}

/** The words of a follow-up with those of the question before, where its months and names take the place of others. */
function goOn(own: readonly string[], earlier: string): string[] {
  const names = own.filter((word) => /^\p{Lu}/u.test(word));
  const isReplaced = (word: string) => names.some((name) => isDateWord(name) === isDateWord(word));
  const earlierWords = wordsOf(earlier);
  const earlierNames = namesIn(earlierWords, earlier);
  const kept = earlierWords.filter((word) => !own.includes(word) && !(earlierNames.includes(word) && isReplaced(word)));
  return [...own, ...kept];
}

/** What such words ask for stands in the answer without them: "Our dentist is Dr. Weber". */
const FORM =
  /^(?:name|names|called|kind|type|sort|way|exactly|currently|happen(?:s|ed)?|idea|info(?:rmation)?|details?|answer|question|actually|latest|mean|means|know|remember|wondering|looking|check|wonder|forgot|forgotten|need|until|since|care|sum|summari[sz]e|summary|open|read|view|display|list|noted|told|written|everything)$/i;

/** "What did we decide about …?" */
const TALK = /\b(?:we|they|you) (?:\w+ )?(?:decided?|agreed?|discuss(?:ed)?|talk(?:ed)?|settled?)\b/i;
const TALKING = /^(?:decided?|agreed?|discuss(?:ed)?|talk(?:ed)?|settled?)$/i;

function withoutForm(words: readonly string[], question: string): readonly string[] {
  const isTalk = TALK.test(question);
  const rest = words.filter((word) => !FORM.test(word) && !(isTalk && TALKING.test(word)));
  return rest.length > 0 ? rest : words;
}

export async function answerQuestion(request: Request, readable: readonly Attached[], sources: Sources, reply: Reply): Promise<void> {
  const { question, text, earlier } = request;
  const asked = request.wanted.sentence;
  // What the message quotes says what "this" is.
  const own = [asked, question.message.refer?.quotedText ?? '', text].map(wordsOf).find(({ length }) => length > 0) ?? [];
  const words = withoutForm(earlier ? goOn(own, earlier) : own, `${text} ${earlier}`);
  const usual = sources.efforts.isQuick(question.chat.id) ? QUICK_SEARCHES : SEARCHES;
  if (words.length === 0) {
    const places = listed(
      usual.map(({ place }) => place),
      'or',
    );
    if (readable.length > 0) return reply.write(`${readable.map(begin).join('\n\n')}\n\nSay “Show me this file” to see all of it.`);
    return reply.write(`Ask me with a name, a place or a topic, and I’ll look for it in ${places}.`);
  }
  const searches = readable.length > 0 ? [searchFiles] : usual;
  return search({ ...request, words: words.slice(0, MOST_WORDS) }, searches, sources, reply);
}
