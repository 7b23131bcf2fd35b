import { saidWords } from '../../language/phrases.ts';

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
