import { withoutLead } from '../../language/clauses.ts';
import { wordsOf } from '../../language/language.ts';
import { inOneLine, withoutQuotes } from '../../language/wording.ts';
import { plain } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { withStep } from '../show-step.ts';

/** What is collected becomes a file, also for whoever doesn't say so. "Put all I told you about Prague into a document" has to. */
const ASKED =
  /^(?:(?<collect>collect|gather|compile|put together|sammle|suche?)|put|save|write|make|create|prepare)(?: me)? (?:(?<all>everything|all|anything|alles)(?: there is| (?:you|i)(?:['’]ve)? \p{L}+(?: you)?)?|(?<!^(?:put|save) )an? (?:new )?(?:file|document)(?: with everything)?) (?:about|on|regarding|über|zu) (?<subject>.+?)(?<file>(?: and \p{L}+ (?:it|that|them|all))?(?: down)? (?:in|into|to|as) an? (?:new )?(?:file|document))?(?:,? (?:please|bitte))?[\s.!?]*$/iu;

const LONGEST_SUBJECT = 200;

function readSubject(text: string): string {
  if (text.length > 2 * LONGEST_SUBJECT) return '';
  const order = withoutLead(inOneLine(text));
  const { collect, all, subject = '', file } = ASKED.exec(order)?.groups ?? {};
  const tidy = !all || collect || file ? withoutQuotes(subject) : '';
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
