import type { InsightDetail } from '../../../common/insights.ts';

const picture = (width: number, height: number) => {
  const drawing = new OffscreenCanvas(width, height).getContext('2d');
  if (!drawing) throw new Error('Nothing can be drawn');
  return drawing;
};

/** A coast of so many pixels. */
async function draw(width: number, height: number): Promise<string> {
  const drawing = picture(width, height);
  for (const [colour, top] of [
    ['#cfe3f2', 0],
    ['#7fb2cf', 0.55],
    ['#e8d9b8', 0.8],
  ] as const) {
    drawing.fillStyle = colour;
    drawing.fillRect(0, top * height, width, height);
  }
  const bytes = new Uint8Array(await (await drawing.canvas.convertToBlob()).arrayBuffer());
  return `data:image/png;base64,${btoa(String.fromCharCode(...bytes))}`;
}

const meeting = { type: 'listening', label: 'Budget check-in', ref: 'lst-42' };
const article = { type: 'public', label: 'Hotels by the river', ref: 'https://www.press.example/a', publisher: 'The Press' };

export const FULL: InsightDetail = {
  ...{ id: 'i1', type: 'deep_think', title: 'Two nights in Lisbon, or three?', created_at: 1_767_182_400, display_revision: 1 },
  summary: 'Two meetings name different stays. Flights cost ~~400~~ ~350, and the plan for the workshop now needs the longer one.',
  why_now: { content: 'The hotel holds the rooms until Friday, and you speak with Ana tomorrow at 2:00 pm.' },
  hero: { content: 'Ask Ana whether the second round fits into Thursday afternoon, before you fly home.' },
  thinking: [
    {
      style: 'steps',
      items: [
        {
          heading: 'On Monday, with Tom',
          content:
            '“Two nights for three people, then travel stays under 4,200.”\n\n[Budget check-in](zelu://listening/recap?listening_chat_id=42)',
        },
        {
          heading: 'On Tuesday, with Ana',
          content: '“Let’s keep Thursday evening free.”\n\n[Design review with Lisbon](zelu://listening/recap?listening_chat_id=43)',
        },
      ],
    },
    {
      style: 'section',
      heading: 'What speaks for three',
      content: ' The workshop has two rounds. ',
      blocks: [
        { style: 'callout', label: 'The second round', content: 'It needs the people from Porto, who come on Thursday.' },
        { style: 'text', tone: 'muted', content: 'Nobody has said who pays for the third night.' },
        { style: 'callout', label: 'The flight', content: 'The late one is full.' },
        { style: 'image', image_url: await draw(1500, 500), source_ref: article.ref },
      ],
    },
    { style: 'question', heading: 'Who decides?', content: 'Tom has the budget, Ana the plan.' },
  ],
  related_topics: [
    { id: 't1', name: 'Lisbon trip' },
    { id: 't2', name: 'Workshop' },
  ],
  next_actions: [{ label: 'Write to Ana about Thursday afternoon' }, { label: 'Show everything said about the stay in Lisbon' }],
  sources: [meeting, article, { type: 'chat', label: 'Hotel near the Lisbon office', ref: '7' }],
};
