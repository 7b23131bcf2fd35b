import { expect, it } from 'vitest';
import { replyTo } from './spoken-questions.ts';

const ASKED = 'who books the hall for the party';

/** What others say to a question of the first speaker, two seconds after each other: "2 no idea". */
const replies = (question: string, lines: readonly string[]) => {
  const [asked, ...said] = [`1 ${question}`, ...lines].map((line, place) => ({
    ...{ words: line.slice(2), speaker: Number(line[0]), source: 'microphone' },
    ...{ startMs: place * 2000, endMs: place * 2000 + 1000 },
  }));
  return asked && replyTo(asked, said);
};

it.each<[reply: ReturnType<typeof replyTo>, question: string, ...lines: string[]]>([
  ['unknown', ASKED, '2 no idea'],
  ['unknown', ASKED, '2 sorry i really don’t remember'],
  ['unknown', ASKED, '2 that’s a very good question'],
  ['unknown', ASKED, '2 let me check that'],
  ['unknown', ASKED, '2 i’ll get back to you on monday'],
  ['unknown', ASKED, '2 we should ask the landlord'],
  ['unknown', ASKED, '2 no clue', '3 me neither'],
  ['unknown', 'who knows the price', '2 i don’t know the price'],
  ['unknown', ASKED, '2 hmm good question'],
  ['unknown', ASKED, '2 no idea', '3 the soup is on the stove'],
  ['unknown', 'who has the key to the cellar', '2 i don’t know', '3 we saw a deer on the way here'],
  ['unknown', ASKED, '2 let’s talk about that next week', '1 paul can you order the chairs', '3 i will order them tomorrow'],
  ['none', ASKED, '2 see you next week'],
  ['none', ASKED, '2 thanks everybody', '3 have a nice weekend'],
  ['none', ASKED, '2 hm', '2 okay next topic'],
  ['answer', ASKED, '2 the neighbors do'],
  ['answer', ASKED, '2 i think anna does'],
  ['answer', ASKED, '2 hm', '2 i’ll do it'],
  ['answer', ASKED, '2 no idea', '3 anna has booked it'],
  ['answer', ASKED, '2 no idea', '3 the neighbors do'],
  ['answer', ASKED, '2 no idea', '1 does anybody else know', '3 the neighbors do'],
  ['answer', 'who has the ladder', '2 hm no idea', '3 my brother took it last week'],
  ['answer', 'where is the ladder', '2 no clue', '3 in the garage'],
  ['answer', 'how much does the band cost', '2 i’m not sure', '3 about four hundred'],
  ['answer', 'is the hall booked', '2 let me see', '2 yes since monday'],
  ['answer', 'who asks the landlord', '2 i can ask him'],
  ['answer', 'what did the accountants say about the receipts', '2 priya says we only have to give them one if they ask'],
  ['answer', 'when do we meet again', '2 see you on monday'],
  ['answer', 'shall i bring a cake', '2 thank you'],
  ['answer', 'do you like it', '2 i should think so'],
])('finds %s to "%s" in "%s"', (reply, question, ...lines) => {
  expect(replies(question, lines)).toBe(reply);
});
