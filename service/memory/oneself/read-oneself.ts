import { MONTHS, NUMBERS, WEEKDAYS } from '../../language/date-words.ts';
import { likelyKinds, type Weights } from '../../language/regression.ts';
import { stemOf } from '../../language/stem.ts';
import { groupOf } from '../../language/word-groups.ts';
import { isFirstName } from '../../people/first-names.ts';
import { FOOD, JOB, KIN, SPOKEN, UNREAL } from '../fact-forms.ts';
import { isForNow } from '../remembered.ts';
import type { ToldClause } from './clauses-told.ts';
import weights from './weights.json' with { type: 'json' };

/** Reads whether a clause tells something lasting of its writer, and to which part of what Zelu knows about them it belongs. */

export const ONESELF_KINDS = ['nothing', 'basics', 'work', 'people', 'preferences'] as const;
export type OneselfKind = (typeof ONESELF_KINDS)[number];

export const EATEN = `${FOOD}|alcohol|apples?|bacon|bananas?|beans|beef|beer|berries|bread|butter|caffeine|carrots?|cauliflower|chicken|chocolate|coffee|courgettes?|cream|dairy|eggs?|flour|gluten|ham|honey|lamb|leeks?|lemons?|lentils|milk|noodles|nuts?|oranges?|pasta|pears?|peas|plums|pork|potatoes|pumpkin|rice|salmon|sausages?|shellfish|strawberries|sugar|wine|yogh?urt`;

/** How somebody is just now, as far as one word says it: "I'm fine", "I'm in denial" */
const MOOD = `agony alive amazed angry annoyed awake bits bored broke busy confused convinced cross curious delighted denial despair desperate disappointed dizzy done
  drunk embarrassed excited exhausted fine flattered freezing frustrated furious glad grateful happy heartbroken heaven hopeful hungover hungry hysterical impressed
  impatient insane intrigued jealous knackered limbo lonely mad miserable nervous offended ok okay optimistic overwhelmed panic pieces pleased proud puzzled ready relieved
  restless sad sceptical serious shattered shock shocked skint sleepy sorry speechless starving stitches stressed stuck suicidal sulking sure surprised tears thirsty
  thrilled tired touched trouble unwell upset worried`;

const whole = (words: string): RegExp => new RegExp(`^(?:${words})$`, 'u');
/** Words that stand for each other, so that a few examples teach them all. */
const CLASSES: readonly (readonly [name: string, words: RegExp])[] = [
  ['#', whole(`\\d[\\d.,:]*\\p{L}{0,3}|${NUMBERS.join('|')}|(?:twen|thir|for|fif|six)ty`)],
  ['#day', whole(`${WEEKDAYS.join('|')}|mon|tues?|wed|thurs?|fri|sat|sun`)],
  ['#days', whole(`(?:${WEEKDAYS.join('|')})s|mornings|evenings|afternoons|nights|weekends|weekdays`)],
  ['#month', whole(MONTHS.filter((month) => month !== 'may' && month !== 'march').join('|'))],
  [
    '#kin',
    whole(
      `${KIN}|kids?|children|grandkids|grandchildren|twins|boys|girls|sons|daughters|sisters|brothers|parents|eldest|youngest|maman|mama|papa|nana|grandad`,
    ),
  ],
  ['#food', whole(EATEN)],
  ['#tongue', whole(SPOKEN)],
  ['#job', whole(JOB)],
  ['#mood', whole(MOOD.split(/\s+/).join('|'))],
  ['#today', whole('today|tonight|tomorrow|tmrw|yesterday|now|rn|currently')],
];
const generally = (word: string): string => CLASSES.find(([, words]) => words.test(word))?.[0] ?? stemOf(word);

