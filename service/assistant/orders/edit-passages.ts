import type { ChatMessageReference } from '../../../common/services/chat/chat.ts';
import { writeAt } from '../../dictionary/correct-text.ts';
import { documentKindOf } from '../../files/documents/kind.ts';
import type { StoredFile } from '../../files/files.ts';
import { begins, saidWords, setOf } from '../../language/phrases.ts';
import { shorten } from '../../language/wording.ts';
import { quote } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { fileLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { findPassage, type MarkedPassage, markedPassages } from './marked-passages.ts';
import { rewordPassage } from './reword-passage.ts';

/** The user has marked passages in a document beside the chat. */
export const hasMarkedPassages = (refer: ChatMessageReference | undefined): boolean => refer?.editor?.quickAction === 'annotate';

const DELETE = begins(
  'delete, remove, erase, drop, cut, strike, scrap, take out, get rid of, lösche, löschen, entferne, entfernen, streiche, streichen',
);
/** What stands for a passage, and belongs to no text that is to take its place. */
const PASSAGE = setOf(
  `please just bitte this that it these those the my all of whole marked selected sentence passage paragraph part word words line text bit
    out get rid diese dieser diesen den das die satz absatz wort stelle`,
);
const POLITE = new Set(['please', 'just', 'bitte']);
const isPassage = (text: string) => saidWords(text).every((word) => PASSAGE.has(word));
/** "Change to past tense" and "rewrite in German" only say what it should be like, so the new words need a colon or quotes. */
const REPLACE =
  /^(?:(?:please|just|bitte) )*(?:(?:replace|swap|ersetzen?)(?<old>.*?) (?:with|by|to|for|durch|zu):?|(?:change|correct|rewrite|ändern?)(?<changed>.*?) (?:to|into|in|zu)(?=:| ["“”„«»'‘’])):? (?<text>.+)$/isu;
const QUOTED = /^["“”„«»'‘’](?<text>.+)["“”«»'‘’][.!]?$/su;
/** "Replace with something friendlier" says what it should be like, and not what it should be. */
const DESCRIBED = /^(?:some\w*|any\w*|an?|the|our|your|etwas|eine?n?)\b/iu;

/** What is to stand in the place of a passage, which is nothing when it is to go. Undefined where that would have to be made up. */
function readChange(comment: string): string | undefined {
  const order = saidWords(comment).filter((word) => !POLITE.has(word));
  if (DELETE.test(order.join(' ')) && isPassage(order.slice(1).join(' '))) return '';
  const { old, changed, text: said } = REPLACE.exec(comment)?.groups ?? {};
  const text = isPassage(old ?? changed ?? '') ? said?.trim() : undefined;
  return QUOTED.exec(text ?? comment)?.groups?.text ?? (text && !DESCRIBED.test(text) ? text : undefined);
}

/** Where nothing was typed, the message repeats the comments. */
function typedText(text: string, passages: readonly MarkedPassage[]): string {
  const comments = passages.map(({ comment }) => comment).filter(Boolean);
  const repeated = comments.length > 1 ? comments.map((comment, index) => `${index + 1}. ${comment}`).join('\n') : comments[0];
  return text.trim() === repeated ? '' : text.trim();
}

interface Edit extends MarkedPassage {
  /** What is to stand in its place, where the comment says that. */
  readonly corrected: string | undefined;
  /** It was written for this file, and not typed by the user. */
  readonly isMarkdown?: boolean;
}

/** Where the comment doesn't give the new words, a model may find them. Nobody has to wait for what couldn't be put in. */
async function readEdit(passage: MarkedPassage, request: Request, sources: Sources, signal: AbortSignal): Promise<Edit> {
  const { files, model } = sources;
  const { account } = request;
  const said = readChange(passage.comment);
  const file = files.find(account, passage.file);
  if (said !== undefined || !model || passage.comment === '' || !file || documentKindOf(file)) return { ...passage, corrected: said };
  const text = (await files.readText(account, file)) ?? '';
  const place = findPassage(text, passage, false);
  // Its words don't matter: it has changed since it was marked, which the user hears.
  if (!place) return { ...passage, corrected: passage.text };
  const source = { ...passage, text: text.slice(place.start, place.end) };
  return { ...passage, corrected: await rewordPassage(source, request, sources, signal), isMarkdown: true };
}

/** Changes the passages of one file in one new version, and answers what has become of each. */
async function editFile(file: StoredFile, account: number, edits: readonly Edit[], { files }: Sources): Promise<string[]> {
  if (documentKindOf(file)) return [`I can’t edit ${fileLink(file)}: I can only change files of text.`];
  const text = (await files.readText(account, file)) ?? '';
  const changes = edits.flatMap((edit) => {
    const { corrected } = edit;
    const place = corrected === undefined ? undefined : findPassage(text, edit, corrected === '');
    return corrected !== undefined && place ? [{ edit, corrected, ...place }] : [];
  });
  // The last one comes first, so that the others stay where they are.
  const backwards = changes.toSorted((a, b) => b.start - a.start);
  const edited = backwards.reduce((written, { edit, start, end, corrected }, index) => {
    if (edit.isMarkdown) return written.slice(0, start) + corrected + written.slice(end);
    // Two that are to go may both take the blank between them.
    const next = backwards[index - 1]?.start ?? end;
    return writeAt(written, [start], { original: written.slice(start, Math.min(end, next)), corrected, wholeWords: false });
  }, text);
  const isStored = changes.length > 0 && (await files.rewrite(account, file, edited)) !== undefined;
  return edits.map((edit) => describeOutcome(edit, isStored && changes.some((change) => change.edit === edit), file));
}

const LONGEST_QUOTE = 200;
const quoted = (text: string) => quote(shorten(text, LONGEST_QUOTE));

function describeOutcome({ text, comment, corrected }: Edit, isChanged: boolean, file: StoredFile): string {
  if (comment === '') return `You haven’t said what to do with ${quoted(text)}.`;
  if (corrected === undefined) return `I can’t carry out ${quoted(comment.replace(/\.$/, ''))}.`;
  if (!isChanged) return `${quoted(text)} isn’t in ${fileLink(file)} any more as you marked it, so I’ve left it alone.`;
  return corrected === ''
    ? `I’ve deleted ${quoted(text)} from ${fileLink(file)}.`
    : `In ${fileLink(file)}, ${quoted(text)} now reads ${quoted(corrected)}${/[.!?…]$/.test(corrected) ? '' : '.'}`;
}

const HELP = 'I can delete a marked passage, or put other words in its place: “replace with …”.';

/** "Replace with "12 May"", for a passage that was marked in a document. */
export const editPassages: Order = {
  takes: (_wanted, _text, refer) => hasMarkedPassages(refer),
  carryOut: async (request, sources, reply) => {
    const { account, question } = request;
    const { message, hiddenText } = question;
    const marked = markedPassages(hiddenText);
    if (marked.length === 0) return false;
    const typed = typedText(message.text, marked);
    const commented = marked.map((passage) => ({ ...passage, comment: passage.comment || typed }));
    const edits = await Promise.all(commented.map((passage) => readEdit(passage, request, sources, reply.signal)));
    const lines: string[] = [];
    for (const id of new Set(edits.map((edit) => edit.file))) {
      const file = sources.files.find(account, id);
      const own = edits.filter((edit) => edit.file === id);
      if (file) {
        const step = { name: 'edit_file', title: `Editing ${file.name}` };
        lines.push(...(await withStep(reply, step, () => editFile(file, account, own, sources))));
      } else lines.push('The document that you marked is no longer there.');
    }
    if (edits.some(({ corrected }) => corrected === undefined)) lines.push(HELP);
    await reply.write([...new Set(lines)].join('\n\n'));
    return true;
  },
};
