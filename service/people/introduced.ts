import { WEEKDAY } from '../language/date-words.ts';
import { isAsking, isQuestion } from '../language/language.ts';
import { fold, stemOf } from '../language/stem.ts';
import { capitalized } from '../language/wording.ts';
import { isMostSpoken, rareWordsOf } from '../listening/everyday-words.ts';
import { BELIEVED, isPet, JOB, KIN, RELATIVE, UNREAL } from '../memory/fact-forms.ts';
import { isForNow } from '../memory/remembered.ts';
import { pointsAtUnnamed } from '../memory/understood-later.ts';
import { isFirstName } from './first-names.ts';

/** Reads how users say in passing who somebody is: "Zoltan has a part in a film. My husband." */

const OWN = `(?:my|our) (?:(?:little|big|baby|older|elder|younger|youngest|eldest|oldest|twin|new) )?(?<relation>(?:${RELATIVE}|eldest|oldest|youngest|${JOB})(?:[- ]in[- ]law)?)(?!['’\\p{L}])`;
/** "Wife is Ida": of whom there is one, nobody needs to say whose. */
const ONLY_ONE = "(?:^|[,;.] )(?:my )?(?<relation>wife|husband|partner|girlfriend|boyfriend|boss)(?:[’']s| is)(?: called)?";
/** "My husband.", "He's our son, 7" */
const ONLY_RELATION = new RegExp(`^(?:(?:s?he|that)(?:['’]?s| is) )?${OWN}(?:,? (?:btw|by the way|\\d+))?[\\s.!)]*$`, 'iu');

/** "He isn't, he's my boyfriend", behind "My aunt thinks Tom is my brother" */
const DENIAL = /^(?:no,? )?(?:but )?s?he(?:['’]s not| (?:is|was)(?:n['’]t| not)),? (?:but )?/iu;

/** "My husband never cooked in his life", behind "Theo cooked tonight" */
const RELATION_FIRST = new RegExp(`^${OWN} (?=\\p{Ll})`, 'iu');

/** "Our kids Mia and Ben", "Mia and Ben, our kids" */
const SEVERAL =
  '(?:my|our) (?:(?:two|three|four|five) )?(?<relation>children|kids|sons|boys|daughters|girls|twins|brothers|sisters|cousins)(?!\\p{L})';
const NAMES = '(?<names>\\p{L}+(?:, \\p{L}+)*,? (?:and|&) \\p{L}+)';
const ALL_NAMED = [new RegExp(`${SEVERAL},? ${NAMES}`, 'iu'), new RegExp(`${NAMES}(?:,| are) ${SEVERAL}`, 'iu')];
const ONE_OF: Readonly<Record<string, string>> = {
  ...{ children: 'child', kids: 'child', twins: 'child', sons: 'son', boys: 'son', daughters: 'daughter', girls: 'daughter' },
  ...{ brothers: 'brother', sisters: 'sister', cousins: 'cousin' },
};

/** The ends of words for what people do for a living, and those that end so and are no job */
const TRADE = '\\p{Ll}{2,}(?:er|or|ist|ian|eer|wright|smith)';
const NO_TRADE =
  '(?:\\p{L}+-)?(?:moth|fath|broth|sist|daught|both|monst|winn|los|kill|jok|strang|beginn|numb|memb|lov|believ|fight|surviv|sleep|eat|talk|hoard|newcom|teenag|ang|disast|wond|nightm|own|custom|neighb|leftov|help|smok|drink|lat|earli|ear|keep|start)er';
/** How good somebody is at it tells no job: "a terrible dancer" */
const JUDGED =
  '(?:good|great|bad|better|best|worse|big|terrible|awful|brilliant|fantastic|lovely|nice|fast|slow|heavy|light|real|proper|total|born|keen|poor|quick|early|late|hard|bit|sore|natural|such|fine|strong|weak|excellent|amazing)';
const HAS_JOB = `an? (?!${JUDGED} )(?:\\p{Ll}+ ){0,2}?(?:${JOB}|(?!${NO_TRADE}(?!\\p{L}))${TRADE})(?!\\p{L})`;
/** What else holds for good, in words that follow: "has a shop in Hove" */
const GOES_ON =
  /^(?:and )?(?:has|runs|owns|works|lives|used to|plays|speaks|keeps|teaches|breeds|makes)(?! (?:it|that|this|to)(?!\p{L}))/iu;
const IS_JOB = `(?:['’]?s| is) (?:now )?${HAS_JOB}(?: (?:at|for|from|in|with) .+)?`;
const JOB_OF = new RegExp(`^s?he${IS_JOB}$`, 'iu');
const JOB_OF_NAMED = new RegExp(`^${IS_JOB}$`, 'iu');

