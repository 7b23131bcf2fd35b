import { readTalk } from './read-talk.ts';

/** What people say to a question without answering it. It is read in plain words, without what only fills a pause. */

const PERSON = "(?:i|we|he|she|they|you)(?:['’](?:m|re|s|ve|ll|d))?";
const PAD = '(?:(?:just|really|honestly|actually|still|even|quite|very|quickly|absolutely|got|also|so|such|probably|first) )*';
const IT = '(?:it|that|this|those|them|him|her)';
/** How somebody finds out what they don't know. */
const FIND_OUT = `(?:ask|check|confirm|find out|look (?:${IT}|into|at|again)|(?:get|come) back|sleep on|talk about ${IT}|discuss ${IT}|let you know)`;
/** "I should think so" and "We can see the river" tell something, "We'll see" doesn't. */
const LATER = `(?:${FIND_OUT}|see|think(?! so))`;

const anyOf = (...patterns: readonly string[]) => new RegExp(`^(?:${patterns.join('|')})(?![\\p{L}'’])`, 'u');

const KNOWS_NOTHING = anyOf(
  `(?:${PERSON} )?(?:have )?${PAD}no (?:idea|clue)`,
  `(?:${PERSON} )?${PAD}(?:do|did|have|has|does|could|would|ca)(?:n['’]t| not) ${PAD}(?:know|remember|recall|say(?! so)|tell you|heard|asked?|checked|decided|thought about)`,
  `(?:${PERSON} )?${PAD}not ${PAD}(?:sure|certain)`,
  '(?:nobody|no one) (?:knows|told|said|asked|has (?:told|said|asked|decided))',
  `(?:(?:that|it|this|what)(?:['’]s| is| was)? )?(?:an? )?${PAD}(?:good|great|fair|interesting|excellent|tough|tricky|difficult|hard) question`,
  "not that i know|beats me|who knows|(?:(?:it|that)['’]s )?hard to (?:say|tell)|(?:me neither|neither do i|same here)$",
);

const PUTS_OFF = anyOf(
  `let (?:me|us) ${PAD}${LATER}`,
  `let['’]s ${PAD}(?:see|think|talk|discuss|wait|park|postpone|come back|(?:take|leave|keep|do) ${IT} (?:offline|later|for|until|open|next|another))`,
  `(?:i|we)(?:['’]ll|['’]d have to| will| would have to| have to| need to| must) ${PAD}${LATER}`,
  `(?:i|we)(?:['’]d| can| could| should| would| want to) ${PAD}${FIND_OUT}`,
  '(?:give me|wait|hold on|just)(?: an?| one) (?:second|sec|moment)',
  'ask me (?:again|later|tomorrow|next|on|in)',
);

const SAYS_GOODBYE = anyOf(
  'bye|goodbye|good night|take care',
  '(?:see|talk to|speak to) (?:you|ya)(?: all| both| guys| everybody| everyone)?(?: (?:then|soon|later|around|again|tomorrow|tonight|next|on|at|in)|$)',
  // "Thank you" alone takes what was offered.
  '(?:thanks|thank you)(?: (?:so|very) much)? (?:all|both|guys|everybody|everyone|for (?:coming|joining|today|your time))',
  '(?:have|enjoy) (?:an?|the|your) (?:\\p{L}+ )?(?:day|morning|afternoon|evening|night|week|weekend|holidays?|vacation|trip)',
  "that(?:['’]s| is| was) (?:it|all)(?: (?:for|from) (?:today|now|me|us|my side))?$",
  `${PERSON} ${PAD}(?:have to|need to|must|gotta|got to) ${PAD}(?:go|run|leave|drop off|jump)(?: now)?$`,
);

const GOES_ON = anyOf('(?:the )?next (?:topic|point|item|thing)', 'moving on');
/** "Hm." */
const IS_SOUND = /^(?:(?:h*m+|u+[hm]+|e+r+m*|oh|ah|aha|okay|ok|well|so|wow|now|i see)(?: |$))+$/u;

const LIKELY = 0.5;

/** Whether it leaves open what was asked: "No idea", "Let me check that". */
export const isUnknowing = (text: string, words: string): boolean =>
  KNOWS_NOTHING.test(text) || PUTS_OFF.test(text) || readTalk({ words, end: '.' }).open > LIKELY;

/** Whether it has nothing to do with what was asked: "Hm", "See you next week", "Let's move on". */
export const isBeside = (text: string, words: string): boolean =>
  IS_SOUND.test(text) || SAYS_GOODBYE.test(text) || GOES_ON.test(text) || readTalk({ words, end: '.' }).turn > LIKELY;
