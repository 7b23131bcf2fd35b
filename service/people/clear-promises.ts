import { ANY_WEEKDAY, MONTH, NUMBER, TOMORROW } from '../language/date-words.ts';
import { isAsking } from '../language/language.ts';
import { pointsAtUnnamed } from '../memory/understood-later.ts';

/** Tells which promises still say who does what once nobody remembers the talk around them. */

/** Who thinks aloud promises nothing: "One day I'll sell the boat", "I could ask Ben", "Shall I warn Ida?" */
const UNSURE =
  /\b(?:one day|some ?day|maybe|perhaps|probably|might|(?:i|we) could)\b|^(?:(?:and|but|so|or),? )?(?:shall|should) (?:i|we)\b/i;

/** "Count me in for six": nobody remembers of what. */
const OF_SOMETHING = new RegExp(
  `(?<!\\p{L})(?:(?:count|put|sign|pencil|mark) me (?:in|down|up)(?: for)?|(?:take|have|bring|buy|get|need|do|make)(?: you| us| another)?) ?(?:(?:a )?(?:${NUMBER}|\\d+|dozen|few|couple|lot|some|one|both|all)(?: of (?:them|those|these))?)?(?: more| then| too| please| as well)*[\\s.!]*$`,
  'iu',
);

/** Who names a day means it. */
export const ON_A_DAY = new RegExp(
  `(?<!\\p{L})(?:${ANY_WEEKDAY}|${TOMORROW}|today|tonight|(?:this|next) (?:week|weekend|month)|(?:the )?\\d{1,2}(?:st|nd|rd|th)|${MONTH} \\d{1,2})(?!\\p{L})`,
  'iu',
);

const WILL = "(?:i['’]?ll|i will|i can|i['’]m (?:going to|gonna|happy to)|i['’]d better)(?: (?:also|just|go and|always))*";
/** What can stand behind a promise and says nothing more of what it is about */
const REST = `(?:,? (?:${ANY_WEEKDAY}|${TOMORROW}|today|tonight|this \\p{L}+|on|in the (?:morning|afternoon|evening)|by|before|after (?:this|that)|right|now|then|though|too|so|as well|anyway|instead|again|myself|later|soon|first|first thing|ok(?:ay)?|at (?:noon|lunch(?:time)?|\\d+)))*[\\s.!]*$`;

/** "I'll ask Graham": nobody could tell what. */
const ABOUT_WHAT = new RegExp(
  `(?<!\\p{L})${WILL} (?:ask|tell|warn|inform|remind|text|message|e-?mail|write to|talk to|speak to|check with|have a (?:word|chat|talk) with|let (?=.* know)|drop a line to)(?: (?!about|for|if|that|to|when|whether|how|what|where|why|who|with|it['’]s|we)(?:know|[\\p{L}.'’-]+?)){1,4}(?:,|${REST})`,
  'iu',
);

/** Of these, every life has many: "the bag", "a little sign" */
const ANY_THING =
  'bags?|bits?|boards?|box(?:es)?|cards?|documents?|doors?|drafts?|drawings?|envelopes?|figures|files?|folders?|forms?|kids|keys?|lines?|links?|lists?|letters?|mails?|maps?|messages?|money|notes?|notices?|numbers?|pages?|papers?|phones?|photos?|pictures?|post|posters?|rest|rooms?|sheets?|signs?|stuff|tables?|talk|tapes?|texts?|things?|videos?|mornings|afternoons|evenings|nights|weekends?';
const OF_ANY_KIND = new RegExp(
  `^(?:\\p{L}+[,.!]? ){0,3}${WILL} \\p{L}+(?: (?:you|us|up|out|down|off|round|over|back))*(?: (?:an?|the|my|our|some|all|both))+(?: (?:big|little|new|nice|old|other|proper|quick|small|whole))*(?: and)? (?:${ANY_THING})(?: (?:up|out|down|off|round|over|back|in|on))*${REST}`,
  'iu',
);
/** "I'll make the lemon one", "I'll borrow four from the club", but not "I'll bring my speakers, the big ones" */
const ONE_OF_THEM = new RegExp(
  `(?<!\\p{L})${WILL} [^,]*(?<!\\p{L})(?:(?:an?|the|that|this)(?: [\\p{L}-]+){0,3} ones?|(?:borrow|bring|buy|find|get|lend|make|order|take) (?:(?:you|us) )?(?:one|\\d+|${NUMBER})(?= (?:down|for|from|in|off|on|over|round|to|up|with)(?!\\p{L})|[\\s.,!]*$))(?! of)(?!\\p{L})`,
  'iu',
);
/** "I'll put a sign on it", but not "I'll make a cake and put a candle on it" */
const ON_UNNAMED = new RegExp(
  `^(?:\\p{L}+[,.!]? ){0,3}${WILL} \\p{L}+(?: (?!(?:and|so|with) )[\\p{L}\\d'’-]+)+? (?:about|at|for|from|in|into|off|on|onto|with) (?:it|that|them|there|these|this|those)(?=[\\s.,!]*$|, | (?:today|tonight|tomorrow|then|now|after|before|on|by|this)(?!\\p{L}))`,
  'iu',
);
/** "I'll do Baba": what is done there, the name doesn't say. */
const WITH_NAME = /(?<!\p{L})(?:[Ii]['’]ll|[Ii] will|[Ii] can) do (?:the )?\p{Lu}/u;
/** "I'll come, but I'll pay for myself" */
const WHERETO = new RegExp(`^(?:\\p{L}+,? )?${WILL} (?:be there|come|go|join|try)(?:,|${REST})`, 'iu');

/** Whoever is asked is never "it": "I'll ask Ida if I can have it" */
const ASKED = new RegExp(
  `^.*?${WILL} (?:(?:ask|tell|ring|call|talk to|have a word with) (?:(?:my|our|the) )?[\\p{L}.'’-]+|get (?:(?:my|our|the) )?[\\p{L}.'’-]+(?: round)?(?= to ))`,
  'iu',
);
const THING_UNNAMED = /(?<!\p{L})(?:it|those|these)(?!\p{L})/iu;
const pointsBehindAsked = (promise: string): boolean => {
  const [clause = ''] = promise.split(', ', 1);
  const rest = clause.replace(ASKED, '');
  return rest !== clause && THING_UNNAMED.test(rest) && pointsAtUnnamed(rest);
};

/** "I could" answers something that nobody remembers. */
const FEWEST_WORDS = 4;

export const isClearPromise = (text: string): boolean =>
  text.split(/\s+/).length >= FEWEST_WORDS &&
  !isAsking(text) &&
  ![UNSURE, OF_SOMETHING, ABOUT_WHAT, ONE_OF_THEM, ON_UNNAMED, WITH_NAME, WHERETO].some((pattern) => pattern.test(text)) &&
  // By a day, it is awaited all the same.
  (ON_A_DAY.test(text) || !OF_ANY_KIND.test(text)) &&
  !pointsAtUnnamed(text) &&
  !pointsBehindAsked(text);