/** "Tara from the club is 40": nobody comes from there who is only fetched there. */
const WHERE_FROM =
  /^ from (?<place>(?:the|my|our) (?!(?:day|other|phone|start|beginning|way|top|bottom|back|front|first|last|next|same)(?!\p{L}))\p{L}+(?: \p{L}+)?) (?:is|was|has|had|can|will|would|wants?|says|said|rang|called|phoned|texted|wrote|asked|came|comes|brought|brings|takes|sells|needs|makes|lends|sends|covers|thinks|knows|and i)(?!\p{L})/iu;

const isTold = (sentence: string): boolean =>
  !isAsking(sentence) && !isQuestion(sentence) && !UNREAL.test(sentence.replace(/, used to(?!\p{L})/giu, ''));
const withName = (name: string): string => `(?<!\\p{L})${name.replace(/[^\p{L}\p{N}]+/gu, '.')}`;

/** Whether a sentence is about somebody, and names nobody else who could be meant next. */
function isOnlyAbout(names: readonly string[], sentence: string): boolean {
  const words = sentence.match(/\p{L}+/gu) ?? [];
  const own = names.flatMap((name) => fold(name).split(' '));
  const isName = (word: string) =>
    /^\p{Lu}/u.test(word) ? isFirstName(word) || !isMostSpoken(word) : isFirstName(word) && !isMostSpoken(word);
  const isOther = (word: string) => isName(word) && !own.includes(fold(word));
  return names.some((name) => new RegExp(`${withName(name)}s?(?!\\p{L})`, 'iu').test(sentence)) && !words.some(isOther);
}

/** Whether the second of two sentences goes on about what the first says that somebody did. */
function goesOn(names: readonly string[], before: string, sentence: string): boolean {
  const isFirst = names.some((name) => fold(before).startsWith(`${fold(name)} `));
  const done = rareWordsOf(before).map(stemOf);
  return isFirst && isOnlyAbout(names, before) && rareWordsOf(sentence).some((word) => done.includes(stemOf(word)));
}

/** What the user calls several people at once, of whom one is meant. */
function sharedRelationIn(names: readonly string[], sentence: string): string | undefined {
  const groups = ALL_NAMED.map((pattern) => pattern.exec(sentence)?.groups).find(Boolean);
  const named = (groups?.names ?? '').split(/, and |, | and | & /i).map(fold);
  return names.some((name) => named.includes(fold(name))) ? ONE_OF[(groups?.relation ?? '').toLowerCase()] : undefined;
}

/** What the user calls somebody in one of these sentences: "husband" for "Zoltan has a part in a film. My husband." */
export function relationToldIn(names: readonly string[], sentences: readonly string[]): string | undefined {
  const relations = sentences.filter(isTold).flatMap((sentence) => {
    const before = sentences[sentences.indexOf(sentence) - 1] ?? '';
    const isDenied = DENIAL.test(sentence) && names.some((name) => new RegExp(`${BELIEVED}${withName(name)} is `, 'iu').test(before));
    const behind = isDenied || isOnlyAbout(names, before) ? ONLY_RELATION.exec(sentence.replace(DENIAL, '')) : null;
    const beside = names.map(
      (name) =>
        new RegExp(`${withName(name)}(?<!${BELIEVED})(?:['’]s| is|,)(?: \\d+(?:,| and)(?: is)?)? ${OWN}`, 'iu').exec(sentence) ??
        new RegExp(`${ONLY_ONE} ${withName(name)}(?!['’]?\\p{L})`, 'iu').exec(sentence) ??
        new RegExp(`${OWN},? ${withName(name)}(?!['’]?\\p{L})`, 'iu').exec(sentence),
    );
    const next = goesOn(names, before, sentence) ? RELATION_FIRST.exec(sentence) : null;
    const single = [behind, ...beside, next].map((found) => found?.groups?.relation);
    return [...single, sharedRelationIn(names, sentence)].filter((relation) => relation !== undefined);
  });
  return relations.map((relation) => relation.toLowerCase()).find((relation) => !isPet(relation));
}

/** What somebody does for a living, in the user's own words. */
export function jobToldIn(names: readonly string[], sentences: readonly string[]): string | undefined {
  for (const [at, sentence] of sentences.entries()) {
    if (!isTold(sentence)) continue;
    const [first = '', ...others] = sentence.replace(/[\s.!]+$/u, '').split(/, /);
    const name = names.find((each) => fold(first).startsWith(`${fold(each)} `) || fold(first).startsWith(`${fold(each)}'`));
    const isJob = name ? JOB_OF_NAMED.test(first.slice(name.length)) : JOB_OF.test(first) && isOnlyAbout(names, sentences[at - 1] ?? '');
    if (!isJob || isForNow(first)) continue;
    const end = others.findIndex((part) => !GOES_ON.test(part) || isForNow(part));
    return `“${capitalized([first, ...others.slice(0, end < 0 ? others.length : end)].join(', '))}”`;
  }
  return undefined;
}

