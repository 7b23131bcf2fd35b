import { setImmediate as nextTurn } from 'node:timers/promises';
import { plainWords } from '../../../common/plain-words.ts';
import { beginningOf, tellingWords } from '../../timeline/topics.ts';
import type { LanguageReader, ReadWord } from '../reader.ts';
import type { Weights } from '../regression.ts';
import { isTelling, LEAD, LEAD_WORDS, withNames } from '../what-is-meant.ts';
import { asWritten, withNames as withCapitals } from '../written-words.ts';
import { explanationOf, findsOut, meantBy, POINTER, reasonOf, withExplanation } from './explained-by.ts';
import { othersThan } from './him-or-her.ts';
import { isUnknowing } from './idle-replies.ts';
import { standing } from './later-words.ts';
import { isOther, ReadSentences, type Said } from './read-sentences.ts';
import { saidFigures } from './said-figures.ts';
import { written } from './spoken-sentences.ts';
import { ANSWER_REACH, type TakenOn, takenOnIn, withoutTime } from './taken-on.ts';
import type { TaskClause } from './task-clauses.ts';
import { featuresOfTask, isUseful } from './useful-tasks.ts';

/** What people promise each other and ask of each other, found in the sentences of recognised speech. */

export interface SpokenTask {
  /** What is to be done, in the words that were said, as they are written. */
  readonly task: string;
  /** A promise is its speaker's, and a request somebody else's. What "we need to" do is nobody's yet. */
  readonly kind: TaskClause['kind'];
}

/** So many sentences before one can tell what it means. */
const REACH = 30;

/** "Please" is also said to what isn't to be done. */
const NO_VERBS: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['PRON', 'DET', 'CCONJ', 'SCONJ', 'NUM', 'ADP', 'INTJ', 'PUNCT']);

/** "Call them" isn't any clearer as "call the people". */
const SAYS_NOBODY = /\bthe people(?! \p{L}+ing\b| (?:at|from|in|of|who)\b)/iu;

const stemsOf = (text: string) => tellingWords(plainWords(text)).map(beginningOf);
/** Whether it is about what the task has a name for by now. */
function isAbout(explanation: string, named: string, task: string): boolean {
  const [about, said] = [stemsOf(explanation), stemsOf(task)];
  return stemsOf(named).some((stem) => about.includes(stem) && !said.includes(stem));
}

/** Who says more than "No clue" may still name something. */
const MOST_UNKNOWING = 3;

/** "Ask Theo", "tell the vicar tomorrow", "make a list": about what, only those know who were there. */
const SAYS_LITTLE =
  /^(?:(?:ask|tell|text|ring|call|email|phone|message|write to|talk to|speak to|check with|have a word with|give|let)(?: (?!(?:about|for|if|whether|what|when|where|how|who|why|to)(?!\p{L}))[\p{L}'’.-]+){1,4}|\p{L}+ (?:an?|some|one|two|three)(?: [\p{L}'’-]+){1,2})$/iu;
