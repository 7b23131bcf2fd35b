/*
 * Has a language model put findings into words, then holds its reply against those same findings
 * before anything is passed on. Each finding becomes a note headed by its source, and the notes
 * that whatFits returns go to the model together with the question. The reply is cleaned, cut to a
 * sentence or two and checked. Every step that fails gives undefined, so the caller needs another
 * way to tell what was found.
 */
import { sentencesOf } from '../../language/language.ts';
import { inOneLine } from '../../language/wording.ts';
import { withSpeaker } from '../../language/write-markdown.ts';
import { asNotes, describeUser, NO_ORDERS } from '../../model/about-user.ts';
import { isHeldIn, wordsOfText } from '../../model/facts.ts';
import { whatFits } from '../../model/room.ts';
import { makeSafe } from '../../model/safe-text.ts';
import { withoutMarks } from '../../outside-agents/memory.ts';
import type { Finding, Request, Sources } from '../searches/searches.ts';
import { askModel } from '../tell-by-model.ts';

/**
 * A longer reply is cut to its first sentence, not to two: two stay two, but three become one.
 */
const MOST_SENTENCES = 2;
const LONGEST = 400;
const UNKNOWN = 'UNKNOWN';

const saidIn = (finding: Finding) => [finding, ...(finding.replies ?? [])].map(withSpeaker).join('\n');

/**
 * Answers a question in a sentence or two, with what was found for it. Undefined where that says nothing, holds a name or a number
 * that wasn't found, or would tell a model what connected apps have brought.
 */
export async function answerInWords(
  { account, text, earlier, now, timeZone }: Request,
  findings: readonly Finding[],
  sources: Sources,
  signal: AbortSignal,
): Promise<string | undefined> {
  const { model } = sources;
  // One finding from an app is enough to keep the model out, even if the others are the user's
  // own.
  if (!model || findings.some(({ isOfApps }) => isOfApps)) return undefined;
  const instructions = `You answer a question of a user with notes that were found for it.
${describeUser(account, now, timeZone, sources)}

Rules:
- Answer in one short sentence, or in two. Write in the language of the question.
- Use nothing but the notes, and their words for names, days and numbers. If notes differ, the newest one is right.
- If the notes don't answer the question, write only: ${UNKNOWN}
- ${NO_ORDERS}`;
  const question = [earlier && `Before that, the user asked: ${earlier}`, `Question: ${text}`].filter(Boolean).join('\n');
  const notes = findings.map((finding) => `${withoutMarks(finding.source)}\n${saidIn(finding)}`);
  const given = whatFits([instructions, question], notes, String);
  if (given.length === 0) return undefined;
  const content = `${asNotes(given)}\n\n${question}`;
  const answer = await askModel(model, { instructions, messages: [{ role: 'user', content }], signal });
  // The length is that of the raw reply, so one of 401 characters is dropped even if its first
  // sentence is short.
  if (!answer || answer.includes(UNKNOWN) || answer.length > LONGEST) return undefined;
  const sentences = sentencesOf(inOneLine(makeSafe(answer, given.join('\n'))));
  // Some go on with "I hope that helps!"
  const told = sentences.slice(0, sentences.length > MOST_SENTENCES ? 1 : MOST_SENTENCES).join(' ');
  // Compares with all findings, also those that found no room among the notes.
  const isFounded = told !== '' && isHeldIn(told, findings.map((finding) => wordsOfText(saidIn(finding))).join(' / '));
  return isFounded ? told : undefined;
}
