import type { Reply } from '../../chat/reply.ts';
import { isQuestion } from '../../language/language.ts';
import { plain, quoteRemark } from '../../language/write-markdown.ts';
import { withSpeakers } from '../../recaps/speech.ts';
import { type Output, quoteOf } from '../../routines/outputs.ts';
import { addressee } from '../orders/ask-routine.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { showTodos } from '../todo-card.ts';

const MOST = 20;

/**
 * Answers a question to a routine that works while the user listens from what it has found: in this session, else in the
 * last one where it found something. Answers false where no such routine was asked.
 */
export async function tellOutputs(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { question, account, text } = request;
  if (!isQuestion(text)) return false;
  const { routine, isMentioned, isAboutItself } = addressee(request, sources);
  if (!routine || !isMentioned || isAboutItself || routine.triggerText) return false;
  const { chat } = question;
  const isInSession = chat.type === 'listening_chat';
  // The chat of a session that was deleted has none.
  const listening = isInSession ? (sources.listenings.find(account, { chatId: chat.id })?.id ?? 0) : undefined;
  const latest = sources.routines.outputs.ofRoutine(account, routine.id, MOST, { isAsked: true, listening });
  const found = latest.filter(({ listening }) => listening === latest[0]?.listening).reverse();
  const place = isInSession ? 'in this session' : 'in your last session';
  if (found.length === 0) {
    await reply.write(`“${plain(routine.name)}” has found nothing yet.`);
    return true;
  }
  const todos = found.flatMap(({ type, object_id }) => (type === 'todo' && object_id ? { id_str: object_id } : []));
  const others = await showTodos(todos, request, reply);
  const quotes = quotesOf(found, account, sources);
  await reply.write([`“${plain(routine.name)}” has found this ${place}:`, quotes.join('\n'), others].filter(Boolean).join('\n\n'));
  return true;
}

/** Promises with who has made them, where that is known. */
function quotesOf(found: readonly Output[], account: number, sources: Sources): string[] {
  const session = sources.listenings.find(account, { listeningId: found[0]?.listening ?? 0 });
  const said = session ? withSpeakers(session, sources.transcripts.of(account, session.id), sources) : [];
  return found.map((output) => {
    const sentence = output.type === 'todo' ? said.find(({ startMs }) => startMs === output.start_ms) : undefined;
    return `- ${quoteRemark({ speaker: sentence?.speaker, text: quoteOf(output) })}`;
  });
}
