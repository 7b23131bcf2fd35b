import type { ChatMessageReference } from '../../../common/services/chat/chat.ts';
import type { Chat } from '../../chat/chats.ts';
import type { Reply } from '../../chat/reply.ts';
import type { StoredFile } from '../../files/files.ts';
import { findHomeContent } from '../../home/content.ts';
import { mentions } from '../../language/phrases.ts';
import { plain, quoteWithSource, readSigns } from '../../language/write-markdown.ts';
import { describeSearch, questionOf } from '../../tasks/describe-task.ts';
import type { Task, TaskStatus } from '../../tasks/tasks.ts';
import { showFileRows } from '../file-rows.ts';
import { fileLink } from '../links.ts';
import { inquiryOf } from '../searches/inquiry.ts';
import { searchFiles } from '../searches/search-files.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { quoteAnswer, readAsked } from './answer-within.ts';

/** Answers questions about a task: in its own chat, and where a message refers to it. */

/** "Where did you look?", "How far are you?", "Is it done?" */
const ASKS_FOR_WORK =
  /\b(?:you|it|this|that|task)\b.*\b(?:look|search|do|done|finish|begun|start)(?:ed|ing)?\b|\b(?:status|progress|how far)\b/i;
/** "What did you find?" */
const ASKS_FOR_RESULT = mentions('find, found, result, collect, come up with, came of, came out, got');

const STATES: Readonly<Record<TaskStatus, string>> = {
  suggested: 'I haven’t begun with this yet.',
  in_progress: 'I’m still at it.',
  needs_you: 'I need you to go on.',
  paused: 'This is paused.',
  failed: 'This has failed. You can try it again.',
  done: 'This is done.',
  cancelled: 'This was cancelled.',
};

/** Each quote of a result, with the line below it that says where it is from. */
const QUOTES = /^> (?<text>.+)\n\n(?<source>.+)$/gm;
const MOST_QUOTES = 5;

function taskOf(chat: Chat, refer: ChatMessageReference | undefined, sources: Sources): Task | undefined {
  const content = findHomeContent(chat.account, refer?.homeContentJson ?? '', sources);
  if (content?.kind === 'task') return content.task;
  return sources.tasks.some(chat.account, [...(refer?.taskIds ?? []), chat.task_id].filter(Boolean))[0];
}

const describeWork = (task: Task): string =>
  [
    task.status === 'needs_you' ? plain(questionOf(task)) : STATES[task.status],
    task.found.map((found) => `- ${plain(describeSearch(task, found))}`).join('\n'),
  ]
    .filter(Boolean)
    .join('\n\n');

/** Quotes a result from its beginning on, as the file has it now. */
async function quoteResult(file: StoredFile, { account }: Request, { files }: Sources): Promise<string> {
  const text = (await files.readText(account, file)) ?? '';
  const quotes = [...text.matchAll(QUOTES)].map(({ groups: { text = '', source = '' } = {} }) => ({ text: readSigns(text), source }));
  const more = quotes.length - MOST_QUOTES;
  const lead = `This is in ${fileLink(file)}${more > 0 ? `, with ${more} more` : ''}:`;
  return quotes.length === 0
    ? `All of it is in ${fileLink(file)}.`
    : [lead, ...quotes.slice(0, MOST_QUOTES).map(quoteWithSource)].join('\n\n');
}

/** Answers from the task's file and from what was done for it. Answers false where these don't say it. */
export async function tellTask(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { question, account, text, wanted } = request;
  const task = taskOf(question.chat, question.message.refer, sources);
  if (!task || (wanted.want !== 'find' && wanted.want !== 'chat')) return false;
  const file = sources.files.find(account, task.resource);
  const asked = await readAsked(text, sources);
  const { isTelling } = asked;
  if (file && !isTelling && ASKS_FOR_RESULT.test(text)) {
    const step = { name: 'read_file', title: `Reading ${file.name}` };
    showFileRows([file], request, reply);
    await reply.write(await withStep(reply, step, () => quoteResult(file, request, sources)));
    return true;
  }
  if (ASKS_FOR_WORK.test(text) || (!isTelling && ASKS_FOR_RESULT.test(text))) {
    await reply.write(describeWork(task));
    return true;
  }
  if (!file || !isTelling) return false;
  const step = { name: 'search_task', title: `Looking in ${file.name}` };
  const found = await withStep(reply, step, () => searchFiles.find({ ...inquiryOf(request, asked.words), files: [file.id] }, sources));
  const answer = quoteAnswer(found, asked);
  if (!answer) return false;
  showFileRows([file], request, reply);
  await reply.write(answer);
  return true;
}
