import { expect, it } from 'vitest';
import { BUDGET, HIRING, MEETING, TRAVEL } from '../../tests/support/meeting.ts';
import { episodesIn } from './stretches.ts';
import { type RecapText, writeRecap } from './text.ts';

const CHAPTERS = [
  { title: 'Budget, year, money', texts: BUDGET },
  { title: 'Candidates, developer, salary', texts: HIRING },
  { title: 'Hotel, flight, airport', texts: TRAVEL },
];

it('writes of a meeting what tells the most of each of its chapters, in the words that were said', async () => {
  const { title, summary, body, chapters, content_state } = await writeRecap(CHAPTERS);
  expect({ title, summary, content_state }).toEqual({
    title: 'Candidates, budget, hotel',
    summary:
      'Advertising costs more every year so the budget has to grow. The interview with the other candidate was nice but the salary is too high. The taxi from the airport to the hotel takes half an hour.',
    content_state: 'substantive',
  });
  expect(body.match(/^## .+/gm)).toEqual(CHAPTERS.map((chapter) => `## ${chapter.title}`));
  const points = body.match(/(?<=^- ).+/gm) ?? [];
  expect(points).toHaveLength(9);
  expect(points.filter((point) => !MEETING.includes(point.charAt(0).toLowerCase() + point.slice(1)))).toEqual([]);
  expect(chapters.flatMap((chapter) => chapter.points)).toEqual(points);
});

const long = 'we paint the kitchen and the hall of the old house in spring because the walls of the kitchen are grey';

it.each<[what: string, texts: readonly string[], recap: Partial<RecapText>]>([
  ['nothing', [], { content_state: 'no_signal', title: '', summary: '', body: '' }],
  [
    'a few words',
    ['yes okay', 'the train to porto leaves at nine'],
    { content_state: 'low_signal', title: 'Train, porto, leaves', summary: 'The train to porto leaves at nine.', body: '' },
  ],
  [
    'nothing that says anything by itself',
    Array(20).fill('yes okay that is right'),
    { content_state: 'low_signal', title: '', summary: '', body: '' },
  ],
  [
    'one thing only, which needs no heading',
    [long, 'is the kitchen of the house grey or are the kitchen walls of the old house white', 'okay then'],
    {
      title: 'Kitchen, old, house',
      summary: `W${long.slice(1)}.`,
      body: `- W${long.slice(1)}\n- Is the kitchen of the house grey or are the kitchen walls of the old house white`,
    },
  ],
  ['numbers', ['ten thousand ten thousand for twenty tables'], { title: 'Tables' }],
  [
    "Markdown in the user's own terms",
    [long, `${long} and then *Nova* comes [soon]`],
    { body: expect.stringContaining('&#42;Nova&#42; comes &#91;soon&#93;') },
  ],
])('writes of %s', async (_, texts, recap) => {
  expect(await writeRecap([{ title: '', texts }])).toMatchObject(recap);
});

const minutes = (from: number, to: number, words = long.repeat(2)) => ({
  ...{ words, source: 'microphone' as const },
  ...{ startMs: from * 60_000, endMs: to * 60_000 },
});

it.each([
  ['while somebody may still go on', [minutes(0, 5)], 14, []],
  ['after ten silent minutes', [minutes(0, 5)], 15, [[0, 5]]],
  ['short pauses', [minutes(0, 5), minutes(14, 20), minutes(21, 22)], 23, []],
  ['a long pause', [minutes(0, 5), minutes(15, 20), minutes(21, 22)], 23, [[0, 5]]],
  [
    'a word in the silence',
    [minutes(0, 5), minutes(16, 16, 'hello'), minutes(30, 40)],
    60,
    [
      [0, 5],
      [30, 40],
    ],
  ],
])('divides a session: %s', (_, speech, now, episodes) => {
  const found = episodesIn(speech, now * 60_000).map(({ startMs, endMs }) => [startMs / 60_000, endMs / 60_000]);
  expect(found).toEqual(episodes);
});
