/** Tells from what is to be done which half of the day an hour means that leaves it open: nobody gets up at six in the evening. */

const MORNING = /\b(?:wake|woken|get(?:ting)? up|(?<!\b(?:close|shut|leave|finish|stop|home)\b.*)early|breakfast)\b/i;
/** Timetables count to 24, and so do those who write minutes. */
const TIMETABLE = /\b(?:(?<!\b(?:night|late|evening) )shift|bus|train|tram|ferry|flight|plane|airport|school|hospital|ward|work)\b/i;
/** What is done before the day begins. */
const CHORE = /\b(?:ice|snow|frost|windscreen|milk the|hens|chickens|goats|cows|sheep|horses|dough|sunrise|dawn|jog(?:ging)?)\b/i;
/** What needs others who are up, or ends a day. All else that has minutes, such as 6:40, is as likely in the morning, where a late reminder is worse. */
const BY_DAY =
  /\b(?:call|ring|phone|text|tell|ask|talk|speak|meet|meeting|see|visit|buy|shop|shopping|get|fetch|collect|pick|return|lock|close|shut|leave|home|watch|match|game|film|movie|show|play|dinner|pizza|beer|class|course|training|practice|rehearsal|with)\b/i;
/** "Dinner with Ben", but not "Buy wine for the party". */
const EVENING = /^(?:\S+ ){0,2}(?:evening|dinner|supper|party|concert|cinema|theatre|pub|drinks)(?!\p{L})/iu;

const IS_SAID = /\d ?[ap]\.?m\b|\b(?:morning|afternoon|evening|noon|midnight|today|tonight)\b|\b(?:1\d|2\d|0\d)[:.]\d\d/i;
const HOUR =
  /\b(?:[5-9]|five|six|seven|eight|nine)\b(?! (?:january|february|march|april|may|june|july|august|september|october|november|december)\b)/i;
const HOUR_AND_MINUTES = /\b[5-6][:.]\d\d\b/;

/** The words that say when, with the part of the day where only the thing tells it. */
export function withPartOfDay(time: string, thing: string): string {
  if (IS_SAID.test(time) || !HOUR.test(time)) return time;
  const isExact = HOUR_AND_MINUTES.test(time);
  if (MORNING.test(thing) || CHORE.test(thing) || (isExact && (TIMETABLE.test(thing) || !(BY_DAY.test(thing) || EVENING.test(thing)))))
    return `${time.trim()} in the morning`;
  return EVENING.test(thing) ? `${time.trim()} in the evening` : time;
}
