import { anyPhrase, saidWords, setOf } from '../../language/phrases.ts';

/** Reads what is to work from now on, or to work no more: "Pause the morning brief", "Turn it off". */

export interface Switch {
  readonly isOn: boolean;
  /** What is to be turned on or off, in small letters. Empty where the order only points at it. */
  readonly named: string;
  readonly isRoutine: boolean;
}

const ORDER =
  /^(?:(?:turn|switch|schalte?)\b(?<what>.*?) (?:back )?(?:(?<on>on|ein|an)|off|aus)|(?<start>resume|unpause|continue|enable|activate|aktiviere)|pause|pausiere|stop)(?!\p{L})/iu;
/** They say nothing of which one it is. */
const POINTING = new Set('it this that yourself the my a an den die das routine routines for me now please'.split(' '));

export const withoutPointing = (text: string): string =>
  saidWords(text)
    .filter((word) => !POINTING.has(word))
    .join(' ');

export function readSwitch(order: string): Switch | undefined {
  const read = ORDER.exec(order);
  if (!read) return undefined;
  const { what = '', on, start } = read.groups ?? {};
  const named = `${what} ${order.slice(read[0].length)}`;
  return {
    isOn: Boolean(on ?? start),
    named: withoutPointing(named),
    isRoutine: saidWords(named).some((word) => word.startsWith('routine')),
  };
}

/** What people say to somebody who is to rest, or to go on. Nobody else is meant where they talk to one alone. */
const RESTING = `pause, stop, halt, rest, sleep, quiet, silence, enough, that is enough, no more, shut up, leave me alone/be, leave me in peace,
  be quiet/silent/still, go quiet/silent, go to sleep, take/have a/another/some/your break/rest/pause/nap/holiday/vacation, take some time off,
  take/have the day/week off, give it/me/us a rest/break, hold off, stand down, lie low`;
const GOING_ON = `continue, resume, proceed, restart, carry/go/keep on, keep going, keep at it, keep them/it coming, start/begin/go again, start up again,
  come back, wake up, back to work, get/go back to work, get going again, you are back, i am back`;
const MOOD = new RegExp(`^(?:(?<on>${anyPhrase(GOING_ON)})|${anyPhrase(RESTING)})(?= |$)`, 'u');
/** "Take a break until I say so" */
const LOOSE =
  setOf(`it that this yourself you i me us we my a an the and or so then now again please thanks thank ok okay just bit little while for from of
  with until till unless when whenever once if say tell ask want need call hear let know am are is be back ready time moment being further notice
  later as before usual like did were will do can`);

/** What is said to a routine in its own chat: whether it is to work from now on. Nothing where the words name something else. */
export function readMood(order: string): boolean | undefined {
  const words = saidWords(order).join(' ');
  const read = MOOD.exec(words);
  const isAlone = read && saidWords(words.slice(read[0].length)).every((word) => LOOSE.has(word));
  return isAlone ? read.groups?.on !== undefined : undefined;
}
