import { CLOCK } from './clock-words.ts';
import { asCorrected, asReplaced } from './corrections.ts';
import { ANY_WEEKDAY, anyOf, MONTH, MONTHS, NUMBER, ORDINALS, WEEKDAY, WEEKDAYS } from './date-words.ts';
import { COUNT, isOnlyTime } from './moments.ts';
import type { LanguageReader } from './reader.ts';
import { withTimeInOrder } from './time-in-order.ts';
import { withTopicInside } from './topic-first.ts';

/** What people type in a hurry, as they mean it. Only words that steer a request are mended: all others are the user's own. */

const SHORT_FORMS: Readonly<Record<string, string>> = {
  ...{ whats: "what's", wheres: "where's", whos: "who's", whens: "when's", hows: "how's", thats: "that's", its: 'its', lets: "let's" },
  ...{ im: "I'm", ive: "I've", ill: 'ill', dont: "don't", doesnt: "doesn't", didnt: "didn't", cant: "can't", couldnt: "couldn't" },
  ...{ isnt: "isn't", wont: "won't", havent: "haven't", hasnt: "hasn't", wasnt: "wasn't", youre: "you're", ur: "you're" },
  ...{
    u: 'you',
    r: 'are',
    pls: 'please',
    plz: 'please',
    tmrw: 'tomorrow',
    tmr: 'tomorrow',
    tomo: 'tomorrow',
    tonite: 'tonight',
    abt: 'about',
    wanna: 'want to',
    hwo: 'how',
    wich: 'which',
    bday: 'birthday',
    wen: 'when',
    wat: 'what',
    teh: 'the',
    remindme: 'remind me',
    adn: 'and',
  },
  ...{
    mon: 'monday',
    tue: 'tuesday',
    tues: 'tuesday',
    weds: 'wednesday',
    thu: 'thursday',
    thur: 'thursday',
    thurs: 'thursday',
    fri: 'friday',
  },
  ...{
    theyre: "they're",
    theyll: "they'll",
    hes: "he's",
    shes: "she's",
    theres: "there's",
    gotta: 'have to',
    cos: 'because',
    coz: 'because',
    cuz: 'because',
  },
  ...{
    gimme: 'give me',
    lemme: 'let me',
    gonna: 'going to',
    todos: 'to-dos',
    todo: 'to-do',
    mtg: 'meeting',
    appt: 'appointment',
    elec: 'electricity',
  },
};

/** "Jule" is nobody's July. */
const LONGEST_NICKNAME = 4;

/** Words that say what is wanted, when, and of which kind. Of two that are as near, the first is taken: "munday" is no Sunday. */
const STEERING =
  `what when where which that this have does with there about again please thanks tomorrow today tonight yesterday morning afternoon evening week weekend month
  ${WEEKDAYS.slice(1).join(' ')} sunday ${MONTHS.filter(({ length }) => length > LONGEST_NICKNAME).join(' ')}
  remind reminder remember forget delete remove cancel move postpone change cross open show list tick finish finished complete done overdue everything
  summarize summarise summary recap document meeting meetings interview interviews appointment birthday address number password`.split(
    /\s+/,
  );
/** They are near too many other words, so only letters that changed places are mended: "wuold". */
const HELPERS = ['would', 'could', 'should'];
const SHORTEST = 4;
const LONGEST_NAME = 6;

/** Whether one becomes the other by so many slips: a letter too many, missing, wrong, or two that changed places. */
export function isSlip(one: string, other: string, slips = 1): boolean {
  if (slips === 0 || Math.abs(one.length - other.length) > slips) return one === other;
  let begin = 0;
  while (begin < one.length && one[begin] === other[begin]) begin++;
  const [rest, otherRest] = [one.slice(begin), other.slice(begin)];
  if (rest === otherRest) return true;
  const isSwapped = rest[0] === otherRest[1] && rest[1] === otherRest[0];
  return (
    (isSwapped && isSlip(rest.slice(2), otherRest.slice(2), slips - 1)) ||
    isSlip(rest.slice(1), otherRest.slice(1), slips - 1) ||
    isSlip(rest.slice(1), otherRest, slips - 1) ||
    isSlip(rest, otherRest.slice(1), slips - 1)
  );
}

/** "Lisa is" begins with a name, but "Delte the" with an order. */
const ORDERED = /^ (?:the|my|me|our|it|that|this|all)\b/i;

const lettersOf = (text: string) => [...text].toSorted().join('');

function mend(word: string, isKnown: boolean, after: string): string {
  const small = word.toLowerCase();
  if (Object.hasOwn(SHORT_FORMS, small)) return SHORT_FORMS[small] ?? word;
  if (isKnown || small.length < SHORTEST || WEEKDAYS.includes(small.replace(/s$/, ''))) return word;
  const near = (slips: number) => STEERING.filter((steering) => steering.length >= slips * SHORTEST && isSlip(small, steering, slips));
  const helper = HELPERS.find((each) => lettersOf(each) === lettersOf(small) && isSlip(small, each));
  if (helper) return helper;
  // "Waht is" is no name.
  const isName = /^\p{Lu}/u.test(word) && small.length < LONGEST_NAME && !ORDERED.test(after);
  const one = near(1).filter((steering) => !isName || lettersOf(steering) === lettersOf(small));
  // "Tommorow"
  return one.find(({ length }) => length === small.length) ?? one[0] ?? near(2)[0] ?? word;
}

