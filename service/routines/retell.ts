import { asDrawn } from '../language/write-markdown.ts';
import { describeFiled, FILED, leadToMeetings, MEANT_FOR } from './report.ts';

/** What is left of what a run has told, once some of its sources have gone. */

export interface Told {
  /** Of the message. Empty where nothing is left. */
  readonly text: string;
  /** What stands in the run's file, where there is one that may change. Empty where nothing is left. */
  readonly filed?: string | undefined;
}

/** What users say can't look like one: its brackets are written otherwise. */
const LINKS = /\]\((zelu:[^)]+)\)/g;

/** Says nothing by itself. */
const isFrame = (part: string): boolean => part.startsWith('# ') || part.startsWith(MEANT_FOR);

const countFound = (filed: string): number => filed.match(/^- /gm)?.length ?? 0;

/** Answers the same where it tells nothing of what is lost. */
export function retell(told: Told, isLost: (address: string) => boolean): Told {
  const { text, filed = '' } = told;
  const isFromLost = (part: string) => [...part.matchAll(LINKS)].some(([, address = '']) => isLost(address));
  if (!isFromLost(text) && !isFromLost(filed)) return told;
  const leftInFile = withoutLost(filed, isFromLost);
  const gone = countFound(filed) - countFound(leftInFile);
  return { text: recount(withoutLost(text, isFromLost), gone), filed: told.filed && leftInFile };
}

/** What lists of results show of a message: what it begins with. */
export function wordsOf(text: string): string {
  const [lead = '', found = ''] = text.split('\n\n').filter((part) => !isFrame(part));
  const [, first] = /^(?:>|-) (.+?) *$/m.exec(found) ?? [];
  return asDrawn(first ?? lead);
}

/** What leads to something goes with the last of it. */
function withoutLost(markdown: string, isFromLost: (part: string) => boolean): string {
  // In a list, each line has its own source. A quote has one for all of its lines.
  const keep = (part: string) => (part.startsWith('- ') ? part.split('\n') : [part]).filter((each) => !isFromLost(each)).join('\n');
  const sections = markdown.trimEnd().split(/\n\n(?!> |- )/);
  const left = sections.flatMap((section) => {
    const [lead = '', ...found] = section.split('\n\n');
    const kept = found.map(keep).filter(Boolean);
    if (isFromLost(lead) || (found.length > 0 && kept.length === 0)) return [];
    const isSingle = lead === leadToMeetings(2) && kept.length === 1 && !kept[0]?.includes('\n- ');
    return [isSingle ? leadToMeetings(1) : lead, ...kept];
  });
  if (left.every(isFrame)) return '';
  return left.join('\n\n') + (markdown.endsWith('\n') ? '\n' : '');
}

/** Says how much the file still holds. */
function recount(text: string, gone: number): string {
  const parts = text.split('\n\n');
  const isAlone = parts.every((part) => isFrame(part) || FILED.test(part));
  const left = parts.flatMap((part) => {
    const { count = '1', link } = FILED.exec(part)?.groups ?? {};
    if (!link) return part;
    return Number(count) > gone ? describeFiled(Number(count) - gone, link, isAlone) : [];
  });
  return left.every(isFrame) ? '' : left.join('\n\n');
}