const SHORTENED: readonly (readonly [ending: RegExp, word: string])[] = [
  [/can['’]?t(?!\p{L})/gu, 'can not'],
  [/won['’]t(?!\p{L})/gu, 'will not'],
  [/n['’]t(?!\p{L})/gu, ' not'],
  [/['’]m(?!\p{L})/gu, ' am'],
  [/['’]re(?!\p{L})/gu, ' are'],
  [/['’]ve(?!\p{L})/gu, ' have'],
  [/['’]ll(?!\p{L})/gu, ' will'],
  [/['’]d(?!\p{L})/gu, ' would'],
  [/['’]s(?!\p{L})/gu, ' s'],
];
const wordsOf = (text: string): string[] =>
  SHORTENED.reduce((long, [ending, word]) => long.replace(ending, word), text.toLowerCase()).match(
    /[\p{L}\p{N}][\p{L}\p{N}'’.:-]*(?<![.'’:-])/gu,
  ) ?? [];

/** What the whole message does besides */
const DOING = [
  ['order', /^(?:please |can you |could you )?(?:continue|draft|imagine|make|pretend|rewrite|shorten|suppose|translate|turn|write)\b/i],
  ['quote', /["“]/],
  ['report', /\b(?:claims|reckons|said|says?|thinks|told|wrote)\b/i],
  ['joke', /\b(?:anyway|apparently|basically|haha\w*|literally|lol)\b/i],
] as const;
const LONG = 12;

/** What somebody is just at, or did once, seldom lasts: "I'm painting a fence", "I counted them twice" */
const GOING_ON = /^(?:i|we)(?:['’](?:m|re)| am| are)(?: (?:not|also|just|still|\p{L}+ly))* \p{L}{2,}ing(?!\p{L})/iu;
const DID =
  'ate|began|bought|broke|brought|built|came|caught|chose|cut|did|drank|drew|drove|fell|felt|flew|forgot|found|gave|got|grew|had|heard|held|hid|hit|kept|knew|left|lent|lost|made|meant|met|paid|put|ran|rang|rode|said|sang|sat|saw|sent|slept|sold|spent|spoke|stood|swam|taught|thought|told|took|went|were|was|woke|won|wore|wrote';
const PAST = new RegExp(`^(?:i|we)(?: (?:also|always|even|just|never|once|only|\\p{L}+ly))* (?:\\p{L}{2,}ed|${DID})(?!\\p{L})`, 'iu');
const isPast = (clause: string): boolean => PAST.test(clause);

/** "I do my own brakes", "I never learned it" */
const DOES =
  /^(?:i|we)(?: (?:also|always|even|just|never|once|only|\p{L}+ly|do(?: not|n['’]?t)?))* (?!(?:am|are|can|could|had|have|might|must|need|shall|should|think|want|was|were|will|would|\p{L}+ed)(?!\p{L}))\p{L}+/iu;
const isHabit = (clause: string): boolean => DOES.test(clause) && !isPast(clause);
const OFTEN =
  /(?<!\p{L})(?:always|every|each|hardly ever|mostly|most \p{L}+s|never|normally|often|once an?|rarely|seldom|times an?|twice an?|usually|for (?:\S+ )?years|since)(?!\p{L})/iu;

/** What counts in a clause, each thing once: its words, those like them, those that stand side by side, and what surrounds it. */
export function featuresOf({ text, joined, before, after, message }: ToldClause): string[] {
  const words = wordsOf(text);
  const general = words.map(generally);
  const placed = ['^', ...general, '$'];
  const alike = words.map((word, at) => (general[at]?.startsWith('#') ? general[at] : `~${groupOf(word) ?? ''}`));
  const seen = [
    ...general,
    ...alike,
    ...alike.map((group, at) => `${general[at - 1] ?? '^'} ${group}`),
    ...[2, 3].map((length) => `starts: ${general.slice(0, length).join(' ')}`),
    ...placed.slice(1).map((word, at) => `${placed[at]} ${word}`),
    `joined: ${joined}`,
    `before: ${wordsOf(before)[0] ?? ''}`,
    `after: ${wordsOf(after)[0] ?? ''}`,
    ...DOING.flatMap(([name, pattern]) => (pattern.test(message) ? `is: ${name}` : [])),
    ...(before.endsWith('?') ? ['before: ?'] : []),
    ...(text.endsWith('?') || after.endsWith('?') ? ['after: ?'] : []),
    ...(GOING_ON.test(text) ? ['is: going on'] : []),
    ...(isPast(text) ? ['is: past'] : []),
    ...(isHabit(text) ? ['is: habit'] : []),
    ...(OFTEN.test(text) ? ['is: often'] : []),
    ...(isForNow(text) ? ['is: for now'] : []),
    ...(UNREAL.test(text) ? ['is: unreal'] : []),
    ...(words.length < 3 ? ['is: short'] : words.length > LONG ? ['is: long'] : []),
    ...(words.slice(1).some(isFirstName) ? ['is: named'] : []),
  ];
  return [...new Set(seen)];
}

interface OneselfReading {
  /** How likely it tells something. */
  readonly likely: number;
  /** Where that belongs then. */
  readonly section: Exclude<OneselfKind, 'nothing'>;
}

export function readOneself(clause: ToldClause): OneselfReading {
  const [nothing = 1, ...told] = likelyKinds(featuresOf(clause), weights as Weights, ONESELF_KINDS.length);
  const [, ...sections] = ONESELF_KINDS;
  return { likely: 1 - nothing, section: sections[told.indexOf(Math.max(...told))] ?? 'basics' };
}