/** From where the user knows somebody: "From the clinic" */
export function originToldIn(names: readonly string[], sentences: readonly string[]): string | undefined {
  for (const sentence of sentences.filter(isTold)) {
    const name = names.find((each) => fold(sentence).startsWith(`${fold(each)} `));
    const place = name && WHERE_FROM.exec(sentence.slice(name.length))?.groups?.place;
    if (place) return `From ${place.toLowerCase().replace(/^(?:my|our)/, 'your')}`;
  }
  return undefined;
}

/** What somebody wants or went through, which is worth knowing when they come up again */
const NEWS = new RegExp(
  `^(?:['’]s| is| has| had|['’]ll| will)?(?: (?:just|also|finally|really))* (?:${[
    '(?:wants?|wanted|needs?|would like|hopes?|plans?|planning|hoping) (?:to|an?|the|my|our) \\p{L}',
    '(?:getting|got) (?:married|engaged|divorced|promoted|into|an? \\p{L}+)',
    '(?:passed|failed|broke|broken|won|sold|bought|gave up|given up|quit|moved|moving|started|starting|retired|retiring|turns|turning|expecting) \\p{L}',
    // Whoever loses a shoe has found it by now.
    `lost (?:his|her|their) (?:${KIN}|baby|hearing|home|house|job|licence|sight)(?!\\p{L})`,
    '(?:surgery|an operation|a baby|an exam|a new \\p{L}+)',
  ].join('|')})`,
  'iu',
);
const OF_THEMSELVES = /(?<!\p{L})(?:s?he|his|hers?|him)(?!\p{L})/giu;
const PASSING = /(?<!\p{L})(?:now|again|still|me|you)(?!\p{L})/iu;
/** "Leyla needs the Wednesdays" says nothing without the rest of it. */
const ON_DAYS = new RegExp(`(?:wants?|needs?) (?:the|my|our|an?) ${WEEKDAY}`, 'iu');
const FEWEST_WORDS = 4;

/** What the user tells of somebody that is still understood later: "Felix wants to borrow the caravan in June" */
export function newsToldIn(names: readonly string[], sentences: readonly string[]): string | undefined {
  for (const sentence of sentences) {
    const [clause = ''] = sentence.replace(/[\s.!]+$/u, '').split(/[,;] |,? (?=(?:and|but|so|because) (?:i|we|s?he|it|they)(?!\p{L}))/iu);
    const about = clause.replace(new RegExp(`^${OWN},? (?=\\p{L})`, 'iu'), '');
    const name = names.find((each) => fold(about).startsWith(fold(each)));
    const said = about.slice(name?.length ?? 0);
    const isNews =
      name !== undefined &&
      isTold(clause) &&
      !isQuestion(sentence) &&
      NEWS.test(said) &&
      !ON_DAYS.test(said) &&
      about.split(' ').length >= FEWEST_WORDS;
    // "His arm" is Felix’s, and "it" is anything.
    const isClear = !pointsAtUnnamed(said.replace(OF_THEMSELVES, '–')) && !PASSING.test(said) && !isForNow(clause);
    if (isNews && isClear) return `“${capitalized(clause)}”`;
  }
  return undefined;
}

const IS_FAMILY = new RegExp(`^(?:${KIN})(?!\\p{L})`, 'iu');
/** With in-laws, whom `isKin` leaves out. */
export const isFamily = (relation: string): boolean => IS_FAMILY.test(relation);

const CALLED_BY_RELATION = new RegExp(`(?<!\\p{L})${OWN},? (?<name>\\p{L}+)(?!\\p{L})`, 'giu');
const NAMED_AS = new RegExp(`(?:^|[,;.] |and )(?<name>\\p{L}+)(?:['’]s| is) ${OWN}`, 'giu');

/** Those whom a text names as the user's family: "Gav is my brother" */
export function familyNamedIn(text: string): string[] {
  const found = [
    // "My sister called"
    ...[...text.matchAll(CALLED_BY_RELATION)].filter(({ groups: { name = '' } = {} }) => isFirstName(name) || /^\p{Lu}/u.test(name)),
    ...text.matchAll(NAMED_AS),
  ];
  return found.flatMap(({ groups: { name = '', relation = '' } = {} }) =>
    isFamily(relation) && !isMostSpoken(name) ? capitalized(name) : [],
  );
}
