import type { Todo } from '../../../common/server/api/tasks.ts';
import type { Reply } from '../../chat/reply.ts';
import { describeMoment } from '../../language/wall-clock.ts';
import { readWhen } from '../../language/when.ts';
import { listed, shorten } from '../../language/wording.ts';
import { inQuotes, plain } from '../../language/write-markdown.ts';
import { todosLink } from '../links.ts';
import type { Request } from '../searches/searches.ts';
import { type CardQuestion, chosen } from './card-questions.ts';

/** To-dos that were given without a time: the user names one in a card. */

const SUGGESTIONS = ['Today at 6 pm', 'Tomorrow at 9 am', 'Tomorrow at 6 pm'];
const SUGGESTIONS_SHOWN = 2;
/** Nobody asks to be reminded of what they are about to do. */
const SOONEST_SECONDS = 30 * 60;
const LONGEST_NAME = 40;

export function askWhen(todos: readonly Todo[], { question: { message }, now, timeZone }: Request, reply: Reply): Promise<void> {
  const suggestions = SUGGESTIONS.map((label) => ({ label, at: readWhen(label, now, timeZone)?.at ?? 0 }))
    .filter(({ at }) => at > now + SOONEST_SECONDS)
    .slice(0, SUGGESTIONS_SHOWN)
    .map(({ label, at }) => ({ id: String(at), label }));
  const names = todos.map(({ content }) => `“${shorten(content, LONGEST_NAME)}”`);
  const question = `When shall I remind you of ${listed(names)}?`;
  const other = { id: 'other', label: 'Another time', input: { placeholder: 'Friday at 3' } };
  return reply.add({
    cardId: `when-${message.id}`,
    type: 'GenericCard',
    shell: { headline: question },
    form: { fields: [{ id: 'when', label: question, required: true, options: [...suggestions, other] }] },
    cta: { buttons: [{ label: 'Remind me', action: 'remind' }] },
    todos: todos.map(({ id_str }) => id_str),
    timeZone,
  });
}

/** Sets the time and repeats it, or says what is wrong with it. */
export const whenQuestion: CardQuestion = {
  action: 'remind',
  answer:
    ({ account, card, form, now }, sources) =>
    () => {
      const timeZone = String(card.timeZone ?? '');
      const { id, text } = chosen(form.when);
      const at = id === 'other' ? readWhen(text, now, timeZone)?.at : Number(id);
      if (!at) {
        const reason = text.trim() ? `I can’t read “${plain(text)}” as a time` : 'You named no time yet';
        return { refusal: `${reason}. Write it in the card like “Friday at 3” or “tomorrow at 10”.` };
      }
      if (at <= now) {
        return { refusal: `That time has passed already: ${describeMoment(at, now, timeZone)}. Choose a later one in the card.` };
      }
      const asked = sources.todos.some(account, Array.isArray(card.todos) ? card.todos : []);
      if (asked.length === 0) return `That is no longer on your ${todosLink(account, sources)}.`;
      for (const { id_str } of asked) sources.todos.update(account, id_str, { deadline_at: at });
      const names = listed(asked.map(({ content }) => inQuotes(content)));
      return `I’ll remind you of ${names} ${describeMoment(at, now, timeZone)}.`;
    },
};
