import { NUMBER, NUMBERS } from '../../language/date-words.ts';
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

const PLACE = `(?:(?:my|the|your|all|text) ){0,3}(?:${PLACES.map(([, words]) => words).join('|')})\\b`;
const placeList = (name: string): string => `(?<${name}>${PLACE}(?:(?:, and |, or |, | and | or | & )(?:in )?${PLACE})*)`;
const LOOK =
  '(?:look|search|check|read|use|go|find things)(?:e?s|ed|ing)?(?: only| just)?(?: in| into| inside| through| at| from)?(?: only| just)?';
const IT = '(?:this skill|the skill|this|it)';
const SHOW = '(?:(?:show|list|give|take|find|see)(?: me)?(?: only| just)? )';
const COUNT = `(?<count>\\d{1,3}|${NUMBER})`;
const NEWEST = '(?:newest|latest|first|top|best)';
const THINGS = `(?:(?: ${NEWEST})?(?: (?:places?|results?|hits?|entry|entries|lines?|quotes?|items?|matches|match|of them))| ${NEWEST})`;
const AT_MOST = [
  'at (?:the )?most|(?:no|not|never) more than|up to|max(?:imum|\\.)?(?: of)?|a maximum of',
  `(?:do not|don['’]t|never) ${SHOW}more than|limit (?:${IT} |them )?to|(?:only|just)(?: the)?(?: ${NEWEST})?|the ${NEWEST}`,
].join('|');
const TITLE = '(?:["“‘](?<quoted>[^"”’\\n]{1,60})["”’]|(?<title>[^\\n.,;!?]{1,60}?)(?=\\s*(?:$|[\\n.,;!?]| and )))';

type Groups = Readonly<Record<string, string | undefined>>;
type Read = (groups: Groups, before: SkillSettings, searches: readonly string[]) => SkillChange | undefined;

const placesIn = (text = ''): string[] =>
  PLACES.flatMap(([name, words]) => (new RegExp(`\\b(?:${words})\\b`, 'i').test(text) ? [name] : []));

/** Without any place left, a skill would find nothing for good. */
const lookIn = (places: readonly string[]): SkillChange | undefined => (places.length > 0 ? { places } : undefined);

const atMost: Read = ({ count = '' }) => {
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
  [`(?:${LOOK} )?(?:everywhere|in everything|in all places|all places)`, () => ({ places: [] })],
  [
    `(?:(?:do not|don['’]?t|never|no longer|stop) ${LOOK}|leave out|skip|ignore|exclude|remove|drop|without|except(?: for| in)?|(?:but )?not(?: in)?) ${placeList('places')}`,
    ({ places }, before, searches) => {
      const left = before.places.length > 0 ? before.places : searches;
      return lookIn(left.filter((name) => !placesIn(places).includes(name)));
    },
  ],
  [
    `(?:also ${LOOK}|(?:also )?(?:add|include)|also(?: in)?) ${placeList('places')}|${LOOK} ${placeList('more')} (?:too|as well)`,
    ({ places, more }, before) => ({
      places: before.places.length > 0 ? [...new Set([...before.places, ...placesIn(places ?? more)])] : [],
    }),
  ],
  [
    `(?:(?:only|just) )?${LOOK} ${placeList('places')}(?: only| alone)?|(?:only|just)(?: in| from)? ${placeList('own')}|${placeList('alone')} (?:only|alone)`,
    ({ places, own, alone }) => lookIn(placesIn(places ?? own ?? alone)),
  ],
  [`(?:only )?${SHOW}?(?:${AT_MOST}) ${COUNT}${THINGS}?(?: at once)?`, atMost],
  [
    `(?:only )?${SHOW}?(?:the )?${COUNT}(?:${THINGS}(?: at (?:most|once)| max(?:imum)?)?| (?:is|are) enough| max(?:imum)?| at (?:most|once))`,
    atMost,
  ],
  [`${SHOW}${COUNT}(?: instead(?: of (?:\\d+|${NUMBER}))?)?`, atMost],
  [`${SHOW}(?:all|everything|every place)(?: of them| places| results| lines)?|(?:no|without a|without) limit`, () => ({ most: null })],
];

/** What says nothing of its own between two wishes. */
const FILLERS =
  /\b(?:and|but|then|so|now|please|kindly|always|also|should|shall|must|can|could|would|will|you|it|this|the|skill|zelu|i|want|would|like|to|me|for|make|let|change|so that|that|if|prefer|only|just|again|instead|from now on|in future|any ?more|ok|okay|hi|hello|hey|thanks|thank you)\b|['’]d\b/gi;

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
  const unread = rest.split(/[\n.,;!?:]+/).filter((part) => /[\p{L}\p{N}]/u.test(part.replace(FILLERS, '')));
  return { change, unread: [...refused, ...unread.map((part) => part.trim())] };
}
