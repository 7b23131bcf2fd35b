import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { addResults } from '../tests/support/home.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { idOfRoutine } from '../tests/support/routines.ts';
import { report } from './support.ts';

const journey = prepareJourneys({ withService: true });
const EVENTS = 1000;

it('looks at the server twice at most, however much happens there at once', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  const routine = await idOfRoutine(page, 'To-dos');
  await addResults(journey.service, routine, [{ text: 'The first result' }]);
  await page.getByText('The first result').waitFor();
  await page.waitForTimeout(3000);
  let checks = 0;
  page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().endsWith('/for-you-home-feed')) checks++;
  });
  await addResults(journey.service, routine, Array(EVENTS).fill({ text: 'Another one' }));
  await page.getByRole('button', { name: 'New content' }).waitFor();
  await page.waitForTimeout(4000);
  report({ name: 'checks of home because of 1,000 events', value: checks, unit: '', most: 2 });
});
