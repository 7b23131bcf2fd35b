import { expect, it } from 'vitest';
import { recapLink } from '../assistant/links.ts';
import { MEANT_FOR, tellFiled, toFileText, toMessageText, UNANSWERED } from './report.ts';
import { retell } from './retell.ts';

const link = (chat: number) => recapLink({ chat, id: '', title: `Talk [${chat}]` });
const isLost = (address: string) => /listening_chat_id=1$/.test(address);

const asked = (chat: number) => ({ lead: `${UNANSWERED} ${link(chat)}:`, lines: [{ text: 'Who pays?' }, { text: 'When?' }] });
const due = { lead: 'One thing is due.', lines: [{ text: 'Call Ben', todo: '7' }] };
const news = (...chats: readonly number[]) => ({
  lead: 'This is new about “rent”:',
  lines: chats.map((chat) => ({
    text: `It rises by ${chat}, says [this](zelu://listening/recap?listening_chat_id=1)`,
    source: `From ${link(chat)}.`,
  })),
});
const LATE = `${MEANT_FOR} today, at 8:00 am.`;

it.each([
  ['a meeting with its questions', [asked(1), asked(11)], [asked(11)]],
  ['a quote, and no words that only look like a link', [news(1, 2), due], [news(2), due]],
  ['what leads to nothing any more', [due, news(1, 1)], [due]],
  ['all of it', [asked(1), news(1)], []],
])('takes out %s, in messages and in files', (_, before, after) => {
  const text = (sections: typeof before) => [LATE, toMessageText(sections)].join('\n\n');
  expect(retell({ text: text(before) }, isLost).text).toBe(after.length > 0 ? text(after) : '');
  const told = { text: 'Hello', filed: toFileText('Brief', before) };
  expect(retell(told, isLost).filed).toBe(after.length > 0 ? toFileText('Brief', after) : '');
});

it('counts anew what is in the file', () => {
  const file = '[Brief](zelu://resource?id=a)';
  const text = [toMessageText([asked(1)]), tellFiled([news(1, 2, 3)], file, false)].join('\n\n');
  const filed = toFileText('Brief', [news(1, 2, 3)]);
  expect(retell({ text, filed }, isLost)).toEqual({
    text: `I’ve found 2 things. They are in ${file}.`,
    filed: toFileText('Brief', [news(2, 3)]),
  });
});
