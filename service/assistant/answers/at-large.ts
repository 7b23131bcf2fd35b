import { LONGEST_SENTENCE } from '../../language/clauses.ts';

/** Reads questions that name no thing but only how it stands: "What's still open?", "Is there anything new?", "What do I have on tomorrow?" */

export interface AtLarge {
  /** "open", "new", "next". Who asks "What do I have tomorrow?" says none. */
  readonly state: string;
  /** What else the question says, such as its time. */
  readonly rest: string;
}

const ASKED =
  /^(?:(?:and|so) )?(?:what|which|anything|(?:is|are)(?: there)?|do i have|have i got)(?:['’]?s| is| are| has| been| comes| do i have| have i got| (?:any|some)?things?| else| still| left| currently| now| up| coming)*(?: (?<state>\p{L}+)(?<rest>.*))?[\s?.!]*$/iu;

export function readAtLarge(question: string): AtLarge | undefined {
  const groups = question.length > LONGEST_SENTENCE ? undefined : ASKED.exec(question)?.groups;
  return groups && { state: groups.state?.toLowerCase() ?? '', rest: groups.rest ?? '' };
}
