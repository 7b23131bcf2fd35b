import { withoutLead } from '../../language/clauses.ts';
import { wordsOf } from '../../language/language.ts';
import { withoutQuotes } from '../../language/wording.ts';
import { plain } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { withStep } from '../show-step.ts';

const EVERYTHING =
  "(?:everything|all|anything|alles)(?: (?:that )?(?:there is|you (?:have|know|find)|i have|i(?:['’]ve)? (?:told|wrote|written)(?: you)?))?";
const ABOUT = '(?:about|on|regarding|über|zu) (?<subject>.+?)';
/** What is collected becomes a file, also for whoever doesn't say so. */
const INTO_FILE = '(?: and (?:put|write|save) (?:it|that|them|all))?(?: down)? (?:in|into|to|as) an? (?:new )?(?:file|document)';

const WAYS_TO_ASK = [
  `(?:collect|gather|compile|put together|sammle|suche?) (?:me )?${EVERYTHING} ${ABOUT}(?:${INTO_FILE})?`,
  `(?:put|write|save) ${EVERYTHING} ${ABOUT}${INTO_FILE}`,
  `(?:write|make|create|prepare) (?:me )?an? (?:new )?(?:file|document) (?:(?:with|of) ${EVERYTHING} )?${ABOUT}`,
].map((way) => new RegExp(`^${way}(?:,? (?:please|bitte))?[\\s.!?]*$`, 'iu'));

const LONGEST_SUBJECT = 200;

function readSubject(text: string): string {
  if (text.length > 2 * LONGEST_SUBJECT) return '';
  const order = withoutLead(text.trim().replace(/\s+/g, ' '));
  const subject = WAYS_TO_ASK.map((way) => way.exec(order)?.groups?.subject).find(Boolean) ?? '';
  const tidy = withoutQuotes(subject);
  return tidy.length <= LONGEST_SUBJECT && wordsOf(tidy).length > 0 ? tidy : '';
}

/** "Collect everything about Lisbon" takes a while, so it becomes a task, which begins when the user has said where to look. */
export const collectEverything: Order = {
  takes: (_, text) => readSubject(text) !== '',
  carryOut: async ({ question, account, text, timeZone }, { tasks }, reply) => {
    const subject = readSubject(text);
    if (!subject) return false;
    const task = await withStep(reply, { name: 'create_task', title: 'Preparing the task' }, () =>
      tasks.suggest(account, { chat: question.chat.id, routine: question.chat.routine_id, subject, time_zone: timeZone }),
    );
    await reply.add({ cardId: `task-${question.message.id}`, type: 'TaskCard', dataSource: { id_str: String(task.id) } });
    const isNew = task.status === 'suggested';
    await reply.write(
      isNew
        ? `Once you’ve pressed “Accept”, I’ll put everything about “${plain(subject)}” into a file.`
        : 'I have that task already. Here it is.',
    );
    return true;
  },
};
