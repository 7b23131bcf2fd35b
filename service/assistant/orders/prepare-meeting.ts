import { prepareMeeting } from '../../calendar/prepare-meeting.ts';
import { titleOf } from '../../chat/messages.ts';
import type { Question, Reply } from '../../chat/reply.ts';
import { describeMoment } from '../../language/wall-clock.ts';
import { quote } from '../../language/write-markdown.ts';
import { showFileRows } from '../file-rows.ts';
import { fileLink } from '../links.ts';
import type { Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';

/** The hidden text that has a meeting prepared. */
const ORDER = /^Prepare the meeting “(?<id>.+)”\.$/s;

/** What a button sends to have a meeting prepared. What the user reads of it has no words of whoever sent the invitation. */
export function preparingAddress(
  { occurrenceId, startsAt }: { occurrenceId: string; startsAt: number },
  now: number,
  timeZone: string,
): string {
  const text = `Prepare me for my meeting ${describeMoment(startsAt, now, timeZone)}`;
  return `zelu://action/message?${new URLSearchParams({ text, hidden_text: `Prepare the meeting “${occurrenceId}”.` })}`;
}

/** Goes by the id in the hidden text alone. Answers whether there was one. */
export async function prepareNamedMeeting(question: Question, sources: Sources, reply: Reply): Promise<boolean> {
  const { hiddenText, timezone: timeZone, message } = question;
  const id = ORDER.exec(hiddenText)?.groups?.id;
  if (!id) return false;
  const { account } = question.chat;
  const meeting = sources.calendar.find(account, id);
  if (!meeting || meeting.isCancelled) {
    await reply.write('This meeting isn’t in your calendar any more.');
    return true;
  }
  const step = {
    name: 'prepare_meeting',
    title: 'Looking through your earlier sessions',
    summarize: ({ earlier }: { earlier: readonly unknown[] }) => (earlier.length === 0 ? 'Nothing found' : `${earlier.length} found`),
  };
  const { file, earlier, gist } = await withStep(reply, step, () =>
    prepareMeeting(account, meeting, { now: message.createAt, timeZone }, sources),
  );
  // The message can't name the meeting, but a list of chats in which all are called alike helps nobody.
  const { chat } = question;
  if (meeting.title && sources.chats.find(account, chat.id)?.title === titleOf(message.text)) {
    sources.chats.rename(chat, titleOf(`Prepare “${meeting.title}”`), true);
  }
  showFileRows([file], { question }, reply);
  const found =
    earlier.length === 0 ? ['You have no earlier session with this title or these people.'] : gist.map((line) => `> ${quote(line)}`);
  await reply.write([`I’ve written ${fileLink(file)} for you.`, ...found].join('\n\n'));
  return true;
}
