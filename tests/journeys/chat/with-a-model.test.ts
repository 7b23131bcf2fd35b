import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { ChatMessageReference } from '../../../common/services/chat/chat.ts';
import { storeSession, waitForUser } from '../../support/account.ts';
import { ask, sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { storePastSession } from '../../support/meeting.ts';
import { type AskedModel, prepareModel } from '../../support/model-server.ts';
import { shootAll } from '../../support/shots.ts';
import { storeConversations } from '../../support/stored-chats.ts';
import { storeText } from '../../support/stored-files.ts';

/** Somebody who runs a language model has Zelu write for them. Its answers were recorded. */

const RECORDED: readonly (readonly [asked: RegExp, answer: string])[] = [
  [
    /email to the customers/,
    `Subject: Our new launch date

Dear customers,

we have a new date for you: we launch on March 15. Thank you for your patience.

Warm regards,
Ada`,
  ],
  [
    /Agenda/,
    `**Agenda: Treffen mit David**

1. Preis: bleibt es bei neun Euro im Monat?
2. Vertrag mit der Druckerei
3. Stand auf der Messe`,
  ],
  [/Make this friendlier/, '<new>Please leave your cups in the dishwasher.</new>'],
];

const answerOf = ({ messages }: AskedModel) => {
  const request = messages.at(-1)?.content ?? '';
  if (request.includes('poem')) return { fault: 'silent', after: 'The leaves are falling on the quiet road, ' } as const;
  return RECORDED.find(([asked]) => asked.test(request))?.[1] ?? 'UNKNOWN';
};
// The service is started with it.
const model = prepareModel(answerOf, { isContinued: true });

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  const { service, home } = journey;
  await storeSession(service, home);
  await storeConversations(journey, { Office: [{ role: 'user', text: 'Hello' }] });
  await storePastSession(
    service,
    'Launch planning',
    2,
    'then we launch on the fifteenth of march',
    'the customers have to know the new launch date',
  );
  await storePastSession(
    service,
    'Meeting with David',
    9,
    'david asks whether the price stays at nine euros a month',
    'we look for a printer',
  );
  await storePastSession(
    service,
    'Meeting with David',
    3,
    'david wants a stand at the fair',
    'the contract with the printer is still open',
  );
  await service.control('switch', { answerPace: 1000 });
  page = await journey.start().page();
  await waitForUser(page);
  await page.setViewportSize({ width: 1440, height: 900 });
});

const newChat = () => page.getByRole('button', { name: 'New chat' }).click();
const lastAsked = () =>
  model.server.asked
    .at(-1)
    ?.messages.map(({ content }) => content)
    .join('\n') ?? '';

it('writes an email with what was said in a meeting', async () => {
  await newChat();
  const answer = await ask(page, 'Write an email to the customers about the new launch date');
  expect(answer).toContain('we launch on March 15');
  // Below it stands what it was made of.
  expect(answer).toMatch(/Warm regards,.*Then we launch on the fifteenth of March\./s);
  expect(lastAsked()).toContain('fifteenth of March');
  await shootAll(page, 'model-email');
});

it('writes in the language of the request, from the last meetings with somebody', async () => {
  await newChat();
  expect(await ask(page, 'Schreib mir eine Agenda für das nächste Treffen mit David')).toContain('Vertrag mit der Druckerei');
  expect(lastAsked()).toContain('Write in German');
  for (const said of [/nine euros a month/, /stand at the fair/]) expect(lastAsked()).toMatch(said);
});

it('makes a marked passage friendlier, and keeps the version before', async () => {
  const text = '# Kitchen\n\nNobody may leave cups here. The cleaner comes on Friday.\n';
  const file = await storeText(page, 'Kitchen.md', text);
  // As the panel beside a chat sends it.
  const hiddenText = `<document-annotations resource_id="${file}" name="Kitchen.md">
1. Selected text (occurrence 1): "Nobody may leave cups here."
   Context before: ""
   Context after: " The cleaner comes on Friday."
   Comment: "Make this friendlier"
</document-annotations>`;
  const editor = { quickAction: 'annotate', viewJson: '', selectionJson: '' };
  const message = {
    chatId: '2',
    text: 'Make this friendlier',
    hiddenText,
    refer: ChatMessageReference.create({ resourceIds: [file], editor }),
  };
  await page.getByRole('button', { name: 'Office', exact: true }).click();
  await page.evaluate((message) => window.zelu?.chat.sendMessage(message), message);
  await page.getByText('Please leave your cups in the dishwasher.').waitFor();
  const answer = await page.evaluate((resourceId) => window.zelu?.resource.versions({ resourceId }), file);
  expect(answer).toMatchObject({ ok: true, value: { versions: [{}, {}] } });
});

it('goes on without the model when that ends in the middle of an answer', async () => {
  await newChat();
  await sendMessage(page, 'Write a poem about autumn');
  await page.getByText('The leaves are falling on the quiet').waitFor();
  model.server.stop();
  await page.getByText('This text isn’t complete').waitFor();
  expect(await ask(page, 'When do we launch?')).toContain('Here’s what I found:');
  expect(await ask(page, 'Write a poem about winter')).toContain('I can’t do that for you');
});