/** A longer text was pasted, and says what it says. */
const LONGEST = 500;
/** Words within quotes, addresses and names stay. */
const PLAIN_WORD =
  /(?<![\p{L}\p{N}'’@./_-])[\p{Ll}]+(?![\p{L}\p{N}'’@/_-]|\.\p{L})|^\p{Lu}\p{Ll}+(?![\p{L}\p{N}'’-])|(?<= )\p{Lu}\p{Ll}{2,}day(?![\p{L}\p{N}-])/gu;
/** "When dose it begin": what was typed is a word, too. */
const DOES = /(?<=\b(?:what|when|where|why|how|who) )dose\b/gi;

/** Times as they are said in passing. */
const TIMES: readonly (readonly [said: RegExp, meant: string])[] = [
  // "Tomorrow 12.30": behind a day, no such number counts anything.
  [new RegExp(`(?<=\\b(?:today|tomorrow|tonight|${ANY_WEEKDAY})(?: next week)? )(\\d{1,2})\\.(?=[0-5]\\d(?![\\d.]))`, 'giu'), '$1:'],
  [new RegExp(`(?<=\\b(?:at|by|around|in) )like (?=${CLOCK})`, 'giu'), ''],
  [new RegExp(`,? (?:and )?let['’]?s say (?=(?:at|on|in|by|today|tomorrow|tonight|next|${WEEKDAY})\\b)`, 'gi'), ' '],
  [/(?<=\b(?:ping|nudge|buzz|poke|remind|tell) me )there(?=[\s.!]*$)/gi, 'then'],
  [/\b2(?:moro?w?|morrow|mrw|moz)\b/gi, 'tomorrow'],
  ...['sat', 'sun', 'wed'].map((day, at): [RegExp, string] => [
    new RegExp(
      `(?<=\\b(?:on|next|this|by|every|each) )${day}\\b|\\b${day}(?= (?:\\d|morning|afternoon|evening|next week))|^${day}(?= at \\d)`,
      'gi',
    ),
    ['saturday', 'sunday', 'wednesday'][at] ?? day,
  ]),
  [new RegExp(`(?<=\\breminder )for (?=(?:\\d{1,2}|${NUMBER})\\b)`, 'gi'), 'at '],
  [/(?<=\bremind me )at lunch(?:time)?\b|(?<=(?:today|tomorrow|day) )(?:at |around )?lunchtime\b/gi, 'at noon'],
  [/(?<=\bremind me )after lunch\b/gi, 'at 1 pm'],
  // "At 11 30", "at around six"
  [/(?<=\bat \d{1,2}) (?=[0-5]\d(?!\S))/g, ':'],
  [/\bat (?:around|about) /gi, 'at '],
  [
    new RegExp(`\\blater (?=today\\b)|\\bfirst thing (?=(?:tomorrow|on|in|${ANY_WEEKDAY})\\b)|(?<=(?:tomorrow|day)) first thing\\b`, 'gi'),
    '',
  ],
  [/(?<!\bthe (?:very )?)\bfirst thing(?= (?:to|remind me)\b|[.!]*$)/gi, 'in the morning'],
  [/(?<=\d) ?o ?clock\b|(?<=\p{L}{3}) o ?clock\b/giu, " o'clock"],
  // "When it's half past nine"
  [new RegExp(`\\b(?:when|once) it(?:['’]s| is) (?=${CLOCK}(?![\\p{L}\\p{N}]))`, 'giu'), 'at '],
  [new RegExp(`\\b(?:when|once) it(?:['’]s| is) (?=(?:${WEEKDAY}|the \\d))`, 'gi'), 'on '],
  [new RegExp(`\\bonce a week,? (?:on )?(${WEEKDAY})s?\\b`, 'gi'), 'every $1'],
  // "At four or five"
  [new RegExp(`(?<=\\bat ${CLOCK}) or (?:at )?${CLOCK}(?![\\p{L}\\p{N}])`, 'giu'), ''],
  // "Plumber: Tuesday instead of Monday"
  [new RegExp(`(?<=^[\\p{L} ]+):(?= (?:at|on|today|tomorrow|${WEEKDAY})\\b.* instead\\b)`, 'iu'), ''],
  // "The twenty eighth", as a dictation writes it
  [new RegExp(`\\b(twenty|thirty) (?=${anyOf(ORDINALS.slice(0, 9))}\\b)`, 'gi'), '$1-'],
  [
    new RegExp(
      `\\b(?:on|in) the (morning|afternoon|evening) of ((?:the )?(?:\\d{1,2}(?:st|nd|rd|th)?|${anyOf(ORDINALS)})(?:(?: of)? ${MONTH})?)\\b`,
      'gi',
    ),
    'on $2 in the $1',
  ],
  [/(?<=\b(?:remind me|need|have) )2 (?=\p{L})|(?<=\bremind me )too (?=\p{L})/giu, 'to '],
  [/\bin a fortnight\b/gi, 'in two weeks'],
  [/(?<=\bremind me in \d{1,2})(?= to\b)/gi, ' minutes'],
  [/(?:\bat )?\b(\d{1,2}(?:[:.]\d\d)?(?: ?[ap]m)?) (?:sharp|on the dot)\b/gi, 'at $1'],
  // "Tomorrow will do", "that's Friday"
  [
    new RegExp(
      `(?<=\\b(?:today|tomorrow|tonight|${WEEKDAY})) (?:will do|(?:is|would be) (?:fine|good|great|best|perfect|ok(?:ay)?|(?:early|soon) enough))(?=[,.!]|$)`,
      'gi',
    ),
    '',
  ],
  // "An hour from now"
  [new RegExp(`\\b(${COUNT}) (minutes?|mins?|hours?|days?|weeks|months?) from now\\b`, 'gi'), 'in $1 $2'],
  // "From Monday on"
  [new RegExp(`\\bfrom (?=(?:tomorrow|(?:next )?${WEEKDAY}) on(?:wards)?\\b)(\\S+(?: ${WEEKDAY})?) on(?:wards)?\\b`, 'gi'), 'on $1'],
  [/\beveryday(?= (?:at )?\d)/gi, 'every day'],
  // "Thursday morning, like 8:30"
  [/, like (?=\d{1,2}(?:[:.]\d\d| ?[ap]m)\b)/gi, ' at '],
  // "In an hour's time"
  [/(?<=\bin \w+ (?:minute|hour|day|week|month)s?)['’]s? time\b/gi, ''],
  // "I'd be glad if you reminded me"
  [/(?<=\bif you )reminded(?= me\b)/gi, 'remind'],
  // "Once a month, always on the first", "on Wednesdays, starting today"
  [/,? \balways (?=(?:on|at|in) )/gi, ' '],
  [new RegExp(`(?<=\\b${WEEKDAY}s?\\b.*),? (?:starting|beginning)(?: from| on| with)? (?:today|tomorrow|now)\\b`, 'gi'), ''],
  [new RegExp(`\\b(?:starting|beginning)(?: (?:from|on|with))? (?=(?:today|tomorrow|(?:next |this )?${WEEKDAY}|the \\d|\\d))`, 'gi'), ''],
  // "Payroll 28th", but "for his 30th"
  [
    new RegExp(
      `(?<=\\p{L} )(?<!\\b(?:the|my|his|her|our|their|${anyOf(MONTHS.map((month) => month.slice(0, 3)))}\\p{L}*|${ANY_WEEKDAY}) |['’]s )(?=(?:[12]?\\d|3[01])(?:st|nd|rd|th)(?: (?:at|remind me|please)\\b|[\\s.!]*$))`,
      'giu',
    ),
    'on the ',
  ],
  [/(?<=, )its\b|\bits (?=(?:my|his|her|our|their|an?|the|not)\b)/gi, "it's "],
  // "Sat call Anna at 11", but "sat next to Anna"
  ...['sat', 'sun'].map((day, at): [RegExp, string] => [
    new RegExp(
      `^${day}(?= (?!(?:about|alone|around|at|behind|beside|between|by|down|for|here|in|is|near|next|on|out|outside|there|through|under|up|was|with)\\b)\\p{L}.* at \\d)`,
      'iu',
    ),
    ['saturday', 'sunday'][at] ?? day,
  ]),
  [new RegExp(`^(?=${WEEKDAY}s (?:at|remind)\\b)`, 'i'), 'on '],
];

/** The English words of a text, written small. Few names are among them. */
export async function knownIn(text: string, reader: Pick<LanguageReader, 'read'>): Promise<ReadonlySet<string>> {
  const [read = []] = await reader.read([text.toLowerCase()]);
  return new Set(read.flatMap(({ text: word, isKnown }) => (isKnown ? word : [])));
}

/** In words. */
const LONGEST_THING = 3;

/** "Friday. 4 pm. Pay the cleaner", "Nappies!! Today": who pauses there still says one thing. */
function withTimeJoined(text: string): string {
  const [first = '', ...others] = text.split(/(?<=\p{L}{2})[.!]+ (?=\S)/u);
  const rest = others.join('. ');
  if (!rest) return text;
  if (isOnlyTime(first)) return `${first}, ${withTimeJoined(rest)}`;
  return first.split(' ').length <= LONGEST_THING && isOnlyTime(rest) ? `${first} ${rest}` : text;
}

export async function asMeant(text: string, reader: Pick<LanguageReader, 'read'>): Promise<string> {
  if (text.length > LONGEST) return text;
  const known = await knownIn(text, reader);
  const mended = text.replace(PLAIN_WORD, (word, at: number) => mend(word, known.has(word.toLowerCase()), text.slice(at + word.length)));
  const plain = asCorrected(asReplaced(TIMES.reduce((text, [said, meant]) => text.replace(said, meant), mended.replace(DOES, 'does'))));
  return withTopicInside(withTimeInOrder(withTimeJoined(plain)), reader);
}
