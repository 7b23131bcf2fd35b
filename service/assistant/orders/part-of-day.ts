/** Tells from what is to be done which half of the day an hour means that leaves it open: nobody gets up at six in the evening. */

const MORNING = /\b(?:wake|woken|get(?:ting)? up|(?<!\b(?:close|shut|leave|finish|stop|home)\b.*)early|breakfast)\b/i;
/** Timetables count to 24, and so do those who write minutes. */
const TIMETABLE = /\b(?:(?<!\b(?:night|late|evening) )shift|bus|train|tram|ferry|flight|plane|airport|school|hospital|ward|work)\b/i;
/** "Dinner with Ben", but not "Buy wine for the party". */
const EVENING = /^(?:\S+ ){0,2}(?:evening|dinner|supper|party|concert|cinema|theatre|pub|drinks)(?!\p{L})/iu;

const IS_SAID = /\d ?[ap]\.?m\b|\b(?:morning|afternoon|evening|noon|midnight|today|tonight)\b|\b(?:1\d|2\d|0\d)[:.]\d\d/i;
const HOUR =
  /\b(?:[5-9]|five|six|seven|eight|nine)\b(?! (?:january|february|march|april|may|june|july|august|september|october|november|december)\b)/i;
const HOUR_AND_MINUTES = /\b[5-6][:.]\d\d\b/;

/** The words that say when, with the part of the day where only the thing tells it. */
export function withPartOfDay(time: string, thing: string): string {
  if (IS_SAID.test(time) || !HOUR.test(time)) return time;
  if (MORNING.test(thing) || (TIMETABLE.test(thing) && HOUR_AND_MINUTES.test(time))) return `${time.trim()} in the morning`;
  return EVENING.test(thing) ? `${time.trim()} in the evening` : time;
}
