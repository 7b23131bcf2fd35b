import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { CARD_COMPONENTS, componentCards } from '../../support/card-components.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { storeConversations } from '../../support/stored-chats.ts';
import { TYPED_CARDS } from '../../support/typed-cards.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** What the assistant shows and asks in cards. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, { Errands: [{ role: 'user', text: 'Hello' }], Office: [{ role: 'user', text: 'Hello' }] });
  page = await (await journey.restart()).page();
});

const button = (name: string) => page.locator('[data-chat-feed]:visible').getByRole('button', { name, exact: true });
const field = () => page.getByRole('textbox', { name: 'Ask Zelu' });
const { answers } = within(() => page);
const otherTime = () => page.getByRole('textbox', { name: 'Friday at 3' });
const openChat = async (title: string) => {
  await page.locator('[data-chat-session-id]', { hasText: title }).click();
  await page.locator('[data-chat-turn=user]:visible').first().waitFor();
};
const ask = async (text: string) => {
  await field().fill(text);
  await pressSend(field());
};
const showCards = (chat_id: number, cards: readonly unknown[]) => journey.service.control('message', { account: 1, chat_id, cards });

it('draws every component, and keeps a broken card from its neighbours', async () => {
  await openChat('Office');
  const [first, second] = componentCards('all');
  const undrawable = { type: 'StatusCard', props: { headline: 'Website', progress: { toString: 1 } } };
  await showCards(3, [first, { cardId: 'broken' }, 'nonsense', undrawable, ...Object.values(TYPED_CARDS).flat(), second]);
  await page.getByText('Rent in Lisbon').waitFor();
  await page.getByText('Segment recap ready').waitFor();
  expect(await page.locator('[data-card-component=fallback]').count()).toBe(0);
  await expect.poll(() => page.locator('[data-card-state=fallback]').count()).toBe(4);
  expect(Object.keys(CARD_COMPONENTS)).toHaveLength(33);
  // Long cards grow after they were opened. The end stays in view.
  await openChat('Errands');
  await openChat('Office');
  await page.getByText('Rent in Lisbon').waitFor();
  const feed = page.locator('[data-chat-feed]:visible');
  await expect
    .poll(() => feed.evaluate(({ scrollHeight, scrollTop, clientHeight }) => Math.round(scrollHeight - scrollTop - clientHeight)))
    .toBe(0);
  await button('Lease.pdf').click();
  await page.getByText("Couldn't load this resource.").waitFor();
});

it('asks when, and keeps what is typed until it is sent', async () => {
  await openChat('Errands');
  await ask('Remind me to call Anna');
  await page.getByRole('radio', { name: 'Another time' }).click();
  await otherTime().fill('Friday at 3');
  await openChat('Office');
  await openChat('Errands');
  expect(await otherTime().inputValue()).toBe('Friday at 3');

  await otherTime().fill('whenever');
  await button('Remind me').click();
  await answers().getByText('I can’t read “whenever” as a time').waitFor();
  await page.getByText('Couldn’t complete this action').waitFor();
  await expect.poll(() => otherTime().isEnabled()).toBe(true);
  expect(await page.getByText('Recorded', { exact: true }).count()).toBe(0);
  await otherTime().fill('Friday at 3');

  await journey.service.control('switch', { refuse: { route: 'POST /agent/card-form', code: 50000 } });
  await button('Remind me').click();
  await page.getByText('Couldn’t complete this action').waitFor();
  await expect.poll(() => otherTime().isEnabled()).toBe(true);
  await expect.poll(() => otherTime().inputValue()).toBe('Friday at 3');

  await button('Remind me').click();
  await page.getByText('Recorded', { exact: true }).waitFor();
  await answers()
    .getByText(/I’ll remind you of “Call Anna” .*at 3:00 pm/)
    .waitFor();
  await page.reload();
  await openChat('Errands');
  await expect.poll(() => otherTime().inputValue()).toBe('Friday at 3');
});

it('removes a to-do once that is agreed to, and leaves no button that does nothing', async () => {
  await openChat('Office');
  await ask('Add stamps to my to-dos');
  await button('Remind me').waitFor();
  await ask('Delete the stamps');
  await button('Remove').click();
  await answers()
    .getByText(/“Stamps” is off your/)
    .waitFor();
  await page.getByText('This to-do is removed.').waitFor();
  await expect.poll(() => button('Remove').count()).toBe(0);
  await shoot(page, 'removed-to-do');
  await openChat('Errands');
  await otherTime().waitFor();
});

it('asks before it puts on the list what may not be meant for it, and does so by one press', async () => {
  await openChat('Office');
  await ask('get scrim tape and beads');
  await page.getByText('Put “Get scrim tape and beads” on your list, without a time?').waitFor();
  await shoot(page, 'asks-first');
  const height = () =>
    page
      .locator('[data-card-type=GenericCard]:visible')
      .last()
      .evaluate((card) => card.clientHeight);
  const before = await height();
  await button('No').click();
  await page.getByText('You said no').waitFor();
  await shoot(page, 'said-no');
  // What is below stays where it is.
  expect(await height()).toBe(before);
  await ask('get scrim tape and beads');
  // Where the box to tick it off will be.
  const atItsBegin = { position: { x: 8, y: 8 } };
  await button('Yes').click(atItsBegin);
  await answers()
    .getByText(/“Get scrim tape and beads” is on your/)
    .waitFor();
  await expect.poll(() => button('Yes').count()).toBe(0);
  // It can be ticked off where it was agreed to.
  await page
    .locator('[data-chat-feed]:visible')
    .getByRole('checkbox', { name: /scrim tape/ })
    .first()
    .waitFor();
  await shoot(page, 'agreed-to');
  await openChat('Errands');
  await otherTime().waitFor();
});

it('answers again after the service was gone, and says so once', async () => {
  await journey.service.kill();
  await otherTime().fill('tomorrow at 10');
  await button('Remind me').click();
  await page.getByText('Couldn’t complete this action').waitFor();
  await journey.restartService();
  const result = answers().getByText(/“Call Anna” tomorrow, .*at 10:00 am/);
  await until(async () => {
    if (await button('Remind me').isEnabled()) await button('Remind me').click();
    return (await result.count()) > 0;
  }, 'the second answer');
  expect(
    await answers()
      .getByText(/I’ll remind you/)
      .count(),
  ).toBe(1);
});

it('turns a form off when its time is over', async () => {
  const form = { fields: [{ id: 'note', label: 'Note', mode: 'text' }], expiresAt: Math.ceil(Date.now() / 1000) + 5 };
  await showCards(2, [{ cardId: 'short', type: 'GenericCard', form, cta: { buttons: [{ label: 'Send', action: 'send' }] } }]);
  const note = page.getByRole('textbox', { name: 'Note' });
  await note.fill('Quick');
  expect(await note.isEnabled()).toBe(true);
  await expect.poll(() => note.isDisabled()).toBe(true);
  expect(await button('Send').last().isDisabled()).toBe(true);
});