const isClear = (task: string) => !POINTER.test(task) && !SAYS_LITTLE.test(withoutTime(task));
/** "Ask the vicar that": who rings somebody may remember why, but nobody can only ask. */
const SAYS_NOTHING =
  /^(?:ask|tell|check with|let(?=.* know$))(?: (?:the|my|your|our|his|her|their))?(?: (?!(?:the|an?|my|your|our|his|her|their|some)(?!\p{L}))[\p{L}'’.-]+){1,3}?(?: (?:that|this|it)(?: .*)?)?$/iu;

/** Who has hardly said anything else can't have spoken of what they want to ask. */
const FEWEST_BEFORE = 5;

/** "Ask Sandra'd", "ask the Katrin's boyfriend": so it was said where they were named. */
const NOT_OF_NAME = /(?<=\p{Lu}\p{L}+)['’](?:d|ll|ve|re)(?!\p{L})|(?<!\p{L})the (?=\p{Lu}\p{L}+['’]s \p{Ll})/gu;

/** "Do both of them": what stands for several things has no name of its own. */
const SOME_OF = /\bof (?:them|those|these)\b/iu;
/** "The oak's kind of honey" is no name, but says something. */
const SAYS_HOW = /['’]s (?:an?|the|kind|not|been|all|so|very) /iu;

/** The task with the names of what it only points at, or else with the words that explain it; nothing where it says too little. */
async function nameTask<T extends Said>(taken: TakenOn<T>, all: ReadSentences<T>, reader: Pick<LanguageReader, 'read'>) {
  const { task, said, from } = taken;
  const near = await all.between(from.place - REACH, from.place + 1);
  const lead = near.at(-1)?.text.slice(0, from.start) ?? '';
  const [read = [], leadRead = []] = await reader.read([LEAD + task, lead]);
  const words = read.slice(LEAD_WORDS);
  if (NO_VERBS.has(words[0]?.kind ?? 'PUNCT')) return undefined;
  const before = near.map((each, at) => ({
    ...(at === near.length - 1 ? { text: lead, read: leadRead } : each),
    isOwn: !isOther(said, each.said),
  }));
  const texts = [...near.toReversed().map((each) => each.said), said].map(written);
  const toText = (plain: string) =>
    withCapitals(asWritten(plain.replace(/,/g, '').replace(NOT_OF_NAME, ''), texts), all.namesNear(from.place));
  const telling = before.filter(({ text, read }) => read.length > MOST_UNKNOWING || !isUnknowing(text.toLowerCase(), text));
  const named = withNames(task, words, telling, new Set([...all.calledNear(from.place), ...othersThan(task)]));
  const meant = named === task ? undefined : meantBy(task, near);
  if (meant && (findsOut(task) || named === undefined || !isAbout(meant, named, task))) return withExplanation(toText(task), meant);
  const isNamed =
    named !== undefined &&
    !taken.isPointing &&
    !SOME_OF.test(task) &&
    !(SAYS_HOW.test(named) && !SAYS_HOW.test(task)) &&
    !(SAYS_NOBODY.test(named) && !SAYS_NOBODY.test(task)) &&
    // "Thirty quid? I'll book it": nobody books the thirty quid.
    saidFigures(named).length <= saidFigures(task).length;
  const text = toText(isNamed ? named : task);
  const own = near.at(-1);
  const reason = own && !isClear(text) && !POINTER.test(text) ? reasonOf(own, taken) : '';
  if (reason) return toText(`${isNamed ? named : task} ${reason}`);
  const explanation = isClear(text) ? undefined : await explanationOf(taken, text, all);
  if (explanation && stemsOf(explanation).some((stem) => !stemsOf(text).includes(stem))) return withExplanation(text, explanation);
  if (near.length > FEWEST_BEFORE && !isClear(text) && SAYS_NOTHING.test(withoutTime(text))) return undefined;
  // "Take it to Helen this week": whoever was there knows what "it" is.
  return isNamed || (!taken.isPointing && words.some((word, at) => at > 0 && isTelling(word))) ? text : undefined;
}

/** What is to be done by what somebody says in one sentence, as people write it, with what tells whether it is worth a to-do. */
export async function readTasks<T extends Said>(place: number, all: ReadSentences<T>, reader: Pick<LanguageReader, 'read'>, fromMs = 0) {
  const found: { readonly taken: TakenOn<T>; readonly task: string; readonly features: readonly string[] }[] = [];
  for (const taken of await takenOnIn(place, all)) {
    const task = taken.settledMs < fromMs ? undefined : await nameTask(taken, all, reader);
    if (task) found.push({ taken, task, features: await featuresOfTask(taken, task, place, all) });
  }
  return found;
}

/** So many sentences are read before somebody else gets a turn. */
const BATCH = 10;

/** All that is to be done in sentences that followed each other, as far as it was settled from that moment on. */
export async function tasksIn<T extends Said>(
  sentences: readonly T[],
  reader: Pick<LanguageReader, 'read'>,
  fromMs = 0,
  weights?: Weights,
): Promise<(SpokenTask & { readonly said: T })[]> {
  const first = sentences.findIndex(({ startMs }) => startMs >= fromMs);
  if (first < 0) return [];
  const all = new ReadSentences(sentences, reader);
  const found: (SpokenTask & { readonly said: T; readonly startMs: number })[] = [];
  for (let place = Math.max(0, first - ANSWER_REACH); place < sentences.length; place++) {
    if (place % BATCH === BATCH - 1) await nextTurn();
    for (const { taken, task, features } of await readTasks(place, all, reader, fromMs)) {
      const { kind, said } = taken;
      if (taken.isPledged || isUseful(features, weights)) found.push({ task, kind, said, startMs: said.startMs });
    }
  }
  const tasks = await standing(found, sentences);
  return found.flatMap(({ kind, said }, at) => {
    const task = tasks[at];
    return task === undefined ? [] : [{ task, kind, said }];
  });
}
