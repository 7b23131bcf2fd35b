import { readTalk } from './read-talk.ts';

/** What people say to a question without answering it. It is read in plain words, without what only fills a pause. */

const PERSON = "(?:i|we|he|she|they|you)(?:['’](?:m|re|s|ve|ll|d))?";
const PAD = '(?:(?:just|really|honestly|actually|still|even|quite|very|quickly|absolutely|got|also|so|such|probably|first) )*';
const IT = '(?:it|that|this|those|them|him|her)';
const MODAL = '(?:will|would|can|could|should|must|have to|need to|has to|needs to|want to)';
/** How somebody finds out what they don't know. "I should think so" tells it. */
const FIND_OUT = `(?:ask|check|confirm|find out|see|think(?! so)|look (?:${IT}|into|at|again)|(?:get|come) back|sleep on|talk about ${IT}|discuss ${IT}|let you know)`;

const anyOf = (...patterns: readonly string[]) => new RegExp(`^(?:${patterns.join('|')})(?![\\p{L}'’])`, 'u');

const KNOWS_NOTHING = anyOf(
  `(?:${PERSON} )?(?:have )?${PAD}no (?:idea|clue)`,
  `(?:${PERSON} )?${PAD}(?:do|did|have|has|does|could|would|ca)(?:n['’]t| not) ${PAD}(?:know|remember|recall|say|tell you|heard|asked?|checked|decided|thought about)`,
  `(?:${PERSON} )?${PAD}not ${PAD}(?:sure|certain)`,
  '(?:nobody|no one) (?:knows|told|said|asked|has (?:told|said|asked|decided))',
  `(?:(?:that|it|this|what)(?:['’]s| is| was)? )?(?:an? )?${PAD}(?:good|great|fair|interesting|excellent|tough|tricky|difficult|hard) question`,
  "not that i know|beats me|who knows|(?:(?:it|that)['’]s )?hard to (?:say|tell)|(?:me neither|neither do i|same here)$",
);

const PUTS_OFF = anyOf(
  `let (?:me|us) ${PAD}${FIND_OUT}`,
  `let['’]s ${PAD}(?:see|think|talk|discuss|wait|park|postpone|come back|(?:take|leave|keep|do) ${IT} (?:offline|later|for|until|open|next|another))`,
  `(?:(?:i|we|they)['’](?:ll|d) ${PAD}|${PERSON} ${PAD}${MODAL} ${PAD})(?:${MODAL} ${PAD})*${FIND_OUT}`,
  '(?:give me|wait|hold on|just|one|a) (?:a |one )?(?:second|minute|moment|sec)',
  'ask me (?:again|later|tomorrow|next|on|in)',
);

const SAYS_GOODBYE = anyOf(
  'bye|goodbye|good night|take care',
  '(?:see|talk to|speak to) (?:you|ya)(?: all| both| guys| everybody| everyone)?(?: (?:then|soon|later|around|again|tomorrow|tonight|next|on|at|in)|$)',
  '(?:many )?(?:thanks|thank you)(?! to)',
  '(?:have|enjoy) (?:an?|the|your) (?:\\p{L}+ )?(?:day|morning|afternoon|evening|night|week|weekend|holidays?|vacation|trip)',
  "that(?:['’]s| is| was) (?:it|all)(?: (?:for|from) (?:today|now|me|us|my side))?$",
  `${PERSON} ${PAD}(?:have to|need to|must|gotta|got to) ${PAD}(?:go|run|leave|drop off|jump)(?: now)?$`,
);

const GOES_ON = anyOf('(?:the )?next (?:topic|point|item|thing)', 'moving on');
/** "Hm." */
const IS_SOUND = /^(?:(?:h+m+|m+|u+[hm]+|e+r+m*|oh|ah|aha|okay|ok|well|so|wow|now|i see) ?)+$/u;

const LIKELY = 0.5;

/** Whether it leaves open what was asked: "No idea", "Let me check that". */
export const isUnknowing = (text: string, words: string): boolean =>
  KNOWS_NOTHING.test(text) || PUTS_OFF.test(text) || readTalk({ words, end: '.' }).open > LIKELY;

/** Whether it has nothing to do with what was asked: "Hm", "See you next week", "Let's move on". */
export const isBeside = (text: string, words: string): boolean =>
  IS_SOUND.test(text) || SAYS_GOODBYE.test(text) || GOES_ON.test(text) || readTalk({ words, end: '.' }).turn > LIKELY;
