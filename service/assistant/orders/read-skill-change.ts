import { NUMBER, NUMBERS } from '../../language/date-words.ts';
import { saidWords, setOf } from '../../language/phrases.ts';
import type { SkillChange } from '../../skills/skills.ts';
import type { SkillSettings } from '../skills.ts';

/** Reads how a user wants a skill to work from now on: "Only look in files, at most five." */

/** What the searches of a skill are called, by their names. */
const PLACES: readonly (readonly [name: string, words: string])[] = [
  ['search_files', 'files?|documents?'],
  ['search_recaps', 'recaps?|summar(?:y|ies)'],
  ['search_meetings', 'meetings?|sessions?|transcripts?|calls?'],
  ['search_messages', 'messages?|chats?|conversations?'],
  ['search_captures', 'captures?|notes?'],
  ['search_todos', 'to-?dos?|tasks?|reminders?'],
  ['search_about_you', '["“]?about (?:you|me)["”]?'],
];

const PLACE = `(?:(?:my|the|your|all|text) )*(?:${PLACES.map(([, words]) => words).join('|')})\\b`;
const placeList = (name: string): string => `(?<${name}>${PLACE}(?:(?:,? and |,? or |, )(?:in )?${PLACE})*)`;
const LOOK = '(?:look|search|read|use|find things)(?:ed|ing)?(?: (?:only|just|in|into|through|from))*';
const IT = '(?:this skill|the skill|this|it)';
const SHOW = '(?:show|list|give|take|find)(?: (?:me|only|just))*';
const NEVER = "(?:\\p{L}+n['’]t|dont|not|never|no longer|stop)";
const NEWEST = '(?:newest|latest|first|top|best)';
const AT_MOST = `at (?:the )?most|(?:no|not) more than|up to|max(?:imum|\\.)?(?: of)?|(?:the )?${NEWEST}|(?:do )?${NEVER} ${SHOW} more than|limit (?:${IT} |them )?to|only|just`;
const COUNT = `(?:the )?(?<count>\\d{1,3}|${NUMBER})`;
const COUNTED = `(?: (?:${NEWEST}|places?|results?|hits?|entr(?:y|ies)|lines?|items?|of them|at once|at most|max(?:imum)?|(?:is|are) enough|instead(?: of \\w+)?))`;
const TITLE = '(?:["“‘](?<quoted>[^"”’\\n]{1,60})["”’]|(?<title>[^\\n.,;!?]{1,60}?)(?=\\s*(?:$|[\\n.,;!?]| and )))';

type Groups = Readonly<Record<string, string | undefined>>;
type Read = (groups: Groups, before: SkillSettings, searches: readonly string[]) => SkillChange | undefined;

const placesIn = (text = ''): string[] =>
  PLACES.flatMap(([name, words]) => (new RegExp(`\\b(?:${words})\\b`, 'i').test(text) ? [name] : []));

/** Without any place left, a skill would find nothing for good. */
const lookIn = (places: readonly string[]): SkillChange | undefined => (places.length > 0 ? { places } : undefined);

const atMost: Read = ({ counted = '', count = counted }) => {
  const most = Number(count) || NUMBERS.indexOf(count.toLowerCase()) + 1;
  return most > 0 ? { most } : undefined;
};

/** Each takes its words out of the text, so what comes first here is read first. */
const PATTERNS: readonly (readonly [pattern: string, read: Read])[] = [
  [
    `(?:(?:call|name) ${IT}|rename(?: ${IT})? to|(?:change|set) (?:its|the) name to|(?:its|the) (?:new )?name (?:is|should be)) ${TITLE}`,
    ({ quoted, title = '' }) => ({ title: (quoted ?? title).trim() }),
  ],
  [`reset(?: ${IT})?|(?:as|like) (?:it was )?before`, () => ({ places: [], most: null })],
  [`(?:pause|disable|(?:switch|turn) off)(?: ${IT})?|(?:switch|turn) ${IT} off`, () => ({ isActive: false })],
  [`(?:resume|enable|(?:switch|turn) on)(?: ${IT})?|(?:switch|turn) ${IT} (?:back )?on`, () => ({ isActive: true })],
  [`(?:${LOOK} )?(?:everywhere|in everything|all places)`, () => ({ places: [] })],
  [
    `(?:(?:do )?${NEVER}(?: ${LOOK})?|leave out|skip|ignore|exclude|remove|without|except)(?: in| for)? ${placeList('places')}`,
    ({ places }, before, searches) => {
      const left = before.places.length > 0 ? before.places : searches;
      return lookIn(left.filter((name) => !placesIn(places).includes(name)));
    },
  ],
  [
    `(?:also(?: ${LOOK}| in)?|add|include) ${placeList('places')}|${LOOK} ${placeList('more')} (?:too|as well)`,
    ({ places, more }, before) => ({
      places: before.places.length > 0 ? [...new Set([...before.places, ...placesIn(places ?? more)])] : [],
    }),
  ],
  [
    `(?:${LOOK}|(?:only|just)(?: in| from| ${LOOK})?) ${placeList('places')}(?: only)?|${placeList('alone')} only`,
    ({ places, alone }) => lookIn(placesIn(places ?? alone)),
  ],
  [`(?:(?:${SHOW}|${AT_MOST}) )+${COUNT}${COUNTED}*|${COUNT.replace('count', 'counted')}${COUNTED}+`, atMost],
  [`${SHOW} (?:all|everything)(?: of them| places| results| lines)?|(?:no|without a|without) limit`, () => ({ most: null })],
];

/** They say nothing of their own between two wishes. */
const FILLERS = setOf(
  `and but then so now please kindly always also should shall must can could would will you it this the skill zelu i i'd want like to me for
    make let change that if prefer only just again instead from on in future any more anymore ok okay hi hello hey thanks thank`,
);

export interface SkillWishes {
  readonly change: SkillChange;
  /** What nothing could be made of, in the user's words. */
  readonly unread: readonly string[];
}

/** `searches` names where the skill can look. */
export function readSkillChange(text: string, title: string, before: SkillSettings, searches: readonly string[]): SkillWishes {
  let change: SkillChange = {};
  const refused: string[] = [];
  // The name of the skill may itself sound like a wish.
  let rest = text.replaceAll(title, ' ').replace(/[^\S\n]+/g, ' ');
  for (const [pattern, read] of PATTERNS) {
    rest = rest.replace(new RegExp(`(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`, 'giu'), (all, ...details) => {
      const wish = read(details.at(-1), { ...before, ...change }, searches);
      const isPlaceAlone = wish?.places && wish.most === undefined;
      if (!wish || (isPlaceAlone && searches.length === 0)) refused.push(all);
      else change = { ...change, ...wish };
      return '\n';
    });
  }
  const unread = rest.split(/[\n.,;!?:]+/).filter((part) => saidWords(part).some((word) => !FILLERS.has(word)));
  return { change, unread: [...refused, ...unread.map((part) => part.trim())] };
}
