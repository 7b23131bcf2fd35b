import { MONTH } from '../../language/date-words.ts';
import { anyPhrase } from '../../language/phrases.ts';

/** Tells from what is to be done which half of the day an hour means that leaves it open: nobody gets up at six in the evening. */

/** What begins a day, or is done before it. */
const EARLY = new RegExp(
  `\\b${anyPhrase('wake, wake-up, woken, get up, getting up, breakfast, sunrise, dawn, jog, jogging, ice, snow, frost, milk the, hens, chickens, cows, sheep, horses, dough')}\\b|(?<!\\b(?:close|shut|leave|finish|stop|home)\\b.*)\\bearly\\b`,
  'i',
);
/** Timetables count to 24, and so do those who write minutes. */
const TIMETABLE = new RegExp(
  `(?<!\\b(?:night|late|evening) )\\b${anyPhrase('shift, bus, train, tram, ferry, flight, plane, airport, school, hospital, work')}\\b`,
  'i',
);
/** What needs others who are up, or ends a day. All else that has minutes, such as 6:40, is as likely in the morning, where a late reminder is worse. */
const BY_DAY = new RegExp(
  `\\b${anyPhrase(`call, ring, phone, text, tell, ask, talk, speak, meet, meeting, see, visit, buy, shop, shopping, get, fetch, collect, pick, return, lock, close, shut,
    leave, home, watch, match, game, film, movie, show, play, pizza, beer, class, course, training, practice, rehearsal, with`)}\\b`,
  'i',
);
/** "Dinner with Ben", but not "Buy wine for the party". */
const EVENING = new RegExp(
  `^(?:\\S+ ){0,2}${anyPhrase('evening, dinner, supper, party, concert, cinema, theatre, pub, drinks')}(?!\\p{L})`,
  'iu',
);

const IS_SAID = /\d ?[ap]\.?m\b|\b(?:morning|\w+noon|evening|midnight|today|tonight)\b|\b[012]\d[:.]\d\d/i;
const HOUR = new RegExp(`\\b(?:[5-9]|five|six|seven|eight|nine)\\b(?! ${MONTH})`, 'i');
const HOUR_AND_MINUTES = /\b[5-6][:.]\d\d\b/;

/** The words that say when, with the part of the day where only the thing tells it. */
export function withPartOfDay(time: string, thing: string): string {
  if (IS_SAID.test(time) || !HOUR.test(time)) return time;
  const isExact = HOUR_AND_MINUTES.test(time);
  if (EARLY.test(thing) || (isExact && (TIMETABLE.test(thing) || !(BY_DAY.test(thing) || EVENING.test(thing)))))
    return `${time.trim()} in the morning`;
  return EVENING.test(thing) ? `${time.trim()} in the evening` : time;
}
