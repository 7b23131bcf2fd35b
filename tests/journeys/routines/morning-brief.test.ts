import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { calendarFile, connectCalendar } from '../../support/calendar.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { idOfRoutine, openRoutines } from '../../support/routines.ts';
import { shootAll } from '../../support/shots.ts';
import { addTodo } from '../../support/todos.ts';

/** A morning with more than fits into one message. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
});

const message = (text: string | RegExp) => page.locator('[data-chat-feed]').getByText(text);

it('turns on in a conversation what still waits for a calendar', async () => {
  await openRoutines(page);
  await page.getByRole('button', { name: 'Create Before you meet' }).click();
  await page.getByRole('dialog', { name: 'Before you meet' }).getByRole('button', { name: 'Enable' }).click();
  await message('It’s on: an hour before each meeting').waitFor();
  await shootAll(page, 'waits-for-calendar');
});

it('shows the first to-dos in a card, and the day’s meetings beside them', async () => {
  const device = await startSignedInClient(journey, `${journey.home.directory}/other-device`);
  await connectCalendar(journey.service, device, calendarFile([{ title: 'Steering', in: 1, people: ['Dana Lee'] }]));
  const deadline_at = Math.floor(Date.now() / 1000) - 60;
  for (let each = 1; each <= 14; each++) await addTodo(page, { content: `Review ticket ${each}`, deadline_at });
  await device.routine.enableRoutineTemplate({ templateId: 'morning-brief', enableRequestId: 'once' });
  const id = await idOfRoutine(page, 'Morning brief');
  await journey.service.control('routine', { account: 1, id, next_at: Math.floor(Date.now() / 1000) });
  await page.locator('[data-chat-session-type="routine_chat"]', { hasText: 'Morning brief' }).click();
  await message('14 things are due.').waitFor();
  await shootAll(page, 'morning-brief');
  // The card reads its to-dos once it is there.
  await expect.poll(() => message(/Review ticket \d+/).count()).toBe(10);
});
