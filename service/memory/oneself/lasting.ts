/** Tells what still makes sense to somebody who reads that line alone a year later: "I play chess", but not "I'm doing spring and summer". */

const BY_THE_WAY = '(?: (?:also|already|always|just|mostly|only|still))*';
/** "I'm a nurse", "I'm studying law", but not "We're painting the doors" */
const BEING = `(?:['’](?:m|re)| am| are)${BY_THE_WAY} (?:expecting|learning|studying|training|(?!\\p{L}+ing(?!\\p{L}))\\p{L}+)`;
/** "We have two dogs", "I've never liked opera", but not "I've never met anybody who folds towels" */
const HAVING = `(?:['’]ve| have)${BY_THE_WAY} (?:never (?:been|cared|drunk|eaten|had|learn(?:ed|t)|liked|owned|smoked)|(?!never(?!\\p{L})|\\p{L}+ed(?!\\p{L}))[\\p{L}\\d]+)`;
const FOR_YEARS = "(?:['’]ve| have) .*(?:for (?:\\p{L}+ )?years|since (?:i was|(?:19|20)\\d\\d))";
/** "I take the second half" and "We play on Friday" are arrangements. */
export const HABITS = [
  'bake|breed|carry|carve|coach|collect|come from|commute|cook|cycle|dance|drink|drive|eat|employ|fly|freelance|go by|grow|have a car',
  '(?:build|fix|keep|repair|sell|take)(?! the(?!\\p{L}))|knit|live|look after|make my own|own|paint|play(?! (?:at|every|on)(?!\\p{L}))|quit|read|rent|restore|ride|run',
  'share|sing|sleep|smoke|snore|speak|study|swim|teach|tutor|volunteer|walk|wear|weld|work|write',
].join('|');
export const TASTES = 'adore|bear|care for|detest|dislike|enjoy|hate|like|love|prefer|tolerate|want';
const HEALTH = 'get (?:eczema|hay fever|headaches|migraines|sick|up)|react';
const DOING = `${BY_THE_WAY}(?: (?:do not|don['’]?t|never))?${BY_THE_WAY} (?:${HABITS}|${TASTES}|${HEALTH})`;
/** "I go to chapel on Sundays" */
const GOING = ' go (?:to|\\p{L}+ing)(?!\\p{L}).* (?:every \\p{L}+|\\p{L}+days)';
const ABLE = " (?:can|cannot|can['’]?t)";

const LASTING = new RegExp(`^(?:i|we)(?:${[BEING, HAVING, FOR_YEARS, DOING, GOING, ABLE].join('|')})(?!\\p{L})`, 'iu');
const OF_A_SPEAKER = /^(?:i|we)(?!\p{L})/iu;

/** "My house is by the sea" and "No olives" say enough as well: only what "I" and "we" do is mostly about that day. */
export const isLasting = (text: string): boolean => !OF_A_SPEAKER.test(text) || LASTING.test(text);
