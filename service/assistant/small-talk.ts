import { LONGEST_SENTENCE } from '../language/clauses.ts';
import { isQuestion } from '../language/language.ts';
import { splitTime } from '../language/moments.ts';

/** What people say to be kind, and what a kind assistant says to that. */

/** A sentence of nothing but these words asks for nothing and tells nothing. */
const WORDS = new Set(
  `hi hello hey hallo moin servus good morning afternoon evening day night guten morgen tag abend gute nacht how are you doing today going is it what's up
  wie geht es dir geht's zelu there again who what can do help me hilfe was kannst du ok okay yes yep yeah no nope sure fine alright all right got it ja nein gut
  great perfect super cool awesome amazing brilliant wonderful excellent nice lovely sweet many vielen thank thanks thx ty danke schön schon a lot so much very
  cheers welcome back bye goodbye ciao see later soon tomorrow then well done job work the best you're ur your really my friend dear buddy mate i hope slept sleep well
  had weekend have this that was that's helpful haha hahaha lol hehe wow oh ah hm hmm um love like sorry don't worry no problem never mind nevermind forget
  mistake yay omg k phew name something me funny smart clever stupid useless silly bad bot for everything help and just to say wanted i'm here an angel star genius hero hello tell joke bored
  robot human real ai alive a an person machine like feel today
  good-night good-morning merry christmas happy new year birthday to you too same enjoy are we friends ready weekend matter doesn't`.split(
    /\s+/,
  ),
);
/** Without one of these, such words may still be a question: "What is there to do today?" */
const KEYS =
  /\b(?:hi|hello|hey|hallo|moin|servus|guten|gute|thanks?|thx|ty|cheers|danke|bye|goodbye|ciao|ok|okay|yes|yep|yeah|no|nope|sure|fine|alright|perfect|super|cool|awesome|amazing|brilliant|wonderful|excellent|nice|lovely|sweet|great|haha\w*|lol|hehe|wow|love you|sorry|never ?mind|you(?:['’]re| are)|good (?:morning|afternoon|evening|night|day|job|bot|work)|well done|how are you|how(?:['’]s| is) it going|how are you doing|how was your (?:day|night|weekend|morning)|are you (?:a |an )?(?:robot|human|real|ai|alive|person|machine)|what['’]s up|see you|who are you|your name|what can you do|help(?: me)?|hilfe|was kannst du|wie geht|welcome|hmm?|oh|got it|right|ja|nein|gut|vielen|merry|happy|don['’]t worry|i['’]m bored|joke|funny|yay|omg|k|phew|zelu)\b/i;
const WORD = /[\p{L}’'-]+/gu;
const MOST_WORDS = 16;
/** "Is it ok?" and "What was that?" point at something. */
const POINTING = /^(?:forget|what (?:was|is)|is|was|do|does|have|had|can (?!you help)|when|where)\b(?!.*\b(?:never ?mind|you doing)\b)/i;

export function isSmallTalk(text: string): boolean {
  const plain = text.replace(/\p{Extended_Pictographic}\p{M}*/gu, ' ').trim();
  const words = plain.toLowerCase().replaceAll('’', "'").match(WORD) ?? [];
  if (words.length === 0) return text.trim() !== '' && !/[\p{L}\p{N}]/u.test(plain);
  return (
    words.length <= MOST_WORDS &&
    !/\p{N}/u.test(plain) &&
    words.every((word) => WORDS.has(word)) &&
    KEYS.test(plain) &&
    !POINTING.test(plain)
  );
}

const WELCOME = 'Tell me what you want to find again, ask me about it later, or say “Remind me to call Anna tomorrow at 10”.';

export const INTRODUCTION = `I’m Zelu. ${WELCOME}`;

const ANSWERS: readonly (readonly [said: RegExp, answer: string])[] = [
  [/\b(?:who are you|who (?:made|built|created) you|your name|what can you do|help|hilfe|was kannst du)\b/i, INTRODUCTION],
  [/\bare you sure\b|\byou (?:get|got|know) (?:that|this|it)\b/i, 'I only quote what you have. Below each quote stands where I found it.'],
  [
    /\b(?:wrong|incorrect|nonsense|not (?:right|true|correct|what i))\b|\b(?:don['’]t|do not|didn['’]t) understand\b/i,
    'I’m sorry. Tell me in other words what you need, and I’ll try again.',
  ],
  [/\b(?:thanks?|thx|ty|cheers|danke)\b/i, 'You’re welcome.'],
  [/\b(?:good night|gute nacht|bye|goodbye|ciao|see you)\b/i, 'See you soon.'],
  [/\bmorning\b|\bguten morgen\b/i, `Good morning! ${WELCOME}`],
  [/\bgood afternoon\b/i, `Good afternoon! ${WELCOME}`],
  [/\bgood evening\b/i, `Good evening! ${WELCOME}`],
  [
    /\bare you (?:a |an )?(?:robot|human|real|ai|alive|person|machine)\b/i,
    'I’m Zelu, a program that finds things again and keeps your to-dos.',
  ],
  [/\bhow are you\b|\bhow was your\b|\bhow(?:['’]s| is) it going\b|\bwhat['’]s up\b|\bwie geht/i, `I’m well, thank you. ${WELCOME}`],
  [/\bjoke\b|\bbored\b/i, 'I’m no good at jokes, I’m afraid. I’m better at finding things.'],
  [/\b(?:stupid|useless|bad|silly)\b/i, 'I’m sorry. Tell me in other words what you need, and I’ll try again.'],
  [
    /\b(?:best|great job|good job|well done|good work|smart|clever|genius|hero|angel|star|love|amazing|awesome|brilliant|helpful)\b/i,
    'Thank you, that’s kind of you.',
  ],
  [/\b(?:hi|hello|hey|hallo|moin|servus|guten|welcome)\b|^zelu\W*$/i, `Hello! ${WELCOME}`],
  [/\bare you (?:still )?(?:there|here|awake)\b/i, 'Yes, I’m here.'],
  [
    /^(?:(?:do|are|can|have|did|would|will) you|(?:what|how) do you)\b/i,
    'There isn’t much to tell of me: I’m a program that finds things again and keeps your to-dos.',
  ],
  [/\b(?:happy|merry)\b/i, 'Thank you, and the same to you!'],
];

const isForeign = (text: string) => (text.match(OTHER_LETTERS)?.length ?? 0) > (text.match(/\p{Script=Latin}/gu)?.length ?? 0);
const OTHER_LETTERS = /(?!\p{Script=Latin})\p{L}/gu;

/** What could not be read may have been an order, and nobody shall count on it. */
export function answerSmallTalk(text: string): string {
  if (isForeign(text)) return 'I can’t read this language: tell me in English what you need.';
  const answer = ANSWERS.find(([said]) => said.test(text))?.[1];
  const isUnread = text.length <= LONGEST_SENTENCE && !isSmallTalk(text) && (isQuestion(text) || splitTime(text) !== undefined);
  return answer ?? (isUnread ? 'I don’t understand that: tell me in other words what you need.' : 'All right.');
}

/** Only what stands on a page is called noted. */
export const noted = (text: string, isOnPage: boolean): string =>
  isForeign(text)
    ? 'I can’t read this language, so I’ve only noted it: you can find it again by its words.'
    : `${isOnPage ? 'Noted' : 'All right'}. From now on, you can find this again by asking me about it.`;

/** Below what isn't in the user's words. */
export const NOT_OWN = 'I only do what you ask for yourself: tell me in a sentence of your own if there is something to do.';
