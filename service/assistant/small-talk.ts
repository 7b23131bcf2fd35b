import { LONGEST_SENTENCE } from '../language/clauses.ts';
import { isQuestion } from '../language/language.ts';
import { splitTime } from '../language/moments.ts';
import { begins, holds, saidWords, setOf } from '../language/phrases.ts';

/** What people say to be kind, and what a kind assistant says to that. */

const WELCOME = 'Tell me what you want to find again, ask me about it later, or say “Remind me to call Anna tomorrow at 10”.';

export const INTRODUCTION = `I’m Zelu. ${WELCOME}`;

const SORRY = 'I’m sorry. Tell me in other words what you need, and I’ll try again.';

/** The first that a text holds says how it is answered. */
const SAID = (
  [
    ['who are you, who made you, who built you, who created you, your name, what can you do, help, hilfe, was kannst du', INTRODUCTION],
    ['are you sure, you get that, you got that, you know that', 'I only quote what you have. Below each quote stands where I found it.'],
    [
      "wrong, incorrect, nonsense, not right, not true, not correct, not what i, don't understand, didn't understand, stupid, useless",
      SORRY,
    ],
    ['thanks, thank you, thx, ty, cheers, danke', 'You’re welcome.'],
    ['good night, gute nacht, bye, goodbye, ciao, see you', 'See you soon.'],
    ['morning, guten morgen', `Good morning! ${WELCOME}`],
    ['good afternoon', `Good afternoon! ${WELCOME}`],
    ['good evening', `Good evening! ${WELCOME}`],
    [
      'are you a robot, are you human, are you real, are you a person, are you a machine, are you an ai',
      'I’m Zelu, a program that finds things again and keeps your to-dos.',
    ],
    ["how are you, how was your, how is it going, how's it going, what's up, wie geht", `I’m well, thank you. ${WELCOME}`],
    ['joke, bored', 'I’m no good at jokes, I’m afraid. I’m better at finding things.'],
    [
      'the best, good job, great job, well done, good work, an angel, a star, smart, clever, genius, love, amazing, awesome',
      'Thank you, that’s kind of you.',
    ],
    ['hi, hello, hey, hallo, moin, servus, guten, welcome', `Hello! ${WELCOME}`],
    ['you there, still there', 'Yes, I’m here.'],
    ['happy, merry', 'Thank you, and the same to you!'],
  ] as const
).map(([said, answer]) => ({ said, phrases: holds(said), answer }));

/** "Do you like music?" */
const TO_ZELU = begins('do you, are you, can you, have you, did you, will you, would you');
const LITTLE_TO_TELL = 'There isn’t much to tell of me: I’m a program that finds things again and keeps your to-dos.';

function answerTo(text: string): string | undefined {
  // A longer one was pasted.
  if (text.length > LONGEST_SENTENCE) return undefined;
  return SAID.find(({ phrases }) => phrases.test(text))?.answer ?? (TO_ZELU.test(text) ? LITTLE_TO_TELL : undefined);
}

/** What needs no answer of its own. */
const ALSO_SAID = `ok, okay, k, yes, yep, yeah, no, nope, ja, nein, sure, fine, alright, right, got it, perfect, super, cool, brilliant, wonderful,
  excellent, nice, lovely, sweet, great, good, gut, funny, haha, hahaha, lol, wow, yay, oh, hm, hmm, phew, sorry, never mind, nevermind,
  don't worry, zelu`;
const REMARKS = holds(ALSO_SAID);

/** A sentence of nothing but these words and those above asks for nothing and tells nothing. */
const WORDS = setOf(
  `${SAID.map(({ said }) => said).join(', ')}, ${ALSO_SAID}, a again ah alive all always am an and angel back birthday buddy christmas day
    dear dir doing everything evening for forget friend friends had have helpful here hero hope i is it job just later like lot mate matter
    me mistake much my new night problem really same say schön sleep slept so soon star still tag tell that then this to today tomorrow too
    ur very vielen wanted was weekend year`,
);
const MOST_WORDS = 16;
/** "Is it ok?", "What was that?" and "Forget that, thanks" point at something. */
const POINTING = begins('forget, what was, what is it/that/this/the, what did, what have, is, was, do, does, did, have, had, when, where');

export function isSmallTalk(text: string): boolean {
  const words = saidWords(text);
  if (words.length === 0) return text.trim() !== '';
  const isKnown = words.length <= MOST_WORDS && words.every((word) => WORDS.has(word));
  return isKnown && !POINTING.test(text) && (REMARKS.test(text) || answerTo(text) !== undefined);
}

/** Whether most letters are those of another script. */
function isForeign(text: string): boolean {
  const letters = text.match(/\p{L}/gu) ?? [];
  return letters.filter((letter) => !/\p{Script=Latin}/u.test(letter)).length > letters.length / 2;
}

/** What could not be read may have been an order, and nobody shall count on it. */
export function answerSmallTalk(text: string): string {
  if (isForeign(text)) return 'I can’t read this language: tell me in English what you need.';
  const answer = answerTo(text);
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
